import { BadRequest } from './badRequest';
import { login } from './login';
import { uploadMedicationPass } from './medicationUpload';
import { downloadSchedule } from './scheduleDownload';
import { uploadServices } from './servicesUpload';
import { type Row, textOf } from './store';
import type { World } from './world';

function readNames(text: string): unknown[] {
  try {
    const names: unknown = JSON.parse(text);
    if (Array.isArray(names)) return names;
  } catch {
    // Falls through to the error below.
  }
  throw new BadRequest('Med_fileName is no JSON list');
}

function medicationImages(world: World, body: Row) {
  const images = readNames(textOf(body.Med_fileName)).flatMap((name) =>
    world.store.rowsWith('DrugImages', 'FileName', name),
  );
  const medImg = images.map(({ FileName, ImgB64 }, place): [string, Row] => [`image${place}`, { FileName, ImgB64 }]);
  return { status: true, medImg: Object.fromEntries(medImg) };
}

const CALLS: Readonly<Record<string, (world: World, body: Row) => unknown>> = {
  '/logout': (world, body) => ({ success: world.sessions.delete(textOf(body.wSessionID)) }),
  '/emarAPI': medicationImages,
  '/emarSyncUploadAPI': uploadMedicationPass,
  '/vynSchedulePutAPI': uploadServices,
  '/vynScheduleDownloadAPI': downloadSchedule,
};

/** Executes a REST call. Returns undefined for an unknown endpoint. */
export function answerRest(world: World, endpoint: string, body: Row): unknown {
  if (endpoint === '/login') return login(world, body);
  const session = world.sessionOf(body.wSessionID, body.uiSessionID);
  if (endpoint === '/validateSession') return { active: Boolean(session), exists: Boolean(session) };
  const call = Object.hasOwn(CALLS, endpoint) ? CALLS[endpoint] : undefined;
  if (!call) return undefined;
  return session
    ? call(world, body)
    : { status: false, success: false, message: 'Please log in.', error: 'Please log in.' };
}

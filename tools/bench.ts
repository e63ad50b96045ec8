import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { beforeAll, expect, it } from 'vitest';

import { RECORD_TYPES } from '../app/database/databaseOption';
import { MedDeliverySchema, ResMedications } from '../app/database/types/medicationTypes';
import { ResidentSchema } from '../app/database/types/residentTypes';
import { getMedicationsDates, getMedicationsDetails } from '../app/emar/lists/medicationLists';
import type { CommunityData } from '../app/emar/types';
import { formatWall, wallText, whenOf } from '../app/shell/wallClock';
import { DeviceFile } from '../app/platform/deviceFile';
import { ObjectDatabase } from '../app/platform/objectDatabase';
import type { RecordType, RowInput } from '../app/platform/recordType';
import { openConnection } from '../app/platform/sqliteConnection.nodejs';

const ROUNDS = 3;
const DOSES_OF_A_RESIDENT = 60;

/** Creates a row with a value in every field. */
function fullRow<Type extends RecordType>(type: Type, number: number): RowInput<Type> {
  const fields = Object.entries(type.fields).map(([name, declared]) => {
    if (declared === 'bool') return [name, number % 2 === 0];
    return [name, declared === 'int' || declared === 'float' || declared === 'float!' ? number : `text ${number}`];
  });
  return Object.fromEntries(fields) as RowInput<Type>;
}

function doses(count: number): RowInput<typeof MedDeliverySchema>[] {
  return Array.from({ length: count }, (_, number) => ({
    ...fullRow(MedDeliverySchema, number),
    UUID: `dose${number}`,
    Res_Number: Math.floor(number / DOSES_OF_A_RESIDENT),
  }));
}

async function milliseconds(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

function median(times: readonly number[]): number {
  return [...times].sort((left, right) => left - right)[Math.floor(times.length / 2)] ?? 0;
}

async function openFile(folder: string, name: string): Promise<DeviceFile> {
  return DeviceFile.open(await openConnection(join(folder, name)));
}

/** Writes the texts directly with SQLite, but with the app's settings. Serves as the baseline. */
async function writePlainTexts(file: DeviceFile, texts: readonly string[]): Promise<void> {
  await file.commit([['CREATE TABLE plain (id INTEGER PRIMARY KEY, body TEXT)', []]]);
  await file.commit(texts.map((text) => ['INSERT INTO plain (body) VALUES (?)', [text]]));
}

/** Measures reading a resident's doses, each time right after another resident's dose was recorded. */
async function readAfterWrites(database: ObjectDatabase, residents: number): Promise<number> {
  const reads: number[] = [];
  for (let resident = 1; resident <= 100; resident += 1) {
    await database.write((transaction) => {
      transaction.merge(MedDeliverySchema, { UUID: `dose${resident}`, Given: resident % 2 === 0 });
    });
    const query = { where: 'Res_Number = $0', args: [residents - resident] };
    reads.push(await milliseconds(() => database.read(MedDeliverySchema, query)));
  }
  return median(reads);
}

async function measureStore(folder: string, count: number) {
  const rows = doses(count);
  const texts = rows.map((row) => JSON.stringify(row));
  const plain = await openFile(folder, `plain${count}`);
  const plainWrite = await milliseconds(() => writePlainTexts(plain, texts));
  await plain.close();
  const file = await openFile(folder, `rows${count}`);
  const first = await ObjectDatabase.open(file, [MedDeliverySchema], 1);
  const write = await milliseconds(() =>
    first.write((transaction) => {
      for (const row of rows) transaction.create(MedDeliverySchema, row);
    }),
  );
  const parse = await milliseconds(() => texts.map((text) => JSON.parse(text) as unknown));
  const readAll = await milliseconds(() => first.read(MedDeliverySchema));
  const readTexts = await milliseconds(() => file.query('SELECT id, type, body FROM row ORDER BY id'));
  let database = first;
  const start = await milliseconds(async () => {
    database = await ObjectDatabase.open(file, [MedDeliverySchema], 1);
  });
  const readResident = await readAfterWrites(database, count / DOSES_OF_A_RESIDENT);
  await file.close();
  return { plainWrite, write, readTexts, start, parse, readAll, readResident };
}

const COMMUNITY: CommunityData = {
  selectedCommunity: { id: 'MAIN', name: 'Main' },
  selectedCommunitySetting: { Med_Passing_Mnts_Before: 30, Med_Passing_Mnts_After: 60 },
  prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
  session: { sessionID: null },
};
const SHIFT = { Shift_Start: '7:00 AM', Shift_End: '7:00 AM' };

/** Creates a resident with twenty orders, and sixty doses around this hour. */
function busyResident(Res_Number: number): RowInput<typeof ResidentSchema> {
  const now = Date.now();
  const orders = Array.from({ length: 20 }, (_, number) => ({
    ...fullRow(ResMedications, Res_Number * 100 + number),
    Med_Count_Log: [],
    Prescription_EndDT: '',
    Prescription_End_Date: '',
  }));
  const doses = Array.from({ length: 60 }, (_, number) => {
    const time = new Date(now + (number - 30) * 600_000);
    return {
      ...fullRow(MedDeliverySchema, Res_Number * 100 + number),
      UUID: `dose${Res_Number}-${number}`,
      Res_Med_ID: Res_Number * 100 + (number % 20),
      Given: false,
      Is_Poured: false,
      Not_Given_Reason: '',
      Scheduled_When: whenOf(time),
      Scheduled_Earliest_When: whenOf(time) - 30,
      Scheduled_Latest_When: whenOf(time) + 30,
      SchStartDT: wallText(time),
      SchEndDT: wallText(formatWall(time, 'YYYY-MM-DD HH:mm')),
    };
  });
  return { Res_Number, Res_Medications: orders, MedDelivery: doses };
}

/** Measures reading one of 150 such residents, both alone and together with building the medication lists. */
async function measureLists(folder: string): Promise<{ readBusy: number; buildLists: number }> {
  const file = await openFile(folder, 'residents');
  const database = await ObjectDatabase.open(file, RECORD_TYPES, 1);
  const numbers = Array.from({ length: 150 }, (_, number) => number + 1);
  await database.write((transaction) => {
    for (const number of numbers) transaction.merge(ResidentSchema, busyResident(number));
  });
  const read = async (number: number) =>
    (await database.read(ResidentSchema, { where: 'Res_Number = $0', args: [number] }))[0];
  const timeFrame = getMedicationsDates(SHIFT, COMMUNITY);
  const build = async (number: number): Promise<void> => {
    getMedicationsDetails((await read(number)) ?? {}, timeFrame);
  };
  const reads: number[] = [];
  const builds: number[] = [];
  for (const number of numbers) {
    await read(number);
    reads.push(await milliseconds(() => read(number)));
    builds.push(await milliseconds(() => build(number)));
  }
  await file.close();
  return { readBusy: median(reads), buildLists: median(builds) };
}

async function measure() {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const { readResident: readAmongMany } = await measureStore(folder, 99_000);
  const measured = { ...(await measureStore(folder, 19_980)), readAmongMany, ...(await measureLists(folder)) };
  rmSync(folder, { recursive: true });
  return measured;
}

type Measured = Awaited<ReturnType<typeof measure>>;

const RATIOS = [
  ['store 20,000 full dose rows, against SQLite with the same texts', 'write', 'plainWrite', 4],
  ['start with them stored, against reading their texts', 'start', 'readTexts', 3],
  ['read them all, against JSON.parse', 'readAll', 'parse', 1.5],
  ["read one resident's after a write elsewhere, among 100,000 against 20,000", 'readAmongMany', 'readResident', 2],
  ["build one resident's medication lists, against reading its rows", 'buildLists', 'readBusy', 5],
] as const;

const rounds: Measured[] = [];
beforeAll(async () => {
  for (let round = 0; round < ROUNDS; round += 1) rounds.push(await measure());
}, 120_000);

it.each(RATIOS)('%s', (_work, name, against, most) => {
  const [took, compared] = [name, against].map((one) => median(rounds.map((round) => round[one]))) as [number, number];
  console.log(
    `${(took / compared).toFixed(2)} (at most ${most}; ${took.toFixed(2)} ms against ${compared.toFixed(2)} ms)`,
  );
  expect(took / compared).toBeLessThanOrEqual(most);
});

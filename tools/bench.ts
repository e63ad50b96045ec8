import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { beforeAll, expect, it } from 'vitest';

import { RECORD_TYPES } from '../app/database/databaseOption';
import { MedDeliverySchema, ResMedications } from '../app/database/types/medicationTypes';
import { ResidentSchema } from '../app/database/types/residentTypes';
import { getMedicationsDates, getMedicationsDetails } from '../app/emar/lists/medicationLists';
import type { CommunityData } from '../app/emar/types';
import { formatWall, wallText, whenOf } from '../app/emar/wallClock';
import { DeviceFile } from '../app/platform/deviceFile';
import { ObjectDatabase } from '../app/platform/objectDatabase';
import type { RecordType, RowInput } from '../app/platform/recordType';
import { openConnection } from '../app/platform/sqliteConnection.nodejs';

const ROWS = 20_000;
/** Sixty doses each. */
const RESIDENTS = 333;
const ROUNDS = 7;

/** A row with every field filled. */
function fullRow<Type extends RecordType>(type: Type, number: number): RowInput<Type> {
  const fields = Object.entries(type.fields).map(([name, declared]) => {
    if (declared === 'bool') return [name, number % 2 === 0];
    return [name, declared === 'int' || declared === 'float' || declared === 'float!' ? number : `text ${number}`];
  });
  return Object.fromEntries(fields) as RowInput<Type>;
}

const rows = Array.from({ length: ROWS }, (_, number) => ({
  ...fullRow(MedDeliverySchema, number),
  UUID: `dose${number}`,
  Res_Number: number % RESIDENTS,
}));
const texts = rows.map((row) => JSON.stringify(row));

async function milliseconds(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** SQLite as it comes: the texts, one by one, in one transaction. */
function writePlainTexts(place: string): void {
  const plain = new DatabaseSync(place);
  plain.exec('CREATE TABLE row (id INTEGER PRIMARY KEY, body TEXT)');
  const insert = plain.prepare('INSERT INTO row (body) VALUES (?)');
  plain.exec('BEGIN');
  for (const text of texts) insert.run(text);
  plain.exec('COMMIT');
  plain.close();
}

const COMMUNITY: CommunityData = {
  selectedCommunity: { id: 'MAIN', name: 'Main' },
  selectedCommunitySetting: { Med_Passing_Mnts_Before: 30, Med_Passing_Mnts_After: 60 },
  prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
  session: { sessionID: null },
};
const SHIFT = { Shift_Start: '7:00 AM', Shift_End: '7:00 AM' };

/** A resident with twenty orders and sixty doses around this hour. */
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

/** Reading one of 150 such residents, and building its medication lists on top. */
async function measureLists(folder: string): Promise<{ readBusy: number; buildLists: number }> {
  const file = await DeviceFile.open(await openConnection(join(folder, 'residents')));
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
    reads.push(await milliseconds(() => read(number)));
    builds.push(await milliseconds(() => build(number)));
  }
  await file.close();
  return { readBusy: median(reads), buildLists: median(builds) };
}

type Measured = Record<
  'plainWrite' | 'write' | 'parse' | 'readAll' | 'readResident' | 'readBusy' | 'buildLists',
  number
>;

async function measure(): Promise<Measured> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const file = await DeviceFile.open(await openConnection(join(folder, 'rows')));
  const database = await ObjectDatabase.open(file, [MedDeliverySchema], 1);
  const measured = {
    plainWrite: await milliseconds(() => writePlainTexts(join(folder, 'plain'))),
    write: await milliseconds(() =>
      database.write((transaction) => {
        for (const row of rows) transaction.create(MedDeliverySchema, row);
      }),
    ),
    parse: await milliseconds(() => texts.map((text) => JSON.parse(text) as unknown)),
    readAll: await milliseconds(() => database.read(MedDeliverySchema)),
    readResident: 0,
    ...(await measureLists(folder)),
  };
  const readOne = (resident: number) =>
    database.read(MedDeliverySchema, { where: 'Res_Number = $0', args: [resident] });
  await readOne(0);
  const reads: number[] = [];
  for (let resident = 0; resident < RESIDENTS; resident += 1) {
    reads.push(await milliseconds(() => readOne(resident)));
  }
  measured.readResident = median(reads);
  await file.close();
  rmSync(folder, { recursive: true });
  return measured;
}

function median(times: readonly number[]): number {
  return [...times].sort((left, right) => left - right)[Math.floor(times.length / 2)] ?? 0;
}

const RATIOS = [
  ['store 20,000 full dose rows, against SQLite with the same texts', 'write', 'plainWrite', 2],
  ['read them all back, against JSON.parse', 'readAll', 'parse', 2],
  ["read one resident's rows, against reading all", 'readResident', 'readAll', 0.01],
  ["build one resident's medication lists, against reading its rows", 'buildLists', 'readBusy', 3],
] as const;

const rounds: Measured[] = [];
beforeAll(async () => {
  for (let round = 0; round < ROUNDS; round += 1) rounds.push(await measure());
}, 120_000);

it.each(RATIOS)('%s', (_work, name, against, most) => {
  const [took, compared] = [name, against].map((one) => median(rounds.map((round) => round[one]))) as [number, number];
  console.log(
    `${(took / compared).toFixed(4)} (at most ${most}; ${took.toFixed(2)} ms against ${compared.toFixed(2)} ms)`,
  );
  expect(took / compared).toBeLessThanOrEqual(most);
});

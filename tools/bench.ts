import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { MedDeliverySchema } from '../app/database/types/medicationTypes';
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
    return [name, declared === 'int' || declared === 'float' ? number : `text ${number}`];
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

type Measured = Record<'plainWrite' | 'write' | 'parse' | 'readAll' | 'readResident', number>;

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

const rounds: Measured[] = [];
for (let round = 0; round < ROUNDS; round += 1) rounds.push(await measure());

const RATIOS = [
  ['store 20,000 full dose rows, against SQLite with the same texts', 'write', 'plainWrite', 2],
  ['read them all back, against JSON.parse', 'readAll', 'parse', 2],
  ["read one resident's rows, against reading all", 'readResident', 'readAll', 0.01],
] as const;

for (const [work, name, against, most] of RATIOS) {
  const [took, compared] = [name, against].map((one) => median(rounds.map((round) => round[one]))) as [number, number];
  const ratio = took / compared;
  console.log(
    `${ratio <= most ? 'ok  ' : 'SLOW'} ${work}: ${ratio.toFixed(4)} (at most ${most}; ${took.toFixed(2)} ms, ${compared.toFixed(2)} ms)`,
  );
  if (ratio > most) process.exitCode = 1;
}

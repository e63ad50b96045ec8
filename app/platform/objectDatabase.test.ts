import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { afterAll, describe, expect, it } from 'vitest';

import { DeviceFile, type Statement } from './deviceFile';
import { ObjectDatabase, type WriteTransaction } from './objectDatabase';
import { type RecordType, recordType } from './recordType';
import { openConnection } from './sqliteConnection.nodejs';

const Count = recordType({
  name: 'Count',
  primaryKey: 'UUID',
  fields: { UUID: 'text', Order: 'int', Remaining: 'float!', Most_Current: 'bool' },
});
const Leave = recordType({ name: 'Leave', fields: { Start: 'date?', Reason: 'text' } });
const Resident = recordType({
  name: 'Resident',
  primaryKey: 'Res_Number',
  fields: { Res_Number: 'int', Name: 'text', BirthDate: { textDefault: '00/00/0000' }, Counts: { listOf: Count } },
});
const TYPES = [Count, Leave, Resident];

const folder = mkdtempSync(join(tmpdir(), 'object-database-'));
afterAll(() => {
  rmSync(folder, { recursive: true });
});

async function openAt(place: string, types: readonly RecordType[] = TYPES) {
  const file = await DeviceFile.open(await openConnection(place));
  return { file, database: await ObjectDatabase.open(file, types, 1) };
}

async function residentsWith(...rows: { Res_Number: number; Name?: string }[]): Promise<ObjectDatabase> {
  const { database } = await openAt('memory');
  await database.write((transaction) => {
    for (const row of rows) transaction.create(Resident, row);
  });
  return database;
}

const count = (UUID: string, Order = 0) => ({ UUID, Order, Remaining: 5 });

describe('filters', () => {
  const rows = [
    { Res_Number: 7, Name: "O'Neil AND co" },
    { Res_Number: 12, Name: 'Ann' },
    { Res_Number: 9, Name: 'ann' },
    { Res_Number: 10, Name: '' },
  ];

  it.each([
    ['Res_Number = 7 OR Res_Number = 9', [], [7, 9]],
    ['Res_Number >= $0 AND Res_Number < $1', [9, 12], [9, 10]],
    ['(Res_Number = 7 OR Res_Number = 9) AND Name CONTAINS $0', ['ann'], [9]],
    ['Res_Number = 12 OR Res_Number = 7 AND Name = "x"', [], [12]],
    ['Name == $0', ["O'Neil AND co"], [7]],
    ["Name = 'O\\'Neil AND co'", [], [7]],
    ['Res_Number IN $0', [[12, 7, 12, 5]], [7, 12]],
    ['Res_Number IN $0', [[]], []],
    ['Res_Number = $0', ['12'], [12]],
    ["Name = $0 OR Name = ''", ["' OR Res_Number > 0"], [10]],
  ])('%s', async (where, args, found) => {
    const database = await residentsWith(...rows);
    const read = await database.read(Resident, { where, args });
    expect(read.map((row) => row.Res_Number)).toEqual(found);
    expect(await database.count(Resident, { where, args })).toBe(found.length);
  });

  it.each([
    ['Res_Number = ', []],
    ['Res_Number = 7 Name', []],
    ['(Res_Number = 7', []],
    ['Room = 7', []],
    ['constructor = 7', []],
    ['Res_Number = $0', []],
    ['Res_Number = $0', ['seven']],
    ['Res_Number = 7; DROP', []],
    ['', []],
  ])('rejects %j', async (where, args) => {
    const database = await residentsWith(...rows);
    await expect(database.read(Resident, { where, args })).rejects.toThrow();
    expect(await database.count(Resident)).toBe(4);
  });

  it('sorts by two fields, and compares numeric strings as text', async () => {
    const database = await residentsWith(...rows.slice(1), { Res_Number: 8, Name: '10' }, { Res_Number: 3, Name: '9' });
    const read = await database.read(Resident, { sort: ['Name', 'Res_Number'] });
    expect(read.map((row) => row.Res_Number)).toEqual([10, 8, 3, 12, 9]);
  });
});

describe('writing', () => {
  it('rolls back a write that fails halfway, and still works afterwards', async () => {
    const database = await residentsWith({ Res_Number: 1, Name: 'Ada' }, { Res_Number: 2 }, { Res_Number: 3 });
    const before = await database.read(Resident);
    await expect(
      database.write((transaction) => {
        transaction.merge(Resident, { Res_Number: 1, Name: 'changed', Counts: [count('A')] });
        transaction.delete(Resident, { where: 'Res_Number = 2' });
        transaction.create(Resident, { Res_Number: 3 });
      }),
    ).rejects.toThrow('already holds');
    expect(await database.read(Resident)).toEqual(before);
    expect(await database.count(Count)).toBe(0);
    await database.write((transaction) => transaction.create(Resident, { Res_Number: 4 }));
    expect(await database.count(Resident)).toBe(4);
  });

  it('recovers after a write could be neither committed nor rolled back', async () => {
    const connection = await openConnection('memory');
    let isStuck = false;
    const run: typeof connection.run = (sql, values) =>
      isStuck ? Promise.reject(new Error('disk I/O error')) : connection.run(sql, values);
    const file = await DeviceFile.open({ ...connection, run });
    await file.commit([['CREATE TABLE dose (name TEXT)', []]]);
    function* halfWritten(): Generator<Statement> {
      yield ["INSERT INTO dose VALUES ('half')", []];
      isStuck = true;
      yield ["INSERT INTO dose VALUES ('other half')", []];
    }
    await expect(file.commit(halfWritten())).rejects.toThrow('disk I/O error');
    isStuck = false;
    await file.commit([["INSERT INTO dose VALUES ('whole')", []]]);
    expect(await file.query('SELECT name FROM dose')).toEqual([{ name: 'whole' }]);
  });

  it('still finds a row by its key after its replacement was rolled back', async () => {
    const database = await residentsWith({ Res_Number: 1, Name: 'Ada' });
    const replace = (transaction: WriteTransaction): void => {
      transaction.delete(Resident, { where: 'Res_Number = 1' });
      transaction.create(Resident, { Res_Number: 1, Name: 'new' });
      throw new Error('changed my mind');
    };
    await expect(database.write(replace)).rejects.toThrow('changed my mind');
    await database.write((transaction) => transaction.merge(Resident, { Res_Number: 1, BirthDate: '03/05/1940' }));
    expect(await database.read(Resident)).toMatchObject([{ Res_Number: 1, Name: 'Ada', BirthDate: '03/05/1940' }]);
  });

  it('returns rows in stored order when filtering by a field that has changed', async () => {
    const database = await residentsWith(...[3, 1, 2, 5].map((Res_Number) => ({ Res_Number, Name: 'East' })));
    const inEast = async () => {
      const read = await database.read(Resident, { where: 'Name = $0', args: ['East'] });
      return read.map((row) => row.Res_Number);
    };
    expect(await inEast()).toEqual([3, 1, 2, 5]);
    await database.write((transaction) => {
      transaction.merge(Resident, { Res_Number: 3, Name: 'West' });
      transaction.delete(Resident, { where: 'Res_Number = 2' });
    });
    expect(await inEast()).toEqual([1, 5]);
    await database.write((transaction) => transaction.merge(Resident, { Res_Number: 3, Name: 'East' }));
    expect(await inEast()).toEqual([3, 1, 5]);
    const failing = database.write((transaction) => {
      transaction.delete(Resident, { where: 'Res_Number = 1' });
      transaction.delete(Resident);
      transaction.create(Resident, { Res_Number: 4, Name: 'East' });
      throw new Error('too late');
    });
    await expect(failing).rejects.toThrow('too late');
    expect(await inEast()).toEqual([3, 1, 5]);
  });

  it('merges only the given fields, and matches list rows by their own keys', async () => {
    const { database } = await openAt('memory');
    await database.write((transaction) => {
      transaction.create(Resident, { Res_Number: 1, Name: 'Ada', Counts: [count('A', 1), count('B', 2)] });
      transaction.merge(Resident, { Res_Number: 1, Name: undefined, BirthDate: null });
      expect(transaction.get(Resident, 1)?.Counts).toHaveLength(2);
      const changed = { Res_Number: 1, Counts: [{ UUID: 'B', Most_Current: true }, count('C')], notDeclared: {} };
      transaction.merge(Resident, changed);
    });
    const [resident] = await database.read(Resident);
    expect(resident).toMatchObject({ Name: 'Ada', BirthDate: '00/00/0000' });
    expect(resident?.Counts.map(({ UUID, Order, Most_Current }) => [UUID, Order, Most_Current])).toEqual([
      ['B', 2, true],
      ['C', 0, false],
    ]);
    expect(await database.count(Count)).toBe(3);
  });

  it.each([
    ['a text for a number', { Res_Number: 1, Counts: [{ ...count('A'), Order: '4' }] }],
    ['a row without its key', { Name: 'nobody' }],
    ['a new count without its quantity', { Res_Number: 1, Counts: [{ UUID: 'A' }] }],
    ['a null for a required quantity', { Res_Number: 1, Counts: [{ UUID: 'A', Remaining: null }] }],
    ['NaN for a number', { Res_Number: Number.NaN }],
  ])('rejects %s', async (_name, row) => {
    const { database } = await openAt('memory');
    await expect(database.write((transaction) => transaction.merge(Resident, row as object))).rejects.toThrow();
    expect(await database.count(Resident)).toBe(0);
  });

  it('links a row to several owners, and removes it from all of them when it is deleted', async () => {
    const database = await residentsWith({ Res_Number: 1 }, { Res_Number: 2 });
    await database.write((transaction) => {
      transaction.append(Resident, 1, 'Counts', count('A'));
      transaction.append(Resident, 1, 'Counts', count('B'));
      transaction.link(Resident, 2, 'Counts', 'A');
    });
    const listed = async () => (await database.read(Resident)).map((row) => row.Counts.map(({ UUID }) => UUID));
    expect(await listed()).toEqual([['A', 'B'], ['A']]);
    await database.write((transaction) => transaction.delete(Count, { where: 'UUID = $0', args: ['A'] }));
    expect(await listed()).toEqual([['B'], []]);
    await database.write((transaction) => transaction.delete(Resident));
    expect(await database.count(Count)).toBe(1);
  });

  it("treats dates without a zone as the community's local time", async () => {
    const { database } = await openAt('memory');
    const starts = ['2026-03-08T02:30:00', '2026-03-08 02:30:00', '2026-03-08', new Date(0), null, undefined];
    await database.write((transaction) => {
      for (const Start of starts) transaction.merge(Leave, { Start });
    });
    expect((await database.read(Leave)).map((row) => row.Start)).toEqual([
      '2026-03-08T02:30:00.000Z',
      '2026-03-08T02:30:00.000Z',
      '2026-03-08T00:00:00.000Z',
      '1970-01-01T00:00:00.000Z',
      null,
      null,
    ]);
    expect(await database.count(Leave, { where: 'Start > $0', args: ['2026-03-08 01:00:00'] })).toBe(2);
  });

  it('returns copies of its rows', async () => {
    const database = await residentsWith({ Res_Number: 1, Name: 'Ada' });
    const [resident] = await database.read(Resident);
    if (resident) resident.Name = 'changed';
    expect(await database.read(Resident)).toMatchObject([{ Name: 'Ada' }]);
  });
});

describe('the file', () => {
  it('restores rows in order, even if their declaration has changed', async () => {
    const place = join(folder, 'reopened');
    const first = await openAt(place);
    await first.database.write((transaction) => {
      transaction.create(Resident, { Res_Number: 2, Name: 'Bo', Counts: [count('A'), count('B')] });
      transaction.create(Resident, { Res_Number: 1, Name: 'Ada' });
    });
    await first.database.write((transaction) => transaction.merge(Resident, { Res_Number: 2, Name: 'Bob' }));
    const rows = await first.database.read(Resident);
    await first.file.close();

    const again = await openAt(place);
    expect(await again.database.read(Resident)).toEqual(rows);
    await again.file.close();

    const Renewed = recordType({
      name: 'Resident',
      primaryKey: 'Res_Number',
      fields: { Diet: 'text', Res_Number: 'int', Counts: { listOf: Count }, Name: 'text' },
    });
    for (let round = 0; round < 2; round += 1) {
      const renewed = await openAt(place, [Count, Renewed]);
      const [bob] = await renewed.database.read(Renewed);
      const Diet = round === 0 ? '' : 'soft';
      expect(bob).toMatchObject({ Diet, Res_Number: 2, Name: 'Bob', Counts: [{ UUID: 'A' }, { UUID: 'B' }] });
      expect(await renewed.database.read(Renewed)).toMatchObject([{}, { Res_Number: 1, Name: 'Ada' }]);
      await renewed.database.write((transaction) => transaction.merge(Renewed, { Res_Number: 2, Diet: 'soft' }));
      await renewed.file.close();
    }
  });

  it('refuses to read a table with an unreadable row, but can still empty it', async () => {
    const place = join(folder, 'spoilt');
    const first = await openAt(place);
    await first.database.write((transaction) => {
      for (const name of ['A', 'B', 'C']) transaction.create(Count, count(name));
      transaction.create(Leave, { Reason: 'hospital' });
    });
    await first.file.commit([['UPDATE row SET body = \'["B", 0\' WHERE body LIKE \'%"B"%\'', []]]);
    await first.file.close();

    const { database, file } = await openAt(place);
    for (let round = 0; round < 2; round += 1) {
      await expect(database.read(Count)).rejects.toThrow("Count holds a row that can't be read");
      await expect(database.write((transaction) => transaction.merge(Count, count('D')))).rejects.toThrow();
    }
    expect(await database.read(Leave)).toMatchObject([{ Reason: 'hospital' }]);
    await database.write((transaction) => transaction.empty(TYPES));
    await database.write((transaction) => transaction.create(Count, count('E')));
    await file.close();
    const again = await openAt(place);
    expect(await again.database.read(Count)).toMatchObject([{ UUID: 'E' }]);
    expect(await again.database.count(Leave)).toBe(0);
    await again.file.close();
  });

  it('contains every confirmed write, and no partial one, after the process is killed', async () => {
    const place = join(folder, 'killed');
    const writer = spawn(process.execPath, ['--import', 'tsx', 'app/platform/testing/writeUntilKilled.ts', place], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    let answered = 0;
    for await (const line of createInterface({ input: writer.stdout })) {
      answered = Number(line);
      if (answered === 40) writer.kill('SIGKILL');
    }
    const { database, file } = await openAt(place, [Count]);
    const orders = (await database.read(Count)).map((row) => row.Order);
    expect(answered).toBeGreaterThanOrEqual(40);
    expect(Math.max(...orders)).toBeGreaterThanOrEqual(answered);
    for (let call = 1; call <= Math.max(...orders); call += 1) {
      expect(orders.filter((order) => order === call)).toHaveLength(3);
    }
    await file.close();
  });
});

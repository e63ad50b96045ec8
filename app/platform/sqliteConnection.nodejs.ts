import { rmSync } from 'node:fs';
import { DatabaseSync, type StatementSync } from 'node:sqlite';

import type { SqliteConnection } from './sqliteConnection';

/** Opens a database for tests. A name with a slash is a file path. Any other name creates an in-memory database. */
export function openConnection(name: string): Promise<SqliteConnection> {
  const database = new DatabaseSync(name.includes('/') ? name : ':memory:');
  const prepared = new Map<string, StatementSync>();
  const prepare = (sql: string): StatementSync => {
    const statement = prepared.get(sql) ?? database.prepare(sql);
    prepared.set(sql, statement);
    return statement;
  };
  return Promise.resolve({
    run: async (sql, values = []) => {
      await Promise.resolve(prepare(sql).run(...values));
    },
    all: async <Row>(sql: string, values: readonly (string | number | null)[] = []) =>
      Promise.resolve(prepare(sql).all(...values) as Row[]),
    close: () => {
      database.close();
      return Promise.resolve();
    },
  });
}

export function deleteDatabase(name: string): Promise<void> {
  rmSync(name, { force: true });
  return Promise.resolve();
}

import { deleteDatabaseAsync, openDatabaseAsync } from 'expo-sqlite';

import { prepareSqliteFiles } from './sqliteFiles';

export type SqlValue = string | number | null;

/** Connection to an open SQLite file. Statements run one after another. */
export interface SqliteConnection {
  run(sql: string, values?: readonly SqlValue[]): Promise<void>;
  all<Row>(sql: string, values?: readonly SqlValue[]): Promise<Row[]>;
  close(): Promise<void>;
}

export async function openConnection(name: string): Promise<SqliteConnection> {
  await prepareSqliteFiles();
  const database = await openDatabaseAsync(`${name}.db`);
  return {
    run: async (sql, values = []) => {
      await database.runAsync(sql, [...values]);
    },
    all: (sql, values = []) => database.getAllAsync(sql, [...values]),
    close: () => database.closeAsync(),
  };
}

/** Deletes a database. It must be closed first. */
export function deleteDatabase(name: string): Promise<void> {
  return deleteDatabaseAsync(`${name}.db`);
}

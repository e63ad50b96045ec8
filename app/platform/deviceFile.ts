import type { SqliteConnection, SqlValue } from './sqliteConnection';

export const DEVICE_FILE_NAME = 'vyncourt';

export type Statement = readonly [sql: string, values: readonly SqlValue[]];

/** Chosen by measuring in the browser, where SQLite's defaults write much slower. `synchronous` must stay full. */
const SETUP = [
  // Must come first. Without it, even reading needs an extra file, for which a full device has no room.
  'PRAGMA locking_mode = exclusive',
  'PRAGMA page_size = 65536',
  'PRAGMA journal_mode = wal',
  'PRAGMA synchronous = full',
  // Overwrites deleted data, so that nobody can read it from the file.
  'PRAGMA secure_delete = on',
];

/** The one SQLite file of the installation. Its users share one connection, and their writes queue. */
export class DeviceFile {
  private last: Promise<unknown> = Promise.resolve();

  private constructor(private readonly connection: SqliteConnection) {}

  static async open(connection: SqliteConnection): Promise<DeviceFile> {
    for (const pragma of SETUP) {
      await connection.all(pragma);
    }
    return new DeviceFile(connection);
  }

  query<Row>(sql: string, values: readonly SqlValue[] = []): Promise<Row[]> {
    return this.inTurn(() => this.connection.all<Row>(sql, values));
  }

  /** Runs all statements or none. Once this resolves, they are in the file, whatever happens to the process. */
  commit(statements: Iterable<Statement>): Promise<void> {
    return this.inTurn(async () => {
      await this.begin();
      try {
        for (const [sql, values] of statements) {
          await this.connection.run(sql, values);
        }
        await this.connection.run('COMMIT');
      } catch (error) {
        await this.connection.run('ROLLBACK').catch(() => undefined);
        throw error;
      }
    });
  }

  /** If an earlier transaction is still open, rolls it back first. Otherwise, it would block every later write. */
  private async begin(): Promise<void> {
    const begin = 'BEGIN IMMEDIATE';
    try {
      await this.connection.run(begin);
    } catch {
      await this.connection.run('ROLLBACK').catch(() => undefined);
      await this.connection.run(begin);
    }
  }

  /** Empties the journal, which still contains deleted data. If this fails, SQLite tries again with later writes. */
  async forgetDeleted(): Promise<void> {
    await this.query('PRAGMA wal_checkpoint(TRUNCATE)').catch(() => undefined);
  }

  close(): Promise<void> {
    return this.inTurn(() => this.connection.close());
  }

  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = this.last.then(work);
    this.last = turn.catch(() => undefined);
    return turn;
  }
}

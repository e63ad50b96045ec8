import type { SqliteConnection, SqlValue } from './sqliteConnection';

export const DEVICE_FILE_NAME = 'vyncourt';

export type Statement = readonly [sql: string, values: readonly SqlValue[]];

/**
 * Tuned with benchmarks in the browser, where writes are much slower with SQLite's defaults. `synchronous` must stay
 * full, or a power failure could undo confirmed writes.
 */
const SETUP = [
  // Must come first. Otherwise SQLite needs an extra file even for reading, which fails if the device's storage is
  // full.
  'PRAGMA locking_mode = exclusive',
  'PRAGMA page_size = 65536',
  'PRAGMA journal_mode = wal',
  'PRAGMA synchronous = full',
  // Overwrites deleted data, so that it can't be recovered from the file.
  'PRAGMA secure_delete = on',
];

/** The installation's SQLite file. All callers share one connection, and their writes are queued. */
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

  /**
   * Runs the statements in one transaction. Once the promise resolves, they are saved, even if the process is killed.
   */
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

  /** Starts a transaction. Rolls back an earlier one that is still open, because it would block all later writes. */
  private async begin(): Promise<void> {
    const begin = 'BEGIN IMMEDIATE';
    try {
      await this.connection.run(begin);
    } catch {
      await this.connection.run('ROLLBACK').catch(() => undefined);
      await this.connection.run(begin);
    }
  }

  /** Truncates the journal, which still contains deleted data. If this fails, SQLite retries with later writes. */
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

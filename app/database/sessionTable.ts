import type { TableInput } from './databaseOption';
import { failure, type SingleAnswer, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { SessionLoginSchema, type SessionRow, SessionSchema } from './types/sessionTypes';

export function insertIntoSessionTable(session: TableInput<'Session'>): Promise<WriteAnswer> {
  const row = { ...session, Session_ID: session.Session_ID ?? '' };
  return storeAll('@SessionTable - insertIntoSessionTable', SessionSchema, [row]);
}

export function querySessionDataFromDB(): Promise<SingleAnswer<SessionRow>> {
  return withDatabase<SingleAnswer<SessionRow>>(
    'SessionTable: querySessionDataFromDB',
    async (database) => {
      const [data] = await database.read(SessionSchema);
      return data ? { success: true, data } : { success: false };
    },
    failure,
  );
}

/** Whether there is an open session on this device. */
export function doesUserSessionExist(): Promise<{ success: boolean; error?: unknown }> {
  return withDatabase<{ success: boolean; error?: unknown }>(
    'SessionLoginTable: doesUserSessionExist',
    async (database) => ({ success: (await database.count(SessionLoginSchema)) > 0 }),
    failure,
  );
}

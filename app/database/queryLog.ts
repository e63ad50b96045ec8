import { onQueryTimed } from '../network/graphqlClient';
import { generateUUID } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';
import { emar } from '../shell/processValues';
import { insertInDB, onOperationTimed, type TimedOperation } from './accessLayer';
import { QueryLogs } from './types/sessionTypes';

/** The log is kept only for the app maker's own company. */
function isLogged(): boolean {
  return emar.company?.toLowerCase() === CONFIG.ACTIVE_CHANGE_SERVER_COMPANY_ID_PROD;
}

async function saveQueryLog(FetchType: 'Local' | 'Remote', operation: TimedOperation): Promise<boolean> {
  if (!isLogged()) return false;
  return insertInDB(QueryLogs.name, {
    UUID: generateUUID(),
    Query_Name: operation.name,
    FetchType,
    QueryType: operation.type,
    Start_Time: operation.start,
    Execution_Time: operation.duration,
    Status: operation.succeeded,
  });
}

/** Starts to log the duration of every call to the server and every operation on the local database. */
export function startQueryLog(): void {
  onQueryTimed((query) => void saveQueryLog('Remote', query));
  onOperationTimed((operation) => {
    // Skip the log's own rows, which would otherwise log themselves forever.
    if (operation.name !== QueryLogs.name) void saveQueryLog('Local', operation);
  });
}

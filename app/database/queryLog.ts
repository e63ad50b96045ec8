import { onQueryTimed } from '../network/graphqlClient';
import { generateUUID } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';
import { emar } from '../shell/processValues';
import { insertInDB, onOperationTimed, type TimedOperation } from './accessLayer';
import { QueryLogs } from './types/sessionTypes';

/** Queries are only logged for the app maker's own company. */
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

/** Starts logging the duration of every server call and every local database operation. */
export function startQueryLog(): void {
  onQueryTimed((query) => void saveQueryLog('Remote', query));
  onOperationTimed((operation) => {
    // Don't log writes to the log itself. Each would cause another one.
    if (operation.name !== QueryLogs.name) void saveQueryLog('Local', operation);
  });
}

import { now } from '../platform/clock';
import { CONFIG } from '../shell/constants';
import { logJson, printLog } from '../shell/logger';
import { matchesNothing } from './listFilters';
import { PATIENCE, post } from './post';
import { CONTENT_TYPES, getGraphQLAddress } from './serverAddresses';
import { SessionValues } from './sessionValues';

export type Variables = Readonly<Record<string, unknown>>;

interface GraphQLAnswer<Data> {
  data?: Data | null;
  errors?: readonly { message?: string }[];
}

export type FetchResult<Data> =
  { success: true; data: Data; error?: undefined } | { success: false; data?: Data | undefined; error?: unknown };

/** Timing of one GraphQL call, for the query log. */
export interface TimedQuery {
  name: string;
  type: 'Query' | 'Mutation';
  succeeded: boolean;
  /** In ms since the epoch. `duration` is in ms as well. */
  start: number;
  duration: number;
}

const TIME_ZONE_OFFSET = String(now().getTimezoneOffset());

let reportTimedQuery: ((query: TimedQuery) => void) | undefined;

/** Sets the callback for the query log. It is called after each GraphQL call that got a response. */
export function onQueryTimed(listener: (query: TimedQuery) => void): void {
  reportTimedQuery = listener;
}

/** Encodes text for a header if necessary, because headers can contain only ASCII characters. */
function headerText(text: string): string {
  return /^[\x20-\x7e]*$/.test(text) ? text : encodeURIComponent(text);
}

async function requestHeaders(): Promise<Record<string, string>> {
  const token = (await SessionValues.getServerSessionID()) ?? '';
  const session = (await SessionValues.getUISessionID()) ?? '';
  return {
    'Content-Type': CONTENT_TYPES.JSON,
    ssid: `${token}_${session}`,
    uname: headerText((await SessionValues.getUserName()) ?? ''),
    tz: TIME_ZONE_OFFSET,
    isAppLogin: 'true',
    appVersion: `VYN2 ${CONFIG.BUILD_NUMBER}`,
    VYN: 'true',
  };
}

/** Short lists that the user waits for after a tap. Other lists may be long, so they get a longer timeout. */
const SHORT_LISTS = [
  'ListAllChoiceLists',
  'ListEmployeeCompanies',
  'ListMedProviderSchedules',
  'ListMedProviders',
  'ListMedTimeCodes',
  'ListScheduleStatuses',
  'ListSecurityGroups',
  'listCompanies',
  'listServiceProviders',
];

function patienceFor(document: string): number {
  const name = operationName(document);
  // This is requested right after the session check, while the user is still waiting after the same tap.
  if (name === 'GetHandHeldSession') return PATIENCE.LOGIN;
  const isDownload = /^\s*query/.test(document) && /^list/i.test(name) && !SHORT_LISTS.includes(name);
  return isDownload ? PATIENCE.TRANSFER : PATIENCE.QUESTION;
}

async function send<Data>(query: string, variables: Variables): Promise<GraphQLAnswer<Data>> {
  const body = JSON.stringify({ operationName: operationName(query), query, variables });
  const { isOk, status, text } = await post(
    await getGraphQLAddress(),
    await requestHeaders(),
    body,
    patienceFor(query),
  );
  if (!isOk) throw new Error(`Network error: Response not successful: Received status code ${status}`);
  const answer = JSON.parse(text) as GraphQLAnswer<Data> | null;
  // A captive portal or a proxy may respond instead of the server. In that case, nothing was read or changed.
  if (!answer || !(answer.data || answer.errors?.length)) throw new Error('The answer holds no data');
  return answer;
}

/** Returns the field that a document requests, such as `listResidents`. The response has its data under this name. */
export function rootPropOf(document: string): string {
  return /\{\s*(\w+)/.exec(document)?.[1] ?? '';
}

function emptyAnswer<Data>(document: string): GraphQLAnswer<Data> {
  return { data: { [rootPropOf(document)]: { totalCount: 0, results: [] } } as Data };
}

function operationName(document: string): string {
  return /(?:query|mutation)\s+(\w+)/.exec(document)?.[1] ?? '';
}

/** Returns the part of an error that is safe to log. It never includes the variables, which can contain a password. */
function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : 'unknown failure';
}

interface GraphQLClient {
  /** Sends a request to the server, without using a cache. Throws if the request fails. */
  request<Data>(document: string, variables?: Variables): Promise<GraphQLAnswer<Data>>;
}

function getGraphQLClient(): GraphQLClient {
  return {
    request: async <Data>(document: string, variables: Variables = {}) => {
      // The server may treat an empty list of numbers as no condition, and return the rows of the whole company.
      if (matchesNothing(variables.filters ?? {})) return emptyAnswer<Data>(document);
      try {
        const answer = await send<Data>(document, variables);
        if (answer.errors?.length) {
          printLog('@NetworkInterface', answer.errors.map(({ message }) => message).join('; '));
        }
        return answer;
      } catch (error) {
        printLog('@NetworkInterface', messageOf(error));
        throw error;
      }
    },
  };
}

/** Deletions that the server refuses with a status in the data instead of an error. */
const REFUSABLE_DELETES = ['deleteMedDelivery', 'deleteMedCountLog', 'deleteResVital'];

function isRefusedDelete(data: unknown): boolean {
  const fields = (data ?? {}) as Record<string, { status?: string } | null | undefined>;
  return REFUSABLE_DELETES.some((name) => fields[name]?.status === 'error');
}

async function perform<Data>(
  type: TimedQuery['type'],
  tag: string,
  document: string,
  variables: Variables,
): Promise<FetchResult<Data>> {
  const start = now().getTime();
  try {
    const { data, errors } = await getGraphQLClient().request<Data>(document, variables);
    const isRefused = isRefusedDelete(data);
    const succeeded = !errors?.length && !isRefused;
    reportTimedQuery?.({ name: operationName(document), type, succeeded, start, duration: now().getTime() - start });
    if (errors?.length) return { success: false, error: errors };
    return isRefused ? { success: false, data: data as Data } : { success: true, data: data as Data };
  } catch (error) {
    printLog(`graphql/index: ${tag}`, `ERROR = ${messageOf(error)}`);
    return { success: false, error };
  }
}

export function performGraphQLFetch<Data>(document: string, variables: Variables = {}): Promise<FetchResult<Data>> {
  return perform('Query', 'performGraphQLFetch', document, variables);
}

/** Like `performGraphQLFetch`, but leaves the query out of the query log, and logs failures under the given tag. */
export async function performUntimedFetch<Data>(
  tag: string,
  document: string,
  variables: Variables,
): Promise<FetchResult<Data>> {
  try {
    const { data, errors } = await getGraphQLClient().request<Data>(document, variables);
    if (!errors?.length) return { success: true, data: data as Data };
    logJson(tag, errors);
    return { success: false, error: errors };
  } catch (error) {
    printLog(tag, messageOf(error));
    return { success: false, error };
  }
}

export function performGraphQLMutation<Data>(document: string, variables: Variables = {}): Promise<FetchResult<Data>> {
  return perform('Mutation', 'performGraphQLMutation', document, variables);
}

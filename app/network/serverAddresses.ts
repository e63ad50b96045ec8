import { isToLocal } from '../shell/commonUtils';
import { CONFIG } from '../shell/constants';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { PATIENCE, post } from './post';
import { SessionValues } from './sessionValues';

export const CONTENT_TYPES = {
  JSON: 'application/json',
  URLENCODED_FORM: 'application/x-www-form-urlencoded',
} as const;

const CUSTOM_SERVER = '1';

/**
 * Returns the cloud URL of a data center. The configured host can include a scheme and a port. An IP address has no
 * subdomains, so it is used for every data center.
 */
export function getRestUrl(dataCenter = 'app'): string {
  const [, scheme = 'https://', host = ''] = /^(https?:\/\/)?(.*)$/.exec(CONFIG.cloudHost) ?? [];
  const isIPAddress = /^[\d.]+(:\d+)?$/.test(host);
  return `${scheme}${isIPAddress ? host : `${dataCenter}.${host}`}/api`;
}

function getGraphQLUrl(company: string | null, dataCenter: string | null, path: string): string {
  const code = encodeURIComponent((company ?? 'tarvik').toLowerCase());
  return `${getRestUrl(dataCenter ?? 'app')}/${encodeURIComponent(path)}/${code}/graphql`;
}

/** Whether the company's requests go to the local server that is configured in the settings. */
export async function isLocalServer(company: string | null): Promise<boolean> {
  return (await SessionValues.getSelectedServerOption()) === CUSTOM_SERVER && isToLocal(company);
}

export async function getLocalRestUrl(path: string): Promise<string> {
  return `http://${(await SessionValues.getServer()) ?? ''}:${CONFIG.restPortNumber}${path}`;
}

/** Returns the URL of a REST endpoint for the company that is logged in, or "" if its data center is unknown. */
export async function getURL(path: string): Promise<string> {
  const company = await SessionValues.getCompany();
  if (await isLocalServer(company)) return getLocalRestUrl(path);
  const dataCenter = await SessionValues.getAppDataCenter(company);
  return dataCenter ? `${getRestUrl(dataCenter)}/${encodeURIComponent(company ?? '')}${path}` : '';
}

export function getSyncURL(path = '/emarSyncUploadAPI'): Promise<string> {
  return getURL(path);
}

export function getServicesSyncURL(path = '/vynSchedulePutAPI'): Promise<string> {
  return getURL(path);
}

async function getSubscriptionPath(): Promise<string> {
  const path = await getKeyValue(ASYNC_STORAGE_CONSTANTS.SUBSCRIPTION_PATH);
  return path ? path : 'graphql';
}

export async function getGraphQLAddress(): Promise<string> {
  const company = await SessionValues.getCompany();
  if (await isLocalServer(company)) {
    return `http://${(await SessionValues.getServer()) ?? ''}:${CONFIG.graphqlPortNumber}/graphql`;
  }
  return getGraphQLUrl(company, await SessionValues.getAppDataCenter(company), await getSubscriptionPath());
}

function buildPostRequestHeaders(isJson = false): Record<string, string> {
  return {
    Accept: '*/*',
    'Accept-Language': 'en-GB,en-US;q=0.8,en;q=0.6',
    'Content-Type': isJson ? CONTENT_TYPES.JSON : CONTENT_TYPES.URLENCODED_FORM,
  };
}

/** Posts a form and parses the response as JSON. Throws on any failure. */
export async function postForm<Answer>(
  url: string,
  fields: Readonly<Record<string, string | null>>,
  patience?: number,
): Promise<Answer> {
  const body = Object.entries(fields)
    .map(([name, value]) => `${name}=${encodeURIComponent(value ?? '')}`)
    .join('&');
  return JSON.parse((await post(url, buildPostRequestHeaders(), body, patience)).text) as Answer;
}

/** Posts a JSON body that uploads or requests many rows, with a long timeout. Throws on any failure. */
export async function postJSON<Answer>(url: string, body: object): Promise<Answer> {
  const answer = await post(url, buildPostRequestHeaders(true), JSON.stringify(body), PATIENCE.TRANSFER);
  return JSON.parse(answer.text) as Answer;
}

import type { World } from './world';

const DATA_CENTERS = ['app', 'app2', 'app4', 'app3'];

/** `rest` serves the cloud and the local server's REST calls. `graphql` serves the local server's GraphQL calls. */
export type Port = 'rest' | 'graphql';

export interface Destination {
  endpoint: string;
  /** Whether the company exists in the addressed data center. */
  isHere: boolean;
}

/**
 * Whether the addressed data center has the company. The host's first label is the data center's name. Any other host,
 * such as 127.0.0.1, stands for all data centers.
 */
function holdsCompany(world: World, host: string, company: string): boolean {
  const label = host.split('.')[0] ?? '';
  return company === world.community.company && (!DATA_CENTERS.includes(label) || label === world.community.dataCenter);
}

/**
 * Finds the endpoint for a request. Cloud paths start with "/api" and contain the company code, in lowercase for
 * GraphQL and in uppercase otherwise. A path of the local server is just the endpoint, and works for any company.
 */
export function findDestination(world: World, port: Port, host: string, path: string): Destination | undefined {
  const [first = '', ...rest] = path.split('/').slice(1).map(decodeURIComponent);
  const endpoint = `/${rest.at(-1) ?? first}`;
  const isGraphQL = endpoint === '/graphql';
  if (first !== 'api') {
    return rest.length === 0 && isGraphQL === (port === 'graphql') ? { endpoint, isHere: true } : undefined;
  }
  const written = (isGraphQL ? rest[1] : rest[0]) ?? '';
  const company = written.toUpperCase();
  if (port === 'graphql' || written !== (isGraphQL ? written.toLowerCase() : company)) return undefined;
  return { endpoint, isHere: holdsCompany(world, host, company) };
}

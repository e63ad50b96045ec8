import type { World } from './world';

const DATA_CENTERS = ['app', 'app2', 'app4', 'app3'];

/** One port serves the cloud and the local server's REST calls, the other the local server's GraphQL. */
export type Port = 'rest' | 'graphql';

export interface Destination {
  endpoint: string;
  /** Whether the addressed data center has the company. */
  isHere: boolean;
}

/** The host's first label names the data center. Any other host, such as 127.0.0.1, stands for all of them. */
function holdsCompany(world: World, host: string, company: string): boolean {
  const label = host.split('.')[0] ?? '';
  return company === world.community.company && (!DATA_CENTERS.includes(label) || label === world.community.dataCenter);
}

/**
 * Cloud paths start with "/api" and contain the company code: in lowercase for GraphQL, otherwise in uppercase. A path
 * of the local server is just the endpoint, and works for any company.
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

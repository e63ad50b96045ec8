import type { World } from './world';

const DATA_CENTERS = ['app', 'app2', 'app4', 'app3'];

/** The server listens for REST and the whole cloud on one port, and for the local server's GraphQL on another. */
export type Port = 'rest' | 'graphql';

export interface Destination {
  endpoint: string;
  /** Whether this data centre holds the company. */
  isHere: boolean;
}

/** A data centre is told by the host's first label; any other host, such as 127.0.0.1, stands for all of them. */
function holdsCompany(world: World, host: string, company: string): boolean {
  const label = host.split('.')[0] ?? '';
  return company === world.community.company && (!DATA_CENTERS.includes(label) || label === world.community.dataCenter);
}

/**
 * The cloud has its paths under "/api", with the company in capitals, or in small letters before "/graphql". The local
 * server has the bare endpoints and serves whichever company asks.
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

import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface ServerOptions {
  /** 0 takes any free port. */
  restPort: number;
  graphqlPort: number;
}

export interface RunningServer {
  restPort: number;
  graphqlPort: number;
  stop: () => Promise<void>;
}

function listen(port: number): Promise<Server> {
  const server = createServer((_request, response) => {
    response.writeHead(404, { 'Content-Type': 'application/json', 'Access-Control-Allow-Origin': '*' });
    response.end(JSON.stringify({ success: false, error: 'Not found' }));
  });
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, () => {
      resolve(server);
    });
  });
}

export async function startServer({ restPort, graphqlPort }: ServerOptions): Promise<RunningServer> {
  const servers = [await listen(restPort), await listen(graphqlPort)] as const;
  const [rest, graphql] = servers;
  return {
    restPort: (rest.address() as AddressInfo).port,
    graphqlPort: (graphql.address() as AddressInfo).port,
    stop: async () => {
      for (const server of servers) {
        server.closeAllConnections();
        await new Promise((resolve) => server.close(resolve));
      }
    },
  };
}

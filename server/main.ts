import { parseArgs } from 'node:util';

import { readCommunity } from './community';
import { largeCommunity } from './demo/largeCommunity';
import { startServer } from './server';
import { WallTime } from './wallClock';

const { values } = parseArgs({
  options: {
    data: { type: 'string' },
    now: { type: 'string' },
    large: { type: 'boolean', default: false },
    'rest-port': { type: 'string', default: '8081' },
    'graphql-port': { type: 'string', default: '3010' },
  },
});

const now = values.now === undefined ? WallTime.inZone('America/Chicago') : WallTime.read(values.now);
const community = values.data === undefined ? undefined : readCommunity(values.data);
const { restPort, graphqlPort, control } = await startServer({
  restPort: Number(values['rest-port']),
  graphqlPort: Number(values['graphql-port']),
  community: values.large ? largeCommunity(now) : community,
  now: now.text(),
});
const { company, users } = control.world.community;
console.log(`Server: REST on port ${restPort}, GraphQL on port ${graphqlPort}`);
console.log(`Login: company ${company}, user ${users[0]?.userName ?? ''}, password ${users[0]?.password ?? ''}`);

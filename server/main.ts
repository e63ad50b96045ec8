import { parseArgs } from 'node:util';

import { loginText } from './community';
import { largeCommunity } from './demo/largeCommunity';
import { startOrEnd } from './startOrEnd';

const { values } = parseArgs({
  options: {
    data: { type: 'string' },
    now: { type: 'string' },
    still: { type: 'boolean', default: false },
    large: { type: 'boolean', default: false },
    'rest-port': { type: 'string', default: '8081' },
    'graphql-port': { type: 'string', default: '3010' },
  },
});

const { restPort, graphqlPort, control } = await startOrEnd({
  restPort: Number(values['rest-port']),
  graphqlPort: Number(values['graphql-port']),
  ...(values.large && { community: largeCommunity }),
  data: values.data,
  now: values.now,
  isClockStill: values.still,
});
console.log(`Server: REST on port ${restPort}, GraphQL on port ${graphqlPort}`);
console.log(`Login: ${loginText(control.world.community)}`);

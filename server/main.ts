import { startServer } from './server';

const { restPort, graphqlPort } = await startServer({ restPort: 8081, graphqlPort: 3010 });
console.log(`Server: REST on port ${restPort}, GraphQL on port ${graphqlPort}`);

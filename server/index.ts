import { parseArgs } from 'node:util';
import { startServers } from './start';

const { port, page, demo } = parseArgs({
  options: { port: { type: 'string', default: '4100' }, page: { type: 'string' }, demo: { type: 'boolean' } },
}).values;

const { url } = await startServers({ port: Number(port), page, demo }).catch((error) => {
  console.error(error.message);
  process.exit(1);
});
console.info(url);

import { parseArgs } from 'node:util';
import { startServers } from './start';

// The terminal may be closed, and a program that reads the output may end.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

const { port, ...options } = parseArgs({
  options: {
    port: { type: 'string', default: '4100' },
    page: { type: 'string' },
    demo: { type: 'boolean' },
    data: { type: 'string' },
  },
}).values;

const { url } = await startServers({ ...options, port: Number(port) }).catch((error) => {
  console.error(error.message);
  process.exit(1);
});
// By itself a signal ends the process without saving the last changes.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit());
console.info(url);

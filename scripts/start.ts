import { type ChildProcess, spawn } from 'node:child_process';
import { DEMO_ACCOUNTS } from '../server/demo';
import { startServers } from '../server/start';
import { freePort } from './ports';

const MINUTE = 60_000;

/** Serves the app with live reload, its settings pointing at the local servers. */
function serveApp(port: number, servers: string): ChildProcess {
  return spawn('expo', ['start', '--port', String(port)], {
    shell: process.platform === 'win32',
    stdio: ['ignore', 'ignore', 'inherit'],
    env: {
      ...process.env,
      EXPO_OFFLINE: '1',
      EXPO_NO_TELEMETRY: '1',
      EXPO_PUBLIC_HOMESERVER: servers,
      EXPO_PUBLIC_PRODUCT_API: servers,
    },
  });
}

/** Waits until the page answers, its program included, so that the browser opens on a finished app. */
async function ready(address: string): Promise<void> {
  const end = Date.now() + 5 * MINUTE;
  while (Date.now() < end) {
    const page = await fetch(address).then(
      (reply) => reply.text(),
      () => '',
    );
    const program = page.match(/<script src="([^"]+)"/)?.[1];
    if (program) return void (await fetch(new URL(program, address)).then((reply) => reply.arrayBuffer()));
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
  throw new Error(`The app did not answer at ${address}.`);
}

function openBrowser(address: string): void {
  const opener = { darwin: 'open', win32: 'start' }[process.platform as string] ?? 'xdg-open';
  spawn(opener, [address], { shell: process.platform === 'win32', stdio: 'ignore' }).on('error', () => {});
}

const servers = await startServers({ port: await freePort(4100), demo: true });
const port = await freePort(8081);
const app = serveApp(port, servers.url);
const end = () => {
  app.kill();
  process.exit();
};
process.on('SIGINT', end).on('SIGTERM', end);
app.on('exit', (code) => process.exit(code ?? 0));

const address = `http://localhost:${port}`;
console.info('Building the app…');
await ready(address);
console.info(`
Vorla is open at ${address} (servers: ${servers.url}).
${DEMO_ACCOUNTS.map(({ nick, password }) => `  ${nick}, password: ${password}`).join('\n')}
Ctrl-C ends everything.`);
openBrowser(address);

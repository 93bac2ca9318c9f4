import { type ChildProcess, spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { parseArgs } from 'node:util';
import { DEMO_INVITE } from '../server/demo/channels';
import { DEMO_ACCOUNTS } from '../server/demo/people';
import { SAFETY_ACCOUNTS } from '../server/demo/safety';
import type { MediaSettings } from '../server/product/calls/mediaRooms';
import { LOCAL_SERVICE_PASSWORD } from '../server/product/services';
import { startProduct, startServers } from '../server/start';
import { MINUTE } from '../src/base/calendar';
import { pause } from '../src/base/promises';

const { HOMESERVER, SERVICE_PASSWORD, LIVEKIT_URL, LIVEKIT_API_KEY, LIVEKIT_API_SECRET } = process.env;
const homeserver = HOMESERVER?.replace(/\/+$/, '');
const { fresh } = parseArgs({ options: { fresh: { type: 'boolean' } } }).values;

function livekitSettings(): MediaSettings | undefined {
  if (!LIVEKIT_URL) return;
  if (!LIVEKIT_API_KEY || !LIVEKIT_API_SECRET)
    throw new Error('LIVEKIT_URL needs LIVEKIT_API_KEY and LIVEKIT_API_SECRET.');
  return { url: LIVEKIT_URL, apiKey: LIVEKIT_API_KEY, apiSecret: LIVEKIT_API_SECRET };
}

/** Both servers, or only the product API where a homeserver is named. Each homeserver has a folder of its own. */
async function serve(port: number, appOrigin: string) {
  const livekit = livekitSettings();
  if (!homeserver) return startServers({ port, appOrigin, livekit, data: '.data/local', fresh, demo: true });
  if (!URL.canParse(homeserver) || !/^https?:/.test(homeserver))
    throw new Error('HOMESERVER must be an address such as http://localhost:8008.');
  const { host, hostname } = new URL(homeserver);
  const isLocal = ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  const servicePassword = SERVICE_PASSWORD || (isLocal && LOCAL_SERVICE_PASSWORD);
  if (!servicePassword) throw new Error(`Set SERVICE_PASSWORD to the password of the network's accounts on ${host}.`);
  const data = `.data/${host.replace(/[^\w.]/g, '-')}`;
  return startProduct({ port, livekit, data, fresh, homeserver, servicePassword }).catch((error) => {
    throw new Error(`The product API can't start beside ${homeserver}: ${error.message}`, { cause: error.cause });
  });
}

const isFree = (port: number) =>
  new Promise<boolean>((resolve) => {
    const probe = createServer();
    probe.once('error', () => resolve(false));
    probe.listen(port, () => probe.close(() => resolve(true)));
  });

/**
 * Takes the first free port for the servers, and its pair for the app. Expo binds that only seconds later, so the first
 * stands for both when two of us start at the same moment.
 */
async function open() {
  for (let step = 0; step < 100; step += 1) {
    const port = 8081 + step;
    if (!(await isFree(port))) continue;
    const address = `http://localhost:${port}`;
    try {
      return { port, address, servers: await serve(4100 + step, address) };
    } catch (error) {
      if ((error as { cause?: NodeJS.ErrnoException }).cause?.code !== 'EADDRINUSE') throw error;
    }
  }
  throw new Error('Ports 8081 to 8180 and 4100 to 4199 are all taken.');
}

/**
 * Serves the app with live reload, its settings pointing at the local servers. That includes its source, so only this
 * computer gets it.
 */
function serveApp(port: number, servers: string): ChildProcess {
  return spawn('expo', ['start', '--port', String(port), '--host', 'localhost'], {
    shell: process.platform === 'win32',
    stdio: ['ignore', 'ignore', 'inherit'],
    env: {
      ...process.env,
      EXPO_OFFLINE: '1',
      EXPO_NO_TELEMETRY: '1',
      // Else a debugger for phones is downloaded in the background.
      EXPO_UNSTABLE_HEADLESS: '1',
      // One bundle with every screen: a lazy one would be built only when somebody opens its screen.
      EXPO_NO_METRO_LAZY: '1',
      EXPO_PUBLIC_HOMESERVER: homeserver || servers,
      EXPO_PUBLIC_HOMESERVERS: '',
      EXPO_PUBLIC_PRODUCT_API: servers,
      EXPO_PUBLIC_GIF_MIRROR: servers,
      EXPO_PUBLIC_IRC_RELAY: homeserver ? '' : servers,
      EXPO_PUBLIC_LIVEKIT_URL: LIVEKIT_URL || servers.replace('http', 'ws'),
    },
  });
}

/**
 * Polls until the page and its bundle are served, so that the browser opens on a finished app. It asks by number, since
 * `localhost` may mean `::1` alone.
 */
async function ready(port: number): Promise<void> {
  const address = `http://127.0.0.1:${port}`;
  const end = Date.now() + 5 * MINUTE;
  while (Date.now() < end) {
    const page = await fetch(address).then(
      (reply) => reply.text(),
      () => '',
    );
    const program = page.match(/<script src="([^"]+)"/)?.[1];
    if (program) {
      const reply = await fetch(new URL(program, address));
      const built = await reply.text();
      if (reply.ok) return;
      throw new Error(`The app can't be built: ${built.slice(0, 2000)}`);
    }
    await pause(200);
  }
  throw new Error(`The app did not answer at ${address}.`);
}

function openBrowser(address: string): void {
  const opener = { darwin: 'open', win32: 'start' }[process.platform as string] ?? 'xdg-open';
  spawn(opener, [address], { shell: process.platform === 'win32', stdio: 'ignore' }).on('error', () => {});
}

function fail(error: Error): never {
  console.error(error.message);
  process.exit(1);
}

// The terminal may be closed, and a program that reads the output may end.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

const { port, address, servers } = await open().catch(fail);
const app = serveApp(port, servers.url);
process.on('exit', () => app.kill());
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit());
app.on('exit', (code) => process.exit(code ?? 0));

console.info('Building the app…');
await ready(port).catch(fail);
const accounts = [
  ...DEMO_ACCOUNTS.map(({ nick, password }) => `  ${nick}, password: ${password}`),
  ...SAFETY_ACCOUNTS.map(({ nick, password, who }) => `  ${nick}, password: ${password} (${who})`),
].join('\n');
console.info(`
Vorla is open at ${address} (servers: ${servers.url}).
${homeserver ? `  Sign in with an account of ${homeserver}.` : `${accounts}\nAn invite link for newcomers: ${address}/c/${DEMO_INVITE}`}
Ctrl-C ends everything. The data stays in .data/; \`npm start -- --fresh\` begins again.`);
openBrowser(address);

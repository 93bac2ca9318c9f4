import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { connect } from 'node:tls';
import type { PartnerNetwork } from '../../src/irc/partnerNetwork';
import { IrcNetwork } from './network';
import { type IrcServer, listenIrc } from './server';

const UNPACKED = resolve('node_modules/.cache/inspircd');

const run = (cwd: string, command: string, ...args: string[]) => execFileSync(command, args, { cwd, stdio: 'pipe' });

/** The folder of Debian's InspIRCd, downloaded once and unpacked, not installed. Undefined only without apt. */
export function findInspircd(): string | undefined {
  if (existsSync(UNPACKED)) return UNPACKED;
  if (!existsSync('/usr/bin/apt-get')) return undefined;
  mkdirSync(resolve(UNPACKED, '..'), { recursive: true });
  const work = mkdtempSync(`${UNPACKED}-`);
  if (spawnSync('apt-get', ['download', 'inspircd'], { cwd: work }).status) {
    // Package lists of its own: a fresh machine has none, and updating the system's needs root and their one lock.
    mkdirSync(join(work, 'lists/partial'), { recursive: true });
    const own = ['-o', `Dir::State::Lists=${work}/lists`, '-o', `Dir::Cache=${work}`, '-o', 'Acquire::Retries=3'];
    run(work, 'apt-get', ...own, 'update', '-qq');
    run(work, 'apt-get', ...own, 'download', 'inspircd');
  }
  run(work, 'dpkg', '-x', readdirSync(work).find((name) => name.endsWith('.deb'))!, 'files');
  try {
    renameSync(join(work, 'files'), UNPACKED);
  } catch (error) {
    // A race: another test may have unpacked it first.
    if (!existsSync(UNPACKED)) throw error;
  }
  rmSync(work, { recursive: true });
  return UNPACKED;
}

export interface Certificate {
  key: string;
  cert: string;
}

function inScratch<T>(work: (folder: string) => T): [result: T, clean: () => void] {
  const folder = mkdtempSync(join(tmpdir(), 'vorla-irc-'));
  return [work(folder), () => rmSync(folder, { recursive: true, force: true })];
}

/** A self-signed certificate. */
export function certificate(names = 'IP:127.0.0.1'): Certificate {
  const [made, clean] = inScratch((folder) => {
    const request = 'req -x509 -newkey rsa:2048 -nodes -days 2 -keyout key.pem -out cert.pem -subj /CN=irc.test';
    run(folder, 'openssl', ...request.split(' '), '-addext', `subjectAltName=${names}`);
    return { key: readFileSync(join(folder, 'key.pem'), 'utf8'), cert: readFileSync(join(folder, 'cert.pem'), 'utf8') };
  });
  clean();
  return made;
}

/** Undefined when another program has taken the port. */
async function runInspircd(files: string, { key, cert }: Certificate, port: number): Promise<IrcServer | undefined> {
  const [config, clean] = inScratch((folder) => {
    const write = (name: string, content: string) => {
      writeFileSync(join(folder, name), content);
      return join(folder, name);
    };
    const settings = `<server name="irc.test"><path moduledir="${files}/usr/lib/inspircd/modules">
      <connect allow="*" resolvehostnames="no" localmax="99" globalmax="99" recvq="3K">
      <options defaultmodes="not">
      <module name="cap"><module name="ircv3_servertime"><module name="ircv3_ctctags"><module name="ssl_gnutls">
      <sslprofile name="t" provider="gnutls" certfile="${write('cert.pem', cert)}" keyfile="${write('key.pem', key)}">
      <bind address="127.0.0.1" port="${port}" sslprofile="t">`;
    return write('inspircd.conf', settings);
  });
  const options = ['--nofork', '--runasroot', '--nopid', '--nolog', '--config', config];
  const child = spawn(join(files, 'usr/sbin/inspircd'), options, { stdio: ['ignore', 'pipe', 'inherit'] });
  const ended = once(child, 'exit');
  const kill = () => child.kill('SIGKILL');
  process.once('exit', kill);
  const stop = async () => {
    process.off('exit', kill);
    kill();
    await ended;
    clean();
  };
  let said = '';
  await new Promise<void>((running, failed) => {
    child.stdout.on('data', (chunk) => {
      said += chunk;
      if (said.includes('is now running')) running();
    });
    ended.then(() => failed(new Error(`InspIRCd did not start:\n${said}`)), failed);
  });
  if (!said.includes('failed to bind')) return { port, stop };
  await stop();
}

/** A real IRC server behind TLS, with our own as the fallback where InspIRCd can't be had. Port 0 picks a free one. */
export async function startIrc(tls: Certificate, port = 0): Promise<IrcServer> {
  const files = findInspircd();
  const own = await listenIrc(new IrcNetwork(), port, tls);
  if (!files) return own;
  await own.stop();
  return (await runInspircd(files, tls, own.port)) ?? startIrc(tls, port);
}

/** A partner network's record, as the staff would list it, for the IRC server at this port. */
export const testNetwork = (porta: number, more: Partial<PartnerNetwork> = {}): PartnerNetwork => ({
  id: 'teste',
  nome: 'Rede Teste',
  host: '127.0.0.1',
  porta,
  tls: true,
  canais: ['#sala', '#outra'],
  permitePv: true,
  bloquearJanelaAoConectar: false,
  bloquearJanelaAoEntrar: false,
  ...more,
});

export interface PlainClient {
  send(...lines: string[]): void;
  /** Waits for a line that matches and that no earlier call has returned. */
  hears(pattern: RegExp): Promise<string>;
  heard: string[];
  end(): void;
}

/** Connects an IRC client that shares no code with the app, and joins these channels. */
export async function plainClient(port: number, nick: string, ...channels: string[]): Promise<PlainClient> {
  const socket = connect({ host: '127.0.0.1', port, rejectUnauthorized: false });
  const heard: string[] = [];
  const unread: string[] = [];
  const send = (...lines: string[]) => void socket.write(lines.map((line) => `${line}\r\n`).join(''));
  const lines = createInterface({ input: socket, crlfDelay: Infinity }).on('error', () => socket.destroy());
  lines.on('line', (line) => {
    if (line.startsWith('PING')) return send(line.replace('PING', 'PONG'));
    heard.push(line);
    unread.push(line);
  });
  const hears = async (pattern: RegExp) => {
    const signal = AbortSignal.timeout(30_000);
    for (;;) {
      const at = unread.findIndex((line) => pattern.test(line));
      if (at >= 0) return unread.splice(at, 1)[0]!;
      await once(lines, 'line', { signal }).catch(() => {
        throw new Error(`${nick} never heard ${pattern}, only:\n${unread.slice(-20).join('\n')}`);
      });
    }
  };
  send(`NICK ${nick}`, `USER u 0 * :${nick}`);
  await hears(/ 001 /);
  for (const channel of channels) {
    send(`JOIN ${channel}`);
    await hears(/ 366 /);
  }
  return { send, hears, heard, end: () => socket.destroy() };
}

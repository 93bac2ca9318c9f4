/*
 * Runs the transport over a fake TCP library, so that a test decides when a socket opens,
 * receives, fails or finishes a write. `connecting` gathers lines and statuses in one list, in the
 * order they arrive. The first test instead reads the library's Java source.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { setImmediate as turn } from 'node:timers/promises';
import { beforeEach, expect, it, vi } from 'vitest';
import { criaTransporte } from '../irc/services/transport';
import { system } from './standIns/system.testing';

class FakeSocket extends EventEmitter {
  destroyed = false;
  writes: { text: string; done(): void }[] = [];
  /**
   * Keeps the callback instead of calling it, so a write stays pending until the test calls
   * `done`.
   */
  write = (text: string, _: string, done: () => void) => this.writes.push({ text, done });
  destroy = () => Object.assign(this, { destroyed: true });
}

const sockets: FakeSocket[] = [];

system.modules.TcpSockets = {};
vi.mock('react-native-tcp-socket', () => ({
  default: {
    connectTLS(_: object, opened: () => void) {
      // Emitting `open` runs the callback that the real library would call once connected.
      sockets.push(new FakeSocket().on('open', opened));
      return sockets.at(-1);
    },
  },
}));

beforeEach(() => void sockets.splice(0));

function connecting() {
  const events: unknown[] = [];
  const transport = criaTransporte()!;
  transport.onLinha((line) => events.push(line));
  transport.onStatus((status) => events.push(status));
  const connect = () => {
    transport.conectar({ host: 'irc.test', porta: 6697, tls: true });
    return sockets.at(-1)!;
  };
  return { transport, events, connect };
}

it('has the library check whose certificate it is, before the handshake', () => {
  const client =
    'node_modules/react-native-tcp-socket/android/src/main/java/com/asterinet/react/tcpsocket/TcpSocketClient.java';
  // With the `s` flag `.*` crosses lines, so this matches only when the four calls stand in this
  // order.
  expect(readFileSync(client, 'utf8')).toMatch(
    /SNIHostName\(address\).*setEndpointIdentificationAlgorithm\("HTTPS"\).*setSSLParameters.*socket\.connect\(/s,
  );
});

it('lets the goodbye out before it closes', async () => {
  const { transport, connect } = connecting();
  const socket = connect();
  socket.emit('open');
  transport.enviar('QUIT :Até\r\nlogo');
  transport.fechar();
  // `destroy` waits on promises, so the event loop needs a turn before its effect could show.
  await turn();
  // The line break inside the text is gone, so it can't start a second command. The socket stays
  // open because the write is still pending.
  expect([socket.writes[0]!.text, socket.destroyed]).toEqual(['QUIT :Atélogo\r\n', false]);
  socket.writes[0]!.done();
  await turn();
  expect(socket.destroyed).toBe(true);
});

it('ends the old socket at a new connection, hears no more of it, and tells of an end once', async () => {
  const { events, connect } = connecting();
  const old = connect();
  // Half a line, without its end: it must not be joined to what the next socket receives.
  old.emit('data', Buffer.from('meia '));
  const socket = connect();
  for (const event of ['open', 'data', 'error', 'close']) old.emit(event, 'velha\n');
  socket.emit('open');
  socket.emit('data', Buffer.from('nova\n'));
  socket.emit('error', 'caiu');
  socket.emit('close');
  expect(old.destroyed).toBe(true);
  // The `close` that follows the error adds no second status.
  expect(events).toEqual([{ estado: 'aberto' }, 'nova', { estado: 'erro', detalhe: 'caiu' }]);
});

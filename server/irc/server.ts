import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { createServer as createTlsServer, type TlsOptions } from 'node:tls';
import { DivisorBytes, linhaSegura } from '../../src/irc/wire';
import type { IrcNetwork } from './network';

export interface IrcServer {
  port: number;
  /** Closes the server and drops all connections. */
  stop(): Promise<void>;
}

/** Listens for IRC clients on this computer; port 0 picks a free one. */
export async function listenIrc(network: IrcNetwork, port = 0, tls?: TlsOptions): Promise<IrcServer> {
  const sockets = new Set<Socket>();
  const serve = (socket: Socket) => {
    const splitter = new DivisorBytes();
    const { say, drop } = network.connect(
      (line) => socket.writable && socket.write(`${linhaSegura(line)}\r\n`),
      () => socket.end(),
    );
    socket.on('data', (chunk: Buffer) => {
      for (const line of splitter.push(chunk)) say(line);
    });
    socket.on('error', () => socket.destroy()).on('close', drop);
  };
  const server = tls ? createTlsServer(tls, serve) : createServer(serve);
  server.on('connection', (socket: Socket) => sockets.add(socket.on('close', () => sockets.delete(socket))));
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return {
    port: (server.address() as AddressInfo).port,
    async stop() {
      for (const socket of sockets) socket.destroy();
      await new Promise((closed) => server.close(closed));
    },
  };
}

import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { serve } from '@hono/node-server';

/** Takes over a connection that asks to become a WebSocket. */
export type Upgrade = (request: IncomingMessage, stream: Duplex, head: Buffer) => unknown;

export interface Listening {
  url: string;
  /** Ends the listener and all that wait, at once. */
  stop(): Promise<void>;
}

/** Answers requests of this computer at the port; 0 takes a free one. `sockets` are by path. */
export function listen(
  fetch: (request: Request) => Response | Promise<Response>,
  port = 0,
  sockets: Record<string, Upgrade> = {},
): Promise<Listening> {
  const upgraded = new Set<Duplex>();
  return new Promise((resolve, reject) => {
    // An idle connection that the server ends may be the one on which the next request has just gone out.
    const serverOptions = { keepAliveTimeout: 0 };
    const server = serve({ fetch, port, hostname: '127.0.0.1', serverOptions }, (address) =>
      resolve({
        url: `http://127.0.0.1:${address.port}`,
        stop: () =>
          new Promise((stopped) => {
            server.close(() => stopped());
            if ('closeAllConnections' in server) server.closeAllConnections();
            for (const stream of upgraded) stream.destroy();
          }),
      }),
    );
    server.on('upgrade', (request: IncomingMessage, stream: Duplex, head: Buffer) => {
      upgraded.add(stream.on('error', () => stream.destroy()).on('close', () => upgraded.delete(stream)));
      const [, upgrade] = Object.entries(sockets).find(([path]) => path === request.url?.split('?')[0]) ?? [];
      if (upgrade) upgrade(request, stream, head);
      else stream.end('HTTP/1.1 404 Not Found\r\n\r\n');
    });
    server.on('error', (error: NodeJS.ErrnoException) =>
      reject(error.code === 'EADDRINUSE' ? new Error(`Port ${port} is taken by another program.`) : error),
    );
  });
}

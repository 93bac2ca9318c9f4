import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { serve } from '@hono/node-server';

/** Handles a connection's upgrade to a WebSocket. */
export type Upgrade = (request: IncomingMessage, stream: Duplex, head: Buffer) => unknown;

export interface Listening {
  url: string;
  /** Closes the listener and all its connections at once, waiting requests included. */
  stop(): Promise<void>;
}

/** Serves HTTP to this computer only; port 0 picks a free one. `sockets` maps a path to its WebSocket handler. */
export function listen(
  fetch: (request: Request) => Response | Promise<Response>,
  port = 0,
  sockets: Record<string, Upgrade> = {},
): Promise<Listening> {
  const upgraded = new Set<Duplex>();
  return new Promise((resolve, reject) => {
    // Avoids a race: the client may have just sent its next request on the idle connection that the server closes.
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
    // Else a browser's cache still has the answers after a sign-out. Those that may be kept say so themselves.
    server.prependListener('request', (_: unknown, answer: ServerResponse) => {
      answer.setHeader('cache-control', 'no-store');
    });
    server.on('upgrade', (request: IncomingMessage, stream: Duplex, head: Buffer) => {
      upgraded.add(stream.on('error', () => stream.destroy()).on('close', () => upgraded.delete(stream)));
      const [, upgrade] = Object.entries(sockets).find(([path]) => path === request.url?.split('?')[0]) ?? [];
      if (upgrade) upgrade(request, stream, head);
      else stream.end('HTTP/1.1 404 Not Found\r\n\r\n');
    });
    server.on('error', (error: NodeJS.ErrnoException) =>
      reject(
        error.code === 'EADDRINUSE' ? new Error(`Port ${port} is taken by another program.`, { cause: error }) : error,
      ),
    );
  });
}

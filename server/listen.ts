import { serve } from '@hono/node-server';

export interface Listening {
  url: string;
  /** Ends the listener and all that wait, at once. */
  stop(): Promise<void>;
}

/** Answers requests of this computer at the port; 0 takes a free one. */
export function listen(fetch: (request: Request) => Response | Promise<Response>, port = 0): Promise<Listening> {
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
          }),
      }),
    );
    server.on('error', (error: NodeJS.ErrnoException) =>
      reject(error.code === 'EADDRINUSE' ? new Error(`Port ${port} is taken by another program.`) : error),
    );
  });
}

import { isRunningInExpoGo } from 'expo';
import { NativeModules } from 'react-native';
import TcpSocket from 'react-native-tcp-socket';
import { ignore } from '../base/ignore';
import { within } from '../base/promises';

/** A phone connects to the host itself; a browser names the network to the relay, which checks the account's token. */
export interface SocketTarget {
  host: string;
  port: number;
  tls: boolean;
  network: string;
  token: string;
}

export interface SocketEvents {
  /** After the TLS handshake, where there is one. */
  open(): void;
  data(chunk: Uint8Array): void;
  error(message: string): void;
  close(): void;
}

export interface RawSocket {
  write(text: string): void;
  /** Closes the socket once pending writes are flushed. */
  destroy(): void;
}

const CONNECT_MS = 20_000;
/** The timeout for flushing the last write before a socket closes. */
const LAST_WRITE_MS = 2000;

/** Why this build or device has no sockets; empty when it has them. */
export function socketProblem(): string {
  if (isRunningInExpoGo())
    return 'Outras redes não funciona no Expo Go: precisa de um build nativo do Vorla (dev client).';
  if (NativeModules.TcpSockets) return '';
  return 'Este build do Vorla não inclui o socket nativo de Outras redes. Instale um build novo (dev client).';
}

/** The library checks the certificate's host name only when patched by `scripts/patchSocket.js`. */
export function openSocket({ host, port, tls }: SocketTarget, on: SocketEvents): RawSocket {
  let isOpen = false;
  let isEnding = false;
  let written: Promise<unknown> = Promise.resolve();
  const opened = () => {
    isOpen = true;
    if (isEnding) socket.destroy();
    else on.open();
  };
  const options = { host, port, connectTimeout: CONNECT_MS };
  const socket = tls ? TcpSocket.connectTLS(options, opened) : TcpSocket.createConnection(options, opened);
  socket.on('data', (chunk) => on.data(typeof chunk === 'string' ? new TextEncoder().encode(chunk) : chunk));
  // Whatever its types say, the library reports a string.
  socket.on('error', (error: Error | string) => on.error(typeof error === 'string' ? error : error?.message));
  socket.on('close', on.close);
  return {
    write(text) {
      if (isOpen && !socket.destroyed) written = new Promise((done) => socket.write(text, 'utf8', done));
    },
    // The native side writes and closes on different threads (a race), and crashes over a socket it doesn't know yet.
    destroy() {
      isEnding = true;
      if (isOpen) ignore(within(LAST_WRITE_MS, written).then(() => socket.destroy()));
    },
  };
}

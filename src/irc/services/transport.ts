/*
 * Carries text lines between one IRC server and two listeners, over a socket that the platform
 * opens. Incoming chunks pass through a splitter made anew for each connection, and outgoing lines
 * get their line end here. The variable held names the current socket, and every callback compares
 * itself with it, so events of a replaced or closed socket go nowhere.
 */
import { openSocket, type RawSocket, socketProblem } from '../../platform/socket';
import { normalizaHost } from '../codec';
import { DivisorBytes, linhaSegura } from '../wire';

export interface TransportStatus {
  estado: 'aberto' | 'erro' | 'fechado';
  detalhe?: string;
}

/** Whole lines to and from one server. Each kind of event has one listener, the newest. */
export interface IrcTransport {
  onLinha(listener: (line: string) => void): void;
  onStatus(listener: (status: TransportStatus) => void): void;
  /** Closes the previous connection first, and reports nothing more of it. */
  conectar(server: { host: string; porta: number; tls: boolean; redeId?: string }): void;
  enviar(line: string): void;
  fechar(): void;
}

export const motivoIndisponivel = socketProblem;

export const transporteDisponivel = (): boolean => !socketProblem();

/** `token` is the account's, for a browser's relay; no network ever gets it. */
export function criaTransporte(token: () => string = () => ''): IrcTransport | null {
  if (!transporteDisponivel()) return null;
  let onLine = (_: string) => {};
  let onStatus = (_: TransportStatus) => {};
  let held: RawSocket | undefined;

  const fechar = () => {
    const socket = held;
    // Cleared before the destroy, so that a close event set off by it no longer passes the check
    // in end.
    held = undefined;
    socket?.destroy();
  };
  return {
    onLinha(listener) {
      onLine = listener;
    },
    onStatus(listener) {
      onStatus = listener;
    },
    conectar({ host, porta, tls, redeId = '' }) {
      fechar();
      const splitter = new DivisorBytes();
      const end = (status: TransportStatus) => {
        // An error followed by a close is reported once: the first of them empties held.
        if (held !== socket) return;
        fechar();
        onStatus(status);
      };
      const socket = openSocket(
        { host: normalizaHost(host), port: porta, tls, network: redeId, token: token() },
        {
          open: () => held === socket && onStatus({ estado: 'aberto' }),
          data(chunk) {
            // Checked for each line, because a listener may close the connection halfway through a
            // chunk; the remaining lines are then dropped.
            for (const line of splitter.push(chunk)) if (held === socket) onLine(line);
          },
          error: (message) => end({ estado: 'erro', ...(message && { detalhe: message }) }),
          close: () => end({ estado: 'fechado' }),
        },
      );
      held = socket;
    },
    // Without a connection the line is dropped silently.
    enviar: (line) => held?.write(`${linhaSegura(line)}\r\n`),
    fechar,
  };
}

import { parseJson, record, text } from '../base/json';
import type * as native from './socket';

/** A browser has no TCP. Its talks would pass one of our servers, so it has them only where the build names a relay. */
const relay = () => process.env.EXPO_PUBLIC_IRC_RELAY;

export const socketProblem: typeof native.socketProblem = () => (relay() ? '' : 'Indisponível neste aparelho.');

/** Text frames are control messages of the relay; binary ones are the network's bytes. */
export const openSocket: typeof native.openSocket = ({ network, token }, on) => {
  const address = new URL('/v1/irc/relay', new URL(relay()!, globalThis.location?.href));
  const socket = new WebSocket(address.href.replace(/^http/, 'ws'));
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => socket.send(JSON.stringify({ token, rede: network }));
  socket.onmessage = ({ data }) => {
    if (typeof data !== 'string') return on.data(new Uint8Array(data));
    const { aberto, erro } = record(parseJson(data));
    if (aberto) on.open();
    else on.error(text(erro));
  };
  socket.onerror = () => on.error('');
  socket.onclose = on.close;
  return {
    write(line) {
      if (socket.readyState === socket.OPEN) socket.send(new TextEncoder().encode(line));
    },
    destroy: () => socket.close(),
  };
};

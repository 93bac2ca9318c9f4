/*
 * Builds a provider whose transport is a few closures instead of a connection, so that a test can
 * play the network. The provider hands its listeners to `onLinha` and `onStatus`; `says` and
 * `becomes` then call them, while what goes out piles up in `wire.sent`.
 */
import { testNetwork } from '../../server/irc/testing';
import { type PartnerProviderOptions, ProvedorIrcMovel } from './services/ProvedorIrcMovel';
import type { IrcTransport, TransportStatus } from './services/transport';

export const REDE = testNetwork(6697);
export const SALA = 'irc:teste:#sala';

/** A provider for ana over a fake transport: the caller plays the network. */
export function providerOnAWire(options: Partial<PartnerProviderOptions> = {}) {
  // Until the provider subscribes, these swallow whatever the wire says or becomes.
  let onLine = (_: string) => {};
  let onStatus = (_: TransportStatus) => {};
  const wire = {
    sent: [] as string[],
    dials: 0,
    says(...lines: string[]) {
      for (const line of lines) onLine(line);
    },
    becomes: (estado: TransportStatus['estado']) => onStatus({ estado }),
    /** Lets ana sign on, and forgets what she sent for it. */
    welcomes() {
      wire.becomes('aberto');
      // Comes after the status change, which may already send, and before the greeting, so that
      // any answer to it is kept.
      wire.sent.length = 0;
      wire.says(':s 001 ana :oi');
    },
  };
  const transport: IrcTransport = {
    onLinha(listener) {
      onLine = listener;
    },
    onStatus(listener) {
      onStatus = listener;
    },
    conectar() {
      wire.dials += 1;
    },
    enviar: (line) => void wire.sent.push(line),
    fechar() {},
  };
  const defaults = { redes: [REDE], userId: '@ana:x', criaTransporte: () => transport, guardadas: [], aoGuardar() {} };
  return { provider: new ProvedorIrcMovel({ ...defaults, ...options }), wire };
}

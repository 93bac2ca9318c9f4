import { keptWith } from '../base/keptWith';

/** A partner IRC network as the staff list it. */
export interface PartnerNetwork {
  /** Holds no ":", because it stands inside room ids. */
  id: string;
  nome: string;
  host: string;
  porta: number;
  tls: boolean;
  /** Absent counts as active. */
  ativo?: boolean;
  /** The channels that may be joined, compared trimmed and in lower case. */
  canais: readonly string[];
  /** Private talks with people of the network are allowed. */
  permitePv: boolean;
  /** Refuse strangers' private messages right after signing on, or after joining a channel: they are automatic. */
  bloquearJanelaAoConectar: boolean;
  bloquearJanelaAoEntrar: boolean;
  /** People in a channel, by its name in lower case. */
  contagens?: Record<string, number>;
}

/** A channel that is opened again at every start. */
export interface SavedPartnerChannel {
  redeId: string;
  /** In lower case, with its "#" or "&". */
  nome: string;
}

/** A channel that a network offers, under the id of its room. */
export interface PartnerChannel {
  id: string;
  redeId: string;
  rede: string;
  canal: string;
}

/** Where one connection goes, and as whom. */
export interface IrcServerEntry {
  id: string;
  redeId: string;
  nome: string;
  host: string;
  porta: number;
  tls: boolean;
  nick: string;
  /** Joined at every sign-on; its owner may change it at any time. */
  autoJoin: string[];
}

export const isChannel = (name: string): boolean => /^[#&]/.test(name);

export const isActive = ({ ativo }: PartnerNetwork): boolean => ativo !== false;

const comparable = (channel: string): string => channel.trim().toLowerCase();

const listedIn = keptWith(
  (channels: readonly string[]) => new Map(channels.map((channel) => [comparable(channel), channel.trim()])),
);

/** The channel's name as the network lists it. To many servers `#Ágora` and `#ágora` are two channels. */
export const listedName = (network: PartnerNetwork | null | undefined, channel: string): string | undefined =>
  network ? listedIn(network.canais).get(comparable(channel)) : undefined;

export const canalPermitido = (network: PartnerNetwork | null | undefined, channel: string): boolean =>
  listedName(network, channel) !== undefined;

/** The network whose rules a connection keeps. Null forbids every channel and private talk, undefined nothing. */
export type Restriction = PartnerNetwork | null | undefined;

export const isOutside = (network: Restriction, channel: string): boolean =>
  network !== undefined && !canalPermitido(network, channel);

export const forbidsPrivate = (network: Restriction): boolean => network !== undefined && !network?.permitePv;

export const notListed = (channel: string): string => `O canal ${channel} não está autorizado nesta rede.`;

export const NO_PRIVATE = 'Conversas privadas estão desligadas nesta rede.';

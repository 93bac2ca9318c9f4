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
  canais: string[];
  /** Private talks with people of the network are allowed. */
  permitePv: boolean;
  /** Refuse private windows that others open right after signing on, or after joining a channel. */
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

export const isChannel = (name: string): boolean => /^[#&]/.test(name);

export const isActive = ({ ativo }: PartnerNetwork): boolean => ativo !== false;

export const canalPermitido = (network: PartnerNetwork | null | undefined, channel: string): boolean => {
  const wanted = channel.trim().toLowerCase();
  return !!network?.canais.some((listed) => listed.trim().toLowerCase() === wanted);
};

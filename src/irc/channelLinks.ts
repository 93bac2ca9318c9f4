import { refusalOf } from '../base/failures';
import { isRecord, record, text } from '../base/json';
import { cut, slugOf } from '../base/strings';
import type { ChatLine, MemberEntry } from '../session/records';
import { nickValido } from './codec';

/** A person of a partner network who speaks in a linked channel. */
export interface ExternalUser {
  /** The network's slug. */
  rede: string;
  redeNome: string;
  /** In lower case, without role prefixes. */
  nick: string;
  vhost: string;
}

export interface PartnerLink {
  id: string;
  /** With its "#" or "&". */
  canal: string;
  rede: { id: string; nome: string; slug?: string };
  ativo: boolean;
  estado: string;
}

/** The partner channels that the servers bridge with one channel. */
export interface ChannelLink {
  vinculos: PartnerLink[];
  modo: 'hub_only' | 'all_authorized';
  limite: number;
  /** Who is in the linked channels; `rede` is a slug or a name, or empty. */
  externos: { rede: string; nick: string }[];
}

/** A partner channel that somebody chose to link. */
export interface LinkPick {
  rede_id: string;
  canal: string;
}

export type ChannelMember = MemberEntry & { externo?: ExternalUser };

/** Content field that names the author of a message that the bridge relayed. */
export const CHAVE_EXTERNO = 'net.brevantis.externo';
export const DOMINIO_VHOST_EXTERNO = 'vorla.example';
export const SELO_REDE_PARCEIRA = 'Rede parceira';
export const AVISO_VINCULO = 'Este canal está ligado a uma rede parceira; mensagens também aparecem lá';
export const MSG_SALA_CIFRADA = 'Canais criptografados não podem ser ligados a redes IRC';
export const AVISO_MODO_TODAS =
  'Risco de topologia: mensagens passam de uma rede parceira para as outras ligadas a este canal, e uma delas pode reenviar o que chegou. Use só se todas as redes forem de confiança.';

export const MODOS_VINCULO: { valor: ChannelLink['modo']; titulo: string; aviso?: string }[] = [
  { valor: 'hub_only', titulo: 'Só Vorla ↔ externos' },
  { valor: 'all_authorized', titulo: 'Todas as redes conversam', aviso: AVISO_MODO_TODAS },
];

export const DEFAULT_LINK_LIMIT = 4;
const NETWORK_NAME_MAX = 40;

const LINK_STATES = new Map([
  ['conectado', 'Conectado'],
  ['conectando', 'Conectando…'],
  ['reconectando', 'Reconectando…'],
  ['parado', 'Parado: a ponte não está rodando'],
  ['desligado', 'Desligado'],
  ['rede_inativa', 'Rede inativa: desativada pela equipe'],
]);

export const estadoVinculo = (state?: string): { texto: string; ok: boolean } => {
  const key = (state ?? '').toLowerCase();
  return { texto: LINK_STATES.get(key) ?? 'Estado desconhecido', ok: key === 'conectado' };
};

export const vinculosAtivos = (link?: ChannelLink | null): PartnerLink[] =>
  (link?.vinculos ?? []).filter((one) => one.ativo);

export const podeAdicionarVinculo = (link?: ChannelLink | null): boolean =>
  !!link && link.vinculos.length < (link.limite || DEFAULT_LINK_LIMIT);

export const isLinked = (link: ChannelLink | undefined, networkId: string, channel: string): boolean =>
  !!link?.vinculos.some(({ rede, canal }) => rede.id === networkId && canal.toLowerCase() === channel.toLowerCase());

export const erroVinculo = (error: unknown, fallback: string): string =>
  record(error).code === 'ENCRYPTED_ROOM' ? MSG_SALA_CIFRADA : refusalOf(error, fallback);

export const slugRede = (name = ''): string => slugOf(name).slice(0, 40);

/** A nick without the role prefixes that a people list puts before it. */
export const limparCargo = (nick = ''): string => nick.trim().replace(/^[~&@%+]+/, '');

export const vhostExterno = (nick?: string, network?: string): string => {
  const who = limparCargo(nick).toLowerCase().replace(/[\s@]/g, '');
  const where = slugRede(network);
  return who && where ? `${who}@${where}.${DOMINIO_VHOST_EXTERNO}` : '';
};

/** Folds case and look-alike characters (NFKC): names with the same key look the same to people. */
export const chaveVisual = (name = ''): string =>
  name.normalize('NFKC').toLowerCase().replaceAll('ß', 'ss').replaceAll('ς', 'σ').normalize('NFKC');

/** The author of a bridged message, or null when the content names none. */
export const externoDoEvento = (content: unknown): ExternalUser | null => {
  const author = record(content)[CHAVE_EXTERNO];
  if (!isRecord(author)) return null;
  const rede = slugRede(text(author.rede));
  const nick = limparCargo(text(author.nick)).toLowerCase();
  if (!rede || !nickValido(nick)) return null;
  const name = text(author.rede_nome)
    .replace(/[\0-\x1f\x7f/]/g, '')
    .trim();
  return { rede, redeNome: cut(name, NETWORK_NAME_MAX) || rede, nick, vhost: vhostExterno(nick, rede) };
};

/** The id under which lines and member lists know an external user. */
export const idExterno = ({ rede, nick }: ExternalUser): string => `irc:${rede}:${nick}`;

const withNetworkName = (nick: string, network = ''): string => (network.trim() ? `${nick}/${network.trim()}` : nick);

export const nomeExibicao = (user: ExternalUser, withNetwork = false): string =>
  withNetworkName(limparCargo(user.nick), withNetwork ? user.redeNome : '');

export const membroExterno = (user: ExternalUser, withNetwork = false): MemberEntry => ({
  id: idExterno(user),
  name: nomeExibicao(user, withNetwork),
  presence: 'online',
  power: 0,
  typing: false,
  muted: false,
  apps: ['irc'],
});

export const whoisExterno = (user: ExternalUser, channel: string) => ({
  apelido: user.nick,
  vhost: user.vhost,
  rede: user.redeNome,
  canal: channel,
});

export const externoPorId = (id: string, externals: ExternalUser[]): ExternalUser | undefined =>
  id.startsWith('irc:') ? externals.find((user) => idExterno(user) === id) : undefined;

const distinct = (users: ExternalUser[]): ExternalUser[] => {
  const byId = new Map<string, ExternalUser>();
  for (const user of users) if (!byId.has(idExterno(user))) byId.set(idExterno(user), user);
  return [...byId.values()];
};

/** The people of partner networks that the link record lists, each in the network of an active link. */
export const externosDoVinculo = (link?: ChannelLink | null): ExternalUser[] => {
  const links = vinculosAtivos(link);
  if (!link || !links.length) return [];
  const networkOf = ({ rede }: PartnerLink) => rede.slug || rede.nome;
  return distinct(
    link.externos.flatMap(({ rede, nick }) => {
      const home =
        links.find((one) => networkOf(one).toLowerCase() === (rede ?? '').toLowerCase()) ??
        (rede ? undefined : links[0]);
      const author = home && { rede: networkOf(home), rede_nome: home.rede.nome, nick };
      return externoDoEvento({ [CHAVE_EXTERNO]: author }) ?? [];
    }),
  );
};

export const externosComAutores = (externals: ExternalUser[], lines: ChatLine[]): ExternalUser[] =>
  distinct([...externals, ...lines.flatMap((line) => line.externo ?? [])]);

/** A person of a channel, for telling those with the same nick apart. */
export interface LabelCandidate {
  principalId: string;
  /** "vorla", or the slug of a partner network. */
  originId: string;
  tipo: 'nativo' | 'externo';
  nick: string;
  redeNome?: string;
}

const order = (one: LabelCandidate): string => [one.originId, one.tipo, one.nick, one.redeNome].join('\0');

/** The name to show for each id. Where several origins share a nick, external people get their network's name too. */
export const resolverRotulos = (candidates: LabelCandidate[]): Map<string, string> => {
  const people = new Map<string, LabelCandidate>();
  for (const candidate of candidates) {
    const known = people.get(candidate.principalId);
    if (!known || order(candidate) < order(known)) people.set(candidate.principalId, candidate);
  }
  const origins = new Map<string, Set<string>>();
  for (const { nick, originId } of people.values()) {
    const key = chaveVisual(nick);
    origins.set(key, (origins.get(key) ?? new Set()).add(originId));
  }
  const label = ({ tipo, nick, redeNome }: LabelCandidate) =>
    tipo === 'externo' && origins.get(chaveVisual(nick))!.size > 1 ? withNetworkName(nick, redeNome) : nick;
  return new Map([...people].map(([id, person]) => [id, label(person)]));
};

export const rotulosDoCanal = (
  members: Pick<ChannelMember, 'id' | 'name' | 'externo'>[],
  externals: ExternalUser[],
): Map<string, string> =>
  resolverRotulos([
    ...members
      .filter((member) => !member.externo)
      .map(({ id, name }): LabelCandidate => ({ principalId: id, originId: 'vorla', tipo: 'nativo', nick: name })),
    ...externals.map(
      (user): LabelCandidate => ({
        principalId: idExterno(user),
        originId: user.rede,
        tipo: 'externo',
        nick: user.nick,
        redeNome: user.redeNome,
      }),
    ),
  ]);

export const membrosComExternos = (members: ChannelMember[], externals: ExternalUser[]): ChannelMember[] => {
  if (!externals.length) return members;
  const labels = rotulosDoCanal(members, externals);
  return [
    ...members,
    ...externals.map((user) => ({
      ...membroExterno(user),
      name: labels.get(idExterno(user)) || user.nick,
      externo: user,
    })),
  ];
};

/** Lines keep their identity unless their author's label differs from the name they carry. */
export const linhasComRotulos = (lines: ChatLine[], labels: Map<string, string>): ChatLine[] =>
  lines.some((line) => line.externo)
    ? lines.map((line) => {
        const label = line.externo && labels.get(line.sender);
        return label && label !== line.senderName ? { ...line, senderName: label } : line;
      })
    : lines;

/** Whether "/msg #name" in a linked channel means the channel itself. */
export const alvoEhOCanalHibrido = (target: string, ownNames: string[], linkedChannels: string[]): boolean => {
  const comparable = (name: string) => name.trim().toLowerCase();
  const wanted = comparable(target);
  return /^[#&]./.test(wanted) && [...ownNames, ...linkedChannels].some((name) => comparable(name) === wanted);
};

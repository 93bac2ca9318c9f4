import { squeeze } from '../base/strings';
import type { ChannelLink, LinkPick, PartnerLink } from '../irc/channelLinks';
import type { AppPassword, AppPasswordList } from '../irc/gateway';
import type { PartnerNetwork } from '../irc/partnerNetwork';
import { del, field, form, get, list, nothing, path, post, put } from './operation';

/** Partner IRC networks with their links and supervision, and the IRC gateway. */
export const partnerNetworks = {
  ircRedesParceiras: () => get('/v1/irc/redes-parceiras', list<PartnerNetwork>('redes')),
  /** Tells how many people a partner channel has. */
  ircPessoas: (network: string, channel: string, n: number) =>
    post(path`/v1/irc/redes-parceiras/${network}/canais/${channel}/pessoas`, { n }),
  ircParceirosPrefs: () => get<PartnerPrefs>('/v1/me/irc-parceiros'),
  ircParceirosSalvar: (prefs: PartnerPrefs) => put('/v1/me/irc-parceiros', prefs),

  vinculoIrc: (room: string) => get(path`/v1/channels/${room}/vinculo-irc`, channelLink),
  vinculoIrcCriar: (room: string, link: LinkPick) => post<PartnerLink>(path`/v1/channels/${room}/vinculo-irc`, link),
  vinculoIrcRemover: (room: string, link: string) => del(path`/v1/channels/${room}/vinculo-irc/${link}`),
  vinculoIrcModo: (room: string, modo: ChannelLink['modo']) =>
    put(path`/v1/channels/${room}/vinculo-irc/modo`, { modo }),

  ircExternoPolitica: () => get('/v1/irc/externo/politica', policy),
  ircExternoEnviar: (lines: SupervisionLine[]) => ({
    ...post('/v1/irc/externo/conteudo', { linhas: lines.map(({ redeId, ...line }) => ({ rede_id: redeId, ...line })) }),
    timeout: true,
  }),
  familiaIrcExterno: (dependent: string, { janela, rede, antesDe, soRiscos }: TalksQuery = {}) =>
    get(
      path`/v1/family/dependents/${dependent}/irc-externo` +
        form({ janela, rede, antes_de: antesDe, so_riscos: soRiscos ? 1 : undefined }),
      supervisedTalks,
    ),

  ircStatus: () => get<{ enabled?: boolean }>('/v1/irc/status'),
  appPasswords: () => get<AppPasswordList>('/v1/me/app-passwords'),
  /** Only this response holds the password itself. */
  createAppPassword: (name: string, kind = 'irc') =>
    post<AppPassword>('/v1/me/app-passwords', { name: squeeze(name), kind }),
  revokeAppPassword: (password: string) => del(path`/v1/me/app-passwords/${password}`, nothing),
};

const channelLink = (reply: { modo?: string }): ChannelLink => ({
  vinculos: list<PartnerLink>('vinculos')(reply).map((link) => ({ ...link, ativo: link.ativo !== false })),
  modo: reply.modo === 'all_authorized' ? 'all_authorized' : 'hub_only',
  limite: field('limite', 4)(reply),
  externos: list<ChannelLink['externos'][number]>('externos')(reply),
});

const policy = (reply: { menores_habilitado?: boolean; vinculado?: boolean }): PartnerPolicy => ({
  menoresHabilitado: !!reply.menores_habilitado,
  vinculado: !!reply.vinculado,
  retencaoDias: field('retencao_dias', 14)(reply),
});

const supervisedTalks = (reply: { retencao_dias: number }): SupervisedTalks => ({
  retencaoDias: reply.retencao_dias,
  janelas: list<SupervisedWindow & { ultima_em: number }>('janelas')(reply).map(
    ({ rede, janela, total, riscos, ultima_em }) => ({ rede, janela, total, riscos, ultimaEm: ultima_em }),
  ),
  linhas: list<SupervisedTalks['linhas'][number]>('linhas')(reply).map((line) => ({
    ...line,
    riscos: line.riscos ?? [],
  })),
});

export interface PartnerPrefs {
  ligada: boolean;
  /** The channels to open again, by network id. */
  canais: Record<string, string[]>;
}

/** What the account's age allows on partner networks. */
export interface PartnerPolicy {
  /** Accounts of 13 to 17 may use them, once a guardian is linked. */
  menoresHabilitado: boolean;
  vinculado: boolean;
  retencaoDias: number;
}

/** One line of a teenager's talk, as the guardian may read it. */
export interface SupervisionLine {
  redeId: string;
  janela: string;
  de: string;
  texto: string;
  em: number;
  minha: boolean;
  riscos: string[];
}

/** `antesDe` is the pagination cursor: only older lines come. */
export interface TalksQuery {
  janela?: string;
  rede?: string;
  antesDe?: number;
  soRiscos?: boolean;
}

export interface SupervisedWindow {
  rede: string;
  janela: string;
  total: number;
  /** Lines with an alert. */
  riscos: number;
  ultimaEm: number;
}

export interface SupervisedTalks {
  /** How long the server keeps the lines. */
  retencaoDias: number;
  janelas: SupervisedWindow[];
  linhas: (Omit<SupervisionLine, 'redeId'> & { id: number })[];
}

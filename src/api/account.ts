/*
 * Describes requests for the signed-in account: its profile, age, contacts, birthday, privacy,
 * deletion request, blocks and nicks. Calling an entry sends nothing. It returns a plain request
 * object with method, path, body and reply reader, and RestClient.send in client.ts carries that
 * out. Since the result is an ordinary object, an entry can spread it and override one field, as
 * the export and the deletion request do.
 */
import type { AgeInfo } from '../account/age';
import type { DeletionRequest } from '../account/deletion';
import type { SearchPrefs } from '../people/search';
import { type BlockRecord, motivoBloqueio } from '../safety/blocks';
import { del, get, list, nothing, path, post, put } from './operation';

/** The account's own records, and nicks. */
export const account = {
  me: () => get('/v1/me'),
  myRestrictions: () => get<Restrictions>('/v1/me/restrictions'),
  setMyModes: (change: string) => put<{ modes?: string }>('/v1/me/modes', { change }),
  reportDevice: (report: DeviceReport) => post('/v1/me/aparelho', report, nothing),
  // RestClient.send aborts anything but a POST after ANSWER_MS. An export may take longer to
  // answer, so this GET switches the limit off.
  exportMyData: () => ({ ...get('/v1/me/export'), timeout: false }),

  myAge: () => get<AgeInfo>('/v1/me/age'),
  declareAge: (birthDate: string) => post<AgeInfo>('/v1/me/age', { birth_date: birthDate }),
  startAgeVerification: () => post<{ url?: string }>('/v1/me/age/verification'),

  contact: () => get<ContactDetails>('/v1/me/contato'),
  /** An empty value removes the contact. */
  setContact: (change: Partial<Record<ContactKind, string>>) =>
    put('/v1/me/contato', change, (reply: ContactDetails | null) => reply ?? {}),
  // `tipo` has to name the contact whose new value is pending, because the code is sent along with
  // the kind and not with the address or number itself.
  confirmContact: (tipo: ContactKind, codigo: string) => post('/v1/me/contato/confirmar', { tipo, codigo }, nothing),
  resendContact: (tipo: ContactKind) => post('/v1/me/contato/reenviar', { tipo }, nothing),

  birthday: () => get<Birthday>('/v1/me/aniversario'),
  setBirthday: (change: Partial<Birthday>) => put('/v1/me/aniversario', change, nothing),
  friendBirthdays: () => get<FriendBirthday[]>('/v1/me/aniversarios'),

  searchPrefs: () => get<Partial<SearchPrefs>>('/v1/me/busca'),
  setSearchPrefs: (change: Partial<SearchPrefs>) => put<Partial<SearchPrefs>>('/v1/me/busca', change),
  privacy: () => get<Privacy>('/v1/me/privacy'),
  setPrivacy: (change: Partial<Privacy>) => put<Privacy>('/v1/me/privacy', change),
  followPolicy: () => get('/v1/me/follow-policy'),
  setFollowPolicy: (who: string) => put('/v1/me/follow-policy', { who }),

  /** `headers` carry the second factor, once the server has asked for it. */
  pedirExclusao: (tipo: DeletionRequest['tipo'], motivo: string, headers?: Record<string, string>) => ({
    ...post<{ pedido: DeletionRequest; ja_existia?: boolean }>('/v1/me/deletion-request', {
      tipo,
      motivo: motivo.trim(),
    }),
    headers,
  }),
  // `pedido` may be null or missing, so test for both before reading it.
  meuPedidoExclusao: () => get<{ pedido?: DeletionRequest | null }>('/v1/me/deletion-request'),
  desistirExclusao: () => del('/v1/me/deletion-request'),

  // The reply passes through `blocks`, so callers get a plain array whose `motivo` has been
  // through motivoBloqueio.
  bloqueios: () => get('/v1/me/bloqueios', blocks),
  registrarBloqueio: (user: string, motivo: BlockRecord['motivo']) => put(path`/v1/me/bloqueios/${user}`, { motivo }),
  removerBloqueio: (user: string) => del(path`/v1/me/bloqueios/${user}`),

  network: () => get('/v1/network'),
  nicks: () => get('/v1/nicks'),
  registerNick: (nick: string) => post('/v1/nicks', { nick }),
  dropNick: (nick: string) => del(path`/v1/nicks/${nick}`),
  checkNick: (nick: string) => get<{ free: boolean; mine: boolean }>(path`/v1/nicks/check?nick=${nick}`),
};

/**
 * Defined below the table that uses it, which works because `bloqueios` reads the name only when
 * it is called, after the module has loaded. Each record is rebuilt from three fields, so anything
 * else in the reply is dropped.
 */
const blocks = (reply: unknown): BlockRecord[] =>
  list<BlockRecord>('items')(reply).map(({ user, motivo, at }) => ({ user, motivo: motivoBloqueio(motivo), at }));

/** What the staff keep the account from sending. */
export interface Restrictions {
  media: boolean;
  links: boolean;
  reason?: string;
  /**
   * Null and missing both occur, so a check against undefined alone is not enough.
   */
  until?: number | null;
}

/**
 * Sent unchanged as the JSON body, so these field names are the ones the server receives.
 */
export interface DeviceReport {
  visitor_id: string;
  event_id: string;
  plataforma: string;
}

/**
 * The keys of ContactDetails are derived from this union: 'email' yields email, email_pendente and
 * email_verificado. A kind added here gets its three keys there by itself.
 */
export type ContactKind = 'email' | 'telefone';

/** A new value stands under `…_pendente` until its code is confirmed. */
export type ContactDetails = { [Kind in ContactKind as Kind | `${Kind}_pendente`]?: string } & {
  [Kind in ContactKind as `${Kind}_verificado`]?: boolean;
};

export interface Birthday {
  /** YYYY-MM-DD; empty when not given. */
  nascimento: string;
  visibilidade: 'amigos' | 'ninguem';
}

/**
 * Holds day and month without a year, so no age can be worked out from it.
 */
export interface FriendBirthday {
  user: string;
  dia: number;
  mes: number;
  em_dias: number;
}

/** The audience that each kind of post has unless the author picks another. */
export type Privacy = Record<'status' | 'story' | 'live', 'friends' | 'friends_followers' | 'public'>;

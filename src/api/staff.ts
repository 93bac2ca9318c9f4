/*
 * Maps each staff action to a request: its method, path, body and, where one is given, the
 * function that reads the reply. Values placed in a path go through the `path` tag, which escapes
 * them, while optional query values mostly go through `form`. Several optional fields are written
 * as `value || undefined`, and JSON leaves undefined fields out, so zero or an empty string is
 * sent as if it were not given. `list` picks the array under the named key of the reply, and
 * partner mutes are also renamed from the server's field names by `partnerMute`.
 */
import { type AuditFilter, auditQuery } from '../safety/auditQuery';
import { del, form, get, list, path, post, put } from './operation';

/**
 * What the network's staff do; the server decides who may. Only the chat's commands and `Assistir` call some of it; the
 * rest is dormant.
 */
export const staff = {
  // `change` goes to the server as one string, unparsed. The reply may carry the resulting
  // `modes`.
  setUserModes: (user: string, change: string) =>
    put<{ modes?: string }>(path`/v1/oper/users/${user}/modes`, { change }),
  networkBan: (user: string, reason: string) => post(path`/v1/oper/users/${user}/ban`, { reason }),
  networkUnban: (user: string) => del(path`/v1/oper/users/${user}/ban`),
  userIPs: (user: string) => get(path`/v1/oper/users/${user}/ips`, list<{ ip: string; lastSeen: number }>('ips')),
  operFicha: (user: string) => get(path`/v1/oper/users/${user}/ficha`),
  userDevices: (user: string) => get(path`/v1/oper/users/${user}/aparelhos`, list<unknown>('devices')),
  deviceAccounts: (device: string) => get(path`/v1/oper/aparelhos/${device}/contas`, list<unknown>('accounts')),
  setNick: (user: string, nick: string) => put(path`/v1/oper/users/${user}/nick`, { nick }),
  setVhost: (user: string, vhost: string) => put(path`/v1/oper/users/${user}/vhost`, { vhost }),
  setUserIRC: (user: string, allowed: boolean, reason: string) =>
    put(path`/v1/oper/users/${user}/irc`, { allowed, reason }),
  setVerified: (user: string, verified: boolean, note = '') =>
    put(path`/v1/oper/users/${user}/verified`, { verified, note }),
  // `adult_on` is left out of the body unless a non-empty `adultOn` is given.
  operSetAge: (user: string, band: string, reason: string, adultOn?: string) =>
    put(path`/v1/oper/users/${user}/age`, { band, reason, adult_on: adultOn || undefined }),
  userSanctions: (user: string) => get(path`/v1/oper/users/${user}/sanctions`),
  // `days` of 0 is dropped just like a missing one, so a caller cannot use 0 to ask for a sanction
  // of no length.
  sanction: (user: string, kind: string, reason: string, days?: number) =>
    post(path`/v1/oper/users/${user}/sanctions`, { kind, reason, days: days || undefined }),
  liftSanction: (sanction: number, reason: string) => post(path`/v1/oper/sanctions/${sanction}/lift`, { reason }),
  saJoin: (user: string, room: string) => post('/v1/oper/sajoin', { user, room }),
  saPart: (user: string, room: string, reason = '') => post('/v1/oper/sapart', { user, room, reason }),
  ipBans: () => get('/v1/oper/ip-bans', list<IpBan>('bans')),
  /** `target` is an address or a range. */
  addIPBan: (target: string, reason: string, duration = '') =>
    post<IpBan & { disconnected?: number }>('/v1/oper/ip-bans', { target, reason, duration }),
  removeIPBan: (ban: number) => del(path`/v1/oper/ip-bans/${ban}`),

  // Unlike `days` in `sanction`, `minutes` is sent even when it is 0, which is also the default.
  blockChannel: (room: string, reason: string, minutes = 0) =>
    post(path`/v1/oper/channels/${room}/block`, { reason, minutes }),
  // Posts to the same path as `blockChannel`. Only `remove: true` in the body tells the two apart,
  // whereas `networkUnban` uses DELETE.
  unblockChannel: (room: string) => post(path`/v1/oper/channels/${room}/block`, { remove: true }),
  // Takes a map from mode to boolean, so one request can lock some modes and release others.
  lockModes: (room: string, locked: Record<string, boolean>) => post(path`/v1/oper/channels/${room}/lock`, { locked }),
  operState: (room: string, type: string, content: object) =>
    post(path`/v1/oper/channels/${room}/state`, { type, content }),
  /** `system` gives the channel to the network itself. */
  setFounder: (room: string, user: string, system = false) =>
    post(path`/v1/oper/channels/${room}/founder`, system ? { system } : { user }),
  setFeatured: (room: string, featured: boolean) => put(path`/v1/oper/channels/${room}/featured`, { featured }),
  /** Sets when the channel expires: null for never, without a number after the usual time. */
  setExpiry: (room: string, days?: number | null) =>
    post(path`/v1/oper/channels/${room}/expiry`, days === null ? { never: true } : { days: days || undefined }),
  unregisterChannel: (room: string, reason = '') => post(path`/v1/oper/channels/${room}/unregister`, { reason }),
  renameChannel: (room: string, alias: string) => post(path`/v1/oper/channels/${room}/rename`, { alias }),
  operDeletions: () => get('/v1/oper/deletions'),
  // The second factor travels in the body as `second_factor`, not in the header that
  // `exigirSegundoFator` builds.
  operStartDeletion: (room: string, reason: string, secondFactor: string) =>
    post(path`/v1/oper/channels/${room}/deletion`, { reason, second_factor: secondFactor }),
  operCancelDeletion: (room: string, reason: string) =>
    post(path`/v1/oper/channels/${room}/deletion/cancel`, { reason }),
  operDeleteChannel: (room: string, reason: string, secondFactor: string, early = false) =>
    post(path`/v1/oper/channels/${room}/delete`, { reason, second_factor: secondFactor, early }),
  // `form` brings its own question mark, so its result is added after the tagged path. Inside the
  // template it would be escaped as a value. `poll` is sent as 1 or not given at all, never as
  // false.
  watchRoom: (room: string, poll = false) =>
    get<WatchReply>(path`/v1/oper/rooms/${room}/watch` + form({ poll: poll ? 1 : undefined })),
  operRedact: (room: string, eventId: string, reason: string) =>
    post(path`/v1/oper/rooms/${room}/redact`, { event_id: eventId, reason }),
  operMute: (room: string, user: string, minutes: number, reason: string) =>
    post(path`/v1/oper/rooms/${room}/mute`, { user, minutes, reason }),

  operIrcRedes: () => get('/v1/oper/irc/redes-parceiras'),
  operIrcRedeSalvar: (network: object) => put('/v1/oper/irc/redes-parceiras', network),
  operIrcRedeRemover: (network: string) => del(path`/v1/oper/irc/redes-parceiras/${network}`),
  // Expired mutes are filtered out before the mapping, because `partnerMute` does not carry
  // `expirado` over. A mute without that field counts as still in force: of three mutes where one
  // has `expirado: true`, two are returned.
  operIrcMutes: () =>
    get('/v1/oper/irc/mutes', (reply) => ({
      mutes: list<RawMute>('mutes')(reply)
        .filter((mute) => !mute.expirado)
        .map(partnerMute),
    })),
  // The reply is a single mute and goes through `partnerMute`, so it has the same shape as the
  // entries of `operIrcMutes`.
  operIrcMutar: ({
    redeId,
    nick,
    motivo,
    minutos,
  }: {
    redeId: string;
    nick: string;
    motivo: string;
    /**
     * Left out of the request when missing or 0.
     */
    minutos?: number;
  }) => post('/v1/oper/irc/mutes', { rede_id: redeId, nick, motivo, minutos: minutos || undefined }, partnerMute),
  // A mute is addressed by network and nick together, not by a number of its own.
  operIrcDesmutar: (network: string, nick: string) => del(path`/v1/oper/irc/mutes/${network}/${nick}`),
  ircGateway: () => get('/v1/oper/irc-gateway'),
  setIrcGateway: (enabled: boolean, reason = '') => put('/v1/oper/irc-gateway', { enabled, reason }),

  setLegal: (doc: string, markdown: string) => put(path`/v1/oper/legal/${doc}`, { markdown }),
  operPedidosExclusao: (estado?: string) => get(`/v1/oper/deletion-requests${form({ estado })}`),
  operDecidirExclusao: (pedido: number, decision: object) =>
    post(path`/v1/oper/deletion-requests/${pedido}/decision`, decision),
  operReports: (status = 'abertas') => get(path`/v1/oper/reports?status=${status}`),
  operReport: (report: number) => get(path`/v1/oper/reports/${report}`),
  operReportAction: (report: number, action: string, note: string, days?: number) =>
    post(path`/v1/oper/reports/${report}/action`, { action, note, days: days || undefined }),
  // The default status is a word of this route: reports use `abertas`, tickets `abertos` and the
  // app queue `pending`. They are not interchangeable.
  operTickets: (status = 'abertos') => get(path`/v1/oper/tickets?status=${status}`),
  operTicketDecision: (ticket: number, decision: string, note: string) =>
    post(path`/v1/oper/tickets/${ticket}/decision`, { decision, note }),
  // The question mark is written here because `auditQuery` returns the query without one, unlike
  // `form`.
  operAudit: (filter: AuditFilter, before?: string | number, limit?: number) =>
    get(`/v1/oper/audit?${auditQuery(filter, before, limit)}`),
  staff: () => get('/v1/oper/staff'),
  inviteStaff: (user: string, role: string, note: string) => post('/v1/oper/staff', { user, role, note }),
  setStaffRole: (user: string, role: string, note: string) => put(path`/v1/oper/staff/${user}`, { role, note }),
  // The note goes into the query, since `del` is given only a path and no body.
  removeStaff: (user: string, note: string) => del(path`/v1/oper/staff/${user}?note=${note}`),
  operRegistrationToken: (uses = 1, days = 7) => post('/v1/oper/registration-tokens', { uses, days }),
  devResetStatus: () => get('/v1/oper/dev/reset'),
  // `keepMine` keeps its camel case in the body, unlike fields such as `second_factor` and
  // `event_id`.
  devReset: (confirm: string, keepMine: boolean) => post('/v1/oper/dev/reset', { confirm, keepMine }),

  reviewQueue: (status = 'pending') => get(path`/v1/oper/apps?status=${status}`, list<unknown>('apps')),
  // Without `permissions` the field is absent from the body, while an empty array is sent as such,
  // so the two are different requests.
  reviewApp: (app: string, approve: boolean, note: string, permissions?: string[]) =>
    post(path`/v1/oper/apps/${app}/review`, { approve, note, permissions }),
  // Reading, replacing and resetting an app's code share this path and differ only in method: GET,
  // PUT and DELETE.
  operApp: (app: string) => get(path`/v1/oper/apps/${app}/code`),
  operUpdateApp: (app: string, files: unknown, note = '') => put(path`/v1/oper/apps/${app}/code`, { files, note }),
  operResetApp: (app: string) => del(path`/v1/oper/apps/${app}/code`),
  developerStatus: () => get('/v1/developer/status'),
  developerApply: (application: object) => post('/v1/developer/apply', application),
  operDevelopers: (status?: string) => get(`/v1/oper/developers${form({ status })}`),
  operReviewDeveloper: (user: string, review: object) => post(path`/v1/oper/developers/${user}/review`, review),

  operFlags: () => get('/v1/oper/flags', list<unknown>('flags')),
  // `confirm` is sent only when true. `value` is unknown because its type depends on the flag.
  operSetFlag: (flag: string, value: unknown, reason: string, confirm = false) =>
    put(path`/v1/oper/flags/${flag}`, { value, reason, confirm: confirm || undefined }),
  // The whole argument defaults to an empty object, so `alertas()` works without filters.
  alertas: ({ estado, gravidade }: { estado?: string; gravidade?: string } = {}) =>
    get(`/v1/oper/alertas${form({ estado, gravidade })}`),
  alertasRegras: () => get('/v1/oper/alertas/regras'),
  alertaReconhecer: (alert: number, nota?: string) =>
    post(path`/v1/oper/alertas/${alert}/reconhecer`, { nota: nota || undefined }),
  alertaResolver: (alert: number, nota?: string) =>
    post(path`/v1/oper/alertas/${alert}/resolver`, { nota: nota || undefined }),
  alertasAuditoria: (limite = 50) => get(path`/v1/oper/alertas/auditoria?limite=${limite}`),
  alertasCanais: () => get('/v1/oper/alertas/canais'),
  alertasSalvarCanais: (channels: object) => put('/v1/oper/alertas/canais', channels),
  alertasTestarCanais: () => post('/v1/oper/alertas/canais/testar', {}),
  telemetriaMetricas: () => get('/v1/oper/telemetria/metricas'),
  telemetriaServidores: () => get('/v1/oper/telemetria/servidores'),
  telemetriaSeries: (
    metrica: string,
    janela: string,
    { regiao, servico }: { regiao?: string; servico?: string } = {},
  ) => get(`/v1/oper/telemetria/series${form({ metrica, janela, regiao, servico })}`),
  backupStatus: () => get('/v1/oper/backup/status'),

  appReleases: () => get('/v1/console/atualizacoes', list<unknown>('releases')),
  publishAppRelease: (release: object) => post('/v1/console/atualizacoes', release),
  withdrawAppRelease: (release: number) => del(path`/v1/console/atualizacoes/${release}`),
  publicarNoticia: (item: object) => post('/v1/console/noticias', item),
  // Shares its path with `curarNoticiasAgora`, so the method alone decides: GET here, POST there.
  curadorNoticias: () => get('/v1/console/noticias/curar'),
  curarNoticiasAgora: () => post('/v1/console/noticias/curar'),
};

/**
 * A partner network's mute as the server sends it. Callers of `staff` get the form made by
 * `partnerMute` instead.
 */
interface RawMute {
  rede_id: string;
  rede_nome: string;
  nick: string;
  motivo: string;
  criado_por: string;
  criado_em: number;
  expira_em?: number | null;
  expirado?: boolean;
}

/**
 * Declared after `staff`, which works because the table refers to it only inside functions that
 * run later. Using it directly while the table is being built would throw. A missing `expira_em`
 * becomes null, so callers have one value to test for a mute without an end.
 */
const partnerMute = (raw: RawMute) => ({
  redeId: raw.rede_id,
  redeNome: raw.rede_nome,
  nick: raw.nick,
  motivo: raw.motivo,
  criadoPor: raw.criado_por,
  criadoEm: raw.criado_em,
  expiraEm: raw.expira_em ?? null,
});

export interface IpBan {
  id: number;
  /** The banned range. */
  cidr: string;
  /**
   * `ipBans` does not filter on this, unlike `operIrcMutes` with expired mutes, so a caller that
   * wants only bans in force must check it.
   */
  active: boolean;
  reason?: string;
  banned_by?: string;
  until?: number | null;
}

/** What the staff see of a room without being in it. */
export interface WatchReply {
  room_id?: string;
  room: { canonical_alias?: string; topic?: string };
  members: unknown[];
  events?: WatchedEvent[];
}

/**
 * A Matrix event. `content` depends on `type`, so its fields must be checked before use.
 * `state_key` is present only on state events, where it may be an empty string.
 */
interface WatchedEvent {
  event_id: string;
  type: string;
  sender: string;
  state_key?: string;
  /**
   * Milliseconds since the epoch, by the clock of the server that sent the event.
   */
  origin_server_ts: number;
  content: Record<string, unknown>;
}

/*
 * Describes requests for channels and turns their raw replies into the shapes the app uses. The
 * readers and body builders below the table, such as `discovery`, `roles` and `roleBody`, fill in
 * defaults and rename fields, so callers need not know the server's gaps. They are constants
 * defined after the table, which is fine because entries touch them only when called. Rules are
 * tracked by version number, and join requests go through parsePedido on every way in.
 */
import { cepDigits } from '../channels/creation';
import type { ChannelMeta } from '../channels/discovery';
import { type JoinRequest, parsePedido } from '../channels/joinRequests';
import type { RolesConfig } from '../channels/permissions';
import { parseForumVisto } from '../community/forumSeen';
import { del, field, get, getFor, list, path, post, put } from './operation';

/** Channels: discovery, rules, join requests, and custom roles, which are dormant. */
export const channels = {
  channels: (q = '') => get(path`/v1/channels?q=${q}`, list<ChannelListing>('channels')),
  createChannel: (fields: NewChannel) => post<{ room_id?: string }>('/v1/channels', fields),
  registerChannel: (room: string) => post(path`/v1/channels/${room}/register`),
  channelRegistry: (room: string) => get(path`/v1/channels/${room}/registry`),
  // The second factor goes in the body here, unlike the account's own deletion request, which
  // carries it in headers.
  requestChannelDeletion: (room: string, secondFactor: string) =>
    post(path`/v1/channels/${room}/deletion`, { second_factor: secondFactor }),
  // The result is keyed by room id. A room that the reply leaves out has no entry, so look it up
  // with care.
  channelDiscovery: (rooms: string[]) =>
    getFor(rooms, path`/v1/channels/discovery?rooms=${rooms.join(',')}`, discovery),
  newsChannels: () => get('/v1/channels/news', list<string>('rooms')),
  featuredChannels: () => get('/v1/channels/featured', list<string>('rooms')),
  liveChannels: () => get('/v1/channels/live', list<unknown>('channels')),
  covers: (rooms: string[]) =>
    getFor(rooms, path`/v1/channels/covers?rooms=${rooms.join(',')}`, field<Record<string, string>>('covers', {})),
  /** An empty address takes the cover away. */
  setCover: (room: string, mxc: string) => put(path`/v1/channels/${room}/cover`, { mxc }),
  // Both fields are in the body on every call: when only `cep` is given, `language` still goes out
  // as an empty string.
  setChannelLocation: (room: string, { cep = '', language = '' }: { cep?: string; language?: string }) =>
    put(path`/v1/channels/${room}/location`, { cep: cepDigits(cep), language }),
  cepLookup: (cep: string) => get<CepPlace>(path`/v1/cep/${cepDigits(cep)}`),
  // Tells the server only whether a key exists; the key itself is not sent.
  setChannelAccess: (room: string, hasKey: boolean) => put(path`/v1/channels/${room}/access`, { has_key: hasKey }),
  // Sends a whole number of at least 0: 12.7 becomes 12 and -3 becomes 0. NaN would pass through
  // both steps and be written as null in JSON, so `count` must be a real number.
  reportOnline: (room: string, count: number) =>
    post(path`/v1/channels/${room}/online`, { online: Math.max(0, Math.floor(count)) }),
  channelSocial: (room: string) => get(path`/v1/channels/${room}/social`),
  announceEvent: (room: string, event: string) => post(path`/v1/channels/${room}/events/${event}/announce`),
  widget: (room: string) => get<Widget>(path`/v1/channels/${room}/widget`),
  // Sends only the `config` part but returns the whole Widget, so the caller can replace its copy
  // with the result.
  widgetSalvar: (room: string, settings: Widget['config']) => put<Widget>(path`/v1/channels/${room}/widget`, settings),

  /** The version of the rules that the user accepted; 0 for none. */
  rulesAccepted: (room: string) => get(path`/v1/channels/${room}/rules/accepted`, field('version', 0)),
  rulesPreview: (room: string) => get<RulesPreview>(path`/v1/channels/${room}/rules/preview`),
  // Sends the version and not a mere yes, so that rulesAccepted can be compared with the version
  // in RulesPreview.
  acceptRules: (room: string, version: number) => post(path`/v1/channels/${room}/rules/accept`, { version }),
  greetMe: (room: string) => post(path`/v1/channels/${room}/greet`),

  // `room` comes before the spread, so it fills in for a reply that lacks the field, while a room
  // named by the reply wins.
  pedirEntrada: (room: string, mensagem = '') =>
    post(path`/v1/channels/${room}/pedidos`, { mensagem }, (reply: object) => parsePedido({ room, ...reply })),
  // Takes no request id: the address names only the room. Deciding a request, in contrast, needs
  // its number.
  cancelarPedidoEntrada: (room: string) => del(path`/v1/channels/${room}/pedidos`),
  meusPedidosEntrada: () => get('/v1/me/pedidos-entrada', joinRequests),
  pedidosEntrada: (room: string) => get(path`/v1/channels/${room}/pedidos`, joinRequests),
  decidirPedidoEntrada: (room: string, pedido: number, aprovar: boolean) =>
    post(path`/v1/channels/${room}/pedidos/${pedido}`, { aprovar }),

  // The reader is a closure because parseForumVisto needs the room as well as the reply.
  forumVisto: (room: string) =>
    get(path`/v1/me/forum-visto?room=${room}`, (reply: unknown) => parseForumVisto(reply, room)),
  /** Moves the read marker of a topic, or without one that of the forum itself. */
  marcarForumVisto: (room: string, topic?: string, at = Date.now()) =>
    put('/v1/me/forum-visto', { room, topic: topic || undefined, at }),
  approval: (room: string, approval: number) => get(path`/v1/channels/${room}/approvals/${approval}`),
  decideApproval: (room: string, approval: number, decision: string) =>
    post(path`/v1/channels/${room}/approvals/${approval}`, { decision }),

  permissionsCatalog: () => get('/v1/permissions/catalog'),
  channelRoles: (room: string) => get(path`/v1/channels/${room}/roles`, roles),
  createRole: (room: string, role: RoleFields) => post(path`/v1/channels/${room}/roles`, roleBody(role)),
  // Sends a full set of fields, not a patch: roleBody turns a missing `separate` into true and a
  // missing `color` into an empty string. Start from the role's present values when changing one
  // of them.
  updateRole: (room: string, role: string, fields: RoleFields) =>
    put(path`/v1/channels/${room}/roles/${role}`, roleBody(fields)),
  deleteRole: (room: string, role: string) => del(path`/v1/channels/${room}/roles/${role}`),
  setRolesSettings: (room: string, separateRoles: boolean) =>
    put(path`/v1/channels/${room}/roles-settings`, { separate_roles: separateRoles }),
  memberRoles: (room: string, user: string) =>
    get(path`/v1/channels/${room}/members/${user}/roles`, list<string>('roles')),
  // The parameter hides the module's `roles` reader inside this entry; the reply is a plain list
  // of strings and is read with `list`.
  setMemberRoles: (room: string, user: string, roles: string[]) =>
    put(path`/v1/channels/${room}/members/${user}/roles`, { roles }, list<string>('roles')),
  rolesAudit: (room: string) => get(path`/v1/channels/${room}/roles/audit`, rolesAudit),
};

/**
 * flatMap drops what parsePedido cannot read: its null or undefined becomes an empty array, so
 * three items of which one is unreadable yield two requests.
 */
const joinRequests = (reply: unknown): JoinRequest[] =>
  list<unknown>('items')(reply).flatMap((item) => parsePedido(item) ?? []);

/**
 * The server's spelling of ChannelMeta. Any field may be missing, and `discovery` supplies the
 * default.
 */
interface RawMeta {
  city?: string;
  state?: string;
  language?: string;
  created_at?: number;
  last_active_at?: number;
  peak_online?: number;
  featured?: boolean;
  has_key?: boolean;
  in_voice?: number;
  min_age?: number;
  online?: number;
}

/**
 * Renames the fields and replaces missing ones by an empty string, 0 or false. `online` is the
 * exception: spreading false adds nothing, so the key is absent when no count was sent, while a
 * count of 0 is kept. That lets callers tell an unknown count from an empty channel.
 */
const discovery = (reply: unknown): Record<string, ChannelMeta> =>
  Object.fromEntries(
    Object.entries(field<Record<string, RawMeta>>('channels', {})(reply)).map(([room, raw]) => [
      room,
      {
        city: raw.city ?? '',
        state: raw.state ?? '',
        language: raw.language ?? '',
        createdAt: raw.created_at ?? 0,
        lastActiveAt: raw.last_active_at ?? 0,
        peakOnline: raw.peak_online ?? 0,
        featured: !!raw.featured,
        hasKey: !!raw.has_key,
        inVoice: raw.in_voice ?? 0,
        minAge: raw.min_age ?? 0,
        ...(typeof raw.online === 'number' && { online: raw.online }),
      },
    ]),
  );

/**
 * Puts native roles before custom ones. Defaults stand before the spread, so the server's own
 * `separate` or `color` overrides them; `builtin` stands after it and cannot be overridden. A
 * native role with id 'member' and no `separate` gets false, any other gets true.
 */
const roles = (reply: { separate_roles?: boolean; me?: unknown }): RolesConfig & { me: unknown } => ({
  roles: [
    ...list<Role>('native')(reply).map((role) => ({ separate: role.id !== 'member', ...role, builtin: true })),
    ...list<Role>('roles')(reply).map((role) => ({ separate: true, color: '', ...role, builtin: false })),
  ],
  separate_roles: reply.separate_roles,
  me: reply.me,
});

/**
 * Picks the six fields by name, so an `id` or `builtin` left on a role object never reaches the
 * server. With `??` a `separate` of false survives; only null or missing becomes true. The name '
 * Mods ' is sent as 'Mods'.
 */
const roleBody = ({ name, indicator, level, color, separate, permissions }: RoleFields) => ({
  name: name.trim(),
  indicator,
  level,
  color: color ?? '',
  separate: separate ?? true,
  permissions,
});

/**
 * Entries may carry their time as `at` or `created`: with only created 500, `at` becomes 500, and
 * with neither it is 0.
 */
const rolesAudit = (reply: unknown) =>
  list<{ action: string; actor: string; detail: unknown; at?: number; created?: number }>('entries')(reply).map(
    ({ action, actor, detail, at, created }) => ({ action, actor, detail, at: at ?? created ?? 0 }),
  );

export interface ChannelListing {
  /** Empty or missing until the channel's room has been created. */
  room_id?: string;
  alias: string;
  topic: string;
  entry_mode: 'open' | 'invite';
  min_age?: number;
  listed: boolean;
  /** "ready" once the room has been created. */
  status: string;
}

export interface NewChannel {
  /** The name without "#". */
  alias: string;
  topic: string;
  entry_mode: 'open' | 'invite';
  /**
   * Required here, while listings and discovery replies may omit it.
   */
  min_age: number;
  listed: boolean;
  /** Sets +m and -t at the creation: afterwards only a founder can. */
  moderated?: true;
  /**
   * The type allows true or nothing, so omit the field instead of passing false.
   */
  open_topic?: true;
}

export interface CepPlace {
  cep?: string;
  city: string;
  state: string;
}

/** The channel's widget, which other web sites embed. */
export interface Widget {
  config: { ligado: boolean; origens: string[]; tema: string };
  elegivel: boolean;
  /** Why the channel may have none. */
  motivo?: string;
  /** The HTML that a site embeds it with. */
  codigo?: string;
}

/**
 * All fields are optional, so a channel without rules can give an empty object.
 */
export interface RulesPreview {
  items?: string[];
  version?: number;
  welcome?: string;
  show_on_join?: boolean;
}

/**
 * What a caller may pass in: `color` and `separate` can be null or missing until roleBody settles
 * them.
 */
interface RoleFields {
  name: string;
  indicator: string;
  level: number;
  color?: string | null;
  /** Shown as a group of its own in the member list. */
  separate?: boolean | null;
  permissions: string[];
}

/**
 * A role as the server returns it: narrows both fields to exclude null, which the spreads in
 * `roles` would otherwise carry over the defaults.
 */
interface Role extends RoleFields {
  id: string;
  color?: string;
  separate?: boolean;
}

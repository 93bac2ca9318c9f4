import { type Json, number, record, text, texts } from '../base/json';
import { type ModeChange, modeDef, prefixMode } from './modeTable';

export const MODES_EVENT = 'net.brevantis.modes';

/** The content of a channel's modes event. A field that is absent, false, zero or empty means "off". */
export interface ModesState {
  /** A hash of the channel's password, salted with the room's id. The password itself is never stored. */
  key?: string;
  /** Most people in the channel. */
  limit?: number;
  /** Seconds between two messages of one person. */
  slow?: number;
  no_colors?: true;
  invite_only?: true;
  no_voice_msgs?: true;
  no_calls?: true;
  video_only?: true;
  no_video?: true;
  bans?: string[];
  excepts?: string[];
  invex?: string[];
}

/** The part of a room's power levels that roles, +m and +t live in. */
export interface PowerLevels {
  users?: Record<string, number>;
  users_default?: number;
  events?: Record<string, number>;
  events_default?: number;
  state_default?: number;
}

const SWITCHES = [
  ['i', 'invite_only'],
  ['c', 'no_colors'],
  ['M', 'no_voice_msgs'],
  ['C', 'video_only'],
  ['N', 'no_calls'],
] as const;

const LISTS = [
  ['b', 'bans'],
  ['e', 'excepts'],
  ['I', 'invex'],
] as const;

/** Whether the text is a pattern of nicks and not one nick. */
export const isMask = (text: string): boolean => /[*?]/.test(text);

/** Bans and exceptions may name a person by the whole user id. */
export const isUserId = (text: string): boolean => /^@[^:*?\s]+:[^*?\s]+$/.test(text);

/** What one change writes into the state; an undefined field goes out of it. */
const written = (
  state: ModesState,
  { sign, mode, arg }: ModeChange,
  proof: (password: string) => string,
): ModesState => {
  const on = sign === '+' || undefined;
  const value = on && arg;
  switch (mode) {
    case 'k':
      return { key: value ? proof(value) : undefined };
    case 'l':
      return { limit: value ? Number(value) : undefined };
    case 'W':
      return { slow: value ? Number(value) : undefined };
    case 'N':
      return on ? { no_calls: on, video_only: undefined, no_video: undefined } : { no_calls: on };
    case 'C':
      return on ? { video_only: on, no_video: undefined } : { video_only: on };
    case 'V':
      return on ? { no_video: undefined } : { no_video: true, video_only: undefined };
  }
  const field = SWITCHES.find(([letter]) => letter === mode)?.[1];
  if (field) return { [field]: on };
  const list = LISTS.find(([letter]) => letter === mode)?.[1];
  if (!list || !arg || (mode === 'b' && !isMask(arg))) return {};
  const others = texts(state[list]).filter((entry) => entry.toLowerCase() !== arg.toLowerCase());
  const entries = on ? [...others, arg] : others;
  return { [list]: entries.length > 0 ? entries : undefined };
};

/** The modes after the changes. Roles, +m, +t, +s and bans of single people are kept elsewhere and left alone here. */
export const applyModesState = (
  state: ModesState,
  changes: readonly ModeChange[],
  proof: (password: string) => string,
): ModesState => {
  let next: ModesState = record(state);
  for (const change of changes) next = { ...next, ...written(next, change, proof) };
  return Object.fromEntries(Object.entries(next).filter(([, value]) => value !== undefined));
};

const levels = (pl: PowerLevels | undefined) => {
  const { users, events, users_default, events_default, state_default } = record(pl);
  return {
    users: record(users),
    events: record(events),
    base: number(users_default),
    talk: number(record(events)['m.room.message'], number(events_default)),
    topic: number(record(events)['m.room.topic'], number(state_default, 50)),
  };
};

export const talkLevel = (pl: PowerLevels | undefined): number => levels(pl).talk;

export const topicLevel = (pl: PowerLevels | undefined): number => levels(pl).topic;

/** The power levels after the changes of roles, +m and +t; `resolve` turns a nick or user id into a user id. */
export const applyPowerModes = <T extends PowerLevels>(
  powerLevels: T,
  changes: readonly ModeChange[],
  resolve: (who: string) => string,
): T & Required<Pick<PowerLevels, 'users' | 'events' | 'events_default'>> => {
  const stored = record(powerLevels);
  const users = { ...record(stored.users) } as Record<string, number>;
  const events = { ...record(stored.events) } as Record<string, number>;
  let events_default = number(stored.events_default);
  for (const { sign, mode, arg } of changes) {
    const power = modeDef(mode)?.power;
    if (power !== undefined && arg) {
      const id = resolve(arg);
      if (sign === '+') users[id] = power;
      else if (prefixMode(users[id] ?? 0) === mode) delete users[id];
    } else if (mode === 'm') {
      events_default = sign === '+' ? 10 : 0;
      delete events['m.room.message'];
    } else if (mode === 't') {
      events['m.room.topic'] = sign === '+' ? 50 : 0;
    }
  }
  return { ...powerLevels, users, events, events_default };
};

/** The modes of a channel as one text, such as "+lntW-V 50 10". */
export const channelFlags = ({
  joinRule,
  pl,
  listed,
  modes,
}: {
  joinRule?: string;
  pl?: PowerLevels;
  /** Whether the room directory shows the channel. */
  listed?: boolean;
  modes?: ModesState;
}): string => {
  const state = record(modes);
  const { base, talk, topic } = levels(pl);
  const [limit, slow] = [number(state.limit), number(state.slow)];
  const letters = [
    ['c', state.no_colors],
    ['C', state.video_only],
    ['i', joinRule === 'invite' || joinRule === 'knock' || state.invite_only],
    ['k', state.key],
    ['l', limit],
    ['m', talk > base],
    ['M', state.no_voice_msgs],
    ['n', true],
    ['N', state.no_calls],
    ['s', listed === false],
    ['t', topic > base],
    ['W', slow],
  ].flatMap(([letter, on]) => (on ? [letter] : []));
  return [`+${letters.join('')}${state.no_video ? '-V' : ''}`, ...[limit, slow].filter(Boolean)].join(' ');
};

const switched = (mode: string, before: unknown, after: unknown): ModeChange[] =>
  !before === !after ? [] : [{ sign: after ? '+' : '-', mode }];

/** The changes that lead from one modes event to the next. */
export const modesDiff = (before: ModesState | undefined, after: ModesState | undefined): ModeChange[] => {
  const [old, now] = [record(before), record(after)];
  const valued = (mode: string, from: string | number, to: string | number): ModeChange[] => {
    if (from === to) return [];
    return [to ? { sign: '+', mode, ...(typeof to === 'number' && { arg: String(to) }) } : { sign: '-', mode }];
  };
  const missing = (from: Json, to: Json, field: string): string[] => {
    const known = new Set(texts(from[field]).map((entry) => entry.toLowerCase()));
    return texts(to[field]).filter((entry) => !known.has(entry.toLowerCase()));
  };
  return [
    ...SWITCHES.flatMap(([mode, field]) => switched(mode, old[field], now[field])),
    ...switched('V', !old.no_video, !now.no_video),
    ...valued('k', text(old.key), text(now.key)),
    ...valued('l', number(old.limit), number(now.limit)),
    ...valued('W', number(old.slow), number(now.slow)),
    ...LISTS.flatMap(([mode, field]) => [
      ...missing(old, now, field).map((arg): ModeChange => ({ sign: '+', mode, arg })),
      ...missing(now, old, field).map((arg): ModeChange => ({ sign: '-', mode, arg })),
    ]),
  ];
};

/** The changes of +m, +t and roles between two versions of a room's power levels. */
export const powerDiff = (
  before: PowerLevels | undefined,
  after: PowerLevels | undefined,
  nameOf: (userId: string) => string,
): ModeChange[] => {
  const [old, now] = [levels(before), levels(after)];
  const roleIn = ({ users, base }: typeof old, id: string) => prefixMode(number(users[id], base));
  const ids = [...new Set([...Object.keys(old.users), ...Object.keys(now.users)])].sort();
  return [
    ...switched('m', old.talk > old.base, now.talk > now.base),
    ...switched('t', old.topic > old.base, now.topic > now.base),
    ...ids.flatMap((id): ModeChange[] => {
      const [had, has] = [roleIn(old, id), roleIn(now, id)];
      if (had === has) return [];
      const arg = nameOf(id);
      return [
        ...(had ? [{ sign: '-', mode: had, arg } as const] : []),
        ...(has ? [{ sign: '+', mode: has, arg } as const] : []),
      ];
    }),
  ];
};

/*
 * Describes requests for apps, their bots, webhook deliveries, shared state and rounds of games.
 * Most entries map one call to one address. `zembaroo` instead looks its method and path up in the
 * ZEMBAROO table, so a new quiz action needs only a row there. A round is opened first, then
 * answered, closed or read by its id. presenceApps asks about the first 200 users at most and
 * leaves out the rest.
 */
import type { AppEntry } from '../community/apps';
import type { ZembarooLevel } from '../community/zembaroo';
import { del, field, form, get, getFor, list, nothing, path, post, put, query, request } from './operation';

/** Apps and their bots, rounds of games, and the quiz game. What builds and runs mini-apps is dormant. */
export const apps = {
  apps: (room?: string, category?: string) => get(`/v1/apps${query({ room, category })}`, list<AppEntry>('apps')),
  createApp: (fields: object) => post('/v1/apps', fields),
  updateApp: (app: string, fields: object) => put(path`/v1/apps/${app}`, fields),
  deleteApp: (app: string) => del(path`/v1/apps/${app}`),
  // One address serves both directions: `on` true sends POST, false sends DELETE.
  setMyApp: (app: string, on: boolean) => request(on ? 'POST' : 'DELETE', path`/v1/me/apps/${app}`),
  // The ids travel as one comma-separated value: ['a', 'b'] becomes a,b.
  surfaces: (room?: string, installed: string[] = []) =>
    get(`/v1/me/surfaces${form({ room, installed: installed.join(',') })}`),

  appPreview: (files: unknown) => post('/v1/apps/preview', { files }, field('url', '')),
  // The explicit undefined fills the body's place so that the reader can come third.
  // JSON.stringify leaves it undefined, and the request goes out without a body.
  appFrame: (app: string) => post(path`/v1/apps/${app}/frame`, undefined, field('url', '')),
  appActivated: (app: string, room: string) => post(path`/v1/apps/${app}/rooms/${room}/ativado`),
  invokeApp: (app: string, roomId: string, command: string, args: unknown) =>
    post(path`/v1/apps/${app}/invoke`, { room_id: roomId, command, args }),
  // `message` is spread after `room_id`, so it must not have a `room_id` of its own, which would
  // replace the argument.
  appBotSend: (app: string, roomId: string, message: object) =>
    post(path`/v1/apps/${app}/bot/send`, { room_id: roomId, ...message }),
  appStore: (app: string, data: object) => post(path`/v1/apps/${app}/store`, data),
  appEmit: (app: string, event: string, data: unknown, roomId: string) =>
    post(path`/v1/apps/${app}/emit`, { event, data, room_id: roomId }),
  rotateAppSecret: (app: string) => post(path`/v1/apps/${app}/secret`),
  appDeliveries: (app: string) => get(path`/v1/apps/${app}/deliveries`, list<unknown>('deliveries')),
  retryDelivery: (app: string, delivery: string) => post(path`/v1/apps/${app}/deliveries/${delivery}/retry`),
  testAppWebhook: (app: string) => post(path`/v1/apps/${app}/webhook/test`),

  /** The apps that each of these people runs now. */
  presenceApps: (users: string[]) =>
    getFor(
      users,
      path`/v1/presence/apps?users=${users.slice(0, 200).join(',')}`,
      field<Record<string, string[]>>('apps', {}),
    ),
  botUsers: () => get('/v1/users/bots', list<string>('users')),
  appBotUsers: () => get('/v1/users/app-bots', list<string>('users')),
  /** Presses a button on a card; `private` is an ephemeral reply, which only the presser sees. */
  clickCard: (roomId: string, eventId: string, button: string) =>
    post<{ private?: string }>('/v1/cards/click', { room_id: roomId, event_id: eventId, button }),

  appState: (app: string, room: string) => get(path`/v1/apps/${app}/rooms/${room}/state`),
  // `version` accompanies the value in the body, so the caller has to keep the number that belongs
  // to the state it edits.
  setAppState: (app: string, room: string, value: unknown, version: number) =>
    put(path`/v1/apps/${app}/rooms/${room}/state`, { value, version }),
  // `round` is the description of a new round here; in the entries below it is the id of an
  // existing one.
  openRound: (app: string, room: string, round: object) => post(path`/v1/apps/${app}/rooms/${room}/rounds`, round),
  answerRound: (app: string, room: string, round: string, value: string) =>
    post(path`/v1/apps/${app}/rooms/${room}/rounds/${round}/answer`, { value }),
  closeRound: (app: string, room: string, round: string) =>
    post(path`/v1/apps/${app}/rooms/${room}/rounds/${round}/close`),
  round: (app: string, room: string, round: string) =>
    get<RoundResult>(path`/v1/apps/${app}/rooms/${room}/rounds/${round}`),
  appScores: (app: string, room: string, game?: string) =>
    get(path`/v1/apps/${app}/rooms/${room}/scores` + query({ game })),
  resetAppScores: (app: string, room: string) => del(path`/v1/apps/${app}/rooms/${room}/scores`, nothing),

  zembaroo: (room: string, action: keyof typeof ZEMBAROO, data?: object) => {
    // Object.hasOwn also turns away inherited names such as 'toString', whose value could not be
    // destructured below. With `idle` set, RestClient.send passes an empty object to the reader
    // and never touches the network. The cast keeps this branch from widening the reply type.
    if (!Object.hasOwn(ZEMBAROO, action)) return { ...get('', nothing as () => never), idle: true };
    // Only 'start' has a third element: without data it posts {} to /start, while 'stop' without
    // data posts no body at all. Leave `data` out for 'config' and 'ranking', since fetch rejects
    // a GET that has a body.
    const [method, step, empty] = ZEMBAROO[action];
    return request<ZembarooReply>(method, path`/v1/apps/zembaroo/rooms/${room}` + step, data ?? empty);
  },
};

/**
 * Each row holds the method, the end of the path and, where needed, a default body. `as const`
 * keeps the methods as literal types, which `request` can then accept, and the keys define the
 * actions that `zembaroo` takes.
 */
const ZEMBAROO = {
  config: ['GET', '/config'],
  setConfig: ['PUT', '/config'],
  ranking: ['GET', '/ranking'],
  resetRanking: ['POST', '/ranking/reset'],
  start: ['POST', '/start', {}],
  stop: ['POST', '/stop'],
} as const;

/** A round of a game; who answered how is told once it has closed. */
export interface RoundResult {
  /**
   * Every field is optional, so a missing `answer` or `results` has to be handled as not told yet,
   * not as a wrong answer.
   */
  answer?: string;
  results?: { correct: boolean }[];
  mine?: { value: string; correct?: boolean; points?: number };
  answered?: number;
  closed?: boolean;
  ends_at?: number;
}

export interface ZembarooConfig {
  /** A theme's id, or a theme in the channel's own words. */
  tema: string;
  perguntas: number;
  segundos: number;
  pausa: number;
  modo: 'texto' | 'marcacao';
  nivel: ZembarooLevel;
  quem_inicia: 'cargo' | 'todos';
  so_texto: boolean;
  voz_automatica: boolean;
}

export interface ZembarooPlace {
  rank: number;
  user: string;
  name?: string;
  points: number;
}

export interface ZembarooRanking {
  ranking?: ZembarooPlace[];
  /** The user's own place, also where the list ends before it. */
  me?: ZembarooPlace | null;
}

/** `config` answers the actions about the settings, the rest those about the ranking. */
export interface ZembarooReply extends ZembarooRanking {
  /**
   * Optional because one reply type serves all actions: after 'ranking' expect the inherited
   * fields instead.
   */
  config?: ZembarooConfig;
}

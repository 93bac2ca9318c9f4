import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import { path } from '../../../src/api/operation';
import { type Json, list, number, record, text, texts } from '../../../src/base/json';
import { APP_FIELD } from '../../../src/community/botCards';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { VOICE } from '../../../src/text/levels';
import { talkLevel } from '../../../src/text/modesState';
import { saved } from '../../saved';
import { asChanserv, channelOf, channelState, inTurn } from '../channels/channelRooms';
import { MatrixRefusal } from '../matrix';
import type { Channel, Product } from '../product';
import { type Env, levelIn, Refusal } from '../request';
import { APP_ACCOUNTS } from '../services';

export type BotId = keyof typeof APP_ACCOUNTS;

/** Polling interval at which an app's account checks whether it is still switched on: nothing notifies the product. */
const LOOK_MS = 60_000;
const PAGE = 100;
const MOST_PAGES = 20;

/** The apps whose accounts are in a channel, each with the time of its next check. */
export const staysOf = saved('appStays', (_: Channel) => new Map<BotId, number>());

/** The account of an app in one channel. */
export class Bot {
  readonly product: Product;
  readonly id: BotId;
  readonly channel: Channel;
  readonly userId: string;
  readonly name: string;

  constructor(product: Product, id: BotId, channel: Channel) {
    this.product = product;
    this.id = id;
    this.channel = channel;
    this.userId = product.services[id].userId;
    this.name = APP_ACCOUNTS[id];
  }

  /** Runs `work` under the channel's mutex, since `say` may change the power levels. */
  inTurn<T>(work: () => Promise<T>): Promise<T> {
    return inTurn(this.channel, work);
  }

  state(type: string, key = ''): Promise<Json> {
    return channelState(this.product, this.channel.roomId, type, key);
  }

  /** Why the app can't work here; empty when it can. */
  async block(): Promise<string> {
    const [{ apps }, { algorithm }] = await Promise.all([this.state(CHANNEL_EVENT), this.state('m.room.encryption')]);
    if (!texts(apps).includes(this.id)) return `O ${this.name} não está ativado neste canal.`;
    return algorithm ? `O ${this.name} não funciona em canais criptografados.` : '';
  }

  async isIn(): Promise<boolean> {
    return (await this.state('m.room.member', this.userId)).membership === 'join';
  }

  /** Joins on an invitation from the channel service. */
  async enter(): Promise<void> {
    if (!(await this.isIn()))
      await this.askService('POST', '/invite', { user_id: this.userId })
        .then(() => this.ask('POST', '/join', {}))
        .catch(orRefusal(`O ${this.name} não consegue entrar neste canal: está bloqueado, ou o canal está cheio.`));
    this.lookLater();
  }

  lookLater(): void {
    staysOf(this.channel).set(this.id, this.product.clock.now() + LOOK_MS);
  }

  async leave(): Promise<void> {
    if (await this.isIn()) await this.ask('POST', '/leave', {});
    staysOf(this.channel).delete(this.id);
  }

  /** Sends a message, returns its event id. In a moderated channel the channel service gives the account a voice. */
  async say(content: Json): Promise<string> {
    const voiced = withVoice(await this.state('m.room.power_levels'), [this.userId]);
    if (voiced) await this.askService('PUT', '/state/m.room.power_levels/', voiced);
    const sent = await this.ask('PUT', `/send/m.room.message/${randomUUID()}`, this.signed(content)).catch(
      orRefusal(`O ${this.name} não pode falar neste canal: saiu dele, ou foi silenciado.`),
    );
    return text(sent.event_id);
  }

  async edit(eventId: string, content: Json): Promise<void> {
    await this.say({
      msgtype: 'm.notice',
      body: `* ${text(content.body)}`,
      'm.new_content': this.signed(content),
      'm.relates_to': { rel_type: 'm.replace', event_id: eventId },
    });
  }

  /** The room's events after the cursor `eventId`, oldest first; without one, the newest event alone. */
  async eventsAfter(eventId?: string): Promise<Json[]> {
    const events: Json[] = [];
    let from = '';
    for (let page = 0; page < MOST_PAGES; page++) {
      const { chunk, end } = await this.ask('GET', `/messages?dir=b&limit=${eventId ? PAGE : 1}${from}`);
      const older = list(chunk).map(record);
      const known = older.findIndex(({ event_id }) => event_id === eventId);
      events.push(...(known < 0 ? older : older.slice(0, known)));
      if (known >= 0 || !eventId || !end) break;
      from = path`&from=${text(end)}`;
    }
    return events.reverse();
  }

  /** Sends a request to the homeserver as this account; `step` is the path below the room's. */
  ask(method: string, step: string, content?: Json): Promise<Json> {
    const { matrix, services } = this.product;
    return matrix(services[this.id].token, method, path`/rooms/${this.channel.roomId}` + step, content);
  }

  private askService(method: string, step: string, content: Json): Promise<Json> {
    return asChanserv(this.product, method, path`/rooms/${this.channel.roomId}` + step, content);
  }

  private signed(content: Json): Json {
    return { ...content, [APP_FIELD]: { id: this.id, name: this.name } };
  }
}

const orRefusal = (words: string) => (error: unknown) => {
  throw error instanceof MatrixRefusal && error.status === 403 ? new Refusal(409, words) : error;
};

/** Error handler for a farewell message: ignores that the channel has silenced the account. */
export function unlessSilenced(error: unknown): void {
  if (!(error instanceof Refusal)) throw error;
}

/** The power levels with a voice for those of these people who need one to write; undefined when nobody does. */
export function withVoice(levels: Json, people: string[]): Json | undefined {
  const users = record(levels.users);
  const voiceless = people.filter((id) => number(users[id]) === 0);
  if (voiceless.length && talkLevel(levels) > 0)
    return { ...levels, users: { ...users, ...Object.fromEntries(voiceless.map((id) => [id, VOICE])) } };
}

/** The app's account for a member of a channel that has the app switched on, and that member's level. */
export async function botFor(product: Product, c: Context<Env>, id: BotId, room: string, needed = 0) {
  const level = await levelIn(product, c, room, needed);
  const bot = new Bot(product, id, channelOf(product, room));
  const block = await bot.block();
  if (block) throw new Refusal(409, block);
  return { bot, level };
}

/** What an app with an account does when a channel switches it on and off. */
export interface BotApp {
  begin(bot: Bot): Promise<unknown>;
  end(bot: Bot): Promise<unknown>;
}

/** Ends the app and leaves the channel if the app was switched off or its account removed; returns whether it was. */
export async function leftIfUnwanted(bot: Bot, { end }: Pick<BotApp, 'end'>): Promise<boolean> {
  if (!(await bot.block()) && (await bot.isIn())) return false;
  await end(bot).catch(unlessSilenced);
  await bot.leave();
  return true;
}

/*
 * Simulates an IRC server in memory, with lines of text going in and out. `connect` makes a user
 * and returns the `Line` through which the client speaks; each line goes to `obey`, which picks a
 * handler from `always` or, once the user is signed on, from `signedOn`. Handlers answer the user
 * with `reply` and inform others with `tell`. Channels and the `users` map share the same mutable
 * `User` objects, so a new nick shows everywhere at once.
 */
import { own } from '../../src/base/json';
import { canalValido, nickValido, parseIrcLine } from '../../src/irc/codec';
import { isChannel } from '../../src/irc/partnerNetwork';

const SERVER = 'irc.local';

interface User {
  /** "*" until the client has chosen one. */
  nick: string;
  /**
   * Set by USER, whose parameters are not kept.
   */
  hasName: boolean;
  /** Between CAP LS and CAP END. */
  negotiates: boolean;
  /**
   * True once the welcome was sent; until then only the commands in `always` work.
   */
  isOn: boolean;
  hear(line: string): void;
  hangUp(): void;
}

interface Channel {
  /**
   * As the first to join wrote it; lookups ignore case.
   */
  name: string;
  topic: string;
  /** User to prefix: "@" for the operator, who is the first to join. */
  people: Map<User, string>;
}

/** A client's connection: sends a line to the network, or breaks off. */
export interface Line {
  say(line: string): void;
  drop(): void;
}

/** A minimal IRC server: it implements only the commands that the app sends. */
export class IrcNetwork {
  /**
   * Keyed by nick in lower case. A connection is not in here until it has chosen a nick.
   */
  private readonly users = new Map<string, User>();
  /**
   * Keyed by name in lower case. A channel that everybody has left stays with its topic, and the
   * next to join it becomes operator.
   */
  private readonly channels = new Map<string, Channel>();

  connect(hear: User['hear'], hangUp: User['hangUp'] = () => {}): Line {
    const user: User = { nick: '*', hasName: false, negotiates: false, isOn: false, hear, hangUp };
    return { say: (line) => this.obey(user, line), drop: () => this.remove(user, 'Connection closed') };
  }

  /**
   * A line that cannot be parsed counts as an unknown command: 451 before signing on, 421 after.
   */
  private obey(user: User, line: string): void {
    const { command = '', params = [] } = parseIrcLine(line) ?? {};
    const action = own(this.always, command) ?? (user.isOn ? own(this.signedOn, command) : undefined);
    if (action) action(user, ...params);
    else reply(user, user.isOn ? '421' : '451', command, 'Not possible');
    // Checked after every command, as NICK and USER may come in either order. With CAP LS, NICK,
    // USER, CAP END the welcome waits for the last one. After QUIT the nick is "*" again, so
    // nobody is signed on anew by leaving.
    if (user.isOn || user.negotiates || !user.hasName || user.nick === '*') return;
    user.isOn = true;
    reply(user, '001', `Boas-vindas, ${user.nick}`);
  }

  private readonly always: Record<string, (user: User, ...params: string[]) => void> = {
    // Anything but END holds the sign-on back. The list of capabilities is empty, so every request
    // for one is refused with NAK.
    CAP(user, subcommand) {
      user.negotiates = subcommand !== 'END';
      if (user.negotiates) reply(user, 'CAP', subcommand === 'LS' ? 'LS' : 'NAK', '');
    },
    USER(user) {
      user.hasName = true;
    },
    NICK: (user, nick = '') => {
      const holder = this.users.get(nick.toLowerCase());
      if (!nickValido(nick)) return reply(user, '432', nick, 'Erroneous nickname');
      if (holder && holder !== user) return reply(user, '433', nick, 'Nickname is already in use');
      // Told before the change, because `tell` takes the old nick as the source of the line. The
      // user hears it too.
      if (user.isOn) tell(new Set([user, ...this.neighbours(user)]), user, 'NICK', nick);
      // The old key goes first: from "Ana" to "ana" both keys are the same, and the other order
      // would delete the new entry.
      this.users.delete(user.nick.toLowerCase());
      this.users.set(nick.toLowerCase(), Object.assign(user, { nick }));
    },
    PING: (user, token = '') => user.hear(`:${SERVER} PONG ${SERVER} :${token}`),
    PONG() {},
    // The others are told first, then the user, and only then does the connection end. A later
    // `drop` finds no neighbours left and tells nobody.
    QUIT: (user, reason = '') => {
      this.remove(user, reason);
      user.hear('ERROR :Closing link');
      user.hangUp();
    },
  };

  private readonly signedOn: typeof this.always = {
    JOIN: (user, name = '') => {
      if (!canalValido(name)) return reply(user, '403', name, 'No such channel');
      const channel = this.channel(name) ?? { name, topic: '', people: new Map() };
      if (channel.people.has(user)) return;
      this.channels.set(name.toLowerCase(), channel);
      // The size is read before the user is added: 0 makes them operator.
      channel.people.set(user, channel.people.size ? '' : '@');
      // Includes the user who joins, who learns from this echo that it worked. Topic and names
      // follow after it.
      tell(channel.people.keys(), user, 'JOIN', channel.name);
      if (channel.topic) reply(user, '332', channel.name, channel.topic);
      this.signedOn.NAMES!(user, name);
    },
    PART: (user, name = '', reason = '') => {
      const channel = this.inside(user, name, '442');
      // Told before the removal, so that the one who leaves hears it too.
      if (channel) tell(channel.people.keys(), user, 'PART', channel.name, reason);
      channel?.people.delete(user);
    },
    NAMES: (user, name = '') => {
      const people = Array.from(this.channel(name)?.people ?? [], ([{ nick }, sign]) => sign + nick);
      // Ten names to a line, as IRC lines are limited in length: 23 people give lines of 10, 10
      // and 3.
      for (let at = 0; at < people.length; at += 10) reply(user, '353', '=', name, people.slice(at, at + 10).join(' '));
      reply(user, '366', name, 'End of /NAMES list');
    },
    TOPIC: (user, name = '', topic) => {
      const channel = this.inside(user, name, '442');
      if (!channel) return;
      // A missing topic asks for the current one, while an empty one goes on and clears it.
      if (topic === undefined) return reply(user, channel.topic ? '332' : '331', channel.name, channel.topic);
      channel.topic = topic;
      tell(channel.people.keys(), user, 'TOPIC', channel.name, topic);
    },
    PRIVMSG: (user, target = '', text = '') => this.pass(user, 'PRIVMSG', target, text),
    NOTICE: (user, target = '', text = '') => this.pass(user, 'NOTICE', target, text),
    WHOIS: (user, nick = '') => reply(user, '318', nick, 'End of /WHOIS list'),
  };

  private channel(name: string): Channel | undefined {
    return this.channels.get(name.toLowerCase());
  }

  /** The channel, when the user is in it; otherwise they get the error numeric `refusal`. */
  private inside(user: User, name: string, refusal: string): Channel | undefined {
    if (this.channel(name)?.people.has(user)) return this.channel(name);
    reply(user, refusal, name, "You're not on that channel");
    return undefined;
  }

  private pass(user: User, command: string, target: string, text: string): void {
    const person = this.users.get(target.toLowerCase());
    if (isChannel(target)) {
      // The sender gets no echo. Outside the channel they get 404, and the list is empty, so
      // nobody hears the message.
      const others = [...(this.inside(user, target, '404')?.people.keys() ?? [])].filter((one) => one !== user);
      tell(others, user, command, target, text);
    } else if (person) tell([person], user, command, target, text);
    else reply(user, '401', target, 'No such nick');
  }

  /**
   * Everybody who shares a channel with the user, once each however many they share, so that
   * nobody hears a NICK or QUIT twice.
   */
  private neighbours(user: User): User[] {
    const shared = [...this.channels.values()].filter(({ people }) => people.has(user));
    return [...new Set(shared.flatMap(({ people }) => [...people.keys()]))].filter((one) => one !== user);
  }

  private remove(user: User, reason: string): void {
    // Must come first: the neighbours are found through the channels, and the line still needs the
    // old nick.
    tell(this.neighbours(user), user, 'QUIT', reason);
    for (const { people } of this.channels.values()) people.delete(user);
    this.users.delete(user.nick.toLowerCase());
    Object.assign(user, { nick: '*', isOn: false });
  }
}

/**
 * The last word gets a colon in front, so it may contain spaces or be empty: 332, ana, #sala and
 * "Oi gente" become ":irc.local 332 ana #sala :Oi gente".
 */
const lineFrom = (source: string, words: string[]): string =>
  `:${source} ${words.slice(0, -1).join(' ')} :${words.at(-1)}`;

/**
 * Numerics name their receiver after the code, which is "*" before a nick is chosen.
 */
const reply = (user: User, code: string, ...params: string[]): void =>
  user.hear(lineFrom(SERVER, [code, user.nick, ...params]));

function tell(listeners: Iterable<User>, { nick }: User, ...words: string[]): void {
  for (const listener of listeners) listener.hear(lineFrom(`${nick}!${nick}@local`, words));
}

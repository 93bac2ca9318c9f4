import type { DeletionRequest } from '../../src/account/deletion';
import type { Birthday, ContactDetails, ContactKind, Privacy } from '../../src/api/account';
import type { PushDevice } from '../../src/api/inbox';
import type { InviteLink } from '../../src/channels/invites';
import type { Reminder } from '../../src/notify/agenda';
import type { InboxNotice } from '../../src/notify/inboxItems';
import { DEFAULT_SEARCH_PREFS, type SearchPrefs } from '../../src/people/search';
import type { BlockRecord } from '../../src/safety/blocks';
import type { Clock } from '../clock';
import type { SecondFactor } from './account/secondFactor';
import type { Matrix } from './matrix';
import type { Services } from './services';

/** What the product keeps of one account; names, messages and rooms are the homeserver's. */
export interface Account {
  userId: string;
  /** When the product first heard of it. */
  since?: number;
  /** The letters of the user modes that are on. */
  modes: string;
  /** What /whois shows in the server's place. */
  vhost?: string;
  birthday: Birthday;
  /** "linked" once a guardian has confirmed the account. */
  guardian?: string;
  /** The network's staff has checked the person's documents. */
  verified?: boolean;
  contact: ContactDetails;
  contactCodes: Map<ContactKind, { code: string; sentAt: number; triesLeft: number }>;
  secondFactor: SecondFactor;
  searchPrefs: SearchPrefs;
  privacy: Privacy;
  /** Friends, and who asked to be one, each with the time. */
  friends: Map<string, number>;
  requests: Map<string, number>;
  blocks: Map<string, BlockRecord>;
  /** People and channels. */
  following: Set<string>;
  notices: InboxNotice[];
  reminders: Reminder[];
  pushDevices: PushDevice[];
  /** When forums and their topics were seen. */
  forumSeen: { room: string; topic?: string; at: number }[];
  /** App id to whether the user has it, where that differs from the default. */
  apps: Map<string, boolean>;
  grants: { client_id: string }[];
  deletion?: DeletionRequest;
}

const newAccount = (userId: string): Account => ({
  userId,
  modes: 'r',
  birthday: { nascimento: '', visibilidade: 'ninguem' },
  contact: {},
  contactCodes: new Map(),
  secondFactor: { recoveryCodes: [], tokens: new Map() },
  searchPrefs: { ...DEFAULT_SEARCH_PREFS },
  privacy: { status: 'public', story: 'public', live: 'public' },
  friends: new Map(),
  requests: new Map(),
  blocks: new Map(),
  following: new Set(),
  notices: [],
  reminders: [],
  pushDevices: [],
  forumSeen: [],
  apps: new Map(),
  grants: [],
});

/** What the product keeps of one channel; its settings are in the room's state. */
export interface Channel {
  roomId: string;
  /** Without "#" and server. */
  name: string;
  topic: string;
  entryMode: 'open' | 'invite';
  minAge: number;
  listed: boolean;
  createdAt: number;
  lastActiveAt: number;
  online: number;
  peakOnline: number;
  hasKey: boolean;
  encrypted: boolean;
  cover: string;
  city: string;
  state: string;
  /** The language that was named when the channel was made, and the one of its settings, which takes precedence. */
  language: string;
  officialLanguage: string;
  /** The version of the rules that each user accepted. */
  accepted: Map<string, number>;
  invites: Map<string, InviteLink & { revoked?: boolean }>;
}

/** Initial values of a channel's record. */
export const blankChannel = () => ({
  online: 0,
  peakOnline: 0,
  hasKey: false,
  encrypted: false,
  cover: '',
  city: '',
  state: '',
  language: '',
  officialLanguage: '',
  accepted: new Map(),
  invites: new Map(),
});

/** Migrates a record from an earlier run: adds the fields that are new since then. */
const complete = (record: object, blank: object) => Object.assign(record, { ...blank, ...record });

/** The last step to a phone: hands a message to its push service, which may answer that the push key is "gone". */
export type PushService = (device: PushDevice, data: Record<string, unknown>) => Promise<'sent' | 'gone'>;

/** The product API's whole state, and its access to the homeserver. */
export class Product {
  readonly accounts = new Map<string, Account>();
  readonly channels = new Map<string, Channel>();
  /** The channels that the network's staff recommends, by room id, in its order. */
  featured: string[] = [];
  readonly matrix: Matrix;
  readonly services: Services;
  /** Receives what would go out by e-mail or SMS. */
  readonly log: (line: string) => void;
  readonly push: PushService;
  readonly clock: Clock;

  /** `earlier` is the `data()` of another run. */
  constructor(
    { matrix, services, log, push, clock }: Pick<Product, 'matrix' | 'services' | 'log' | 'push' | 'clock'>,
    earlier?: object,
  ) {
    this.matrix = matrix;
    this.services = services;
    this.log = log;
    this.push = push;
    this.clock = clock;
    Object.assign(this, earlier);
    for (const account of this.accounts.values()) complete(account, newAccount(account.userId));
    for (const channel of this.channels.values()) complete(channel, blankChannel());
  }

  /** All that is saved. */
  data(): object {
    const { matrix, services, log, push, clock, ...data } = this;
    return data;
  }

  account(userId: string): Account {
    const account = this.accounts.get(userId) ?? { ...newAccount(userId), since: this.clock.now() };
    this.accounts.set(userId, account);
    return account;
  }

  /** Expands a nick to a user id; leaves a user id as it is. */
  userId(name: string): string {
    const server = this.services.chanserv.userId.replace(/^[^:]*:/, '');
    return name.startsWith('@') ? name : `@${name}:${server}`;
  }
}

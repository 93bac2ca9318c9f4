import {
  createClient,
  Filter,
  HttpApiEvent,
  type MatrixClient,
  PendingEventOrdering,
  SyncState,
  type SyncStateData,
} from 'matrix-js-sdk';
import type { ProductApi } from '../api/ProductApi';
import { MINUTE } from '../base/calendar';
import { OFFLINE_ERROR } from '../base/failures';
import { ignore } from '../base/ignore';
import { poll, retryPolls } from '../base/poll';
import { within } from '../base/promises';
import { E2ee } from '../crypto/e2ee';
import { syncSoundStep } from '../notify/sounds';
import { ownProfile, ownProfileState } from './account/ownProfile';
import { preferences, preferencesState } from './account/preferences';
import { restrictions, restrictionsState } from './account/restrictions';
import { broadcasts } from './channel/broadcasts';
import { channelInfo, channelInfoState } from './channel/channelInfo';
import { channelRules, channelRulesState } from './channel/channelRules';
import { channelSettings } from './channel/channelSettings';
import { memberList, memberListState } from './channel/memberList';
import { moderation } from './channel/moderation';
import { modes } from './channel/modes';
import { roles } from './channel/roles';
import { aliases } from './commands/aliases';
import { submit, submitState } from './commands/submit';
import { writeColor, writeColorState } from './commands/writeColor';
import { channelEvents } from './community/channelEvents';
import { channelPosts, channelPostsState } from './community/channelPosts';
import { communityEvents, communityEventsState } from './community/communityEvents';
import { forum } from './community/forum';
import { gameCards, gameCardsState } from './community/gameCards';
import { polls } from './community/polls';
import { Connection } from './connection/connection';
import { Encryption, type KeyShelf } from './connection/encryption';
import { login, register } from './connection/login';
import { matrixLogger } from './connection/matrixLogger';
import { checkSavedSync, dropSavedSync, isUnknownSync, savedSync } from './connection/savedSync';
import { eventLine, eventLineState } from './lines/eventLine';
import { history, historyState } from './lines/history';
import { localLines, localLinesState } from './lines/localLines';
import { timeline, timelineState } from './lines/timeline';
import { listen } from './listen';
import { ignoreGroupCalls, stopForGood } from './matrixInternals';
import { addMembers } from './members';
import { media, mediaState } from './messages/media';
import { messageActions } from './messages/messageActions';
import { pins } from './messages/pins';
import { receipts, receiptsState } from './messages/receipts';
import { savedMessages } from './messages/savedMessages';
import { scheduled } from './messages/scheduled';
import { guardSending, SendQueue } from './messages/sendQueue';
import { inbox, inboxSourcesState } from './notify/inbox';
import { liveHooks, liveHooksState } from './notify/liveHooks';
import { notifications } from './notify/notifications';
import { nudges, nudgesState } from './notify/nudges';
import { Ringer, ringing, ringingState } from './notify/ringing';
import { sounds, soundsState } from './notify/sounds';
import { spoken, spokenState } from './notify/spoken';
import { isBotAccount, isBridgeAccount, isServiceAccount } from './people/accounts';
import { blocking, blockingState } from './people/blocking';
import { contacts } from './people/contacts';
import { directTalks, directTalksState } from './people/directTalks';
import { friends, friendsState } from './people/friends';
import { invitations, invitationsState } from './people/invitations';
import type { Credentials, PresenceState } from './records';
import { arrivalState } from './rooms/arrival';
import { externalRooms, externalRoomsState, protegeSalasExternas } from './rooms/externalRooms';
import { joining } from './rooms/joining';
import { nameOfPeople } from './rooms/names';
import { oldEvents, oldEventsState } from './rooms/oldEvents';
import { roomEvents, roomEventsState } from './rooms/roomEvents';
import { roomList, roomListState } from './rooms/roomList';
import { roomSummary } from './rooms/roomSummary';
import { serverClock, serverClockState } from './serverClock';
import { serverData, serverDataState } from './serverData';
import { Store } from './store';

/** Timeline limit of the sync: at most so many events of a room. Older ones are paginated when somebody looks. */
const SYNC_EVENTS = 40;

/** Timeout of a sign-out's request. It must work also while the server is silent. */
const SIGN_OUT_MS = 4000;

/** Timeout of the key backup before it: the time that `flushBackup` gives itself, and some for its last request. */
const BACKUP_MS = 10_000;

export type SessionStatus = 'starting' | 'syncing' | 'reconnecting' | 'error';

/**
 * The chat of the signed-in account: the one object through which screens read and change it. Its members are mixins
 * from the folders beside this file, by what they are about.
 */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: `addMembers` mixes the concerns into the prototype below.
export class ChatSession extends Store {
  static readonly login = login;
  static readonly register = register;
  /** Installs the device's crypto engine; awaited before each start of the encryption. */
  static prepararCifra: (() => Promise<void>) | null = null;
  static keyShelf?: KeyShelf;

  readonly creds: Credentials;
  readonly userId: string;
  readonly e2ee: E2ee;
  readonly client: MatrixClient;
  readonly connection: Connection;
  readonly ringer = new Ringer(this);
  networkName = 'Vorla';
  cryptoReady = false;
  /** The first sync has completed. Stays true in a reconnection, unlike the library's `isInitialSyncComplete()`. */
  prepared = false;
  /** The rooms of the last run, from the browser's store. While they are `coming`, nothing of them is news. */
  lastRun: 'none' | 'coming' | 'here' = 'none';

  /** The room of the call that the user is in. */
  inCall: string | null = null;
  /** Whether the account acts as a network operator. Nothing in this app turns it on. */
  oper = false;
  bots: ReadonlySet<string> = new Set();
  appBots: ReadonlySet<string> = new Set();
  /** Accounts that the network mode +H hides. */
  hidden: ReadonlySet<string> = new Set();

  /** Set by the app: replaces the session by a new one, when it can't go on from where the last run ended. */
  startAnew?: () => void;

  /** Set by `stop`; a stopped session never starts again. */
  stopped = false;

  private api?: ProductApi;
  private status: SessionStatus = 'starting';
  private soundConnected: boolean | null = null;
  /** What ends its timers. */
  private readonly endings: (() => void)[] = [];
  private restrictionsFollowed = false;
  private readonly sendQueue = new SendQueue(this);
  private readonly encryption: Encryption;
  private readonly filter: Filter;

  constructor(creds: Credentials, entries: string[] = []) {
    super();
    for (const state of STATES) Object.assign(this, state());
    this.creds = creds;
    this.userId = creds.userId;
    this.e2ee = new E2ee(creds.userId, () => this.emit('account'));
    this.connection = new Connection([creds.baseUrl, ...entries]);
    this.filter = new Filter(creds.userId);
    // Without redundant members a homeserver leaves out whom the device heard of lately. A start from a sync that was saved
    // before that would lack them, and those who were removed would still be members.
    this.filter.setDefinition({
      room: { timeline: { limit: SYNC_EVENTS }, state: { include_redundant_members: true } },
    });
    this.client = createClient({
      baseUrl: creds.baseUrl,
      accessToken: creds.accessToken,
      userId: creds.userId,
      deviceId: creds.deviceId,
      timelineSupport: true,
      // Calls go over the media server: the library's own would ask for TURN servers and follow every room.
      disableVoip: true,
      cryptoCallbacks: this.e2ee.callbacks,
      fetchFn: this.connection.buscar,
      logger: matrixLogger,
      scheduler: this.sendQueue,
      roomNameGenerator: (_roomId, made) => nameOfPeople(made),
      store: savedSync(`${creds.userId}:${creds.deviceId}`, this.filter),
    });
    ignoreGroupCalls(this.client);
    guardSending(this);
    this.encryption = new Encryption({
      client: this.client,
      store: this.cryptoPrefix,
      shelf: ChatSession.keyShelf,
      install: () => ChatSession.prepararCifra?.(),
      ended: (running) => this.encryptionEnded(running),
    });
  }

  /** Until the rooms are there: each encrypted one comes in a turn of its own. */
  protected override isFilling(): boolean {
    return !this.prepared && this.lastRun !== 'here';
  }

  readonly getStatus = (): SessionStatus => this.status;

  /** Whether the homeserver can't be reached. A first sync that takes long is not that. */
  isOffline(): boolean {
    return this.status === 'reconnecting' || this.status === 'error';
  }

  /** The homeserver's address that is in use. */
  get entrada(): string {
    return this.client.baseUrl;
  }

  /** The account's product API; chat goes on without it. */
  get product(): ProductApi | undefined {
    return this.api;
  }

  set product(api: ProductApi | undefined) {
    this.api = api;
    this.followRestrictions();
  }

  /** Resolves once the sync runs, or when the session was stopped meanwhile. */
  async start(presence?: PresenceState, statusMsg?: string): Promise<void> {
    // A prefetch: `startClient` asks for the versions, and reads the saved sync only after the answer.
    ignore(this.client.getVersions());
    await Promise.all([
      this.connection.prepararEntradas(this.client),
      this.readOwnPresence(presence, statusMsg, this.client.store.startup()),
    ]);
    if (this.stopped) return;
    if (await this.client.store.getSavedSyncToken()) this.lastRun = 'coming';
    listen(this);
    await this.encryption.start();
    if (this.stopped) return;
    await this.client.startClient({
      initialSyncLimit: SYNC_EVENTS,
      filter: this.filter,
      lazyLoadMembers: true,
      // Among the synced events, a local echo sent right after an absence would hide the gap before it.
      pendingEventOrdering: PendingEventOrdering.Detached,
    });
    if (this.stopped) return stopForGood(this.client);
    if (this.cryptoReady) this.followKeys();
    ignore(this.sendPresence());
    ignore(this.loadMyProfile());
  }

  /** Ends the session for good; new credentials get a new one. */
  stop(): void {
    for (const end of this.endings) end();
    this.stopped = true;
    this.connection.stop();
    this.ringer.stop();
    this.client.stopClient();
    this.sendQueue.stop();
    this.encryption.stop();
    this.client.removeAllListeners();
    this.freeThumbs();
    this.close();
  }

  /** Signs the device out. What it stored is removed also when the server could not be told. */
  async logout(): Promise<void> {
    this.client.removeAllListeners(HttpApiEvent.SessionLoggedOut);
    await within(BACKUP_MS, this.e2ee.flushBackup()).catch(() => {});
    try {
      if (!(await within(SIGN_OUT_MS, this.client.logout(true)))) throw new Error(OFFLINE_ERROR);
    } finally {
      this.stop();
      // An engine that is just starting would open its store again after it was deleted.
      await within(SIGN_OUT_MS, this.encryption.released);
      // The filter's key in localStorage names the account, and `clearStores` leaves it there.
      this.client.store.setFilterIdByName(`FILTER_SYNC_${this.userId}`, undefined);
      await this.client.clearStores({ cryptoDatabasePrefix: this.cryptoPrefix }).catch(() => {});
    }
  }

  /** The app is back in the foreground. */
  resume(): void {
    this.connection.resume();
    this.encryption.resume();
    this.externas?.religaTodas?.();
  }

  /** Calls back when the homeserver no longer accepts the access token. */
  onSignedOut(listener: () => void): void {
    this.client.once(HttpApiEvent.SessionLoggedOut, listener);
  }

  setBots(ids: string[]): void {
    this.setAccounts('bots', ids);
  }

  setAppBots(ids: string[]): void {
    this.setAccounts('appBots', ids);
  }

  setHidden(ids: string[]): void {
    this.setAccounts('hidden', ids);
  }

  /** These lists are polled; only a change is announced. */
  private setAccounts(list: 'bots' | 'appBots' | 'hidden', ids: string[]): void {
    const next = new Set(ids);
    if (next.size === this[list].size && ids.every((id) => this[list].has(id))) return;
    this[list] = next;
    this.emit('accounts');
  }

  isBot(userId: string): boolean {
    return isBotAccount(userId, this.userId, this.bots);
  }

  /** A bot, or the account of an app. */
  isMachine(userId: string): boolean {
    return this.isBot(userId) || this.appBots.has(userId);
  }

  /** Whether an account is left out of every list of people. */
  isInvisible(userId: string): boolean {
    return isServiceAccount(userId, this.userId) || isBridgeAccount(userId, this.userId) || this.hidden.has(userId);
  }

  /**
   * Starts what waits for the first sync, sounds when the connection is lost or back, and sets the status. The library
   * says "prepared" also when the rooms of the last run are there, before it has asked the homeserver.
   */
  syncState(state: SyncState, data?: SyncStateData): void {
    if (data?.fromCache) {
      this.lastRun = 'here';
      return;
    }
    if (this.lastRun === 'here' && !this.prepared && isUnknownSync(data?.error)) ignore(dropSavedSync(this));
    if (state === SyncState.Prepared) this.whenPrepared();
    const sound = syncSoundStep(this.soundConnected, state);
    this.soundConnected = sound.connected;
    if (sound.event) this.emitSound({ event: sound.event, ts: Date.now() });
    if ((state === SyncState.Reconnecting || state === SyncState.Error) && this.connection.entradas.varias) {
      this.connection.falhou();
    }
    const status = STATUS[state] ?? this.status;
    if (status === this.status) return;
    this.status = status;
    if (status === 'syncing') {
      this.externas?.religaTodas?.();
      retryPolls();
    }
    this.emit('account');
  }

  private whenPrepared(): void {
    if (!this.prepared) {
      this.prepared = true;
      this.emit('account', 'presence');
      this.notifiableLive = true;
      this.startOnlineLog();
      this.every(MINUTE, () => this.liftExpiredMutes());
      this.expireMutes();
      this.every(MINUTE, () => this.expireMutes());
      this.followRestrictions();
      if (this.lastRun === 'here') ignore(checkSavedSync(this));
    }
    ignore(this.refreshFriends());
  }

  /** Polls the account's restrictions, as soon as both the sync and the product API are there. */
  private followRestrictions(): void {
    if (!this.prepared || !this.api || this.restrictionsFollowed) return;
    this.restrictionsFollowed = true;
    this.endings.push(poll(5 * MINUTE, () => this.refreshRestrictions()));
  }

  /** An interval that ends with the session. */
  every(ms: number, run: () => void): void {
    const timer = setInterval(run, ms);
    this.endings.push(() => clearInterval(timer));
  }

  /** A delay that ends with the session. */
  after(ms: number, run: () => void): void {
    setTimeout(() => this.stopped || run(), ms);
  }

  get cryptoPrefix(): string {
    return `tarvelo:${this.userId}:${this.client.getDeviceId() ?? ''}`;
  }

  /**
   * The session goes on without encryption. `cryptoReady` stays true when a running engine crashes, since it will be
   * restarted: new conversations are still encrypted.
   */
  private encryptionEnded(running: boolean): void {
    this.cryptoReady ||= running;
    if (!running) this.e2ee.failed();
    else if (this.client.clientRunning) this.followKeys();
  }

  private followKeys(): void {
    const followed = this.e2ee.client ? this.e2ee.refresh() : this.e2ee.attach(this.client);
    followed.catch((error) => console.warn('chaves da cifra', error));
  }
}

const STATUS: Partial<Record<SyncState, SessionStatus>> = {
  [SyncState.Syncing]: 'syncing',
  [SyncState.Prepared]: 'syncing',
  [SyncState.Catchup]: 'syncing',
  [SyncState.Reconnecting]: 'reconnecting',
  [SyncState.Error]: 'error',
};

const CONCERNS = [
  serverData,
  ownProfile,
  joining,
  directTalks,
  friends,
  invitations,
  blocking,
  roomEvents,
  oldEvents,
  roomList,
  roomSummary,
  timeline,
  localLines,
  serverClock,
  history,
  eventLine,
  inbox,
  contacts,
  receipts,
  submit,
  messageActions,
  media,
  aliases,
  writeColor,
  savedMessages,
  liveHooks,
  nudges,
  sounds,
  spoken,
  notifications,
  restrictions,
  ringing,
  roles,
  memberList,
  modes,
  moderation,
  channelSettings,
  channelRules,
  broadcasts,
  preferences,
  pins,
  scheduled,
  channelPosts,
  communityEvents,
  forum,
  channelEvents,
  polls,
  gameCards,
  channelInfo,
  externalRooms,
];

const STATES = [
  serverDataState,
  ownProfileState,
  directTalksState,
  friendsState,
  invitationsState,
  blockingState,
  arrivalState,
  roomEventsState,
  oldEventsState,
  roomListState,
  timelineState,
  localLinesState,
  serverClockState,
  historyState,
  eventLineState,
  receiptsState,
  submitState,
  writeColorState,
  mediaState,
  liveHooksState,
  nudgesState,
  soundsState,
  spokenState,
  inboxSourcesState,
  restrictionsState,
  ringingState,
  memberListState,
  channelRulesState,
  preferencesState,
  channelPostsState,
  communityEventsState,
  gameCardsState,
  channelInfoState,
  externalRoomsState,
];

/** The members of all parts together. */
type Together<Part> = (Part extends unknown ? (part: Part) => void : never) extends (whole: infer Whole) => void
  ? Whole
  : never;
type Concerns = Together<(typeof CONCERNS)[number]>;
type State = Together<ReturnType<(typeof STATES)[number]>>;
export interface ChatSession extends Concerns, State {}
addMembers(ChatSession.prototype, ...CONCERNS);
protegeSalasExternas(ChatSession.prototype);

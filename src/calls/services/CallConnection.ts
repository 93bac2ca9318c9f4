/*
 * Runs one call over a LiveKit room and mirrors it into an observable state. `join` makes a fresh
 * `Call` record, loads the library, fetches a token, connects and switches on the devices. Room
 * events then update the state, largely through `refresh`, which also advances the count of time
 * alone. Leaving, failing and being cut off all go through `end`. The record in `call` doubles as
 * a mark of validity: async steps and event handlers compare with it, or with its room, and give
 * up once it has been replaced.
 */
import type { DisconnectReason, LocalParticipant, Room, Track } from 'livekit-client';
import type { ProductApi } from '../../api/ProductApi';
import { cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { addListener } from '../../base/listeners';
import type { SoundCue } from '../../notify/sounds';
import { loadOrRenew } from '../../platform/browser/loadOrRenew';
import {
  ALONE_ENDED_TEXT,
  aloneStep,
  BLANK_CALL,
  type CallState,
  MOVED_TEXT,
  mayBeHeard,
  REMOVED_TEXT,
} from '../callState';
import { DEVICE_ERRORS, type Device } from '../devices';
import type { CallE2eeDeps } from '../mediaKeys';
import { type NetStats, netStats } from '../netStats';
import { DEFAULT_PREFS, effectiveVolume, normalizePrefs } from '../prefs';
import {
  applySignal,
  CALL_SIGNAL_TOPIC,
  type CallSignal,
  decodeSignal,
  dropPerson,
  encodeSignal,
  handOrder,
  hasHandUp,
  NO_SIGNALS,
  pruneReactions,
  type SignalState,
} from '../signals';
import type { CallE2EE } from './CallE2EE';
import { holds, reportsOf, roomOptions, tilesOf } from './callRoom';
import { carregarLivekit, lk } from './livekit';
import { closeRoom, newRoom, switchDevice } from './mediaRoom';

export interface JoinOptions {
  video?: boolean;
  /** Ends the call by itself once the user has been alone in it for `AUTO_END_MS`. */
  autoEnd?: boolean;
  /** End-to-end encrypts the media, if the controller was given a `CallE2eeDeps`. */
  e2ee?: boolean;
}

/** The state of one call. After every `await`, compare it with `this.call`: a stale call must change nothing. */
interface Call {
  /**
   * Set before the connection is made, so that `end` can close a room that is still connecting.
   * The `room` getter hides it until `isConnected`.
   */
  room?: Room;
  e2ee?: CallE2EE;
  isConnected: boolean;
  wantsCamera: boolean;
  autoEnd: boolean;
  aloneSince: number | null;
  timer?: ReturnType<typeof setInterval>;
  signals: SignalState;
}

const NOT_LOADED = 'Não foi possível carregar o módulo de chamadas. Verifique a conexão e tente de novo.';

const TOLD_MS = 6000;

const REDRAWING = [
  'trackPublished',
  'trackUnpublished',
  'trackUnsubscribed',
  'trackMuted',
  'trackUnmuted',
  'localTrackPublished',
  'localTrackUnpublished',
  'activeSpeakersChanged',
  'connectionQualityChanged',
] as const;

const isBroken = (state: Room['state']) => state === 'reconnecting' || state === 'signalReconnecting';

/** The connection to one call at a time: joining, participants, their signals, and the end. */
export class CallConnection {
  private readonly api: Pick<ProductApi, 'callToken'>;
  private readonly url: string;
  private readonly extras: { e2ee?: CallE2eeDeps };
  private readonly state = cell<CallState>({ ...BLANK_CALL, prefs: DEFAULT_PREFS });
  private readonly soundListeners = new Set<(cue: SoundCue) => void>();
  protected call?: Call;

  readonly subscribe = this.state.subscribe;
  readonly getState = this.state.get;

  constructor(api: Pick<ProductApi, 'callToken'>, url: string, prefs?: unknown, extras: { e2ee?: CallE2eeDeps } = {}) {
    this.api = api;
    this.url = url;
    this.extras = extras;
    if (prefs) this.set({ prefs: normalizePrefs(prefs) });
  }

  /** Resolves to true when nobody else was in the call. A failure doesn't reject: it is written to the state. */
  async join(roomId: string, { video, autoEnd, e2ee }: JoinOptions = {}, session?: string): Promise<boolean> {
    // `leave` clears `this.call` at once, while the old room is still closing. Its promise is
    // awaited below together with the loading of the library, so the new room isn't made before
    // the old one has closed.
    const leaving = this.call && this.leave();
    const call: Call = {
      isConnected: false,
      wantsCamera: !!video || this.getState().prefs.cam,
      autoEnd: !!autoEnd && !session,
      aloneSince: null,
      signals: NO_SIGNALS,
    };
    this.call = call;
    this.set({ ...BLANK_CALL, status: 'connecting', roomId, session });
    try {
      await Promise.all([leaving, carregarLivekit().catch(() => Promise.reject(new Error(NOT_LOADED)))]);
      if (e2ee) await this.encrypt(call, session ? `${roomId}#${session}` : roomId);
      return await this.connect(call, roomId, session);
    } catch (failure) {
      const error = refusalOf(failure, 'não foi possível entrar na chamada');
      // A join that was replaced fails silently, because its error would overwrite the state of
      // the newer call.
      if (call === this.call) await this.end({ status: 'error', roomId, error });
      return false;
    }
  }

  leave(reason: string | null = null): Promise<void> {
    return this.end({ status: 'ended', endedReason: reason });
  }

  reset(): void {
    if (!this.call) this.set(BLANK_CALL);
  }

  /** Sends to everybody and applies the signal locally, or sends only to the given identities. */
  async signal(signal: CallSignal, destinationIdentities?: string[]): Promise<void> {
    const { call, room } = this;
    if (!call || !room) return;
    const me = room.localParticipant;
    // Applied before sending, because `dataReceived` brings only what others send. If sending
    // fails, the local effect stays and the user is told.
    if (!destinationIdentities) this.setSignals(call, applySignal(call.signals, me.identity, signal, Date.now()));
    await me
      .publishData(encodeSignal(signal), { reliable: true, topic: CALL_SIGNAL_TOPIC, destinationIdentities })
      .catch(() => call === this.call && this.tell('Não deu para avisar os outros na chamada'));
  }

  /** Dormant: a call has no button to raise a hand yet. */
  toggleHand(): Promise<void> {
    return this.signal({ t: 'hand', up: !this.isHandUp() });
  }

  react(emoji: string): Promise<void> {
    return this.signal({ t: 'react', e: emoji });
  }

  pruneReactions(now = Date.now()): void {
    const { call } = this;
    if (call) this.setSignals(call, { ...call.signals, reactions: pruneReactions(call.signals.reactions, now) });
  }

  /** The listener gets a sound cue when somebody joins or leaves. */
  onSound(listener: (cue: SoundCue) => void): () => void {
    return addListener(this.soundListeners, listener);
  }

  /** Dormant: a call shows the quality that the media server tells. */
  async sampleNetwork(): Promise<NetStats | null> {
    const { room } = this;
    if (!room) return null;
    const reports = await reportsOf(room);
    if (room !== this.room) return null;
    const net = netStats(reports, this.getState().net?.totals ?? null, Date.now());
    this.set({ net });
    return net;
  }

  /** Shows for some seconds why something didn't work. A microphone that fails is told of until it works. */
  tell(error: string): void {
    if (!this.call) return;
    this.set({ error });
    // Compares the text first, so that a different error shown in the meantime isn't wiped by this
    // older timer.
    setTimeout(() => this.getState().error === error && this.set({ error: null }), TOLD_MS);
  }

  /** The media room, once it is connected. */
  protected get room(): Room | undefined {
    return this.call?.isConnected ? this.call.room : undefined;
  }

  protected set(changes: Partial<CallState>): void {
    // Skips the write when `holds` finds the values already there, so that subscribers aren't
    // woken for nothing.
    if (!holds(this.getState(), changes)) this.state.set({ ...this.getState(), ...changes });
  }

  /** Opens or closes the microphone by the current preferences, policy and push-to-talk. */
  protected applyMic(): Promise<void> {
    const state = this.getState();
    // In voice mode the microphone is open whenever `mayBeHeard` allows it; in the other mode,
    // only while push-to-talk is held as well.
    return this.switch('microphone', mayBeHeard(state) && (state.prefs.inputMode === 'voice' || state.pttHeld));
  }

  /** A success clears the last error, unless that tells of the other device. A microphone's outlives a camera's. */
  protected async switch(device: Device, on: boolean): Promise<void> {
    const { room } = this;
    if (!room) return;
    const error = await switchDevice(room, device, on).then(
      () => null,
      () => DEVICE_ERRORS[device],
    );
    if (room !== this.room) return;
    // Both devices share one error field. A camera that fails while the microphone's error is
    // showing goes unmentioned; a microphone that fails replaces the camera's error and releases
    // push-to-talk. A success writes null, but leaves the other device's error standing.
    const tellsOfOther = this.getState().error === DEVICE_ERRORS[device === 'camera' ? 'microphone' : 'camera'];
    if (error && device === 'microphone') this.set({ error, pttHeld: false });
    else if (error && !tellsOfOther) this.tell(error);
    else if (!tellsOfOther) this.set({ error });
    this.refresh();
  }

  protected applyVolumes(): void {
    // Takes the room from the call and not from the getter, because tracks can be subscribed
    // before `isConnected` is set.
    const room = this.call?.room;
    for (const person of room?.remoteParticipants.values() ?? []) {
      const wanted = effectiveVolume(this.getState().prefs, person.identity);
      // Only with Web Audio mixing can a volume exceed 1.
      const volume = room?.options.webAudioMix ? wanted : Math.min(1, wanted);
      person.setVolume(volume);
      person.setVolume(volume, lk().Track.Source.ScreenShareAudio);
    }
  }

  protected refresh(): void {
    const { room } = this;
    if (!room) return;
    const me = room.localParticipant;
    this.set({
      tiles: tilesOf(room, this.getState().tiles),
      remote: room.remoteParticipants.size,
      micOn: me.isMicrophoneEnabled,
      camOn: me.isCameraEnabled,
      screenOn: me.isScreenShareEnabled,
    });
    this.tick();
  }

  private async encrypt(call: Call, callId: string): Promise<void> {
    const { CallE2EE, canEncryptCalls } = await loadOrRenew(() => import('./CallE2EE'));
    const deps = this.extras.e2ee;
    if (canEncryptCalls(deps))
      call.e2ee = new CallE2EE(deps, callId, (e2ee) => call === this.call && this.set({ e2ee }));
  }

  private async connect(call: Call, roomId: string, session?: string): Promise<boolean> {
    const isGone = () => call !== this.call;
    if (isGone()) return false;
    const room = newRoom({ ...call.e2ee?.roomOptions(), ...roomOptions(this.getState().prefs) });
    call.room = room;
    this.listen(call, room);

    const access = await this.api.callToken(roomId, session);
    // There is nothing to close here: the call was dropped through `end`, which has already closed
    // `call.room`.
    if (isGone()) return false;
    const policy = { videoOnly: !!access.video_only, noVideo: !!access.no_video, noMic: !!access.no_mic };
    this.set({ policy });

    await room.connect(this.url, access.token, { autoSubscribe: true });
    // Here the room is closed once more, because the close in `end` came before this connection
    // was up.
    if (isGone()) return closeRoom(room).then(() => false);
    call.isConnected = true;
    if (call.e2ee) {
      this.set({ e2ee: call.e2ee.state });
      await call.e2ee.bind(room);
      if (isGone()) return false;
    }
    // Read before the devices are switched on, since that can take long enough for others to
    // arrive.
    const isFirst = room.remoteParticipants.size === 0;

    this.refresh();
    await this.applyMic();
    const output = this.getState().prefs.devices.audiooutput;
    if (output && !isGone()) await room.switchActiveDevice('audiooutput', output).catch(() => {});
    if (isGone()) return false;
    // A policy without video wins over both other conditions; a video-only one turns the camera on
    // even unasked.
    if (!policy.noVideo && (call.wantsCamera || policy.videoOnly)) await this.switch('camera', true);
    if (isGone()) return false;
    // Not awaited: a browser may keep it pending until the first sound comes.
    ignore(room.startAudio());

    call.aloneSince = Date.now();
    if (call.autoEnd) call.timer = setInterval(() => this.tick(), 1000);
    // Read from the room again, because the connection may have dropped during the awaits above,
    // and writing 'connected' would hide that.
    const status = isBroken(room.state) ? 'reconnecting' : 'connected';
    // With `autoEnd`, `tick` writes `startedAt` once somebody else is present, so its value is
    // kept; otherwise the call counts from now.
    this.set({ status, startedAt: call.autoEnd ? this.getState().startedAt : Date.now() });
    this.refresh();
    return isFirst;
  }

  /** Updates the state before the room has closed, so that a slow disconnect keeps nobody on the call's screen. */
  private async end(outcome: Partial<CallState>): Promise<void> {
    const { call } = this;
    // Cleared before the room closes. Closing fires 'disconnected', and with the call gone
    // `whileHeld` drops that event instead of treating it as a lost connection.
    this.call = undefined;
    clearInterval(call?.timer);
    call?.e2ee?.stop();
    const closing = call?.room && closeRoom(call.room);
    this.set({ ...BLANK_CALL, ...outcome });
    await closing;
  }

  private listen(call: Call, room: Room): void {
    const whileHeld =
      <Told extends unknown[]>(hear: (...told: Told) => void) =>
      (...told: Told) => {
        if (call === this.call) hear(...told);
      };
    const refresh = whileHeld(() => this.refresh());
    for (const event of REDRAWING) room.on(event, refresh);
    room
      .on(
        'participantConnected',
        whileHeld(({ identity }) => {
          this.sound('voiceJoin');
          // A newcomer missed the earlier signal, so a raised hand is repeated to that person
          // alone. Naming a recipient also keeps `signal` from applying it locally again.
          if (this.isHandUp()) ignore(this.signal({ t: 'hand', up: true }, [identity]));
          this.refresh();
        }),
      )
      .on(
        'participantDisconnected',
        whileHeld(({ identity }) => {
          this.sound('voiceLeave');
          this.setSignals(call, dropPerson(call.signals, identity));
          this.refresh();
        }),
      )
      .on(
        'dataReceived',
        whileHeld((payload, from, _kind, topic) => {
          // Messages on other topics, those that `decodeSignal` turns down and those without a
          // sender are ignored.
          const signal = topic === CALL_SIGNAL_TOPIC && decodeSignal(payload);
          if (from && signal) this.setSignals(call, applySignal(call.signals, from.identity, signal, Date.now()));
        }),
      )
      .on(
        'trackSubscribed',
        whileHeld(() => {
          // Applied again whenever a track arrives, so that a person whose volume was changed
          // earlier is heard at that level from the start.
          this.applyVolumes();
          this.refresh();
        }),
      )
      .on(
        'participantPermissionsChanged',
        whileHeld((before, person) => {
          // Without `before` these are the first permissions and not a change; `connect` takes the
          // starting policy from the answer to `callToken`. Other people's rights don't matter
          // here.
          if (before && person === room.localParticipant) this.followRights(room.localParticipant);
        }),
      )
      .on(
        'connectionStateChanged',
        whileHeld((state) => {
          // Here 'connected' only follows 'reconnecting'. The first time, `connect` writes it
          // itself, after the devices have been switched.
          if (isBroken(state)) this.set({ status: 'reconnecting' });
          else if (state === 'connected' && this.getState().status === 'reconnecting')
            this.set({ status: 'connected' });
        }),
      )
      // Any other connection that was never established is reported by `join`.
      .on(
        'disconnected',
        whileHeld((reason) => {
          if (call.isConnected || reason === lk().DisconnectReason.DUPLICATE_IDENTITY) this.lose(reason);
        }),
      );
  }

  /** The media server can revoke and restore the right to publish. A restored device stays off until the user acts. */
  private followRights({ permissions }: LocalParticipant): void {
    const { policy } = this.getState();
    // An empty list means no limit by source. With `canPublish` true and only the microphone
    // listed, `noMic` is false and `noVideo` is true.
    const sources = permissions?.canPublishSources ?? [];
    const isRefused = (device: Device) =>
      !permissions?.canPublish ||
      (sources.length > 0 && !sources.includes(lk().Track.sourceToProto(device as Track.Source)));
    const [noMic, noVideo] = [isRefused('microphone'), isRefused('camera')];
    this.set({
      policy: { ...policy, noMic, noVideo },
      // A disabled push-to-talk button fires no release.
      ...(noMic && { pttHeld: false }),
    });
    if (noMic) ignore(this.switch('microphone', false));
    if (noVideo) ignore(this.switch('camera', false));
  }

  /**
   * The three named reasons end the call normally, two of them with a text to show and a deleted
   * room without one. Any other reason, or none, ends it as an error.
   */
  private lose(reason?: DisconnectReason): void {
    const { PARTICIPANT_REMOVED, ROOM_DELETED, DUPLICATE_IDENTITY } = lk().DisconnectReason;
    if (reason === DUPLICATE_IDENTITY) ignore(this.leave(MOVED_TEXT));
    else if (reason === PARTICIPANT_REMOVED) ignore(this.leave(REMOVED_TEXT));
    else if (reason === ROOM_DELETED) ignore(this.leave());
    else ignore(this.end({ status: 'error', error: 'A conexão da chamada caiu' }));
  }

  /**
   * Does nothing without `autoEnd` or while connecting. Somebody present clears `aloneSince`;
   * otherwise the first tick alone sets it and later ones keep it. If the last other person is
   * gone at 10 000, a tick at 13 000 still passes 10 000 to `aloneStep`, which decides on the
   * phase and on the end.
   */
  private tick(now = Date.now()): void {
    const { call } = this;
    const { status, remote, alone, startedAt } = this.getState();
    if (!call?.autoEnd || status === 'connecting') return;
    call.aloneSince = remote ? null : (call.aloneSince ?? now);
    const { phase, end } = aloneStep(remote, call.aloneSince, now, !!startedAt);
    // `since` stays the same while the user is alone, so an unchanged phase gives equal contents.
    // The old `alone` object is then kept, and `set` has nothing new to write.
    const next = phase && { phase, since: call.aloneSince ?? now };
    if (end) ignore(this.leave(ALONE_ENDED_TEXT));
    else if (remote) this.set({ alone: null, startedAt: startedAt ?? now });
    else this.set({ alone: alone && next && holds(alone, next) ? alone : next });
  }

  private isHandUp(): boolean {
    const { call, room } = this;
    return !!call && !!room && hasHandUp(call.signals, room.localParticipant.identity);
  }

  private setSignals(call: Call, signals: SignalState): void {
    // Must come before `call.signals` is replaced, or the two would always be equal. The order of
    // hands is worked out again only when `hands` is a different object, so pruning reactions
    // leaves it alone.
    const hands = signals.hands === call.signals.hands ? this.getState().hands : handOrder(signals.hands);
    call.signals = signals;
    this.set({ hands, reactions: signals.reactions });
  }

  private sound(event: 'voiceJoin' | 'voiceLeave'): void {
    const { status, roomId } = this.getState();
    // No cue goes out while joining or reconnecting, so people already in the room on entry make
    // no sound.
    if (status !== 'connected' || !roomId) return;
    for (const listener of this.soundListeners) listener({ event, roomId, ts: Date.now() });
  }
}

import type { DisconnectReason, Room, Track } from 'livekit-client';
import type { ProductApi } from '../../api/ProductApi';
import type { LiveAccess } from '../../api/posts';
import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { record } from '../../base/json';
import { within } from '../../base/promises';
import { loadOrRenew } from '../../platform/browser/loadOrRenew';
import { DEVICE_ERRORS, type Device } from '../devices';
import { type LiveSource, type LiveState, liveViewers, stageTiles } from '../live';
import type { CallE2eeDeps } from '../mediaKeys';
import type { CallE2EE } from './CallE2EE';
import { KEPT_QUIET, LiveMessages } from './LiveMessages';
import { carregarLivekit, lk } from './livekit';
import { closeRoom, newRoom, switchDevice, videoOf } from './mediaRoom';
import { ScreenShare } from './ScreenShare';

export interface LiveOptions {
  /** The host's identity: stage signals from anybody else are ignored. */
  author?: string;
  source?: LiveSource;
  micId?: string;
  cameraId?: string;
  /** The camera to begin with, unless `cameraId` names one. */
  facingMode?: 'user' | 'environment';
  /** Tracks of a capture that runs already, used instead of asking the system for one. */
  screenTracks?: MediaStreamTrack[];
}

const MIC_IN_CALL = 'Seu microfone está em uma chamada. Saia dela para falar na live.';

/** Timeout of the last signal, so that a dead connection doesn't hold up the end. */
const FAREWELL_MS = 1000;
const GONE = 410;

const REFRESHING = [
  'trackSubscribed',
  'trackUnsubscribed',
  'participantConnected',
  'participantDisconnected',
  'localTrackPublished',
  'localTrackUnpublished',
  'trackMuted',
  'trackUnmuted',
  'trackPublished',
  'trackUnpublished',
] as const;

const OUT_OF_ROOM = {
  video: undefined,
  viewers: 0,
  tiles: [],
  onStage: false,
  mic: false,
  cam: false,
  e2ee: undefined,
  reconnecting: undefined,
};

/** One live, for its host, a guest or a viewer. */
export class LiveController extends LiveMessages {
  private readonly api: Pick<ProductApi, 'liveToken' | 'endLive'>;
  private readonly signalUrl: string;
  private readonly extras: { e2ee?: CallE2eeDeps };
  /** Raised by every `open` and `close`, to recognise stale answers (`turn`). */
  private generation = 0;
  private postId = '';
  private options: LiveOptions = {};
  private e2ee?: CallE2EE;
  private share?: ScreenShare;
  /** A token with the right to publish, not used yet. */
  private pending?: LiveAccess;
  private isMicHeld = false;

  constructor(api: LiveController['api'], signalUrl: string, extras: LiveController['extras'] = {}) {
    super();
    this.api = api;
    this.signalUrl = signalUrl;
    this.extras = extras;
  }

  async open(postId: string, options: LiveOptions = {}): Promise<void> {
    const closing = this.close(false);
    const isCurrent = this.turn();
    await closing;
    if (!isCurrent()) return;
    this.postId = postId;
    this.options = { ...options };
    this.current = LiveController.blank();
    this.set({ status: 'connecting' });
    try {
      const reply = await this.api.liveToken(postId);
      if (isCurrent()) await this.connect(reply);
    } catch (failure) {
      if (isCurrent()) this.fail(failure, 'não foi possível abrir a live');
    }
  }

  /**
   * Leaves the live, or ends it for everybody (`end`). When that fails, the state tells why; if the live was left
   * meanwhile, the promise rejects instead.
   */
  async close(end: boolean, postId?: string): Promise<boolean> {
    this.generation += 1;
    const isCurrent = this.turn();
    if (end) await within(FAREWELL_MS, this.signal({ t: 'ended' }));
    if (isCurrent()) {
      const leaving = this.leaveRoom();
      this.set({ status: 'idle', ...OUT_OF_ROOM });
      await leaving;
    }
    try {
      if (end && postId) await this.api.endLive(postId);
    } catch (failure) {
      // The post was deleted meanwhile, and the live with it.
      if (record(failure).status === 404) return true;
      const error = `Não deu para encerrar a live: ${refusalOf(failure, 'tente de novo')}`;
      if (!isCurrent()) throw new Error(error);
      this.set({ status: 'error', error });
      return false;
    }
    return true;
  }

  /** Whether the user is allowed on the stage. Asks the server when the current token doesn't allow it. */
  async checkStage(): Promise<boolean> {
    if (this.current.stage) return true;
    if (!this.mayPublish()) {
      const isCurrent = this.turn();
      const reply = await this.api.liveToken(this.postId).catch(() => undefined);
      if (!reply?.stage || !isCurrent()) return false;
      this.pending = reply;
    }
    this.set({ stage: true });
    return true;
  }

  async joinStage(): Promise<void> {
    const isCurrent = this.turn();
    const isAllowed = await this.checkStage();
    if (!isCurrent()) return;
    if (!isAllowed) return this.set({ error: 'O pedido ainda não foi aceito' });
    if (this.room && !this.mayPublish()) {
      const reply = this.pending ?? (await this.api.liveToken(this.postId));
      if (isCurrent()) await this.leaveRoom();
      try {
        if (isCurrent()) await this.connect({ ...reply, stage: true }, false);
      } catch (failure) {
        if (isCurrent()) this.fail(failure, 'não foi possível voltar para a live');
      }
    }
    if (isCurrent()) await this.startMedia('camera');
  }

  /** Stops publishing. The right to come back stays. */
  async leaveStage(): Promise<void> {
    const { room } = this;
    if (!room || this.current.host) return;
    const release = async (device: Device) => {
      await switchDevice(room, device, false);
      // A muted microphone track still captures.
      const track = room.localParticipant.getTrackPublication(device as Track.Source)?.track;
      if (track) await room.localParticipant.unpublishTrack(track, true);
    };
    await Promise.allSettled([this.stopScreen(), release('camera'), release('microphone')]);
    this.refresh(room, { source: undefined, error: undefined });
  }

  async toggleMic(): Promise<void> {
    if (this.room && this.current.stage) await this.turnDevice(this.room, 'microphone', !this.current.mic);
  }

  /** Keeps the microphone closed during a call: what is said there is not for the live's audience. */
  async holdMic(isHeld: boolean): Promise<void> {
    const { room } = this;
    this.isMicHeld = isHeld;
    if (isHeld && room && this.current.stage) await this.turnDevice(room, 'microphone', false);
    else if (this.current.error === MIC_IN_CALL) this.set({ error: undefined });
  }

  async toggleCam(): Promise<void> {
    const { stage, source, cam } = this.current;
    if (!this.room || !stage) return;
    await (source !== 'camera' && !cam ? this.setSource('camera') : this.turnDevice(this.room, 'camera', !cam));
  }

  async setSource(source: LiveSource): Promise<void> {
    const { room } = this;
    if (!room || !this.current.stage) return;
    this.set({ error: undefined });
    const stopping = this.stopScreen();
    if (source === 'camera') {
      await Promise.all([stopping, this.turnDevice(room, 'camera', true)]);
      return this.refresh(room, room.localParticipant.isCameraEnabled ? { source } : {});
    }
    const share = new ScreenShare(room.localParticipant, this.options.screenTracks);
    this.options.screenTracks = undefined;
    this.share = share;
    try {
      await stopping;
      await share.start(source, () => ignore(this.setSource('camera')));
      if (share !== this.share) return;
      await switchDevice(room, 'camera', false).catch(() => {});
      this.refresh(room, { source });
    } catch {
      await share.stop();
      if (share !== this.share) return;
      if (!this.current.source) await this.setSource('camera');
      const what = source === 'game' ? 'Escolha da janela cancelada ou não suportada' : undefined;
      this.refresh(room, { error: what ?? 'Compartilhamento de tela cancelado ou não suportado' });
    }
  }

  /** Dormant: no screen of a live chooses a device yet. */
  async useDevice(kind: MediaDeviceKind, deviceId: string): Promise<void> {
    this.options[kind === 'videoinput' ? 'cameraId' : 'micId'] = deviceId;
    await this.room?.switchActiveDevice(kind, deviceId).catch(() => {});
  }

  private async connect(reply: LiveAccess, withMedia = true): Promise<void> {
    const isCurrent = this.turn();
    const keys = this.extras.e2ee;
    const [cipher] = await Promise.all([keys && loadOrRenew(() => import('./CallE2EE')), carregarLivekit()]);
    if (!isCurrent()) return;
    const { host, identity } = reply;
    const stage = host || reply.stage;
    const { micId, cameraId, facingMode = 'user', source = 'camera' } = this.options;
    const e2ee: CallE2EE | undefined =
      keys && cipher?.canEncryptCalls(keys)
        ? new cipher.CallE2EE(
            keys,
            `live:${this.postId}`,
            (state) => e2ee === this.e2ee && this.set({ e2ee: state }),
            stage ? 'peer' : 'viewer',
          )
        : undefined;
    const room = newRoom({
      publishDefaults: { simulcast: true, videoCodec: 'vp8' },
      audioCaptureDefaults: micId ? { deviceId: micId } : {},
      videoCaptureDefaults: cameraId ? { deviceId: cameraId } : { facingMode },
      ...e2ee?.roomOptions(),
    });
    this.room = room;
    this.e2ee = e2ee;
    this.listenTo(room);
    this.set({ host, stage, identity, chatOn: reply.chat !== false });

    await room.connect(this.signalUrl, reply.token, { autoSubscribe: true });
    if (room !== this.room) return closeRoom(room);
    room.on('disconnected', (reason) => room === this.room && this.lost(reason));
    await e2ee?.bind(room);
    if (withMedia && host && room === this.room) await this.startMedia(source);
    if (room === this.room) ignore(room.startAudio());
    this.refresh(room, { status: 'live', e2ee: e2ee?.state });
  }

  private listenTo(room: Room): void {
    for (const event of REFRESHING) room.on(event, () => this.refresh(room));
    room
      .on('participantConnected', ({ identity }) => {
        // The host announced the end and is back, so ending the live must have failed.
        if (identity === this.options.author) this.refresh(room, { endedByHost: undefined });
      })
      .on('connectionStateChanged', (state) =>
        this.refresh(room, { reconnecting: state === 'reconnecting' || state === 'signalReconnecting' }),
      )
      .on('participantPermissionsChanged', (before, person) => {
        if (room !== this.room || person !== room.localParticipant) return;
        // Without this right the server drops chat lines silently.
        const chatOn = this.current.chatOn && person.permissions?.canPublishData !== false;
        this.set({ stage: this.current.host || this.mayPublish(), chatOn });
        if (!this.current.stage) ignore(this.leaveStage());
        if (before?.canPublishData === false && person.permissions?.canPublishData) ignore(this.reopenChat(room));
      })
      .on(
        'dataReceived',
        (bytes, sender, _, topic) => room === this.room && this.receive(bytes, sender, topic, this.options.author),
      );
  }

  /** `liveToken` tells a silenced viewer that there is no chat, so after the silence it is asked again. */
  private async reopenChat(room: Room): Promise<void> {
    const { chat } = await this.api.liveToken(this.postId);
    const { error } = this.current;
    this.refresh(room, { chatOn: chat !== false, error: error === KEPT_QUIET ? undefined : error });
  }

  private async startMedia(source: LiveSource): Promise<void> {
    const { room } = this;
    if (!room) return;
    const micError = await this.turnDevice(room, 'microphone', true);
    if (room === this.room) await this.setSource(source);
    if (micError) this.refresh(room, { error: this.current.error ?? micError });
  }

  /** Returns the error text of a device that failed. */
  private async turnDevice(room: Room, device: Device, on: boolean): Promise<string | undefined> {
    const isHeld = on && device === 'microphone' && this.isMicHeld;
    const error = isHeld
      ? MIC_IN_CALL
      : await switchDevice(room, device, on).then(
          () => undefined,
          () => DEVICE_ERRORS[device],
        );
    this.refresh(room, { error });
    // A guest who publishes nothing has no tile and no switches any more.
    if (!on && room === this.room && !error && !this.current.onStage) await this.leaveStage();
    return error;
  }

  private async stopScreen(): Promise<void> {
    const { share } = this;
    this.share = undefined;
    await share?.stop();
  }

  private mayPublish(): boolean {
    return !!this.room?.localParticipant.permissions?.canPublish;
  }

  /** Derives the state from the room and merges `patch` into it. Ignores a stale room. */
  private refresh(room: Room, patch?: Partial<LiveState>): void {
    if (room !== this.room) return;
    const me = room.localParticipant;
    const people = [me, ...room.remoteParticipants.values()].map((person) => ({
      identity: person.identity,
      name: person.name || person.identity,
      local: person === me,
      camera: videoOf(person, 'camera'),
      screen: videoOf(person, 'screen_share'),
      mic: person.isMicrophoneEnabled,
    }));
    const tiles = stageTiles(people, this.options.author ?? (this.current.host ? me.identity : undefined));
    this.set({
      tiles,
      video: tiles.find(({ video }) => video)?.video,
      viewers: liveViewers(people.length, tiles.length),
      onStage: tiles.some(({ local, video, mic }) => local && (video || mic)),
      mic: me.isMicrophoneEnabled,
      cam: me.isCameraEnabled,
      ...patch,
    });
  }

  private lost(reason?: DisconnectReason): void {
    const { ROOM_DELETED, DUPLICATE_IDENTITY, PARTICIPANT_REMOVED } = lk().DisconnectReason;
    const endedByHost = this.current.endedByHost || reason === ROOM_DELETED;
    const error =
      reason === DUPLICATE_IDENTITY
        ? 'Você abriu esta live em outro aparelho.'
        : reason === PARTICIPANT_REMOVED
          ? 'Você não pode mais participar desta live.'
          : undefined;
    ignore(this.leaveRoom());
    this.set({ status: 'ended', endedByHost, error, ...OUT_OF_ROOM });
  }

  private fail(failure: unknown, otherwise: string): void {
    const { name, status } = record(failure);
    const error = refusalOf(failure, otherwise);
    const isOver = name === 'ApiError' && status === GONE;
    ignore(this.leaveRoom());
    this.set({ ...OUT_OF_ROOM, ...(isOver ? { status: 'ended', endedByHost: true } : { status: 'error', error }) });
  }

  /** Stops every device at once, without waiting for the disconnect. */
  private async leaveRoom(): Promise<void> {
    const { room } = this;
    this.room = undefined;
    this.pending = undefined;
    this.recent.clear();
    this.e2ee?.stop();
    this.e2ee = undefined;
    ignore(this.stopScreen());
    if (room) await closeRoom(room);
  }

  /** Returns a check for after an `await`: false once another `open` or `close` has begun. */
  private turn(): () => boolean {
    const { generation } = this;
    return () => generation === this.generation;
  }
}

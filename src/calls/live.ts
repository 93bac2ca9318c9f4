import type { VideoTrack } from 'livekit-client';
import { twoDigits } from '../base/dates';
import { oneOf, parseJson, record } from '../base/json';
import type { LiveChatMessage } from './liveChat';
import type { CallE2eeState } from './mediaKeys';

export const LIVE_STAGE_TOPIC = 'vorla.live.stage';
export const LIVE_REACTION_TOPIC = 'vorla.live.react';
export const LIVE_REACTIONS = ['❤️', '🔥', '👏', '😂', '😮', '🎉'] as const;
export const LIVE_REACTION_PER_SEC = 5;
/** The host included. */
export const LIVE_STAGE_MAX = 4;
export const LIVE_CHAT_KEEP = 200;

export type LiveSource = 'camera' | 'screen' | 'game';

export interface LivePerson {
  identity: string;
  name: string;
  local: boolean;
  camera?: VideoTrack;
  screen?: VideoTrack;
  mic: boolean;
}

export interface LiveTile extends Pick<LivePerson, 'identity' | 'name' | 'local' | 'mic'> {
  author: boolean;
  video?: VideoTrack;
  /** The video is a shared screen. */
  screen: boolean;
}

export interface LiveState {
  /** "ended" is any loss of the room; `endedByHost` tells whether the live itself is over. */
  status: 'idle' | 'connecting' | 'live' | 'ended' | 'error';
  host: boolean;
  /** Number of people without a tile. */
  viewers: number;
  /** The user is allowed on the stage; `onStage` tells whether they are there. */
  stage: boolean;
  onStage: boolean;
  chatOn: boolean;
  chat: LiveChatMessage[];
  tiles: LiveTile[];
  mic: boolean;
  cam: boolean;
  error?: string;
  /** The video to show large. */
  video?: VideoTrack;
  source?: LiveSource;
  identity?: string;
  e2ee?: CallE2eeState;
  endedByHost?: boolean;
  /** The connection dropped, and the media client is retrying. */
  reconnecting?: boolean;
}

export interface LiveReaction {
  id: string;
  emoji: string;
  from: string;
  at: number;
}

export const liveReactionEncode = (emoji: string) => new TextEncoder().encode(JSON.stringify({ e: emoji }));

export function liveReactionDecode(
  from: string,
  bytes: Uint8Array,
  at = Date.now(),
  id = `${from}:${at}:${Math.random().toString(36).slice(2, 7)}`,
): LiveReaction | null {
  const emoji = oneOf(LIVE_REACTIONS, record(parseJson(new TextDecoder().decode(bytes))).e, null);
  return emoji && { id, emoji, from, at };
}

export const canReact = (sentTimes: number[], now = Date.now(), limit = LIVE_REACTION_PER_SEC): boolean =>
  sentTimes.filter((at) => now - at < 1000).length < limit;

export const appendChat = <Line extends { id: string }>(list: Line[], message: Line, keep = LIVE_CHAT_KEEP): Line[] =>
  list.some(({ id }) => id === message.id) ? list : [...list, message].slice(-keep);

/** Who gets a tile: the author, and everybody who sends audio or video. The author first, then the user. */
export function stageTiles(people: LivePerson[], author?: string): LiveTile[] {
  const rank = ({ identity, local }: LivePerson) => (identity === author ? 0 : local ? 1 : 2);
  return people
    .filter(({ identity, camera, screen, mic }) => identity === author || camera || screen || mic)
    .sort((a, b) => rank(a) - rank(b))
    .slice(0, LIVE_STAGE_MAX)
    .map(({ camera, screen, ...person }) => ({
      ...person,
      author: person.identity === author,
      video: screen ?? camera,
      screen: !!screen,
    }));
}

const cell = (col: number, row: number, rowSpan = 1) => ({ col, row, colSpan: 1, rowSpan });
const FULL_STAGE = { cols: 2, rows: 2, cells: [cell(1, 1), cell(2, 1), cell(1, 2), cell(2, 2)] };
const STAGES = [
  { cols: 1, rows: 1, cells: [] },
  { cols: 1, rows: 1, cells: [cell(1, 1)] },
  { cols: 2, rows: 1, cells: [cell(1, 1), cell(2, 1)] },
  { cols: 2, rows: 2, cells: [cell(1, 1, 2), cell(2, 1), cell(2, 2)] },
];

/** Dormant: the screen of a live arranges its stage itself. */
export const stageLayout = (count: number): typeof FULL_STAGE => STAGES[Math.max(0, Math.floor(count))] ?? FULL_STAGE;

export const liveViewers = (total: number, onStage: number): number => Math.max(0, total - onStage);

export const screenCapture = (source: LiveSource) =>
  ({
    audio: true,
    systemAudio: 'include',
    selfBrowserSurface: 'exclude',
    surfaceSwitching: 'include',
    video: { displaySurface: source === 'game' ? 'window' : 'monitor' },
    contentHint: source === 'game' ? 'motion' : 'detail',
    resolution: { width: 1920, height: 1080, frameRate: source === 'game' ? 60 : 30 },
  }) as const;

/** `screenCapture` as constraints for the browser's `getDisplayMedia`. Dormant: the media client calls that itself. */
export function displayConstraints(source: LiveSource) {
  const { video, contentHint, resolution, ...rest } = screenCapture(source);
  const { width, height, frameRate } = resolution;
  return {
    ...rest,
    video: { ...video, width: { ideal: width }, height: { ideal: height }, frameRate: { ideal: frameRate } },
  };
}

/** Dormant, like `liveCountdown`: the screen of a live shows neither. */
export const videoQualityLabel = ({ width, height, frameRate }: MediaTrackSettings): string =>
  width && height ? `${Math.min(width, height)}p${frameRate ? ` · ${Math.round(frameRate)} fps` : ''}` : '';

export function liveCountdown(starts: number, now = Date.now()): string {
  const seconds = Math.floor((starts - now) / 1000);
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  if (seconds <= 0) return 'agora';
  if (hours >= 24) return `${Math.floor(hours / 24)} d ${hours % 24} h`;
  return hours ? `${hours} h ${twoDigits(minutes % 60)} min` : `${minutes} min ${twoDigits(seconds % 60)} s`;
}

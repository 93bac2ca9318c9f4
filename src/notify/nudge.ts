import { record } from '../base/json';

/** The message that asks a friend for attention: it shakes the friend's screen. */
export const NUDGE_EVENT = 'app.quindaro.nudge';
/** Account data: whether the user receives nudges. */
export const NUDGE_PREFS_EVENT = 'app.quindaro.nudge';
/** Message event that tells friends the same in their direct conversations. */
export const NUDGE_PREF_ROOM_EVENT = 'app.quindaro.nudge_pref';

export const NUDGE_COOLDOWN_MS = 20_000;
/** Tolerance between a nudge's timestamp and now, either way: clocks differ, and a stale nudge must not shake. */
export const NUDGE_FRESH_MS = 30_000;
export const NUDGE_SHAKE_MS = 600;
/** Wait, vibrate, pause, vibrate. */
export const NUDGE_VIBRATION = [0, 180, 90, 180];

export interface NudgeCheck {
  dm: boolean;
  /** The conversation was not accepted yet, or refused. */
  pending: boolean;
  friend: boolean;
  /** Whether the partner receives nudges; undefined while that is unknown. */
  targetReceive?: boolean;
  /** The user's last nudge in this room. */
  lastSent?: number;
  now: number;
}

export type NudgeAnswer = { ok: true } | { ok: false; reason: string; waitMs?: number };

export function canSendNudge({ dm, pending, friend, targetReceive, lastSent, now }: NudgeCheck): NudgeAnswer {
  const refuse = (reason: string) => ({ ok: false as const, reason });
  if (!dm) return refuse('chamar atenção só funciona em conversa direta');
  if (pending) return refuse('a conversa ainda não foi aceita');
  if (!friend) return refuse('só dá para chamar a atenção de quem é seu amigo');
  if (targetReceive === false) return refuse('esta pessoa desligou o chamar atenção');
  const waitMs = nudgeWait(lastSent, now);
  if (!waitMs) return { ok: true };
  return { ...refuse(`espere ${Math.ceil(waitMs / 1000)} s para chamar atenção de novo`), waitMs };
}

/** Milliseconds until the next nudge may go out. Zero if the clock was set back since the last one. */
export const nudgeWait = (lastSent: number | undefined, now: number): number =>
  lastSent === undefined || lastSent > now ? 0 : Math.max(0, NUDGE_COOLDOWN_MS - (now - lastSent));

export interface ReceivedNudge {
  mine: boolean;
  /** It came from the partner of a direct conversation. */
  dm: boolean;
  friend: boolean;
  /** The user's own switch. */
  receive: boolean;
  ts: number;
  now: number;
  /** Timestamp of this sender's last nudge that shook the screen. */
  lastShake?: number;
}

export function shouldShake({ mine, dm, friend, receive, ts, now, lastShake }: ReceivedNudge): boolean {
  const fresh = Math.abs(now - ts) <= NUDGE_FRESH_MS;
  const rested = lastShake === undefined || ts - lastShake >= NUDGE_COOLDOWN_MS;
  return !mine && dm && friend && receive && fresh && rested;
}

export const nudgeLineBody = (mine: boolean, name: string): string =>
  mine ? `chamou a atenção de ${name}.` : 'chamou sua atenção.';

export const nudgeToastText = (name: string): string => `${name} chamou sua atenção!`;

export const nudgeReceiveOn = (content: unknown): boolean => record(content).receive !== false;

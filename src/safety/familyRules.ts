/*
 * Holds the switches that make attempts need approval, and the arithmetic for moving a time of day
 * or a daily limit by a step. The two differ at their ends: a time wraps around midnight, while a
 * limit stops at 0 and at a full day.
 */
import { DAY_MINUTES } from '../base/calendar';
import { twoDigits } from '../base/dates';
import { clamp } from '../base/numbers';

export const LIMIT_STEP = 15;
export const REST_STEP = 30;

/** The rules that turn an attempt into a request. */
export const APPROVAL_SWITCHES = [
  {
    key: 'dm_approved_only',
    label: 'Mensagens diretas só de contatos aprovados',
    hint: 'Amizade e conversa com alguém novo viram pedido.',
  },
  {
    key: 'calls_approved_only',
    label: 'Chamadas e tela só com aprovados',
    hint: 'Vale para voz, vídeo e compartilhar tela.',
  },
  {
    key: 'channels_need_approval',
    label: 'Canais com aprovação',
    hint: 'Entrar num canal novo vira pedido. O canal de ajuda sempre abre.',
  },
  {
    key: 'bots_approved_only',
    label: 'Bots e apps só aprovados',
    hint: 'Instalar app ou conversar com bot vira pedido.',
  },
] as const;

/** Steps a time of day, wrapping around at midnight. */
export function stepHHMM(time: string, step: number): string {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  // `%` keeps the sign in JavaScript, hence the second round: 00:15 less 30 is -15, which becomes
  // 1425, or 23:45.
  const total = (((hours * 60 + minutes + step) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES;
  return `${twoDigits(Math.floor(total / 60))}:${twoDigits(total % 60)}`;
}

/**
 * Snaps to the grid of LIMIT_STEP before it steps: 50 becomes 45, and a step of 15 then gives 60.
 * At 0, `limitLine` reads the result as no limit.
 */
export const stepLimit = (minutes: number, step: number): number =>
  clamp(Math.round(minutes / LIMIT_STEP) * LIMIT_STEP + step, 0, DAY_MINUTES);

import type { LeftInfo, RoomEntry } from '../session/records';

/** With its article, which contracts with "de" and "em" into "do" and "no". */
export const placeOf = ({ kind, name }: Pick<RoomEntry, 'kind' | 'name'>): string =>
  ({ channel: `o #${name}`, group: `o grupo ${name}`, dm: `a conversa com ${name}` })[kind];

/** Tells somebody who was taken out of a room what happened. */
export function whatHappened(room: Pick<RoomEntry, 'kind' | 'name'>, left: LeftInfo): string {
  const { by, banned, unbanned, reason } = left;
  const what = banned ? 'bloqueado n' : unbanned ? 'liberado n' : 'tirado d';
  return `Você foi ${what}${placeOf(room)} por ${by}${reason && !unbanned ? `: ${reason}` : '.'}`;
}

export function wayBack({ kind }: Pick<RoomEntry, 'kind'>, { banned, canReturn }: LeftInfo): string {
  if (canReturn) return 'Você pode voltar quando quiser.';
  if (banned) return 'Enquanto o bloqueio valer, você não consegue entrar de novo.';
  return `${kind === 'channel' ? 'O canal é só para convidados: você' : 'Você'} só volta com um convite.`;
}

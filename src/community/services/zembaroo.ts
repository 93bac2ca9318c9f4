import type { AppContext } from '../../app/context';
import { addListener } from '../../base/listeners';
import { ZEMBAROO_APP_ID, type ZembarooView } from '../zembaroo';

/** Why the quiz can't be used in a room; empty where it can. */
export function zembarooBlock({ session }: Pick<AppContext, 'session'>, roomId: string): string {
  if (session.room(roomId)?.kind !== 'channel') return 'O Zembaroo funciona em canais.';
  if (session.installedApps(roomId).includes(ZEMBAROO_APP_ID)) return '';
  return 'O Zembaroo não está instalado neste canal. Quem cuida do canal instala pelo computador: Apps, Zembaroo, Instalar, e escolhe este canal.';
}

const openers = new Set<{ roomId: string; open(view: ZembarooView): void }>();

/** Listens for requests to open a room's quiz sheet, until the returned function is called. */
export const onOpenZembaroo = (roomId: string, open: (view: ZembarooView) => void): (() => void) =>
  addListener(openers, { roomId, open });

/** Asks the listeners to open a room's quiz sheet; false when there are none. */
export function openZembaroo(roomId: string, view: ZembarooView): boolean {
  const takers = [...openers].filter((opener) => opener.roomId === roomId);
  for (const { open } of takers) open(view);
  return takers.length > 0;
}

// How a composer starts a poll, an event or the welcome editor, whose sheets are lazy-loaded.
import type { MenuRecord } from '../../chat/menuItem';
import type { ComposerContext, LocalCommand, SendEntry } from '../../chat/services/composerContext';
import { sheetOnDemand } from '../../ui/onDemand';
import { type Creation, createCommand } from '../creation';
import { whyNoEvents } from '../services/eventRights';

/**
 * Keyed by the `kind` of a `Creation`, which `openSheet` uses as the index, so every kind needs
 * its sheet here.
 */
const SHEETS = {
  poll: sheetOnDemand(() => import('./PollSheet')),
  event: sheetOnDemand(() => import('./events/EventSheet')),
  welcome: sheetOnDemand(() => import('./WelcomeSheet')),
};

/**
 * Gives the reason to show, or an empty string when the creation may go ahead; callers rely on
 * that being falsy. Polls are never refused. A room the session doesn't know counts as not being a
 * channel, so the welcome editor is refused there.
 */
function refusal({ app: { session }, roomId }: ComposerContext, kind: Creation['kind']): string {
  if (kind === 'event') return whyNoEvents(session, roomId);
  return kind === 'welcome' && session.room(roomId)?.kind !== 'channel' ? 'Boas-vindas são de canal.' : '';
}

/**
 * Hands the composer a render function; the composer supplies `onClose`, and the text typed after
 * a command becomes the sheet's initial content.
 */
function openSheet({ app, roomId, open }: ComposerContext, { kind, text }: Creation): void {
  const Sheet = SHEETS[kind];
  open((onClose) => <Sheet app={app} roomId={roomId} initial={text} onClose={onClose} />);
}

/**
 * Three outcomes: a falsy value if the text is no creation command, a string if it is refused, or
 * a function that opens the sheet. The empty refusal falls through `||` to the function.
 */
export const creationLine: LocalCommand = (c) => {
  const asked = createCommand(c.text);
  return asked && (refusal(c, asked.kind) || (() => openSheet(c, asked)));
};

export const creationEntries: SendEntry = (c) => {
  const { session } = c.app;
  const room = session.room(c.roomId);
  const entry = (kind: Creation['kind'], row: MenuRecord): MenuRecord => ({
    ...row,
    // Rights are checked again at the press, since they may have changed after the menu was built.
    // The reason is set even when empty, so it replaces that of an earlier refusal.
    onPress() {
      const why = refusal(c, kind);
      c.outbox.setError(why);
      if (!why) openSheet(c, { kind, text: '' });
    },
  });
  const poll = entry('poll', { label: 'Enquete', icon: 'poll', text: 'Pergunta com opções e placar ao vivo' });
  if (room?.kind !== 'channel') return poll;

  // Used only when events are refused: the entry then stays in the menu with this short reason,
  // and pressing it reports the full one.
  const blocked = room.registered || session.oper ? 'sem permissão' : 'canal não registrado';
  const event = entry('event', {
    label: 'Evento',
    icon: 'calendar',
    text: refusal(c, 'event') ? blocked : 'Dia, hora, local e quem vai',
  });
  const mayEdit = session.canEditChannel(c.roomId);
  const { welcome, items } = session.channelRules(c.roomId);
  // Someone who can't edit gets the entry only if there is a welcome or a rule to read.
  if (!mayEdit && !welcome && !items.length) return [poll, event];
  const text = mayEdit ? 'Mensagem e regras para quem entra' : 'O que quem entra vê';
  return [poll, event, entry('welcome', { label: 'Boas-vindas', icon: 'sparkles', text })];
};

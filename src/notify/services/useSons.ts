/*
 * Turns three streams into sound cues: those the session emits, those of a call, and items turning
 * up in the inbox. All of them end in `hear`, which asks the session whether and how loudly to
 * play, and loads the player only when there is something to play. Nothing is heard while `ativo`
 * is false.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { ignore } from '../../base/ignore';
import type { CallController } from '../../calls/services/CallController';
import { inForeground } from '../../platform/foreground';
import type { ChatSession } from '../../session/ChatSession';
import type { InboxItem } from '../inboxItems';
import { freshInboxItems, inboxNotifyKind } from '../notifications';
import { inboxSoundEvent, type SoundCue } from '../sounds';

/** Inbox kinds that sound from here; for the others the session emits cues of its own. */
const SOUNDING: InboxItem['kind'][] = ['friend', 'event', 'app', 'update'];

interface Sources {
  session: ChatSession;
  call?: Pick<CallController, 'onSound'>;
  ativo: boolean;
  items: InboxItem[];
  activeRoomId?: string;
}

/** Plays the sounds of conversations, calls and the inbox, as the user's preferences allow. */
export function useSons({ session, call, ativo, items, activeRoomId }: Sources): void {
  // Never set again: `since` stays the time of mounting, and `announced` is filled in place, which
  // causes no render.
  const [{ since, announced }] = useState(() => ({ since: Date.now(), announced: new Set<string>() }));
  const hear = useEffectEvent((cue: SoundCue) => {
    const wanted = session.soundFor(cue, { focused: inForeground(), activeRoomId });
    if (wanted) ignore(import('./player').then(({ tocarSom }) => tocarSom(wanted.sound, wanted.volume, session)));
  });
  useEffect(() => (ativo ? session.onSound((cue) => hear(cue)) : undefined), [session, ativo]);
  useEffect(() => (ativo ? call?.onSound((cue) => hear(cue)) : undefined), [call, ativo]);

  useEffect(() => {
    if (!ativo) return;
    const begun = session.serverNow(since);
    const fresh = freshInboxItems(items, announced, begun).filter(
      ({ kind, live, starts = 0 }) => kind !== 'event' || (live && starts >= begun),
    );
    // Records silent kinds as well. Only the first sounding item is heard, so three friend
    // requests in one update make one sound.
    for (const { key } of fresh) announced.add(key);
    const first = fresh.find(({ kind }) => SOUNDING.includes(kind));
    const event = first && inboxSoundEvent(inboxNotifyKind(first));
    if (event) hear({ event, roomId: event === 'event' ? first.roomId : undefined, ts: Date.now() });
  }, [session, items, ativo, announced, since]);
}

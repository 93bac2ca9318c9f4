import { useEffect, useEffectEvent, useState } from 'react';
import { ignore } from '../../base/ignore';
import type { CallState } from '../../calls/callState';
import type { CallController } from '../../calls/services/CallController';
import { callLoopSound, RING_MAX_MS } from '../../calls/tones';
import { inForeground } from '../../platform/foreground';
import type { ChatSession } from '../../session/ChatSession';
import type { IncomingRing } from '../../session/notices/ringing';
import type { InboxItem } from '../inbox';
import { callNotification, freshInboxItems, inboxNotifyKind } from '../notices';
import { inDnd } from '../prefs';
import { CALL_TONES, callLoopMs, inboxSoundEvent, type SoundCue } from '../sounds';
import { closeCallNotice, showCallNotice } from './push';

const withPlayer = (use: (player: typeof import('./player')) => unknown) => ignore(import('./player').then(use));

/** The session has cues of its own for the other kinds. */
const SOUNDING: InboxItem['kind'][] = ['friend', 'event', 'app', 'update'];

interface Sources {
  session: ChatSession;
  call?: Pick<CallController, 'onSound'>;
  ativo: boolean;
  items: InboxItem[];
  activeRoomId?: string;
}

/** Plays what happens in the conversations, in a call and in the inbox, as far as the user wants to hear it. */
export function useSons({ session, call, ativo, items, activeRoomId }: Sources): void {
  const [{ since, announced }] = useState(() => ({ since: Date.now(), announced: new Set<string>() }));
  const hear = useEffectEvent((cue: SoundCue) => {
    const wanted = session.soundFor(cue, { focused: inForeground(), activeRoomId });
    if (wanted) withPlayer(({ tocarSom }) => tocarSom(wanted.sound, wanted.volume, session));
  });
  useEffect(() => (ativo ? session.onSound((cue) => hear(cue)) : undefined), [session, ativo]);
  useEffect(() => (ativo ? call?.onSound((cue) => hear(cue)) : undefined), [call, ativo]);

  useEffect(() => {
    if (!ativo) return;
    const fresh = freshInboxItems(items, announced, since).filter(
      ({ kind, live, starts = 0 }) => kind !== 'event' || (live && starts >= since),
    );
    for (const { key } of fresh) announced.add(key);
    const first = fresh.find(({ kind }) => SOUNDING.includes(kind));
    const event = first && inboxSoundEvent(inboxNotifyKind(first));
    if (event) hear({ event, roomId: event === 'event' ? first.roomId : undefined, ts: Date.now() });
  }, [items, ativo, announced, since]);
}

/** Repeats the ring, or what somebody hears who is alone in a call. The settings of sounds have no say in them. */
export function useChamadaSons(
  session: ChatSession,
  ring: IncomingRing | null,
  live: boolean,
  alone: CallState['alone'],
): void {
  const unanswered = live ? null : ring;
  const sound = callLoopSound(!!unanswered, live, alone);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another ring begins anew
  useEffect(() => {
    if (!sound) return;
    const isRing = sound === CALL_TONES.ring;
    const play = () => {
      if (!isRing || !inDnd(session.notifyPrefs(), new Date()))
        withPlayer(({ tocarSom }) => tocarSom(sound, 1, session));
    };
    play();
    const loop = setInterval(play, callLoopMs(sound));
    const limit = isRing ? setTimeout(() => clearInterval(loop), RING_MAX_MS) : undefined;
    return () => {
      clearInterval(loop);
      clearTimeout(limit);
      withPlayer(({ pararSom }) => pararSom(sound));
    };
  }, [session, sound, unanswered]);

  useEffect(() => {
    // An app that was ended while it rang has left its notice behind.
    if (!unanswered) return closeCallNotice();
    const notice = callNotification(unanswered, session.notifyPrefs(), new Date());
    if (notice) ignore(showCallNotice(notice));
    return closeCallNotice;
  }, [session, unanswered]);
}

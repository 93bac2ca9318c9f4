import { useEffect, useRef, useState } from 'react';
import { refusalOf } from '../../base/failures';
import { openVoice } from '../../platform/audio';
import type { ChatSession } from '../../session/ChatSession';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';
import { useWhenHidden } from '../../ui/screenHidden';

interface Player {
  playing: boolean;
  /** Why it is not heard. */
  error: string;
  toggle(): Promise<void>;
}

/** Stops the message that was started last. */
let stopLast = () => {};

/**
 * Plays a voice message, which is downloaded when somebody first wants to hear it, and only once. Starting another one
 * stops it.
 */
export function useVoicePlayer(session: ChatSession, media: LineMedia): Player {
  const [playing, setPlaying] = useState(false);
  const [error, setError] = useState('');
  const wanted = useRef(false);
  const loading = useRef<ReturnType<typeof load>>(undefined);

  const want = (play: boolean) => {
    wanted.current = play;
    setPlaying(play);
  };
  const loaded = () => {
    loading.current ??= load();
    loading.current.catch(() => {
      loading.current = undefined;
    });
    return loading.current;
  };
  const load = async () => {
    const address = await session.mediaUrl(media.url, media.file, media.mimetype, 'mensagem-de-voz');
    return { address, player: openVoice(address, (failed) => end(failed ? 'não deu para tocar' : '')) };
  };

  const end = (failure: string) => {
    want(false);
    setError(failure);
  };

  const toggle = async () => {
    const play = !wanted.current;
    if (play) {
      stopLast();
      stopLast = stop;
    }
    want(play);
    setError('');
    try {
      const { player } = await loaded();
      if (wanted.current) await player.play();
      else player.pause();
    } catch (failure) {
      end(refusalOf(failure, 'não deu para baixar'));
    }
  };
  const stop = () => {
    if (wanted.current) toggle();
  };

  useWhenHidden(stop);
  useEffect(
    () => () => {
      wanted.current = false;
      loading.current?.then(
        ({ address, player }) => {
          player.release();
          revokeLocalMedia(address);
        },
        () => {},
      );
    },
    [],
  );

  return { playing, error, toggle };
}

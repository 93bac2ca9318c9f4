import { useEffect, useRef, useState } from 'react';
import { refusalOf } from '../../base/failures';
import { openVoice, type VoicePlayer } from '../../platform/sound/voiceMessages';
import type { ChatSession } from '../../session/ChatSession';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';
import { useWhenHidden } from '../../ui/screenHidden';

interface Player {
  playing: boolean;
  /** Why it doesn't play. */
  error: string;
  toggle(): Promise<void>;
}

interface Voice {
  address: string;
  player: VoicePlayer;
}

/** Releases a player and its file, also while the file is still downloading. */
const letGo = (loading?: Promise<Voice>): void =>
  void loading?.then(
    ({ address, player }) => {
      player.release();
      revokeLocalMedia(address);
    },
    () => {},
  );

/** Stops the message that was started last. */
let stopLast = () => {};

/** Plays a voice message, which is downloaded once, on demand. One plays at a time: starting another stops it. */
export function useVoicePlayer(session: ChatSession, media: LineMedia): Player {
  const [playing, setPlaying] = useState(false);
  const [error, setError] = useState('');
  const wanted = useRef(false);
  const loading = useRef<Promise<Voice>>(undefined);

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
  const load = async (): Promise<Voice> => {
    const address = await session.mediaUrl(media.url, media.file, media.mimetype, 'mensagem-de-voz');
    const onEnd = (failed: boolean) => {
      // The download may be broken: the next try fetches it again.
      if (failed) {
        letGo(loading.current);
        loading.current = undefined;
      }
      end(failed ? 'não deu para tocar' : '');
    };
    return { address, player: openVoice(address, onEnd) };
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
      letGo(loading.current);
    },
    [],
  );

  return { playing, error, toggle };
}

import { useEffect, useRef, useState } from 'react';
import { openVoice } from '../../platform/audio';
import type { ChatSession } from '../../session/ChatSession';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';
import { useWhenHidden } from '../../ui/screenHidden';

/** Plays a voice message, which is downloaded when somebody first wants to hear it, and only once. */
export function useVoicePlayer(session: ChatSession, media: LineMedia): { playing: boolean; toggle(): Promise<void> } {
  const [playing, setPlaying] = useState(false);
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
    return { address, player: openVoice(address, () => want(false)) };
  };

  const toggle = async () => {
    want(!wanted.current);
    try {
      const { player } = await loaded();
      if (wanted.current) await player.play();
      else player.pause();
    } catch {
      want(false);
    }
  };

  useWhenHidden(() => wanted.current && toggle());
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

  return { playing, toggle };
}

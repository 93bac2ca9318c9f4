/*
 * Plays an address with an `expo-audio` player, behind an interface that the browser's module
 * fills too. `release` comes last, since a released player is unusable.
 */
import { createAudioPlayer } from 'expo-audio';

export interface SoundPlayer {
  rewind(): Promise<void>;
  play(volume: number): void;
  pause(): void;
  release(): void;
}

/** Plays one of the app's own sounds. */
export function openSound(address: string): SoundPlayer {
  const player = createAudioPlayer({ uri: address });
  return {
    rewind: () => player.seekTo(0),
    play(volume) {
      player.volume = volume;
      player.play();
    },
    pause: () => player.pause(),
    release: () => player.release(),
  };
}

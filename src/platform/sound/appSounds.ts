import { createAudioPlayer } from 'expo-audio';
import { File, Paths } from 'expo-file-system';

/**
 * Caches a sound as a file, until `release` deletes it. One that an earlier run cached by that name is reused, unless
 * its size shows that the write was interrupted.
 */
export async function writeCache(name: string, bytes: Uint8Array, _type: string): Promise<string> {
  const file = new File(Paths.cache, 'vorla-sons', name);
  if (file.exists && file.size === bytes.length) return file.uri;
  file.create({ intermediates: true, overwrite: true });
  try {
    await file.write(bytes);
  } catch (failure) {
    file.delete();
    throw failure;
  }
  return file.uri;
}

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

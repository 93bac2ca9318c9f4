/*
 * Turns a sound's bytes into a blob address, and plays an address through an audio element taken
 * from the ready ones.
 */
import { ignore } from '../../base/ignore';
import type * as native from './appSounds';
import { readyAudio } from './readyPlayers.web';

export const writeCache: typeof native.writeCache = async (_name, bytes, type) =>
  URL.createObjectURL(new Blob([bytes as BlobPart], { type }));

export const openSound: typeof native.openSound = (address) => {
  const audio = readyAudio();
  audio.src = address;
  return {
    async rewind() {
      audio.currentTime = 0;
    },
    play(volume) {
      audio.volume = volume;
      ignore(audio.play());
    },
    pause: () => audio.pause(),
    release() {
      // Without a source, `load` makes the element drop the media it still holds.
      audio.removeAttribute('src');
      audio.load();
    },
  };
};

/*
 * Plays an address through an audio element from the ready ones.
 */
import { ignore } from '../../base/ignore';
import { readyAudio } from './readyPlayers.web';
import type * as native from './sound';

export const openSound: typeof native.openSound = (address) => {
  const audio = readyAudio();
  audio.src = address;
  return {
    async rewind() {
      audio.currentTime = 0;
    },
    play(volume) {
      audio.volume = volume;
      // The browser's `play` gives a promise, which rejects when playing isn't allowed.
      ignore(audio.play());
    },
    pause: () => audio.pause(),
    release() {
      audio.removeAttribute('src');
      audio.load();
    },
  };
};

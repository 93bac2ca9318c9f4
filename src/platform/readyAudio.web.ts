/** More than ever start to play between two clicks. */
const SPARE = 6;

const ready: HTMLAudioElement[] = [];

/** Called on each click and key: Safari's autoplay policy lets an element that was loaded during one play later. */
export function prepareAudio(): void {
  while (ready.length < SPARE) {
    const audio = new Audio();
    audio.load();
    ready.push(audio);
  }
}

/** An element that may play without a click, once the page has had one. */
export const readyAudio = (): HTMLAudioElement => ready.pop() ?? new Audio();

/** More than ever begin to sound between two presses. */
const SPARE = 6;

const ready: HTMLAudioElement[] = [];

/** For every press: Safari lets an element play at any later time if it was loaded during one. */
export function prepareAudio(): void {
  while (ready.length < SPARE) {
    const audio = new Audio();
    audio.load();
    ready.push(audio);
  }
}

/** An element that may play without a press, once the page has had one. */
export const readyAudio = (): HTMLAudioElement => ready.pop() ?? new Audio();

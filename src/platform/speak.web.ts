/**
 * A live region, which has to be there before its text. In a closed shadow root, so that what stands on the page isn't
 * found there a second time.
 */
const place = Object.assign(document.createElement('div'), { style: 'position: fixed; clip-path: inset(50%)' });
const region = Object.assign(document.createElement('div'), { ariaLive: 'polite', style: 'white-space: pre-line' });
place.attachShadow({ mode: 'closed' }).append(region);
document.body.append(place);

export function speak(text: string): void {
  region.textContent = text;
}

// Every browser on an iPhone or iPad is Safari (WebKit) inside.

/** Keeps the page from zooming in on a field with small text that gets the focus. Pinch zoom works all the same. */
document.querySelector<HTMLMetaElement>('meta[name=viewport]')!.content += ', maximum-scale=1';

const view = visualViewport!;

/** Fits the page to the visual viewport: here the keyboard covers it and pushes its top out of view. */
function makeRoom(): void {
  if (view.scale > 1.01) return;
  // The transform makes fixed layers as high as the body too.
  Object.assign(document.body.style, { height: `${view.height}px`, transform: 'translateY(0)' });
  scrollTo(0, 0);
}

for (const change of ['resize', 'scroll']) view.addEventListener(change, makeRoom);

// Every browser on an iPhone or iPad is Safari inside.

/** A tap on a field with small letters would zoom the page in. By hand people zoom there whatever the page says. */
document.querySelector<HTMLMetaElement>('meta[name=viewport]')!.content += ', maximum-scale=1';

const view = visualViewport!;

/** The keyboard lies over the page and pushes its head out of view; elsewhere it makes the page smaller. */
function makeRoom(): void {
  if (view.scale > 1.01) return;
  // With a transform, layers that are fixed to the window are as high as the body too.
  Object.assign(document.body.style, { height: `${view.height}px`, transform: 'translateY(0)' });
  scrollTo(0, 0);
}

for (const change of ['resize', 'scroll']) view.addEventListener(change, makeRoom);

import { OFFLINE_ERROR } from '../../base/failures';
import { loadCode } from '../../base/promises';
import { newCanvas, saveCanvas } from './canvas.web';
import type * as native from './captureView';

/** Always 1, whatever the screen's density: else a picture in the view would be drawn small and then scaled up. */
export const captureDensity: typeof native.captureDensity = () => 1;

export const captureView: typeof native.captureView = async (shown, width, height, quality) => {
  const view = shown as HTMLElement;
  const { default: html2canvas } = await loadCode(() => import('html2canvas-pro')).catch((cause) => {
    throw new Error(OFFLINE_ERROR, { cause });
  });
  const drawn = await html2canvas(view, {
    scale: captureDensity(),
    logging: false,
    // It clones the page before it draws, and needs the view and the styles but not the conversation behind.
    ignoreElements: (other) => !other.contains(view) && !view.contains(other) && !document.head.contains(other),
    // In the clone the editor's slide-in animation would start again, and be captured between two pixels.
    onclone(copy) {
      for (const animation of copy.getAnimations()) animation.cancel();
    },
  });
  const context = newCanvas(width, height);
  context.drawImage(drawn, 0, 0, width, height);
  return saveCanvas(context, quality);
};

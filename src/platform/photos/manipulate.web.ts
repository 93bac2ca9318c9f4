/*
 * Works out the size and matrix of the finished picture before it draws a pixel. Each step passes
 * through `after`, which takes the size and matrix so far and gives the next ones.
 */
import { type ImageStep, radians } from '../../media/photoGeometry';
import { bitmapAt, saveCanvas, whiteCanvas } from './canvas.web';
import type * as native from './manipulate';

interface Placed {
  width: number;
  height: number;
  /** Maps the photo's pixels into a picture of that size. */
  matrix: DOMMatrix;
}

/** Multiplies all steps into one matrix and draws once: the manipulator's own web version copies the photo for each. */
export const manipulate: typeof native.manipulate = async (uri, steps, quality, maxSide = Infinity) => {
  const photo = await bitmapAt(uri).catch((cause) => {
    throw new Error('não deu para abrir a foto', { cause });
  });
  // Never enlarges: 4000×3000 with `maxSide` 1000 gives 0.25, so 1000×750, while a smaller photo
  // or no limit gives 1.
  const scale = Math.min(1, maxSide / Math.max(photo.width, photo.height));
  const resize = { width: Math.ceil(photo.width * scale), height: Math.ceil(photo.height * scale) };
  const start = { width: photo.width, height: photo.height, matrix: new DOMMatrix() };
  const { width, height, matrix } = [{ resize }, ...steps].reduce(after, start);
  const context = whiteCanvas(width, height);
  context.imageSmoothingQuality = 'high';
  context.setTransform(matrix);
  context.drawImage(photo, 0, 0);
  photo.close();
  return { uri: await saveCanvas(context, quality), width, height };
};

function after({ width, height, matrix }: Placed, step: ImageStep): Placed {
  // The new move stands on the left, so it acts on what the earlier steps made; swapped, a crop
  // would count in the photo's own pixels.
  const then = (move: DOMMatrix, size = { width, height }) => ({ ...size, matrix: move.multiply(matrix) });
  const still = new DOMMatrix();
  if ('crop' in step) return then(still.translate(-step.crop.originX, -step.crop.originY), step.crop);
  if ('resize' in step) return then(still.scale(step.resize.width / width, step.resize.height / height), step.resize);
  if ('flip' in step) {
    // A flip alone lands at negative coordinates, off the canvas; the shift by the width or height
    // brings it back.
    return then(step.flip === 'horizontal' ? still.translate(width, 0).flipX() : still.translate(0, height).flipY());
  }
  const [cos, sin] = [Math.abs(Math.cos(radians(step.rotate))), Math.abs(Math.sin(radians(step.rotate)))];
  // The smallest upright box around the turned picture: at 90 degrees 400×300 becomes 300×400.
  const box = { width: width * cos + height * sin, height: width * sin + height * cos };
  const turn = still.translate(box.width / 2, box.height / 2).rotate(step.rotate);
  return then(turn.translate(-width / 2, -height / 2), box);
}

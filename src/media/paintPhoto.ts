// Dormant: draws an edited photo on a canvas in one go. The editor renders its photos by services/fotoRender.ts.

import { STORY_FONTS } from '../social/stories';
import { applyColor } from './colorPass';
import { effectiveParams, hasColorWork } from './filters';
import { groundOf, layerFont, outlineOf, STICKER_SCALE, strokeCurves } from './layers';
import { cleanPhotoEdit, PHOTO_MAX_SIDE, type PhotoEdit, type PhotoLayer, type PhotoStroke } from './photoEdit';
import { frameOf, outputSize, radians } from './photoGeometry';

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Draws the whole edit on a canvas in one go; `baseOnly` leaves strokes and layers out. */
export function renderPhotoEdit<Surface extends { getContext(kind: '2d'): Context | null }>(
  { image, width, height }: { image: CanvasImageSource; width: number; height: number },
  photoEdit: PhotoEdit,
  makeSurface: (w: number, h: number) => Surface,
  { maxSide = PHOTO_MAX_SIDE, baseOnly = false } = {},
): Surface {
  // Everything below relies on this clamping: a record may arrive with fields out of range.
  const edit = cleanPhotoEdit(photoEdit);
  const { w, h } = outputSize(width, height, edit, maxSide);
  const surface = makeSurface(w, h);
  const context = surface.getContext('2d');
  if (!context) throw new Error('sem canvas');

  const frame = frameOf(width, height, edit);
  // Photo pixels to canvas pixels: an uncropped 4000 × 3000 photo at a `maxSide` of 2048 gives
  // 2048 / 4000 = 0.512. The zoom then pushes the empty corners of a straightened photo out of
  // sight.
  const scale = (w / frame.w) * frame.zoom;
  context.save();
  // Filled before any transform, so black covers the whole surface and shows through a transparent
  // image.
  context.fillStyle = '#000';
  context.fillRect(0, 0, w, h);
  // Canvas transforms reach the picture last call first: it is turned, mirrored, shifted to the
  // crop's middle, scaled, straightened, and only then moved to the centre of the surface.
  // Swapping two calls breaks the order that `Geometry` promises.
  context.translate(w / 2, h / 2);
  context.rotate(radians(edit.straighten));
  context.scale(scale, scale);
  context.translate(-frame.dx, -frame.dy);
  context.scale(edit.flipH ? -1 : 1, edit.flipV ? -1 : 1);
  context.rotate(radians(edit.rotation));
  context.drawImage(image, -width / 2, -height / 2, width, height);
  context.restore();

  // Colours are changed before strokes and layers are drawn, so a filter leaves those as they were
  // picked. Reading the pixels throws if the image has tainted the canvas.
  const params = effectiveParams(edit);
  if (hasColorWork(params)) {
    const pixels = context.getImageData(0, 0, w, h);
    applyColor(pixels.data, w, h, params);
    context.putImageData(pixels, 0, 0);
  }
  if (!baseOnly) {
    paintStrokes(context, edit.strokes, w, h);
    paintLayers(context, edit.layers, w, h);
  }
  return surface;
}

/**
 * Scales x by the width and y by the height, but thickness by the width alone: 0.01 on a photo
 * 2000 wide is 20 pixels.
 */
export function paintStrokes(context: Context, strokes: PhotoStroke[], width: number, height: number): void {
  context.save();
  context.lineCap = 'round';
  context.lineJoin = 'round';
  for (const { color, w, pts: fractions } of strokes) {
    const pts = fractions.map(([x, y]): [number, number] => [x * width, y * height]);
    // `cleanPhotoEdit` lets a stroke without points through.
    if (!pts[0]) continue;
    context.strokeStyle = color;
    context.fillStyle = color;
    context.lineWidth = w * width;
    context.beginPath();
    // A single point has no line to stroke, so it becomes a filled dot as wide as the line.
    if (pts.length === 1) {
      context.arc(...pts[0], (w * width) / 2, 0, 2 * Math.PI);
      context.fill();
      continue;
    }
    context.moveTo(...pts[0]);
    for (const [control, end] of strokeCurves(pts)) context.quadraticCurveTo(...control, ...end);
    // A straight piece makes the line end on its last point, wherever the curves stopped.
    context.lineTo(...pts.at(-1)!);
    context.stroke();
  }
  context.restore();
}

/**
 * Gives each layer its own origin at its centre, so it turns about itself; restoring keeps one
 * layer's shift from adding to the next. Later layers cover earlier ones.
 */
export function paintLayers(context: Context, layers: PhotoLayer[], width: number, height: number): void {
  for (const layer of layers) {
    const size = layerFont(layer, width);
    context.save();
    context.translate(layer.x * width, layer.y * height);
    context.rotate(radians(layer.rot));
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    if (layer.type === 'text') paintText(context, layer, size);
    else {
      context.font = `${size * STICKER_SCALE}px system-ui, "Apple Color Emoji", "Segoe UI Emoji", sans-serif`;
      context.fillText(layer.text, 0, 0);
    }
    context.restore();
  }
}

/**
 * Draws around the origin that `paintLayers` has put at the layer's centre, and relies on its
 * centred alignment.
 */
function paintText(context: Context, layer: PhotoLayer, size: number): void {
  const { css } = STORY_FONTS.find(({ id }) => id === layer.font) ?? STORY_FONTS[0];
  context.font = css.replace('1em', `${size}px`);
  const lines = layer.text.split('\n');
  for (const [index, line] of lines.entries()) {
    // Centres the block of lines: at size 40, three lines lie at -50, 0 and 50, two at -25 and 25.
    const y = (index - (lines.length - 1) / 2) * size * 1.25;
    if (layer.style === 'bg') {
      // Measured in the font set above. At size 100 a box is 124 tall and lines are 125 apart, so
      // no box covers the line before it.
      const { width } = context.measureText(line);
      const pad = size * 0.3;
      context.fillStyle = groundOf(layer);
      context.beginPath();
      context.roundRect(-width / 2 - pad, y - size * 0.62, width + 2 * pad, size * 1.24, pad);
      context.fill();
    } else if (layer.style === 'outline') {
      // The fill below hides the inner half of this line: at size 100, about 8 of its 16 pixels
      // show around the letters.
      context.lineWidth = size * 0.16;
      context.lineJoin = 'round';
      context.strokeStyle = outlineOf(layer);
      context.strokeText(line, 0, y);
    }
    context.fillStyle = layer.color ?? '#ffffff';
    context.fillText(line, 0, y);
  }
}

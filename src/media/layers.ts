import {
  PHOTO_LAYERS_MAX,
  type PhotoEdit,
  type PhotoLayer,
  type PhotoStroke,
  type Point,
  STROKE_POINTS_MAX,
  TEXT_BASE,
} from './photoEdit';

export const STICKERS = '😀 😂 😍 🥳 😎 🤩 😭 😮 👍 👏 🙌 🔥 ❤️ 💯 ✨ 🎉 🎮 ⚽ 🏆 🎧 📚 🍕 ☕ 🌧️ 🌙 ☀️ 📷 🚀'.split(' ');

/** The placeholder of a new text. */
export const NEW_TEXT = 'Toque para editar';

/** Drops the texts that nobody wrote. */
export const withoutBlanks = (edit: PhotoEdit): PhotoEdit => ({
  ...edit,
  layers: edit.layers.filter(({ type, text }) => type !== 'text' || (text !== NEW_TEXT && text.trim())),
});

/** The size of a sticker's glyph, relative to the font size of its layer. */
export const STICKER_SCALE = 1.6;

/** Thicknesses as fractions of the photo's width. */
export const PEN_SIZES = [
  { label: 'Fina', w: 0.006 },
  { label: 'Média', w: 0.014 },
  { label: 'Grossa', w: 0.03 },
] as const;

let made = 0;

export const layerId = (now = Date.now()): string => `l${now.toString(36)}${(made++).toString(36)}`;

/** The layer's font size on a photo of that width. */
export const layerFont = (layer: PhotoLayer, w: number): number => TEXT_BASE * w * layer.scale;

/** The background of a text in the style "bg". */
export const groundOf = ({ color }: PhotoLayer): string =>
  color === '#ffffff' || color === '#ffc800' ? 'rgba(0,0,0,.62)' : 'rgba(255,255,255,.88)';

/** The outline of a text in the style "outline". */
export const outlineOf = ({ color }: PhotoLayer): string => (color === '#111111' ? '#fff' : '#000');

/** Hit testing: the layer that a finger at these fractions of a box means; of two equally near ones the upper. */
export function nearestLayer(
  layers: PhotoLayer[],
  x: number,
  y: number,
  w: number,
  h: number,
  maxDistance = 70,
): PhotoLayer | null {
  let nearest: PhotoLayer | null = null;
  let least = maxDistance;
  for (const layer of layers) {
    const distance = Math.hypot((layer.x - x) * w, (layer.y - y) * h) - layerFont(layer, w) / 2;
    if (distance <= least) [nearest, least] = [layer, distance];
  }
  return nearest;
}

export const addLayer = (edit: PhotoEdit, layer: PhotoLayer): PhotoEdit =>
  edit.layers.length >= PHOTO_LAYERS_MAX ? edit : { ...edit, layers: [...edit.layers, layer] };

export const patchLayer = (edit: PhotoEdit, id: string, fields: Partial<PhotoLayer>): PhotoEdit => ({
  ...edit,
  layers: edit.layers.map((layer) => (layer.id === id ? { ...layer, ...fields } : layer)),
});

export const removeLayer = (edit: PhotoEdit, id: string): PhotoEdit => ({
  ...edit,
  layers: edit.layers.filter((layer) => layer.id !== id),
});

export const addStroke = (edit: PhotoEdit, stroke: PhotoStroke): PhotoEdit =>
  stroke.pts.length ? { ...edit, strokes: [...edit.strokes, stroke] } : edit;

/** Splits a line into strokes short enough for `cleanPhotoEdit`; each begins where the one before it ends. */
export function splitStroke(stroke: PhotoStroke): PhotoStroke[] {
  if (stroke.pts.length <= STROKE_POINTS_MAX) return [stroke];
  const rest = splitStroke({ ...stroke, pts: stroke.pts.slice(STROKE_POINTS_MAX - 1) });
  return [{ ...stroke, pts: stroke.pts.slice(0, STROKE_POINTS_MAX) }, ...rest];
}

/** Smooths a stroke into quadratic Bézier curves: each bends around a point and ends halfway to the next. */
export const strokeCurves = (points: Point[]): [control: Point, end: Point][] =>
  points.slice(1, -1).map(([x, y], index) => {
    const [nextX, nextY] = points[index + 2]!;
    return [
      [x, y],
      [(x + nextX) / 2, (y + nextY) / 2],
    ];
  });

/** The stroke as an SVG path in a box of that size. */
export function strokePath(points: Point[], w: number, h: number): string {
  const at = ([x, y]: Point) => `${Math.round(x * w * 10) / 10} ${Math.round(y * h * 10) / 10}`;
  if (!points[0]) return '';
  // The round caps of a tiny line make a dot.
  if (points.length === 1) return `M${at(points[0])} l0.01 0`;
  const curves = strokeCurves(points).map(([control, end]) => ` Q${at(control)} ${at(end)}`);
  return `M${at(points[0])}${curves.join('')} L${at(points.at(-1)!)}`;
}

/** A copy of the list in which the item at `from` stands at `to`. */
export function moveItem<T>(list: readonly T[], from: number, to: number): T[] {
  const moved = [...list];
  if (from in list && to in list) moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}

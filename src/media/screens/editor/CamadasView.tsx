import { memo } from 'react';
import { StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { captureDensity } from '../../../platform/photos/captureView';
import { Path, Svg } from '../../../platform/views/svg';
import type { Size } from '../../crop';
import { groundOf, layerFont, outlineOf, STICKER_SCALE, strokePath } from '../../layers';
import type { PhotoEdit, PhotoLayer, PhotoStroke } from '../../photoEdit';

interface Props extends Size {
  edit: Pick<PhotoEdit, 'strokes' | 'layers'>;
  /** The stroke that is being drawn. */
  live?: PhotoStroke;
  /** The id of the selected layer, and how it is marked. */
  sel?: string;
  selStyle?: ViewStyle;
  /** Texts are laid out for a view of this width and then scaled, so that their lines break in the same places. */
  setFor?: number;
}

/** The layout size of the view to capture for a photo of that size: a pixel of the capture for each of the photo's. */
export function captureSize({ w, h }: Size): Size {
  const scale = Math.max(1 / captureDensity(), 320 / Math.max(w, h));
  return { w: Math.ceil(w * scale), h: Math.ceil(h * scale) };
}

/** The strokes and layers of an edit, over a photo of that size. */
export function CamadasView({ edit, w, h, live, sel, selStyle, setFor = w }: Props) {
  return (
    <View style={s.whole}>
      <Svg width={w} height={h} aria-hidden>
        {[...edit.strokes, ...(live ? [live] : [])].map((stroke, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a stroke has no id but its place
          <Stroke key={place} stroke={stroke} w={w} h={h} />
        ))}
      </Svg>
      {edit.layers.map((layer) => (
        <Layer
          key={layer.id}
          layer={layer}
          w={w}
          h={h}
          setFor={setFor}
          mark={layer.id === sel ? selStyle : undefined}
        />
      ))}
    </View>
  );
}

const Stroke = memo(({ stroke, w, h }: Size & { stroke: PhotoStroke }) => (
  <Path
    d={strokePath(stroke.pts, w, h)}
    stroke={stroke.color}
    strokeWidth={stroke.w * w}
    strokeLinecap="round"
    strokeLinejoin="round"
    fill="none"
  />
));

/** More lines than a layer's text can have: a phone clips a text at the height of its box. */
const ROOM_IN_LINES = 300;

const Layer = memo(({ layer, w, h, setFor, mark }: Size & { layer: PhotoLayer; setFor: number; mark?: ViewStyle }) => {
  const size = layerFont(layer, setFor);
  const scale = w / setFor;
  const height = ROOM_IN_LINES * size;
  const place = { left: layer.x * w - setFor / 2, top: layer.y * h - height / 2, width: setFor, height };
  return (
    <View style={[s.place, place, { transform: [{ rotate: `${layer.rot}deg` }, { scale }] }]}>
      <View style={[s.frame, { minHeight: 3 * size }]}>
        <Text
          allowFontScaling={false}
          style={[s.text, layer.type === 'text' ? lookOf(layer, size) : { fontSize: size * STICKER_SCALE }]}
        >
          {layer.text}
        </Text>
        {mark && <View style={[mark, { borderWidth: 1.5 / scale, borderRadius: 12 / scale }]} />}
      </View>
    </View>
  );
});

const lookOf = (layer: PhotoLayer, size: number): TextStyle => ({
  fontSize: size,
  fontWeight: '700',
  color: layer.color,
  ...(layer.font === 'maquina' && { fontFamily: 'monospace' }),
  ...(layer.font === 'classica' && { fontFamily: 'serif', fontStyle: 'italic' }),
  ...(layer.style === 'bg' && {
    backgroundColor: groundOf(layer),
    paddingHorizontal: 0.3 * size,
    borderRadius: 0.3 * size,
  }),
  ...(layer.style === 'outline' && { textShadowColor: outlineOf(layer), textShadowRadius: Math.max(3, 0.1 * size) }),
});

const s = StyleSheet.create({
  whole: { position: 'absolute', inset: 0, overflow: 'hidden', pointerEvents: 'none' },
  place: { position: 'absolute', justifyContent: 'center' },
  frame: { alignItems: 'center', justifyContent: 'center' },
  // A system font: a browser captures a clone of the page, which lacks the web fonts that the app has loaded.
  text: { maxWidth: '100%', fontFamily: 'sans-serif', textAlign: 'center' },
});

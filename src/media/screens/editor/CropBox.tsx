/*
 * Draws the crop frame over a photo and turns gestures on it into drags. `crop` is in fractions of
 * the photo, multiplied by `w` and `h` for the screen. Nothing here changes it: a gesture takes a
 * `Drag` from `handles` and reports distances in pixels, and the caller passes the new crop back
 * in. Pointers, arrow keys and a screen reader's actions all use these same drags.
 */
import { type DimensionValue, StyleSheet, View } from 'react-native';
import { CORNERS, type Corner, type CropRect } from '../../crop';
import { GROUND } from '../Darkroom';
import { type Drag, dragged, onArrows, useDrag } from './useDrag';

interface Props {
  crop: CropRect;
  /** The size of the photo on the screen. */
  w: number;
  h: number;
  /** Each begins a drag: of a corner, or of the whole frame. */
  handles: Record<Corner | 'move', () => Drag>;
}

const THIRDS: DimensionValue[] = ['33.3%', '66.6%'];
/**
 * The area that can be touched, larger than the knob of 20 that is drawn in its middle.
 */
const KNOB_AREA = 44;
/** How many pixels an arrow key drags. */
const KEY_STEP = 4;

export function CropBox({ crop, w, h, handles }: Props) {
  // On a photo 400 wide, an `x` of 0.25 and a `w` of 0.5 put the frame at 100 with a width of 200.
  const frame = { left: crop.x * w, top: crop.y * h, width: crop.w * w, height: crop.h * h };
  const { left, top, width, height } = frame;
  const move = useHandle(handles.move);
  // Four bands darken what is cut away. Those above and below span the whole width, and those at
  // the sides are only as high as the frame, so none overlap and darken a spot twice.
  return (
    <>
      <View style={[s.band, { top: 0, width: w, height: top }]} />
      <View style={[s.band, { top: top + height, width: w, bottom: 0 }]} />
      <View style={[s.band, { top, height, width: left }]} />
      <View style={[s.band, { top, height, left: left + width, right: 0 }]} />
      <View {...move} role="group" aria-label="Área do corte" style={[s.frame, frame, dragged('move')]}>
        {THIRDS.map((at) => [
          <View key={`x${at}`} style={[s.line, { left: at, width: 1, height: '100%' }]} />,
          <View key={`y${at}`} style={[s.line, { top: at, width: '100%', height: 1 }]} />,
        ])}
      </View>
      {CORNERS.map((corner) => {
        // A corner's name gives the row first and the side second: "br" lies at `crop.x + crop.w`
        // and `crop.y + crop.h`, "tl" at the crop's own `x` and `y`.
        const x = corner[1] === 'l' ? crop.x : crop.x + crop.w;
        const y = corner[0] === 't' ? crop.y : crop.y + crop.h;
        return <Knob key={corner} corner={corner} x={x} y={y} w={w} h={h} start={handles[corner]} />;
      })}
    </>
  );
}

/**
 * A complete drag in one go, so that the caller needs no separate path for keys. It must be ended
 * like any other. A `dx` of 1 moves 4 pixels.
 */
const nudge = (start: () => Drag, dx: number, dy: number) => {
  const drag = start();
  drag.move(dx * KEY_STEP, dy * KEY_STEP);
  drag.end();
};

/**
 * Calls a hook, so it has to run in every render of its component. That is why each corner is a
 * `Knob` of its own rather than a view made in the loop.
 */
const useHandle = (start: () => Drag) => ({ ...useDrag(start), ...onArrows((dx, dy) => nudge(start, dx, dy)) });

const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }];

function Knob({
  corner,
  x,
  y,
  w,
  h,
  start,
}: {
  corner: Corner;
  x: number;
  y: number;
  w: number;
  h: number;
  start(): Drag;
}) {
  // These two corners lie on the diagonal that falls to the right, which sets both the cursor and
  // the direction of the actions below.
  const isFalling = corner === 'tl' || corner === 'br';
  // A slider has a single value, so the position across serves as that, and the text adds the one
  // down: 0.25 and 0.1 read as 25% and 10%.
  const [across, down] = [Math.round(x * 100), Math.round(y * 100)];
  return (
    <View
      {...useHandle(start)}
      accessible
      role="slider"
      aria-label={`Canto ${corner}`}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={across}
      aria-valuetext={`${across}% da largura, ${down}% da altura`}
      accessibilityActions={ACTIONS}
      onAccessibilityAction={({ nativeEvent }) => {
        // Four key steps, 16 pixels on the screen, as single steps would make for many actions.
        const by = nativeEvent.actionName === 'increment' ? 4 : -4;
        // With only two actions, a corner moves along its diagonal. "increment" takes it to the
        // right: "tl" and "br" go down as well, "tr" and "bl" go up.
        nudge(start, by, isFalling ? by : -by);
      }}
      style={[
        s.corner,
        { left: x * w - KNOB_AREA / 2, top: y * h - KNOB_AREA / 2 },
        dragged(isFalling ? 'nwse-resize' : 'nesw-resize'),
      ]}
    >
      <View style={s.knob} />
    </View>
  );
}

/**
 * Bands, lines and knobs let touches through, so that these reach the frame or the corner's larger
 * area. The band's `left` of 0 is a default, which the one on the right overrides.
 */
const s = StyleSheet.create({
  band: { position: 'absolute', left: 0, backgroundColor: 'rgba(0,0,0,.55)', pointerEvents: 'none' },
  frame: { position: 'absolute', borderWidth: 1.5, borderColor: '#fff' },
  line: { position: 'absolute', backgroundColor: 'rgba(255,255,255,.35)', pointerEvents: 'none' },
  corner: {
    position: 'absolute',
    alignItems: 'center',
    justifyContent: 'center',
    width: KNOB_AREA,
    height: KNOB_AREA,
    borderRadius: KNOB_AREA / 2,
  },
  knob: {
    width: 20,
    height: 20,
    borderWidth: 2,
    borderColor: GROUND,
    borderRadius: 10,
    backgroundColor: '#fff',
    pointerEvents: 'none',
  },
});

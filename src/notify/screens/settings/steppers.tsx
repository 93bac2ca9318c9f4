/*
 * Controls for a time of day and for a volume, which is either a slider or a compact stepper. The
 * value stays with the caller; the controls only report the wanted one through `onChange`.
 * `Volume` and `Steps` both build on `Stepped`, which adds the buttons, the arrow keys and the
 * screen reader actions, and `Volume` puts dragging on top. A drag moves only the slider's own
 * state and reports once, at its end.
 */
import { type ReactNode, useState } from 'react';
import { Text, View, type ViewProps } from 'react-native';
import { sliderValue } from '../../../media/range';
import { dragged, onArrows, useDrag } from '../../../media/screens/editor/useDrag';
import { IconBtn } from '../../../ui/IconBtn';
import { Stepper } from '../../../ui/Stepper';
import { styles, useStyles } from '../../../ui/theme';
import { stepPercent, stepTime, timeOfDay } from '../../settings';

interface Props {
  label: string;
  /**
   * For the volume controls a percentage from 0 to 100, for `TimeStepper` the number that
   * `timeOfDay` turns into text.
   */
  value: number;
  onChange(value: number): void;
}

/** A time of day, in steps of half an hour. */
export function TimeStepper({ label, value, onChange }: Props) {
  const s = useStyles(makeStyles);
  // For display only: a step is worked out from the number, not from this text.
  const time = timeOfDay(value);
  return (
    <View style={s.time}>
      <Text style={s.caption}>{label}</Text>
      <Stepper
        label={label}
        name={`${label} ${time}`}
        value={time}
        less={`${label}: 30 minutos antes`}
        more={`${label}: 30 minutos depois`}
        onStep={(sign) => onChange(stepTime(value, sign))}
      />
    </View>
  );
}

/** A volume slider. */
export function Volume(props: Props) {
  const s = useStyles(makeStyles);
  const [width, setWidth] = useState(0);
  // The value under the finger during a drag, shown in place of `props.value`; undefined at other
  // times.
  const [held, setHeld] = useState<number>();
  const drag = useDrag((x) => {
    // A plain variable, because `end` needs the last value at once, and `held` in this closure
    // would still be the one from before the drag.
    let reached = props.value;
    const move = (dx: number) => {
      // `dx` counts from the start of the drag: begun at 50 and moved by 30 on a track 200 wide,
      // it asks for the value at 80 of 200. Before the first layout the width is 0, and the value
      // stays as it was.
      if (width) reached = sliderValue(x + dx, width, 0, 100, 1);
      setHeld(reached);
    };
    const end = () => {
      // From here on the slider follows the caller's value again, so a change that is rolled back
      // shows.
      setHeld(undefined);
      props.onChange(reached);
    };
    // Counts the press itself as a move, so a tap on the track sets the value there.
    move(0);
    return { move, end };
  });
  // `as const` keeps the type a number followed by `%`, which the styles ask for; a plain string
  // wouldn't compile.
  const percent = `${held ?? props.value}%` as const;
  return (
    <View style={s.line}>
      <Stepped
        {...props}
        area={{
          ...drag,
          style: [s.area, dragged('pointer')],
          onLayout: ({ nativeEvent }) => setWidth(nativeEvent.layout.width),
        }}
      >
        <View style={s.track} />
        <View style={[s.track, s.filled, { width: percent }]} />
        <View style={[s.thumb, { left: percent }]} />
      </Stepped>
      <Text style={s.percent}>{percent}</Text>
    </View>
  );
}

/** A compact volume stepper, without a track. */
export function Steps(props: Props) {
  const s = useStyles(makeStyles);
  return (
    <View style={[s.line, s.tight]}>
      <Stepped {...props} small>
        <Text style={s.percent}>{props.value}%</Text>
      </Stepped>
    </View>
  );
}

/**
 * The handler takes 'increment' as a step up and anything else as a step down, so a third action
 * would need a case of its own.
 */
const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }];

/** A volume between its two buttons. Arrow keys and screen readers step it too. */
function Stepped(props: Props & { small?: boolean; area?: ViewProps; children: ReactNode }) {
  const { label, value, onChange, small, area, children } = props;
  // The arrow keys use `dx > dy`, with y growing downwards: right (1, 0) and up (0, -1) step up,
  // left (-1, 0) and down (0, 1) step down.
  const step = (isUp: boolean) => onChange(stepPercent(value, isUp ? 1 : -1));
  return (
    <>
      <IconBtn soft n="minus" label={`${label}: menos`} size={small ? 30 : 36} onPress={() => step(false)} />
      <View
        {...area}
        {...onArrows((dx, dy) => step(dx > dy))}
        accessible
        role="slider"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={value}
        aria-valuetext={`${value}%`}
        accessibilityActions={ACTIONS}
        onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName === 'increment')}
      >
        {children}
      </View>
      <IconBtn soft n="plus" label={`${label}: mais`} size={small ? 30 : 36} onPress={() => step(true)} />
    </>
  );
}

/**
 * Track and thumb share the middle of the 34 high area: 15 + 4 / 2 and 8 + 18 / 2 both give 17.
 * The thumb's margin of minus half its width puts its centre on the value.
 */
const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tight: { gap: 2 },
  time: { flex: 1, gap: 6 },
  caption: { fontFamily: t.font, fontSize: 12.5, color: t.mf },
  percent: {
    minWidth: 42,
    fontFamily: t.font,
    fontSize: 13,
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
    color: t.fg,
  },
  area: { flex: 1, height: 34, marginHorizontal: 8, borderRadius: 8 },
  track: {
    position: 'absolute',
    top: 15,
    width: '100%',
    height: 4,
    borderRadius: 2,
    backgroundColor: t.sec,
    pointerEvents: 'none',
  },
  filled: { backgroundColor: t.pr },
  thumb: {
    position: 'absolute',
    top: 8,
    width: 18,
    height: 18,
    marginLeft: -9,
    borderRadius: 9,
    backgroundColor: t.pr,
    boxShadow: '0 1px 3px #00000059',
    pointerEvents: 'none',
  },
}));

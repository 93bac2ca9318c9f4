import { type ReactNode, useState } from 'react';
import { Pressable, Text, View, type ViewProps } from 'react-native';
import { sliderValue } from '../../../media/range';
import { dragged, onArrows, useDrag } from '../../../media/screens/editor/useDrag';
import { styles, useStyles } from '../../../ui/theme';
import { stepTime, stepVolume, timeOfDay } from '../../settings';

interface Props {
  label: string;
  value: number;
  onChange(value: number): void;
}

/** A minute of the day, in half hours. */
export function TimeStepper({ label, value, onChange }: Props) {
  const s = useStyles(makeStyles);
  const time = timeOfDay(value);
  return (
    <View style={s.time}>
      <Text style={s.caption}>{label}</Text>
      <View style={s.line}>
        <StepBtn txt="−" a11y={`${label}: 30 minutos antes`} onPress={() => onChange(stepTime(value, -1))} />
        <Text role="status" aria-label={`${label} ${time}`} style={s.clock}>
          {time}
        </Text>
        <StepBtn txt="+" a11y={`${label}: 30 minutos depois`} onPress={() => onChange(stepTime(value, 1))} />
      </View>
    </View>
  );
}

/** A volume on a track. */
export function Volume(props: Props) {
  const s = useStyles(makeStyles);
  const [width, setWidth] = useState(0);
  const [held, setHeld] = useState<number>();
  const drag = useDrag((x) => {
    let reached = props.value;
    const move = (dx: number) => {
      if (width) reached = sliderValue(x + dx, width, 0, 100, 1);
      setHeld(reached);
    };
    const end = () => {
      setHeld(undefined);
      props.onChange(reached);
    };
    move(0);
    return { move, end };
  });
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

/** A volume in little room. */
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

const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }];

/** What shows a volume, between its two buttons; arrow keys and screen readers step it too. */
function Stepped(props: Props & { small?: boolean; area?: ViewProps; children: ReactNode }) {
  const { label, value, onChange, small, area, children } = props;
  const step = (isUp: boolean) => onChange(stepVolume(value, isUp ? 1 : -1));
  return (
    <>
      <StepBtn txt="−" a11y={`${label}: menos`} small={small} onPress={() => step(false)} />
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
      <StepBtn txt="+" a11y={`${label}: mais`} small={small} onPress={() => step(true)} />
    </>
  );
}

function StepBtn({ txt, a11y, onPress, small }: { txt: string; a11y: string; onPress(): void; small?: boolean }) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="button"
      aria-label={a11y}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [s.button, small && s.small, pressed && s.pressed]}
    >
      <Text style={[s.sign, small && s.smallSign]}>{txt}</Text>
    </Pressable>
  );
}

const makeStyles = styles((t) => {
  const digits = {
    fontFamily: t.font,
    fontVariant: ['tabular-nums' as const],
    textAlign: 'center',
    color: t.fg,
  } as const;
  return {
    line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    tight: { gap: 2 },
    time: { flex: 1, gap: 6 },
    caption: { fontFamily: t.font, fontSize: 12.5, color: t.mf },
    clock: { ...digits, minWidth: 54, fontSize: 17, fontWeight: '600' },
    percent: { ...digits, minWidth: 42, fontSize: 13 },
    button: {
      alignItems: 'center',
      justifyContent: 'center',
      minWidth: 34,
      minHeight: 34,
      borderRadius: t.radiusSm,
      backgroundColor: t.sec,
    },
    small: { minWidth: 30, minHeight: 30 },
    pressed: { backgroundColor: t.bd },
    sign: { fontFamily: t.font, fontSize: 18, color: t.fg },
    smallSign: { fontSize: 16 },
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
  };
});

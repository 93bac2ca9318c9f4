import { type ReactNode, useId } from 'react';
import { View } from 'react-native';
import { LinearGradient, Rect, Stop, Svg } from '../../platform/views/svg';
import { useTheme } from '../../ui/theme';

interface Props {
  /** There is something new, or a live. */
  on: boolean;
  size: number;
  /** False for channels, which have a rounded square. */
  round?: boolean;
  children: ReactNode;
}

/** The ring around a picture. `size` is the ring's own; the picture is 10 smaller. */
export function StoryRing({ on, size, round = true, children }: Props) {
  const t = useTheme();
  const gradient = useId().replace(/\W/g, '');
  const corner = round ? size / 2 : Math.round(size * 0.3);
  return (
    <View style={{ width: size, height: size, padding: 3 }}>
      <Svg aria-hidden width={size} height={size} style={{ position: 'absolute', top: 0, left: 0 }}>
        <LinearGradient id={gradient} x1={0} y1={1} x2={1} y2={0}>
          <Stop offset={0} stopColor={t.pr} />
          <Stop offset={0.5} stopColor="#f0a33a" />
          <Stop offset={1} stopColor="#e5484d" />
        </LinearGradient>
        <Rect width={size} height={size} rx={corner} fill={on ? `url(#${gradient})` : t.bd} />
      </Svg>
      <View
        style={{
          flex: 1,
          alignItems: 'center',
          justifyContent: 'center',
          borderRadius: corner - 3,
          backgroundColor: t.card,
        }}
      >
        {children}
      </View>
    </View>
  );
}

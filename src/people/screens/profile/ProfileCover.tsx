/*
 * Draws the coloured band at the top of a profile, with the mood in a dark pill over it. The
 * gradient is also usable alone, as a swatch of a cover; it is placed absolutely, so its parent's
 * box decides where it lies and clips it.
 */
import { useId } from 'react';
import { Text, View } from 'react-native';
import { LinearGradient, Rect, Stop, Svg } from '../../../platform/views/svg';
import { fontOf } from '../../../ui/font';
import { styles, useStyles } from '../../../ui/theme';
import { coverColors, moodLine, type ProfileExtras } from '../../extras';

/** Fills its box with the colours of a cover. */
export function Gradient({ cover, h }: { cover: string; h: number }) {
  // Each gradient needs its own id, as several can be on screen at once. Characters outside
  // letters, digits and underscore are removed so that the id fits into `url(#…)`: ':r1:' becomes
  // 'r1'.
  const id = useId().replace(/\W/g, '');
  const [from, to] = coverColors(cover);
  return (
    <Svg aria-hidden width="100%" height={h} style={{ position: 'absolute', top: 0, left: 0 }}>
      <LinearGradient id={id} x1={0} y1={0} x2={1} y2={1}>
        <Stop offset={0} stopColor={from} />
        <Stop offset={1} stopColor={to} />
      </LinearGradient>
      <Rect width="100%" height={h} fill={`url(#${id})`} />
    </Svg>
  );
}

interface Props {
  extras?: ProfileExtras;
  height?: number;
  /** The height at its top that floating buttons cover. */
  inset?: number;
}

/**
 * The pill starts 10 below the top, or lower where buttons float: an inset of 0 gives 10, one of
 * 44 gives 44. Without a mood there is no pill and the spoken label is shorter.
 */
export function ProfileCover({ extras, height = 112, inset = 0 }: Props) {
  const s = useStyles(makeStyles);
  const mood = extras ? moodLine(extras.mood) : '';
  return (
    <View
      role="img"
      accessible
      aria-label={mood ? `Capa do perfil. Humor: ${mood}` : 'Capa do perfil'}
      style={[s.cover, { height }]}
    >
      <Gradient cover={extras?.cover ?? ''} h={height} />
      {!!mood && (
        <View style={[s.pill, { marginTop: Math.max(10, inset) }]}>
          <Text numberOfLines={1} style={s.mood}>
            {mood}
          </Text>
        </View>
      )}
    </View>
  );
}

const makeStyles = styles((t, look) => ({
  cover: { alignItems: 'flex-end', overflow: 'hidden' },
  pill: {
    maxWidth: '70%',
    marginRight: 12,
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: 99,
    backgroundColor: '#00000080',
  },
  mood: fontOf(t, look)(13, { fontWeight: '600', color: '#fff' }),
}));

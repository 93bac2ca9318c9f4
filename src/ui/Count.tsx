/*
 * Draws a small rounded badge in the theme's primary colours, or on a given background with a text
 * colour chosen to be readable on it.
 */
import { Text } from 'react-native';
import { readableOn } from '../themes/contrast';
import { fontOf } from './font';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  /**
   * 99 is shown as "99", 100 as "99+". Left out, it counts as 0, which is drawn too.
   */
  n?: number;
  /** Shown instead of the number. */
  label?: string;
  color?: string;
}

/** A badge: a number or a word that calls for attention. */
export function Count({ n = 0, label = n > 99 ? '99+' : String(n), color }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Text style={[s.count, { backgroundColor: color ?? t.pr, color: color ? readableOn(color) : t.onPr }]}>
      {label}
    </Text>
  );
}

const makeStyles = styles((t, look) => ({
  count: fontOf(t, look)(11, {
    flexShrink: 0,
    minWidth: 18,
    paddingHorizontal: 5,
    borderRadius: look === 'compact' ? 4 : 99,
    lineHeight: 18,
    fontWeight: '700',
    textAlign: 'center',
  }),
}));

import { Text } from 'react-native';
import { styles, useStyles } from './theme';

interface Props {
  error?: string;
  note?: string;
  /** The note's colour; muted by default. */
  color?: string;
}

/**
 * The result of the last change: an error, or a note of its success. Live regions, which screen readers announce as
 * they appear.
 */
export function Outcome({ error, note, color }: Props) {
  const s = useStyles(makeStyles);
  return (
    <>
      {!!note && (
        <Text role="status" accessibilityLiveRegion="polite" style={[s.note, color && { color }]}>
          {note}
        </Text>
      )}
      {!!error && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={[s.note, s.error]}>
          {error}
        </Text>
      )}
    </>
  );
}

const makeStyles = styles((t) => ({
  note: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.5, fontWeight: '600', color: t.mf },
  error: { color: t.de },
}));

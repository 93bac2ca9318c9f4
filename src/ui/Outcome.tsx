import { Text } from 'react-native';
import { styles, useStyles } from './theme';

interface Props {
  error?: string;
  note?: string;
  /** Of the note, which is muted without it. */
  color?: string;
}

/** What came of the last change: its refusal, or a word on its success. Both are read out as they appear. */
export function Outcome({ error, note, color }: Props) {
  const s = useStyles(makeStyles);
  return (
    <>
      {!!note && (
        <Text role="status" aria-live="polite" style={[s.note, color && { color }]}>
          {note}
        </Text>
      )}
      {!!error && (
        <Text role="alert" aria-live="assertive" style={[s.note, s.error]}>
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

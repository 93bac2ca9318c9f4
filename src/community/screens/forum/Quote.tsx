/*
 * Shows a sender's name and the beginning of their text, in two lines at most beside a coloured
 * edge. The formatting is taken out before the text goes to `preview`, so shortening works on the
 * words and not on their marks.
 */
import { Text } from 'react-native';
import { preview } from '../../../base/strings';
import { richPlain } from '../../../text/richText';
import { fontOf } from '../../../ui/font';
import { styles, useStyles } from '../../../ui/theme';

/** The beginning of what a reply answers. */
export function Quote({ senderName, body }: { senderName: string; body: string }) {
  const s = useStyles(makeStyles);
  return (
    <Text numberOfLines={2} style={s.quote}>
      <Text style={s.name}>{senderName}</Text> {preview(richPlain(body))}
    </Text>
  );
}

const makeStyles = styles((t, look) => ({
  quote: fontOf(t, look)(12, {
    paddingLeft: 8,
    borderLeftWidth: 3,
    borderLeftColor: t.bd,
    lineHeight: 16,
    color: t.mf,
  }),
  name: { fontWeight: '700' },
}));

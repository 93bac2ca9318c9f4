/*
 * Draws a boxed notice: a shield icon beside the text that `ageNoticeText` gives for `kind`, under
 * a bold lead line when there is one.
 */
import { Text, View } from 'react-native';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { ageNoticeText } from '../../age';

/** What is asked for to confirm the age, and what is kept of it. */
export function AgeNotice({ kind, lead }: { kind?: string; lead?: string }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={s.box}>
      <Icon n="shield" s={20} c={t.mf} />
      <Text style={s.text}>
        {lead && <Text style={s.lead}>{`${lead}\n`}</Text>}
        {ageNoticeText(kind)}
      </Text>
    </View>
  );
}

/**
 * `lead` sets only the weight: a nested Text takes its font, size and colour from the Text around
 * it.
 */
const makeStyles = styles((t) => ({
  box: { flexDirection: 'row', gap: 12, padding: 14, borderRadius: t.radius, backgroundColor: t.sec },
  text: { flex: 1, fontFamily: t.font, fontSize: 13, lineHeight: 19, color: t.fg },
  lead: { fontWeight: '700' },
}));

import { Text, View } from 'react-native';
import { shortWhen } from '../../../base/dates';
import type { ChatLine } from '../../../session/records';
import { Icon } from '../../../ui/Icon';
import { dimInk } from '../../../ui/ink';
import { plainText } from '../../../ui/longText';
import { styles, useStyles, useTheme } from '../../../ui/theme';

/** A system line, centred in the conversation. */
export function SysPill({ l }: { l: ChatLine }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const icon = l.nudge ? 'zap' : l.kind === 'call' ? (l.video ? 'video' : 'phone') : undefined;
  return (
    <View style={[s.pill, l.nudge && s.nudge]}>
      {icon && <Icon n={icon} s={14} c={l.nudge ? t.wa : t.mf} />}
      <Text style={[s.text, l.nudge && s.nudgeText, l.kind === 'service' && s.service]}>
        {l.senderName} {plainText(l.body)} · {shortWhen(l.ts)}
      </Text>
    </View>
  );
}

const makeStyles = styles((t) => ({
  pill: {
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: '90%',
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: 16,
    backgroundColor: t.sec,
  },
  nudge: { backgroundColor: `${t.wa}1f` },
  text: { flexShrink: 1, fontFamily: t.font, fontSize: 12, textAlign: 'center', color: t.mf },
  service: { color: dimInk(t, [t.sec]) },
  nudgeText: { color: t.fg },
}));

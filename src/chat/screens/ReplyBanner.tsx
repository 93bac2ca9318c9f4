/*
 * Shows one row made of an icon, two single lines of text and a button that closes it. It keeps no
 * state: the line to show comes from the parent, and the x button calls `onClose`, so the banner
 * goes away when the parent stops rendering it.
 */
import { Text, View } from 'react-native';
import { preview } from '../../base/strings';
import { answeredText } from '../../session/lines/answeredText';
import type { ChatLine } from '../../session/records';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { styles, useStyles, useTheme } from '../../ui/theme';

/** Above the composer: the line that the next message replies to. */
export function ReplyBanner({ line, onClose }: { line: ChatLine; onClose(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={s.banner}>
      <Icon n="reply" s={18} c={t.prt} />
      <View style={s.text}>
        <Text numberOfLines={1} style={s.to}>
          Respondendo a {line.senderName}
        </Text>
        <Text numberOfLines={1} style={s.quote}>
          {preview(answeredText(line))}
        </Text>
      </View>
      <IconBtn n="x" label="Cancelar a resposta" color={t.mf} onPress={onClose} />
    </View>
  );
}

/**
 * `text` has `flex: 1`, so it takes the width that the icon and the button leave. Together with
 * `numberOfLines={1}` this cuts off a long name or quote instead of pushing the button out of the
 * row.
 */
const makeStyles = styles((t) => ({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingLeft: 16,
    paddingRight: 8,
    paddingVertical: 6,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  text: { flex: 1, gap: 1 },
  to: { fontFamily: t.font, fontSize: 13, fontWeight: '700', color: t.prt },
  quote: { fontFamily: t.font, fontSize: 13, color: t.mf },
}));

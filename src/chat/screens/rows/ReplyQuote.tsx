import { Pressable, Text } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';

/** The quote above a reply; pressing it opens the thread of the quoted message. */
export function ReplyQuote({ c, l, mine }: { c: RowContext; l: ChatLine; mine?: boolean }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  if (!l.replyTo || l.replyTo.id === c.quoteHidden) return null;
  const { id, senderName, body } = l.replyTo;
  const color = mine ? t.onPr : t.mf;
  return (
    <Pressable
      role="button"
      aria-label={`Resposta a ${senderName}. Abrir o fio`}
      onPress={() => c.openThread(id)}
      style={[s.quote, { borderLeftColor: mine ? t.onPr : t.bd }]}
    >
      <Icon n="reply" s={13} c={color} />
      <Text numberOfLines={1} style={[s.text, { color }]}>
        <Text style={s.name}>{senderName}</Text>
        {!!body && `: ${body}`}
      </Text>
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  quote: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    marginBottom: 4,
    paddingLeft: 7,
    paddingVertical: 2,
    borderLeftWidth: 2,
  },
  text: { flexShrink: 1, fontFamily: t.font, fontSize: 12.5 },
  name: { fontWeight: '700' },
}));

import { Text } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { stripFormat } from '../../../text/format';
import { dimInk, nickInk } from '../../../ui/ink';
import { styles, useStyles, useTheme } from '../../../ui/theme';

/** The text of a system line, rendered inside a `Text`, whose style it inherits. */
export function SysText({ l, me }: { l: ChatLine; me: string }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const name =
    l.kind === 'service' ? (
      `-${l.senderName}-`
    ) : (
      <Text style={{ fontWeight: '700', color: l.sender === me ? t.prt : nickInk(l.sender, t) }}>{l.senderName}</Text>
    );
  return (
    <Text>
      {name} <Text style={s.words}>{stripFormat(l.body)}</Text>
    </Text>
  );
}

const makeStyles = styles((t) => ({ words: { color: dimInk(t) } }));

import { Text } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { dimInk } from '../../../ui/ink';
import { plainText } from '../../../ui/longText';
import { styles, useStyles } from '../../../ui/theme';
import { Nick } from './IrcNick';

/** The text of a system line, rendered inside a `Text`, whose style it inherits. */
export function SysText({ l, me }: { l: ChatLine; me: string }) {
  const s = useStyles(makeStyles);
  return (
    <Text>
      {l.kind === 'service' ? `-${l.senderName}-` : <Nick l={l} me={me} />}{' '}
      <Text style={s.words}>{plainText(l.body)}</Text>
    </Text>
  );
}

const makeStyles = styles((t) => ({ words: { color: dimInk(t) } }));

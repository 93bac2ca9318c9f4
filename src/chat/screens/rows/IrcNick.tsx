import { Text } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { roleSymbol } from '../../../text/modeTable';
import { Avatar } from '../../../ui/Avatar';
import { nickInk } from '../../../ui/ink';
import { roleColor } from '../../../ui/roleColor';
import { useTheme } from '../../../ui/theme';
import type { RowProps } from '../../rowContext';

/** The author of a line in the compact look: the nick between brackets, or after a small avatar. */
export function IrcNick({ c, row: { line, power }, size }: RowProps & { size: number }) {
  const t = useTheme();
  const { sender, senderName } = line;
  const symbol = roleSymbol(power);
  const isEmote = line.kind === 'emote';
  const hasFace = c.opts.nickAvatars && !isEmote;
  return (
    <Text>
      {hasFace && <Avatar id={sender} name={senderName} size={size} />}
      {isEmote ? '* ' : hasFace ? ' ' : '<'}
      {!!symbol && <Text style={{ fontWeight: '700', color: roleColor(symbol, t) }}>{symbol}</Text>}
      <Nick l={line} me={c.me} />
      {!hasFace && !isEmote && '>'}
    </Text>
  );
}

/** The nick alone, in its owner's colour. */
export function Nick({ l: { sender, senderName }, me }: { l: ChatLine; me: string }) {
  const t = useTheme();
  return <Text style={{ fontWeight: '700', color: sender === me ? t.prt : nickInk(sender, t) }}>{senderName}</Text>;
}

import { Fragment, type ReactNode } from 'react';
import { Text, type TextStyle, View } from 'react-native';
import { parseFormat } from '../../../text/format';
import { MONO } from '../../../themes/themeTokens';
import { formatStyle } from '../../../ui/Fmt';
import { Link } from '../../../ui/Link';
import { drawerOf } from '../../../ui/longText';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { type MessagePiece, messagePieces, splitBlocks } from '../../messageText';

interface Props {
  body: string;
  color: string;
  size?: number;
  lineHeight?: number;
  /** On the user's own bubble. */
  mine?: boolean;
  italic?: boolean;
  /** The font; without one that of the theme. */
  ff?: string;
  /** Before the first and after the last word. */
  prefix?: ReactNode;
  suffix?: ReactNode;
}

/** The text of a message, with its formats, code, links and mentions. */
export function MessageText({ body, color, lineHeight = 21, mine, italic, prefix, suffix, ...font }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const size = font.size ?? t.textSize + 0.5;
  const base: TextStyle = {
    fontFamily: font.ff ?? t.font,
    fontSize: size,
    lineHeight: Math.max(lineHeight, Math.round(size * 1.42)),
    fontStyle: italic ? 'italic' : 'normal',
    color,
  };
  const draw = drawerOf(body);
  const blocks = splitBlocks(body);
  return blocks.map(({ block, text }, index) => {
    const isLast = index === blocks.length - 1;
    const below = index > 0 && s.below;
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: a message's parts stay in their places
      <Fragment key={index}>
        {block ? (
          <View style={[s.code, below]}>
            <Text style={s.codeText}>{draw(text)}</Text>
          </View>
        ) : (
          <Text style={[base, below]}>
            {index === 0 && prefix}
            <Runs text={text} mine={mine} draw={draw} />
            {isLast && suffix}
          </Text>
        )}
        {block && isLast && suffix && <Text style={base}>{suffix}</Text>}
      </Fragment>
    );
  });
}

interface Look {
  mine?: boolean;
  draw: ReturnType<typeof drawerOf>;
}

/** A paragraph, rendered inside a `Text`, whose style it inherits. */
function Runs({ text, ...look }: { text: string } & Look) {
  const t = useTheme();
  return parseFormat(text).map((span, index) => {
    const style = formatStyle(span, t, look.mine);
    const pieces = messagePieces(span.text).map((piece, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a message's parts stay in their places
      <Piece key={place} piece={piece} {...look} />
    ));
    // biome-ignore lint/suspicious/noArrayIndexKey: a message's parts stay in their places
    return <Fragment key={index}>{Object.keys(style).length ? <Text style={style}>{pieces}</Text> : pieces}</Fragment>;
  });
}

function Piece({ piece: { text, url, mention, code }, mine, draw }: { piece: MessagePiece } & Look) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  if (url) {
    return (
      <Link url={url} color={mine ? t.onPr : t.prt}>
        {draw(text)}
      </Link>
    );
  }
  if (mention) return <Text style={[s.mention, mine && s.mine]}>{draw(text)}</Text>;
  return code ? <Text style={[s.inline, mine && s.inlineMine]}> {draw(text)} </Text> : draw(text);
}

const makeStyles = styles((t) => ({
  below: { marginTop: 8 },
  // Code is dark in every theme.
  code: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10, backgroundColor: '#1d1b1a' },
  codeText: { fontFamily: MONO, fontSize: 12, lineHeight: 19, color: '#eae6e2' },
  inline: { fontFamily: MONO, fontSize: 12.5, backgroundColor: t.sec },
  inlineMine: { backgroundColor: '#0000001a' },
  mention: { fontWeight: '700', color: t.prt },
  mine: { color: t.onPr },
}));

/*
 * Draws rich text by parsing it into blocks and walking the tree. Blocks and their quotes call
 * each other recursively, and so do inline nodes and their runs, so both can nest. Theme, font
 * function, size and text drawer travel down unchanged as one bundle of props, except that
 * headings give their inline parts a larger size. Plain strings, in code too, are rendered by the
 * drawer made from the whole text.
 */
import { useMemo } from 'react';
import { Text, type TextStyle, View } from 'react-native';
import { MONO, type ThemeTokens } from '../../themes/themeTokens';
import { Link } from '../../ui/Link';
import { drawerOf } from '../../ui/longText';
import { parseRich, type RichBlock, type RichInline } from '../richText';

interface Props {
  text: string;
  t: ThemeTokens;
  /** The caller's font at that size. */
  f(size: number, style?: TextStyle): TextStyle;
  size?: number;
}

/** A rich text, as forums write it. */
export function RichText({ text, size = 15, ...look }: Props) {
  // Parses again only when the text changes, not when the theme or size does.
  const blocks = useMemo(() => parseRich(text), [text]);
  return <Blocks blocks={blocks} size={size} gap={8} draw={drawerOf(text)} {...look} />;
}

/**
 * What each level hands on to the next. `size` is required here because `RichText` has already
 * filled in its default.
 */
type Look = Required<Omit<Props, 'text'>> & { draw: ReturnType<typeof drawerOf> };

/**
 * `gap` is taken out before the rest is passed on, so a quote sets its own, 6 instead of the outer
 * 8.
 */
function Blocks({ blocks, gap, ...look }: Look & { blocks: RichBlock[]; gap: number }) {
  return (
    <View style={{ gap }}>
      {blocks.map((block, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text are known by their places
        <Block key={place} block={block} {...look} />
      ))}
    </View>
  );
}

function Block({ block, ...look }: Look & { block: RichBlock }) {
  const { t, f, size, draw } = look;
  const base = f(size, { lineHeight: size * 1.5, color: t.fg });
  switch (block.t) {
    case 'p':
      return (
        <Text selectable style={base}>
          <Inline nodes={block.children} t={t} size={size} draw={draw} />
        </Text>
      );
    case 'h': {
      // Each level down is 2 smaller: at size 15, levels 1, 2 and 3 give 20, 18 and 16. The line
      // height depends on the base size alone, so it is 27.3 for all of them.
      const larger = size + 7 - 2 * block.level;
      return (
        <Text
          role="heading"
          aria-level={block.level + 1}
          selectable
          style={f(larger, { fontWeight: '700', lineHeight: (size + 6) * 1.3, color: t.fg })}
        >
          <Inline nodes={block.children} t={t} size={larger} draw={draw} />
        </Text>
      );
    }
    case 'quote':
      return (
        <View style={{ paddingLeft: 10, borderLeftWidth: 3, borderLeftColor: t.bd }}>
          <Blocks blocks={block.blocks} gap={6} {...look} />
        </View>
      );
    case 'code':
      return (
        <View style={{ padding: 10, borderRadius: 8, backgroundColor: t.sec }}>
          <Text selectable style={{ fontFamily: MONO, fontSize: size * 0.9, lineHeight: size * 1.3, color: t.fg }}>
            {draw(block.text)}
          </Text>
        </View>
      );
    // Both kinds of list. Numbers come from the item's place, starting at 1, and not from what the
    // writer typed.
    default:
      return (
        <View role="list" style={{ gap: 3 }}>
          {block.items.map((item, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text are known by their places
            <View key={place} role="listitem" style={{ flexDirection: 'row', gap: 6 }}>
              <Text style={[base, { minWidth: 18, textAlign: 'right' }]}>
                {block.t === 'ol' ? `${place + 1}.` : '•'}
              </Text>
              <Text selectable style={[base, { flex: 1, minWidth: 0 }]}>
                <Inline nodes={item} t={t} size={size} draw={draw} />
              </Text>
            </View>
          ))}
        </View>
      );
  }
}

/**
 * Keyed by node type, for the nodes that `Run` hasn't handled as text, code or link.
 */
const MARKS: Record<'bold' | 'italic' | 'strike', TextStyle> = {
  bold: { fontWeight: '700' },
  italic: { fontStyle: 'italic' },
  strike: { textDecorationLine: 'line-through' },
};

/**
 * Takes no font function: nested Text inherits the font of the block around it, so runs only add
 * what differs.
 */
function Inline({ nodes, ...look }: { nodes: RichInline[] } & Omit<Look, 'f'>) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text are known by their places
  return nodes.map((node, place) => <Run key={place} node={node} {...look} />);
}

function Run({ node, t, size, draw }: { node: RichInline } & Omit<Look, 'f'>) {
  if (node.t === 'text') return draw(node.text);
  if (node.t === 'code')
    return <Text style={{ fontFamily: MONO, fontSize: size * 0.92, backgroundColor: t.sec }}>{draw(node.text)}</Text>;
  // Marks nest by recursion: bold inside italic becomes a Text within a Text, and the inner one
  // keeps the outer style.
  const children = <Inline nodes={node.children} t={t} size={size} draw={draw} />;
  return node.t === 'link' ? <Link url={node.url}>{children}</Link> : <Text style={MARKS[node.t]}>{children}</Text>;
}

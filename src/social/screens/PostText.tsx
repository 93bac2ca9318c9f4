// biome-ignore-all lint/suspicious/noArrayIndexKey: the pieces of a text have no ids, and no state

import type { ReactNode } from 'react';
import { Text, type TextProps } from 'react-native';
import { useTheme } from '../../ui/theme';
import { bodyParts } from '../feed';

/** The lines that a list shows of a text; the post's own screen shows the rest. */
export const LISTED_LINES = 14;

interface Props extends Pick<TextProps, 'numberOfLines' | 'selectable' | 'onPress' | 'style'> {
  body: string;
  size?: number;
  color?: string;
  /** What the text begins with, such as its author's name. */
  lead?: ReactNode;
  /** Makes links of the hashtags. */
  onTag?(tag: string): void;
}

/** The words of a post, with their hashtags and code. */
export function PostText({ body, size = 15, color, lead, onTag, style, ...text }: Props) {
  const t = useTheme();
  const code = { fontFamily: t.mono, color: t.fg, backgroundColor: t.sec };
  return (
    <Text
      {...text}
      style={[{ fontFamily: t.font, fontSize: size, lineHeight: Math.round(size * 1.38), color: color ?? t.fg }, style]}
    >
      {lead}
      {bodyParts(body).map((part, at) => {
        if (part.t === 'text') return part.v;
        if (part.t === 'tag') {
          return (
            <Text key={at} role={onTag && 'link'} onPress={onTag && (() => onTag(part.tag))} style={BOLD}>
              {part.v}
            </Text>
          );
        }
        return (
          <Text key={at} style={[code, { fontSize: size - (part.t === 'code' ? 1.5 : 2) }]}>
            {part.t === 'code' ? part.v : `\n${part.v}\n`}
          </Text>
        );
      })}
    </Text>
  );
}

const BOLD = { fontWeight: '700' } as const;

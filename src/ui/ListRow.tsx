import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { styles, useStyles } from './theme';

interface Props {
  /** A picture or an icon. */
  lead?: ReactNode;
  title: string;
  /** How many lines the title may take. */
  lines?: number;
  /** What stands under the title. */
  children?: ReactNode;
  /** The row's buttons. */
  right?: ReactNode;
  onPress?(): void;
  /** What a screen reader says of a row that can be pressed. */
  name?: string;
}

/** One thing in a framed list, with what can be done to it. */
export function ListRow({ lead, title, lines = 1, children, right, onPress, name }: Props) {
  const s = useStyles(makeStyles);
  const text = (
    <>
      <Text numberOfLines={lines} style={s.title}>
        {title}
      </Text>
      {typeof children === 'string' ? <Text style={s.sub}>{children}</Text> : children}
    </>
  );
  return (
    <View style={s.row}>
      {lead}
      {onPress ? (
        <Pressable role="button" aria-label={name} onPress={onPress} style={[s.text, s.button]}>
          {text}
        </Pressable>
      ) : (
        <View style={s.text}>{text}</View>
      )}
      {right}
    </View>
  );
}

const makeStyles = styles((t) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
  },
  text: { flex: 1, gap: 2 },
  button: { margin: -6, padding: 6, borderRadius: t.radiusSm },
  title: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  sub: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
}));

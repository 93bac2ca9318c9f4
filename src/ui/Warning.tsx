/*
 * Shows an error text in a tinted strip with a close button. Whether it is shown is up to the
 * caller: `onClose` has to unmount it, since nothing here hides it.
 */
import { Pressable, Text, View } from 'react-native';
import { Icon } from './Icon';
import { styles, useStyles, useTheme } from './theme';

/** A bar above the screen that tells of something gone wrong, until it is closed. */
export function Warning({ text, onClose }: { text: string; onClose(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="alert" aria-live="assertive" style={s.bar}>
      <Icon n="info" s={18} c={t.de} />
      <Text style={s.text}>{text}</Text>
      <Pressable role="button" aria-label="Fechar aviso" hitSlop={8} onPress={onClose}>
        <Icon n="x" s={16} c={t.mf} />
      </Pressable>
    </View>
  );
}

/**
 * The background appends two hex digits of opacity to `t.de`: 1A is 26 of 255, about 10 %. This
 * needs `t.de` in the form `#rrggbb`; a short or named colour would give an invalid one.
 */
const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.de,
    backgroundColor: `${t.de}1A`,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.fg },
}));

/*
 * Shows a fixed set of emojis as buttons and hands the pressed one to the caller.
 */
import { Pressable, Text, View } from 'react-native';
import { styles, useStyles } from './theme';

/**
 * Each may occur only once, as the emoji itself is the React key.
 */
const QUICK_EMOJI = ['😀', '😂', '😍', '👍', '🙏', '🔥', '🎉', '❤️', '😮', '😢', '👀', '✅'];

export function EmojiStrip({ onPick }: { onPick(emoji: string): void }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.strip}>
      {QUICK_EMOJI.map((emoji) => (
        <Pressable key={emoji} role="button" aria-label={emoji} onPress={() => onPick(emoji)} style={s.button}>
          <Text style={s.emoji}>{emoji}</Text>
        </Pressable>
      ))}
    </View>
  );
}

/**
 * Six buttons of 16% take 96% of a row, so twelve make two rows. On a wide strip the cap of 60
 * lets more fit.
 */
const makeStyles = styles((t) => ({
  strip: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    padding: 6,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    width: '16%',
    maxWidth: 60,
    minHeight: 44,
    borderRadius: t.radiusSm,
  },
  emoji: { fontSize: 24, color: t.fg },
}));

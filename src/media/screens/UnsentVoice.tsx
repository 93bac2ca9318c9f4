/*
 * Shows a row for a voice message whose sending failed, with its length and two ways on: sending
 * it again or discarding it. It holds no state and leaves both to the caller.
 */
import { Pressable, Text, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { fmtDur } from '../sizes';

interface Props {
  /**
   * Goes to `fmtDur` as it is, in milliseconds, whereas `RecordingBar` divides by 1000 for
   * `clock`.
   */
  ms: number;
  onSend(): void;
  onDrop(): void;
}

/** A voice message that did not go out. */
export function UnsentVoice({ ms, onSend, onDrop }: Props) {
  const s = useStyles(makeStyles);
  // The icons take their colour as a prop, which the style sheet can't supply, so the theme is
  // needed here as well.
  const t = useTheme();
  return (
    <View style={s.row}>
      <Icon n="mic" s={18} c={t.de} />
      <Text style={s.text}>Áudio não enviado · {fmtDur(ms)}</Text>
      <Pressable role="button" onPress={onSend} style={({ pressed }) => [s.send, pressed && s.pressed]}>
        <Text style={s.label}>Enviar de novo</Text>
      </Pressable>
      <IconBtn n="trash" label="Descartar a gravação" color={t.de} onPress={onDrop} />
    </View>
  );
}

/**
 * The text takes the width that the icon and buttons leave, and wraps there instead of pushing
 * them out of the row.
 */
const makeStyles = styles((t) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    paddingLeft: 14,
    paddingRight: 8,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 13, color: t.fg },
  send: {
    justifyContent: 'center',
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  pressed: { opacity: 0.7 },
  label: { fontFamily: t.font, fontSize: 13, fontWeight: '700', color: t.fg },
}));

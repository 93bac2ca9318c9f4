/*
 * Draws a floating bar for a running voice session: a press on the title opens the call, and the
 * two buttons next to it toggle the microphone and leave. It keeps no state of its own, so the
 * microphone button changes only when the caller passes a new `muted` after `onToggleMic`. The bar
 * is filled with the theme's text colour, which is why its title and button icons take the
 * background colour.
 */
import { Pressable, Text, View } from 'react-native';
import { MONO, type ThemeTokens } from '../themes/themeTokens';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { styles, useStyles, useTheme } from './theme';

/** The bar has inverted colours: it is light in a dark theme. */
const voiceColor = ({ dark }: ThemeTokens) => (dark ? '#1f6b4a' : '#6fd0a8');

interface Props {
  title: string;
  /**
   * Picks the icon and the label together. The icon shows the present state and the label names
   * what a press does: true gives `micOff` with "Ligar microfone".
   */
  muted: boolean;
  onToggleMic(): void;
  onLeave(): void;
  onOpen(): void;
  /** How far it floats over the bottom edge. */
  bottom?: number;
}

/** The voice session that goes on while the user is elsewhere in the app. */
export function VoiceBar({ title, muted, onToggleMic, onLeave, onOpen, bottom = 90 }: Props) {
  const s = useStyles(makeStyles);
  return (
    <View style={[s.bar, { bottom }]}>
      <Icon n="waves" s={18} c={s.voice.color} />
      <Pressable role="button" aria-label={`Abrir a chamada em ${title}`} onPress={onOpen} style={s.open}>
        <Text numberOfLines={1} style={s.text}>
          <Text style={s.voice}>voz </Text>
          {title}
        </Text>
      </Pressable>
      <Tool
        n={muted ? 'micOff' : 'mic'}
        label={muted ? 'Ligar microfone' : 'Desligar microfone'}
        onPress={onToggleMic}
      />
      <Tool n="phoneOff" label="Sair da voz" onPress={onLeave} />
    </View>
  );
}

/**
 * `hitSlop` widens the 40 by 40 button to a touch area of 48 by 48 without making the bar higher.
 */
function Tool({ n, label, onPress }: { n: IconName; label: string; onPress(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable role="button" aria-label={label} onPress={onPress} hitSlop={4} style={s.tool}>
      <Icon n={n} s={18} c={t.bg} />
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    position: 'absolute',
    left: 12,
    right: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 40,
    paddingLeft: 14,
    paddingRight: 4,
    borderRadius: 20,
    backgroundColor: t.fg,
    boxShadow: '0 4px 16px #00000033',
  },
  open: { flex: 1, justifyContent: 'center', minHeight: 40, paddingHorizontal: 6 },
  text: { fontFamily: MONO, fontSize: 12.5, color: t.bg },
  voice: { fontWeight: '700', color: voiceColor(t) },
  tool: { alignItems: 'center', justifyContent: 'center', width: 40, height: 40, borderRadius: 20 },
}));

/*
 * Lays out the ways to sign in and passes each tap on: the nickname and account buttons call
 * `onMode`, the provider buttons call `enterWith`. The page keeps no state of its own; the
 * spinners, the dimmed buttons and the error text follow from the `signOn` it is given. One
 * breakpoint on the window's width switches the same elements between a column, with the panel
 * below the cards, and a row, with the panel to their left.
 */
import { StatusBar } from 'expo-status-bar';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Defs, LinearGradient, Rect, Stop, Svg } from '../../../platform/views/svg';
import { type SsoBrand, ssoProviderFor } from '../../../session/connection/singleSignOn';
import { DISPLAY, INTER_NATIVE } from '../../../themes/themeTokens';
import { BrandMark } from '../../../ui/BrandMark';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { useTheme } from '../../../ui/theme';
import type { SignInMode } from '../../signIn';
import type { SignOn } from '../../useSignOn';
import { Backdrop } from './Backdrop';
import { FloatingCards } from './FloatingCards';
import { GradientWord } from './GradientWord';
import { ProviderMark } from './ProviderMark';

/**
 * The buttons appear in this order, whatever the homeserver offers. `brand` is what `busy` is
 * compared with and what `enterWith` looks up; `label` is spoken as "Entrar com Google" and also
 * goes to `enterWith`, which puts it in its message when that provider is not active.
 */
const PROVIDERS: { brand: SsoBrand; label: string }[] = [
  { brand: 'google', label: 'Google' },
  { brand: 'microsoft', label: 'Microsoft' },
  { brand: 'apple', label: 'Apple' },
  { brand: 'github', label: 'GitHub' },
];

/** The page in front of the app; it is dark in every theme. */
export function Landing({ signOn, onMode }: { signOn: SignOn; onMode(mode: SignInMode): void }) {
  const { pr, onPr } = useTheme();
  // These pad the scrolled content and not the page, so the page's colour still reaches the edges
  // of the screen.
  const insets = useSafeAreaInsets();
  const { width } = useWindowDimensions();
  // Exactly 900 already counts as wide. The `wide` styles come after the base ones in each style
  // array, because later entries win; `row-reverse` then puts the cards, which come first in the
  // tree, on the right.
  const wide = width >= 900;
  // In a column the side margins keep the content at `COLUMN` or narrower, but never drop below
  // 20: a width of 390 gives max(20, -65) = 20, and 800 gives 140, which leaves 520. In the wide
  // layout the panel has a fixed width instead, so 20 is enough.
  const margins = { paddingHorizontal: wide ? 20 : Math.max(20, (width - COLUMN) / 2) };
  // While `providers` is undefined no button is dimmed, since nothing is known yet. A dimmed
  // button can still be pressed, and `enterWith` then explains why it doesn't work. Any value of
  // `busy` disables all the provider buttons: a brand puts the spinner in its own button, "token"
  // shows the status row below.
  const { providers, busy, message, enterWith } = signOn;
  return (
    <View style={s.page}>
      <StatusBar style="light" />
      <Backdrop accent={pr} />
      <ScrollView
        contentContainerStyle={[s.content, wide && s.wide, { paddingTop: insets.top, paddingBottom: insets.bottom }]}
      >
        <View style={[s.brand, margins, wide && s.corner]}>
          <BrandMark size={34} />
          <Text style={s.wordmark}>
            vorla<Text style={s.yellow}>.</Text>
          </Text>
        </View>
        <View style={[s.cards, wide && s.tall]}>
          <FloatingCards />
        </View>
        <View style={[s.panel, margins, wide && s.side]}>
          {!wide && <Fade />}
          <View>
            <Text style={s.headline}>Entre na</Text>
            <GradientWord word="conversa." />
          </View>
          <Text style={s.lead}>Canais ao vivo, voz e vídeo. Sem esperar, sem carregar.</Text>
          <Button
            icon="key"
            label="Entrar com apelido"
            spoken="Entrar com apelido e senha"
            fill={pr}
            color={onPr}
            onPress={() => onMode('login')}
          />
          <View style={s.row}>
            <Button icon="msg" label="Já tenho conta" onPress={() => onMode('login')} />
            <Button label="Criar conta" color={pr} onPress={() => onMode('register')} />
          </View>
          <View style={s.row}>
            <View style={s.rule} />
            <Text style={s.small}>ou entre com</Text>
            <View style={s.rule} />
          </View>
          <View style={s.row}>
            {PROVIDERS.map(({ brand, label }) => (
              <Pressable
                key={brand}
                role="button"
                aria-label={`Entrar com ${label}`}
                disabled={!!busy}
                onPress={() => enterWith(brand, label)}
                style={({ pressed }) => [
                  s.button,
                  providers && !ssoProviderFor(providers, brand) && s.dimmed,
                  pressed && s.pressed,
                ]}
              >
                {busy === brand ? <ActivityIndicator aria-hidden color={LIGHT} /> : <ProviderMark brand={brand} />}
              </Pressable>
            ))}
          </View>
          {busy === 'token' && (
            <View style={s.row} role="status" aria-live="polite" collapsable={false}>
              <ActivityIndicator aria-hidden color={pr} />
              <Text style={s.lead}>Entrando…</Text>
            </View>
          )}
          {!!message && (
            <Text style={s.alert} role="alert" accessibilityLiveRegion="assertive">
              {message}
            </Text>
          )}
          <Text style={s.small}>
            Tem um convite? Abra o link e voltamos para ele.{'\n'}Menores de 18 anos informam a idade no primeiro
            acesso.
          </Text>
        </View>
      </ScrollView>
    </View>
  );
}

interface ButtonProps {
  icon?: IconName;
  label: string;
  /** What a screen reader says instead of the label. */
  spoken?: string;
  /**
   * Colours both background and border, and raises the minimum height from 48 to 54; without it
   * the button stays translucent.
   */
  fill?: string;
  /**
   * Applies to the icon and the label alike.
   */
  color?: string;
  onPress(): void;
}

/**
 * `pressed` stands last in the style array, so its opacity applies to filled and plain buttons
 * alike. The `LIGHT` default may be declared further down, because it is read when the button
 * renders, after the module has loaded.
 */
function Button({ icon, label, spoken = label, fill, color = LIGHT, onPress }: ButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      onPress={onPress}
      style={({ pressed }) => [
        s.button,
        fill ? { minHeight: 54, borderColor: fill, backgroundColor: fill } : null,
        pressed && s.pressed,
      ]}
    >
      {icon && <Icon n={icon} s={19} c={color} />}
      <Text style={[s.label, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * A gradient in which the cards above fade into the page. It has a view of its own, because on a phone 100% leaves out the
 * panel's margins.
 */
const Fade = () => (
  <View style={s.fade}>
    <Svg width="100%" height={90} aria-hidden>
      <Defs>
        <LinearGradient id="landing" x1="0" x2="0" y1="0" y2="1">
          <Stop offset="0" stopColor={PAGE} stopOpacity="0" />
          <Stop offset="1" stopColor={PAGE} />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="90" fill="url(#landing)" />
    </Svg>
  </View>
);

/** The widest that the buttons get. */
const COLUMN = 520;
/**
 * Shared by the page, the panel and both stops of `Fade`. They have to match, or an edge would
 * show where the gradient meets the panel.
 */
const PAGE = '#141312';
const LIGHT = '#f2efec';

/**
 * `content` grows to fill the screen and `cards` takes the height that the panel leaves, but at
 * least 200; on a short screen the page scrolls instead. The -90 in `fade` is the height of the
 * gradient in `Fade`, which places it right above the panel, so change both together.
 */
const s = StyleSheet.create({
  page: { flex: 1, backgroundColor: PAGE },
  content: { flexGrow: 1 },
  wide: {
    flexDirection: 'row-reverse',
    alignItems: 'center',
    alignSelf: 'center',
    width: '100%',
    maxWidth: 1160,
    paddingHorizontal: 40,
    gap: 56,
  },
  brand: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 16 },
  corner: { position: 'absolute', top: 16, left: 40 },
  wordmark: { fontFamily: DISPLAY, fontSize: 26, letterSpacing: -0.5, color: LIGHT },
  yellow: { color: '#ffc800' },
  cards: { flex: 1, minHeight: 200 },
  tall: { alignSelf: 'stretch', marginVertical: 72 },
  panel: { gap: 12, paddingBottom: 16, backgroundColor: PAGE },
  side: { width: 450, backgroundColor: 'transparent' },
  fade: { position: 'absolute', top: -90, left: 0, right: 0, pointerEvents: 'none' },
  headline: { fontFamily: DISPLAY, fontSize: 30, lineHeight: 34, color: LIGHT },
  lead: { fontFamily: INTER_NATIVE, fontSize: 15, lineHeight: 21, color: '#cbc5bf' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  rule: { flex: 1, height: 1, backgroundColor: '#ffffff24' },
  button: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderColor: '#ffffff2e',
    borderRadius: 14,
    backgroundColor: '#ffffff12',
    outlineColor: '#ffc800',
  },
  pressed: { opacity: 0.7 },
  dimmed: { opacity: 0.72 },
  label: { fontFamily: DISPLAY, fontSize: 16 },
  small: { fontFamily: INTER_NATIVE, fontSize: 12.5, lineHeight: 18, textAlign: 'center', color: '#aaa39e' },
  alert: { fontFamily: INTER_NATIVE, fontSize: 14, lineHeight: 20, textAlign: 'center', color: '#ff9a9c' },
});

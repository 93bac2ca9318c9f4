/*
 * Renders the nick and password form for both signing in and registering. Its texts come from
 * `WORDS`, and each keystroke goes up through `onType` and returns in `typed`, so the form keeps
 * no copy of its own. The button and the password field's submit key share `submit`, which runs
 * `enter` through `useAction`; the resulting `busy` and `error` drive the spinner, the disabled
 * button and the message above it.
 */
import { ActivityIndicator, Pressable, Text, View } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import { LegalLinks } from '../../safety/screens/LegalLinks';
import { NICK_MAX } from '../../text/nick';
import { DISPLAY } from '../../themes/themeTokens';
import { Field } from '../../ui/form/controls';
import { Icon } from '../../ui/Icon';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import type { SignInMode } from '../signIn';

interface Typed {
  nick: string;
  password: string;
}

interface Props {
  /**
   * Besides the words, this picks the nick's length limit (`NICK_MAX` when registering, otherwise
   * 40), the password's autofill hint and whether the legal links appear.
   */
  mode: SignInMode;
  /** The channel that a waiting invitation leads to. */
  inviteFor?: string;
  /**
   * Owned by the parent, which gives this form a new key for each mode: state kept in here would
   * be lost on a switch.
   */
  typed: Typed;
  /**
   * Takes the whole object, so a change of one field must carry the other along.
   */
  onType(typed: Typed): void;
  /** Signs in or registers. When it rejects, the error's message is shown. */
  enter(): Promise<void>;
  onMode(mode: SignInMode): void;
  /**
   * Called only while registering, as the links are not shown otherwise.
   */
  onLegal(doc: LegalDocId): void;
}

/**
 * `as const` keeps `other` a literal, which `onMode` accepts as a mode; as a plain string it would
 * not compile. `banner` is a verb phrase that completes a sentence: "Depois de criar a conta, você
 * vai direto para…". `question` ends in a blank because the link follows it in the same line of
 * text.
 */
const WORDS = {
  login: {
    title: 'Entrar',
    text: 'Use seu apelido e sua senha.',
    submit: 'Entrar',
    banner: 'entrar',
    question: 'Não tem conta? ',
    other: 'register',
    otherLabel: 'Criar conta',
  },
  register: {
    title: 'Criar conta',
    text: 'Escolha um apelido: é como as pessoas vão te ver nos canais.',
    submit: 'Criar conta e entrar',
    banner: 'criar a conta',
    question: 'Já tem conta? ',
    other: 'login',
    otherLabel: 'Entrar',
  },
} as const;

export function SignInForm({ mode, inviteFor, typed, onType, enter, onMode, onLegal }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { busy, error, run } = useAction();
  const words = WORDS[mode];
  // Only emptiness is checked: a nick of one blank counts as typed, and judging it is left to
  // `enter`.
  const ready = !!typed.nick && !!typed.password;
  // The check is repeated here because the keyboard's submit key does not pass through the
  // disabled button. With a nick but no password, it does nothing.
  const submit = () => ready && run(enter);
  return (
    <View style={s.form} role="form" aria-label={words.title}>
      <Text style={s.title} role="heading">
        {words.title}
      </Text>
      <Text style={s.text}>{words.text}</Text>
      {inviteFor && (
        <View style={s.banner}>
          <Icon n="link" s={18} c={t.prt} />
          <Text style={s.bannerText}>
            Depois de {words.banner}, você vai direto para <Text style={s.bold}>{inviteFor}</Text>.
          </Text>
        </View>
      )}
      <Field
        autoFocus
        label="Apelido"
        placeholder="Apelido"
        style={s.input}
        autoCorrect={false}
        autoComplete="username"
        maxLength={mode === 'register' ? NICK_MAX : 40}
        value={typed.nick}
        onChangeText={(nick) => onType({ ...typed, nick })}
      />
      <Field
        label="Senha"
        placeholder="Senha"
        style={s.input}
        secureTextEntry
        autoComplete={mode === 'register' ? 'new-password' : 'current-password'}
        value={typed.password}
        onChangeText={(password) => onType({ ...typed, password })}
        onSubmitEditing={submit}
      />
      <Outcome error={error} />
      <Pressable
        role="button"
        aria-label={words.submit}
        aria-busy={busy}
        disabled={busy || !ready}
        onPress={submit}
        style={({ pressed }) => [s.submit, (busy || !ready) && s.off, pressed && s.pressed]}
      >
        {busy ? <ActivityIndicator aria-hidden color={t.onPr} /> : <Text style={s.submitLabel}>{words.submit}</Text>}
      </Pressable>
      <Pressable role="button" style={s.switch} onPress={() => onMode(words.other)}>
        <Text style={s.text}>
          {words.question}
          <Text style={s.link}>{words.otherLabel}</Text>
        </Text>
      </Pressable>
      {mode === 'register' && <LegalLinks prefix="Ao criar a conta, você concorda com os" onOpen={onLegal} />}
    </View>
  );
}

const makeStyles = styles((t) => {
  // Shared with `bannerText`, which overrides the colour and adds `flex: 1` with `minWidth: 0`, so
  // that a long channel name wraps beside the icon instead of widening the banner.
  const text = { fontFamily: t.font, fontSize: 14.5, lineHeight: 21, color: t.mf };
  return {
    form: { gap: 14 },
    title: { fontFamily: DISPLAY, fontSize: 23, color: t.fg },
    text,
    banner: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      padding: 12,
      borderRadius: t.radiusSm,
      backgroundColor: t.sec,
    },
    bannerText: { ...text, flex: 1, minWidth: 0, color: t.fg },
    bold: { fontWeight: '700' },
    input: { minHeight: 50, fontSize: 16 },
    submit: {
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: 50,
      borderRadius: t.radiusSm,
      backgroundColor: t.pr,
    },
    submitLabel: { fontFamily: DISPLAY, fontSize: 16.5, color: t.onPr },
    off: { opacity: 0.6 },
    pressed: { opacity: 0.8 },
    switch: { alignItems: 'center', justifyContent: 'center', minHeight: 44 },
    link: { fontWeight: '600', color: t.prt },
  };
});

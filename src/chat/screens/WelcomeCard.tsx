/*
 * Shows a channel's welcome text and numbered rules with two answers, accept or leave. Rules and
 * name are read from the session, so the card follows their changes. Both answers go through one
 * shared action, which supplies the busy state and the error shown above the buttons. Leaving also
 * closes the room, while accepting just tells the session.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { Label } from '../../ui/Label';
import { drawerOf } from '../../ui/longText';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';

/** The channel's welcome and rules, in the composer's place until the user accepts them. */
export function WelcomeCard({ app, roomId }: { app: AppContext; roomId: string }) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The welcome text is drawn when `welcomeMode` is "card" and the text isn't empty. The rules
  // don't depend on the mode, and an empty list also drops their heading.
  const { items, welcome, welcomeMode } = useSession(session, (of) => of.channelRules(roomId));
  // With no room record the heading still reads well, as "Boas-vindas ao #canal".
  const name = useSession(session, (of) => of.room(roomId)?.name ?? 'canal');
  // A single action for both answers: while one is running `busy` disables both buttons, so the
  // user can't accept and leave at once.
  const { busy, error, run } = useAction();
  // The card keeps no record of the acceptance, so success doesn't hide it from here. That is up
  // to whatever mounts it.
  const accept = () => run(() => session.acceptRules(roomId), 'Não deu para aceitar agora.');
  const leave = async () => {
    // The room is closed after leaving has succeeded. If it fails, the user stays on the card with
    // the error text and can try either answer again.
    if (await run(() => session.leaveRoom(roomId), 'Não deu para sair agora.')) nav.closeRoom(roomId);
  };
  return (
    <View style={s.card}>
      <ScrollView style={s.text} contentContainerStyle={s.paragraphs}>
        <View style={s.title}>
          <Icon n="sparkles" s={20} c={t.prt} />
          <Text role="heading" aria-level={2} style={s.greeting}>
            Boas-vindas ao #{name}
          </Text>
        </View>
        {welcomeMode === 'card' && !!welcome && <Text style={s.line}>{drawerOf(welcome)(welcome)}</Text>}
        {items.length > 0 && <Label>REGRAS DO CANAL</Label>}
        {items.map((rule, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a rule is known by its number
          <View key={index} style={s.rule}>
            <Text style={[s.line, s.number]}>{index + 1}.</Text>
            <Text style={[s.line, s.words]}>{drawerOf(rule)(rule)}</Text>
          </View>
        ))}
      </ScrollView>
      <Outcome error={error} />
      <View style={s.choices}>
        <Choice icon="out" label="Não aceito, sair" disabled={busy} onPress={leave} />
        <Choice primary icon="check" label={busy ? 'Aguarde…' : 'Li e aceito'} disabled={busy} onPress={accept} />
      </View>
    </View>
  );
}

interface ChoiceProps {
  icon: IconName;
  label: string;
  primary?: boolean;
  /**
   * Blocks the press and also dims the button, with the same style as while it is pressed.
   */
  disabled: boolean;
  onPress(): void;
}

function Choice({ icon, label, primary, disabled, onPress }: ChoiceProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Shared by the icon and the label. The primary button is filled with the theme's main colour,
  // so it needs the colour meant for drawing on it.
  const color = primary ? t.onPr : t.fg;
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [s.choice, primary && s.primary, (pressed || disabled) && s.dimmed]}
    >
      <Icon n={icon} s={18} c={color} />
      <Text style={[s.label, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * The text area stops growing at a height of 320 and scrolls from there, which keeps the buttons
 * in view under long rules. Line height follows the user's text size: a size of 16 gives 23.2.
 */
const makeStyles = styles((t) => ({
  card: {
    flexShrink: 1,
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  text: { flexGrow: 0, maxHeight: 320 },
  paragraphs: { gap: 10 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  greeting: { flex: 1, fontFamily: t.font, fontSize: 17, fontWeight: '700', color: t.fg },
  line: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.45, color: t.fg },
  rule: { flexDirection: 'row', gap: 8 },
  number: { minWidth: 24, textAlign: 'right', color: t.mf },
  words: { flex: 1 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  choice: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: t.control,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
  },
  primary: { borderColor: t.pr, backgroundColor: t.pr },
  label: { fontFamily: t.font, fontSize: 14.5, fontWeight: '600' },
  dimmed: { opacity: 0.6 },
}));

/*
 * Shows a button that joins the help channel through the session and then opens the room it got.
 * An error from the action appears below the button.
 */
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { MONO } from '../../themes/themeTokens';
import { cardStyle } from '../../ui/card';
import { Icon } from '../../ui/Icon';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';

/** The way into the channel in which the staff answers. */
export function HelpChannel({ app: { session, nav } }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The room opens only once the join has resolved, because `openRoom` needs its result. If the
  // join rejects, navigation is skipped and the user stays on the current screen, where `Outcome`
  // gets the error.
  const { error, run } = useAction();
  return (
    <>
      <Pressable
        role="button"
        aria-label="Entrar no #ajuda"
        onPress={() => run(async () => nav.openRoom(await session.joinHelpChannel()))}
        style={({ pressed }) => [s.button, pressed && s.pressed]}
      >
        <Icon n="help" s={22} c={t.prt} />
        <View style={s.text}>
          <Text style={s.channel}>#ajuda</Text>
          <Text style={s.hint}>A equipe do Vorla responde lá. Também dá com /ajuda.</Text>
        </View>
        <Icon n="chevR" s={18} c={t.mf} />
      </Pressable>
      <Outcome error={error} />
    </>
  );
}

const makeStyles = styles((t) => ({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    ...cardStyle(t),
  },
  pressed: { backgroundColor: t.sec },
  text: { flex: 1, gap: 2 },
  channel: { fontFamily: MONO, fontSize: 15, fontWeight: '700', color: t.fg },
  hint: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
}));

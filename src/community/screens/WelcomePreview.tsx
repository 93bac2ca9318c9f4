/*
 * Draws what a newcomer would see, for the sheet where the welcome is read or edited: one card
 * with message and rules, and one message from the bot. Both components render straight from their
 * props and keep no state, so they follow each keystroke of the form that feeds them. The card's
 * buttons are plain views and texts without handlers; the one control that works is the bot's
 * redraw button, when a handler is given.
 */
import { Text, View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';

/** The card that a newcomer gets, with buttons that do nothing. */
export function Preview({ name, text, rules }: { name: string; text: string; rules: string[] }) {
  // Missing parts are left out. Two rules without a text give the title, "1." and "2."; a text
  // without rules drops the refusal line, as there is nothing to refuse. With neither, a note says
  // that newcomers don't see the card.
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="group" aria-label="Prévia do cartão de boas-vindas" style={s.box}>
      <Text role="heading" aria-level={3} style={s.title}>
        Boas-vindas ao #{name}
      </Text>
      {!!text && <Text style={s.text}>{text}</Text>}
      {rules.map((rule, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a rule is known by its number
        <Text key={place} style={s.text}>
          <Text style={s.quiet}>{place + 1}.</Text> {rule}
        </Text>
      ))}
      {!text && !rules.length && <Text style={s.quiet}>Sem mensagem nem regras, quem entra não vê este cartão.</Text>}
      <View aria-hidden aria-disabled style={s.accept}>
        <Icon n="check" s={16} c={t.onPr} />
        <Text style={s.acceptText}>Li e aceito</Text>
      </View>
      {rules.length > 0 && <Text style={[s.quiet, s.leave]}>Não aceito, sair</Text>}
    </View>
  );
}

/** What the channel's bot would say. */
export function BotPreview({ text, onDraw }: { text: string; onDraw?(): void }) {
  // The same test of the text picks the words and their style, so the prompt for an empty message
  // is muted and can't pass for something the bot says.
  const s = useStyles(makeStyles);
  return (
    <View role="group" aria-label="Prévia da mensagem do bot" style={s.box}>
      <Text style={text ? s.text : s.quiet}>{text || 'Escreva uma mensagem para ver a prévia.'}</Text>
      {onDraw && <Botao small icon="repeat" label="Sortear outra" onPress={onDraw} />}
    </View>
  );
}

const makeStyles = styles((t) => ({
  box: { gap: 8, padding: 14, borderWidth: 1, borderColor: t.bd, borderRadius: t.radius, backgroundColor: t.bg },
  title: { fontFamily: t.font, fontSize: 16, fontWeight: '700', color: t.fg },
  text: { fontFamily: t.font, fontSize: 14, lineHeight: 20, color: t.fg },
  quiet: { fontFamily: t.font, fontSize: 14, lineHeight: 20, color: t.mf },
  accept: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 38,
    borderRadius: t.radiusSm,
    backgroundColor: t.pr,
    opacity: 0.55,
  },
  acceptText: { fontFamily: t.font, fontSize: 14, fontWeight: '600', color: t.onPr },
  leave: { textAlign: 'center' },
}));

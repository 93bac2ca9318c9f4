/*
 * Draws one app password with its kind, age and last use, and the confirmation for revoking it.
 * The row keeps no state: the parent's asking flag swaps the button for the prompt, the button and
 * the prompt's "no" only report through onAsk, and onRevoke is called from the prompt's "yes"
 * alone.
 */
import { Text, View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Outcome } from '../../ui/Outcome';
import { Prompt } from '../../ui/Prompt';
import { styles, useStyles } from '../../ui/theme';
import { type AppPassword, appPasswordKindLabel, lastUseLine, shortDate } from '../gateway';

interface Props {
  password: AppPassword;
  /** Shows the confirmation for revoking the password. */
  asking: boolean;
  /**
   * Progress and error of the revocation, which the row shows inside the prompt; while asking is
   * false, neither is visible.
   */
  revoking: { busy: boolean; error: string };
  onAsk(asking: boolean): void;
  onRevoke(): void;
}

export function AppPasswordRow({ password, asking, revoking, onAsk, onRevoke }: Props) {
  const s = useStyles(makeStyles);
  const { name, kind, created_at } = password;
  // One reading of the clock serves both lines, so creation and last use are worded relative to
  // the same moment.
  const now = Date.now();
  return (
    <View style={s.row}>
      <View style={s.line}>
        <View style={s.words}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          <Text style={s.fact}>{`${appPasswordKindLabel(kind)} · criada em ${shortDate(created_at, now)}`}</Text>
          <Text style={s.fact}>{lastUseLine(password, now)}</Text>
        </View>
        {!asking && <Botao small icon="trash" label="Revogar" name={`Revogar: ${name}`} onPress={() => onAsk(true)} />}
      </View>
      {asking && (
        <Prompt
          danger
          text="O cliente IRC que usa esta senha cai na hora e não entra mais com ela. Não dá para desfazer."
          yes={`Revogar "${name}"`}
          busy={revoking.busy}
          onYes={onRevoke}
          onNo={() => onAsk(false)}
        >
          <Outcome error={revoking.error} />
        </Prompt>
      )}
    </View>
  );
}

const makeStyles = styles((t) => ({
  row: { gap: 10, padding: 14, borderBottomWidth: 1, borderBottomColor: t.bd },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1, gap: 2 },
  name: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  fact: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
}));

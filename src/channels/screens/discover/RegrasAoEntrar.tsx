/*
 * Shows a channel's welcome text and numbered rules and waits for the user to accept or go back.
 * Accepting runs the caller's `onAccept` in an action of the dialog's own, which disables the
 * buttons and shows a failure inside it. The dialog never closes itself; the caller takes it away.
 */
import { ScrollView, Text, View } from 'react-native';
import { Botao } from '../../../ui/Botao';
import { Layer } from '../../../ui/Layer';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useBack } from '../../../ui/useBack';
import type { RulesGate } from '../../settings';

interface Props {
  /** The channel's name, where it is known. */
  canal: string;
  gate: RulesGate;
  /** Called when the user accepts; its error shows in the dialog. */
  onAccept(): Promise<unknown>;
  /**
   * Runs for the button and for going back alike.
   */
  onCancel(): void;
}

/** What a channel asks of people before they come in. */
export function RegrasAoEntrar({ canal, gate: { welcome, items }, onAccept, onCancel }: Props) {
  const s = useStyles(makeStyles);
  const { busy, error, run } = useAction();
  // An empty name gives the general title; `useRegrasAoEntrar` passes one when called without a
  // name.
  const title = canal ? `Regras de #${canal}` : 'Regras do canal';
  // Registered while accepting is under way too, though "Cancelar" is disabled then. A caller must
  // therefore expect a cancel before `onAccept` has finished.
  useBack(onCancel);
  return (
    <Layer label={title}>
      <View style={s.dim}>
        <View style={s.card}>
          <Text role="heading" aria-level={2} style={s.title}>
            {title}
          </Text>
          <Text style={s.lead}>Leia e aceite para entrar no canal.</Text>
          <ScrollView style={s.rules} contentContainerStyle={s.list}>
            {!!welcome && <Text style={s.text}>{welcome}</Text>}
            {items.map((rule, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a rule is its place
              <Text key={index} style={s.text}>{`${index + 1}. ${rule}`}</Text>
            ))}
          </ScrollView>
          <Outcome error={error} />
          <View style={s.buttons}>
            <Botao flex label="Cancelar" disabled={busy} onPress={onCancel} />
            <Botao flex primary label={busy ? 'Entrando…' : 'Aceito'} disabled={busy} onPress={() => run(onAccept)} />
          </View>
        </View>
      </View>
    </Layer>
  );
}

/**
 * The card stops at 85% of the height. `rules` may shrink but not grow, so long rules scroll while
 * the title and buttons stay in view, and short ones leave no gap.
 */
const makeStyles = styles((t) => ({
  dim: { flex: 1, justifyContent: 'center', padding: 20, backgroundColor: '#0000008c' },
  card: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 460,
    maxHeight: '85%',
    gap: 12,
    padding: 20,
    borderRadius: t.radius + 4,
    backgroundColor: t.card,
  },
  title: { fontFamily: t.display, fontSize: 20, fontWeight: '700', color: t.fg },
  lead: { fontFamily: t.font, fontSize: t.textSize, color: t.mf },
  rules: { flexGrow: 0, flexShrink: 1 },
  list: { gap: 10, paddingVertical: 4 },
  text: { fontFamily: t.font, fontSize: t.textSize + 0.5, lineHeight: t.textSize * 1.5, color: t.fg },
  buttons: { flexDirection: 'row', gap: 10 },
}));

/*
 * Controls the selection of inbox items: chooses all, shows how many are chosen, and deletes them
 * in two steps. It keeps no state and reports each change as a new selection through `onChange`.
 * The first press on delete only sets `confirming`; the second, with the question on screen, calls
 * `onDelete` with the visible keys.
 */
import { Pressable, Text, View } from 'react-native';
import { counted } from '../../../base/strings';
import { Botao } from '../../../ui/Botao';
import { fontOf } from '../../../ui/font';
import { Tick } from '../../../ui/Tick';
import { styles, useStyles } from '../../../ui/theme';

export interface Selection {
  /** May include items that the filter hides: they are neither counted nor deleted. */
  keys: ReadonlySet<string>;
  confirming?: boolean;
}

interface Props extends Selection {
  selectable: string[];
  busy: boolean;
  onChange(selection: Selection): void;
  onDelete(keys: string[]): void;
}

export function SelectionBar({ keys, confirming, selectable, busy, onChange, onDelete }: Props) {
  const s = useStyles(makeStyles);
  // With a, b and x chosen and a, b and c selectable, this gives a and b. Both the number in the
  // question and the keys to delete come from it, so they agree.
  const chosen = selectable.filter((key) => keys.has(key));
  const count = chosen.length;
  // Without the first condition an empty list would count as fully selected, since zero equals
  // zero.
  const isAll = count > 0 && count === selectable.length;
  // The question needs something to delete: if no chosen item is visible any more, the bar falls
  // back to its first step.
  const asks = confirming && count > 0;
  return (
    <View style={s.bar}>
      <View style={s.line}>
        <Pressable
          role="checkbox"
          aria-label="Selecionar todos"
          aria-checked={isAll}
          disabled={!selectable.length}
          onPress={() => onChange({ keys: new Set(isAll ? [] : selectable) })}
          style={s.all}
        >
          <Tick on={isAll} dimmed={!selectable.length} />
          <View style={s.words}>
            <Text style={s.label}>Selecionar todos</Text>
            <Text accessibilityLiveRegion="polite" style={s.count}>
              {count ? counted(count, 'selecionado') : 'Nenhum selecionado'}
            </Text>
          </View>
        </Pressable>
        {asks && <Botao small label="Voltar" name="Voltar à seleção" onPress={() => onChange({ keys })} />}
        <Botao
          small
          danger
          primary={asks}
          label={asks ? `Excluir ${count}` : 'Excluir'}
          name={asks ? `Confirmar: excluir ${count}` : 'Excluir selecionados'}
          disabled={!count}
          busy={asks && busy}
          onPress={() => (asks ? onDelete(chosen) : onChange({ keys, confirming: true }))}
        />
      </View>
      {asks && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={s.question}>
          Excluir {counted(count, 'item', 'itens')}? Isso não pode ser desfeito.
        </Text>
      )}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    bar: {
      gap: 6,
      paddingHorizontal: 16,
      paddingVertical: 8,
      borderBottomWidth: 1,
      borderBottomColor: t.bd,
      backgroundColor: t.card,
    },
    line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    all: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 40, borderRadius: t.radiusSm },
    words: { flex: 1 },
    label: f(14, { fontWeight: '600' }),
    count: f(12.5, { color: t.mf }),
    question: f(13, { fontWeight: '600', color: t.de }),
  };
});

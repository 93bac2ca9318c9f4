/*
 * Lets the user set filters and order for the channel list. It keeps no draft: each field reports
 * to the parent straight away and is drawn from the values that come back. The button "Ver canais"
 * therefore only closes the sheet, and closing it in another way loses nothing.
 */
import { View } from 'react-native';
import { Botao } from '../../../ui/Botao';
import { ChipChoice } from '../../../ui/Chip';
import { Field } from '../../../ui/form/controls';
import { Labelled } from '../../../ui/Labelled';
import { SheetPage } from '../../../ui/SheetPage';
import { styles, useStyles } from '../../../ui/theme';
import {
  CHANNEL_LANGUAGES,
  type ChannelSort,
  DISCOVER_SORTS,
  type DiscoverFilters,
  EMPTY_DISCOVER_FILTERS,
  MIN_MEMBERS_PRESETS,
} from '../../discovery';

/**
 * The empty id stands for no language filter, matching how the screen counts active filters.
 */
const LANGUAGES = [
  { id: '', label: 'Qualquer' },
  ...CHANNEL_LANGUAGES.map(({ id, label }) => ({ id, label: `${label} (${id})` })),
];
/**
 * 0 likewise means no minimum, since it is falsy.
 */
const MINIMUMS = [
  { id: 0, label: 'Sem mínimo' },
  ...MIN_MEMBERS_PRESETS.map((count) => ({ id: count, label: `${count}+` })),
];

interface Props {
  open: boolean;
  onClose(): void;
  filters: DiscoverFilters;
  sort: ChannelSort;
  onFilters(filters: DiscoverFilters): void;
  onSort(sort: ChannelSort): void;
}

/** Narrows the discovered channels; every change holds at once. */
export function FilterSheet({ open, onClose, filters, sort, onFilters, onSort }: Props) {
  const s = useStyles(makeStyles);
  // The parent replaces its filters as a whole, so the unchanged ones are sent along. Setting the
  // city keeps the language and the minimum.
  const set = (change: Partial<DiscoverFilters>) => onFilters({ ...filters, ...change });
  // Order and filters are separate values in the parent and have to be reset separately. "members"
  // is the order that the screen doesn't count as a change.
  const clear = () => {
    onFilters(EMPTY_DISCOVER_FILTERS);
    onSort('members');
  };
  return (
    <SheetPage open={open} onClose={onClose} title="Filtros" height="78%">
      <Labelled label="Cidade">
        <Field label="Cidade" placeholder="Ex.: Curitiba" value={filters.city} onChangeText={(city) => set({ city })} />
      </Labelled>
      <Labelled label="UF">
        <Field
          label="UF"
          placeholder="Ex.: PR"
          autoCapitalize="characters"
          value={filters.state}
          onChangeText={(typed) => set({ state: stateCode(typed) })}
        />
      </Labelled>
      <ChipChoice
        label="Idioma"
        options={LANGUAGES}
        value={filters.language}
        onChange={(language) => set({ language })}
      />
      <ChipChoice
        label="Mínimo de pessoas"
        options={MINIMUMS}
        value={filters.minMembers}
        onChange={(minMembers) => set({ minMembers })}
      />
      <ChipChoice label="Ordem" options={DISCOVER_SORTS} value={sort} onChange={onSort} />
      <View style={s.buttons}>
        <Botao flex label="Limpar" name="Limpar filtros" onPress={clear} />
        <Botao flex primary label="Ver canais" name="Aplicar filtros" onPress={onClose} />
      </View>
    </SheetPage>
  );
}

/**
 * Letters are picked out before cutting, so other characters don't use up the two places: "1pr"
 * gives "PR". Accented letters are dropped, not converted, so "São" gives "SO".
 */
const stateCode = (typed: string): string =>
  typed
    .toUpperCase()
    .replace(/[^A-Z]/g, '')
    .slice(0, 2);

const makeStyles = styles(() => ({
  buttons: { flexDirection: 'row', gap: 10, marginTop: 4 },
}));

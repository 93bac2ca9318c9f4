/*
 * Shows a row of chips, one for each kind of search, and below it the search of the chosen kind.
 * The choice, kept through useVisitState, decides which chip is on, the title of the top bar and
 * the component that is rendered. Pressing another chip stores a new copy of its entry, and that
 * same object is the value given to Visit.
 */
import { View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { CanaisBusca } from '../../../channels/screens/discover/CanaisBusca';
import { Chip, ChipRow } from '../../../ui/Chip';
import { TabHead } from '../../../ui/TabHead';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useIsLow } from '../../../ui/useIsLow';
import { useVisitState, Visit } from '../../../ui/useKept';
import { PessoasBusca } from '../PessoasBusca';
import { ForunsBusca } from './ForunsBusca';
import { PublicacoesBusca } from './PublicacoesBusca';

const KINDS = [
  { id: 'canais', label: 'Canais', title: 'Buscar canais', Search: CanaisBusca },
  { id: 'pessoas', label: 'Pessoas', title: 'Adicionar amigo', Search: PessoasBusca },
  { id: 'publicacoes', label: 'Publicações', title: 'Buscar publicações', Search: PublicacoesBusca },
  { id: 'foruns', label: 'Fóruns', title: 'Buscar fóruns', Search: ForunsBusca },
];

interface Props {
  app: AppContext;
  /**
   * As a tab it has no back button, and no heading either when useIsLow holds.
   */
  tab?: boolean;
  /** What the channels' search begins with. */
  typed?: string;
}

/** Finds channels, people, posts and topics. */
export default function Buscar({ app, tab, typed }: Props) {
  const s = useStyles(makeStyles);
  const isLow = useIsLow();
  // The state holds a copy of an entry, which is never the same object as the one in KINDS, so the
  // chips compare by `id`. The first entry is the starting choice.
  const [chosen, choose] = useVisitState('kind', { ...KINDS[0]! });
  const search = <chosen.Search app={app} typed={typed} />;
  return (
    <View style={s.page}>
      {tab ? !isLow && <TabHead title="Buscar" /> : <TopBar title={chosen.title} onBack={app.nav.back} />}
      <ChipRow border={false}>
        {KINDS.map((kind) => (
          <Chip
            key={kind.id}
            variant="dark"
            label={kind.label}
            on={kind.id === chosen.id}
            onPress={() => kind.id !== chosen.id && choose({ ...kind })}
          />
        ))}
      </ChipRow>
      {/* The channels' search lasts as long as the screen; each of the others begins anew when it is chosen. */}
      {chosen.id === 'canais' ? search : <Visit value={chosen}>{search}</Visit>}
    </View>
  );
}

export const BuscarTab = ({ app }: { app: AppContext }) => <Buscar app={app} tab />;

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.card },
}));

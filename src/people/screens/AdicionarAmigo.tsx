/*
 * Gives the people search a page of its own: a title bar that leads back through the app's
 * navigation, and below it `PessoasBusca`, which receives the same `app` and does the searching
 * itself.
 */
import { View } from 'react-native';
import type { AppContext } from '../../app/context';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { PessoasBusca } from './PessoasBusca';

/** Finds people, to become friends and to talk. */
export default function AdicionarAmigo({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.page}>
      <TopBar title="Adicionar amigo" onBack={app.nav.back} />
      <PessoasBusca app={app} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, gap: 6, backgroundColor: t.card },
}));

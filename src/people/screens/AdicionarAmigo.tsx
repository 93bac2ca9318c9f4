import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { AppContext } from '../../app/context';
import { RoomHead } from '../../ui/RoomHead';
import { styles, useStyles } from '../../ui/theme';
import { PessoasBusca } from './PessoasBusca';

/** Finds people, to become friends and to talk. */
export default function AdicionarAmigo({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const { top } = useSafeAreaInsets();
  return (
    <View style={[s.page, { paddingTop: top }]}>
      <RoomHead big title="Adicionar amigo" onBack={app.nav.back} />
      <PessoasBusca app={app} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.card },
}));

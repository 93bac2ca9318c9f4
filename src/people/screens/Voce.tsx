import { useState } from 'react';
import { ScrollView } from 'react-native';
import type { AppContext } from '../../app/context';
import { FamiliaRow } from '../../safety/screens/FamiliaRow';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { TemasScreen } from '../../ui/themes/screens/TemasScreen';
import { useThemeName } from '../../ui/themes/useThemeName';
import { useAction } from '../../ui/useAction';
import { Configuracoes } from './Configuracoes';
import { EditSheet } from './EditSheet';
import { HubRow } from './HubRow';

/** Everything that belongs to the person: how others see them, how the app looks, and all personal settings. */
export default function Voce({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const [open, setOpen] = useState<'perfil' | 'temas' | 'configuracoes' | null>(null);
  const theme = useThemeName(app);
  const leaving = useAction();
  const close = () => setOpen(null);

  if (open === 'configuracoes') return <Configuracoes app={app} onBack={close} />;
  return (
    <>
      <TopBar title="Menu" onBack={app.nav.back} />
      <ScrollView style={s.page}>
        <HubRow icon="edit" label="Editar nome e status" onPress={() => setOpen('perfil')} />
        <HubRow icon="users" label="Adicionar amigo" onPress={() => app.nav.push({ k: 'addFriend' })} />
        <HubRow icon="bookmark" label="Salvos" onPress={() => app.nav.push({ k: 'saved' })} />
        <FamiliaRow app={app} Row={HubRow} />
        <HubRow icon="palette" label="Aparência e temas" detail={theme} onPress={() => setOpen('temas')} />
        <HubRow icon="gear" label="Configurações" onPress={() => setOpen('configuracoes')} />
        <HubRow
          icon="logout"
          label="Sair desta conta"
          detail={leaving.busy ? 'Aguarde…' : leaving.error}
          danger
          onPress={() => leaving.run(app.onLogout)}
        />
      </ScrollView>
      <EditSheet app={app} open={open === 'perfil'} onClose={close} />
      <TemasScreen app={app} open={open === 'temas'} onClose={close} />
    </>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
}));

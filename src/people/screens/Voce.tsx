/*
 * Shows the personal menu and the panels that open from it. A single `open` value names the page
 * in front, so two panels cannot be open at once. Configurações replaces the menu, while the other
 * four pages lie over it and stay mounted with an `open` flag. Adding a friend and the saved items
 * go through the app's navigation instead, and logging out runs as an action whose progress shows
 * in its own row.
 */
import { ScrollView } from 'react-native';
import { Configuracoes } from '../../account/screens/Configuracoes';
import type { AppContext } from '../../app/context';
import { NotificacoesScreen } from '../../notify/screens/settings/Notificacoes';
import { SonsScreen } from '../../notify/screens/settings/Sons';
import { notifySummary } from '../../notify/settings';
import { FamiliaRow } from '../../safety/screens/FamiliaRow';
import { TemasScreen } from '../../themes/screens/TemasScreen';
import { useThemeName } from '../../themes/services/useThemeName';
import { MenuRow } from '../../ui/MenuRow';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { EditSheet } from './EditSheet';

/** Lets one panel slide out before the next one opens. */
const PANEL_DELAY_MS = 250;

/**
 * The pages that `open` can name; null stands for the bare menu.
 */
type Page = 'perfil' | 'notificacoes' | 'sons' | 'temas' | 'configuracoes';

/** Everything that belongs to the person: how others see them, how the app looks, and all personal settings. */
export default function Voce({ app, family }: { app: AppContext; family?: boolean }) {
  const s = useStyles(makeStyles);
  const [open, setOpen] = useVisitState<Page | null>('page', null);
  const theme = useThemeName(app);
  // Reduces the preferences to the short text shown as the row's detail.
  const notify = useSession(app.session, (of) => notifySummary(of.notifyPrefs()));
  const leaving = useAction();
  const close = () => setOpen(null);
  // Goes from the notifications panel to the sounds panel: `open` turns from `notificacoes` to
  // null now and to `sons` 250 ms later. Setting `sons` directly would switch both panels in the
  // same render.
  const toSounds = () => {
    close();
    setTimeout(() => setOpen('sons'), PANEL_DELAY_MS);
  };

  // Must stay below the hooks: returning before one of them would change how many run between
  // renders, which React does not allow.
  if (open === 'configuracoes') return <Configuracoes app={app} onBack={close} />;
  // While logging out, the last row's detail reads `Aguarde…`; if that fails, the error takes its
  // place and the user can press again.
  return (
    <>
      <TopBar title="Menu" onBack={app.nav.back} />
      <ScrollView style={s.page}>
        <MenuRow icon="edit" label="Editar nome e status" onPress={() => setOpen('perfil')} />
        <MenuRow icon="users" label="Adicionar amigo" onPress={() => app.nav.push({ k: 'addFriend' })} />
        <MenuRow icon="bookmark" label="Salvos" onPress={() => app.nav.push({ k: 'saved' })} />
        <MenuRow icon="bell" label="Notificações" detail={notify} onPress={() => setOpen('notificacoes')} />
        <FamiliaRow app={app} opens={family} />
        <MenuRow icon="palette" label="Aparência e temas" detail={theme} onPress={() => setOpen('temas')} />
        <MenuRow icon="gear" label="Configurações" onPress={() => setOpen('configuracoes')} />
        <MenuRow
          icon="logout"
          label="Sair desta conta"
          detail={leaving.busy ? 'Aguarde…' : leaving.error}
          danger
          onPress={() => leaving.run(app.onLogout)}
        />
      </ScrollView>
      <EditSheet app={app} open={open === 'perfil'} onClose={close} />
      <NotificacoesScreen app={app} open={open === 'notificacoes'} onClose={close} onSounds={toSounds} />
      <SonsScreen app={app} open={open === 'sons'} onClose={close} />
      <TemasScreen app={app} open={open === 'temas'} onClose={close} />
    </>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
}));

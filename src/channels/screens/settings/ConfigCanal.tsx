/*
 * Draws the settings of one channel, either as a list of sections or as the page of the section
 * named in the route. The allowed sections are filtered first, the requested one is looked up
 * among them, and its id selects a component from a table. Each page receives the same app and
 * room. Pressing a row pushes the same screen again with a section id, so going back from a page
 * returns to the list.
 */
import type { ComponentType } from 'react';
import type { AppContext } from '../../../app/context';
import { VincularRede } from '../../../irc/screens/VincularRede';
import { podeVincular } from '../../../irc/services/podeVincular';
import { Group, NavRow, Notice } from '../../../ui/form/rows';
import { Band } from '../../../ui/settings/parts';
import { SettingsScreen, useRun } from '../../../ui/settings/SettingsScreen';
import { useSession } from '../../../ui/useSession';
import { CONFIG_SECTIONS, type SectionId } from '../../sections';
import { podeConfigurarWidget } from '../../widget';
import { Agentes } from './Agentes';
import { AppsDoCanal } from './AppsDoCanal';
import { Cargos } from './Cargos';
import { Comunidade } from './Comunidade';
import { Geral } from './Geral';
import { Integracoes } from './Integracoes';
import { Listas } from './Listas';
import { Midia } from './Midia';
import { Modos } from './Modos';
import { PedidosEntrada } from './PedidosEntrada';
import type { SectionProps } from './parts';
import { Regras } from './Regras';
import { Social } from './Social';
import { WidgetSites } from './WidgetSites';

/**
 * Keyed by the full SectionId type, so a section added there does not compile until it has a page
 * here.
 */
const PAGES: Record<SectionId, ComponentType<SectionProps>> = {
  geral: Geral,
  cargos: Cargos,
  modos: Modos,
  regras: Regras,
  midia: Midia,
  // These wrappers live at module level to keep their identity between renders. Created inside the
  // component, they would be new component types each time, and React would remount the page and
  // lose what was typed.
  forum: (section) => <Comunidade {...section} part="forum" />,
  eventos: (section) => <Comunidade {...section} part="events" />,
  voz: (section) => <Comunidade {...section} part="voice" />,
  social: Social,
  pedidos: PedidosEntrada,
  widget: WidgetSites,
  apps: AppsDoCanal,
  agentes: Agentes,
  integracoes: Integracoes,
  listas: Listas,
  rede: RedeParceira,
  registro: Registro,
};

interface Props {
  app: AppContext;
  roomId: string;
  /**
   * Without a section, or with one that is not among the allowed ones, the list is shown.
   */
  section?: string;
}

/** A channel's settings: their list, or the page of one section. Rights are checked where a change is written. */
export default function ConfigCanal({ app, roomId, section }: Props) {
  const { session, nav } = app;
  useSession(session);
  const room = session.room(roomId);
  // The room can disappear while the screen is open, so this is checked on each render, after the
  // hook above.
  if (!room) {
    return (
      <SettingsScreen title="Configurações" onBack={nav.back}>
        <Notice title="Canal não encontrado" text="Você saiu do canal ou ele não existe mais." />
      </SettingsScreen>
    );
  }

  const hasWidget = podeConfigurarWidget(session.powerOf(roomId, session.userId), session.oper);
  // Filtered before the lookup, not just in the list: a route that names widget without the needed
  // power finds nothing and falls back to the list.
  const sections = CONFIG_SECTIONS.filter(({ id }) => id !== 'widget' || hasWidget);
  const open = sections.find(({ id }) => id === section);
  const Section = open && PAGES[open.id];
  return (
    <SettingsScreen
      title={open?.label ?? 'Configurações do canal'}
      sub={`#${room.name}`}
      intro={open?.text}
      onBack={nav.back}
    >
      {Section && <Section app={app} room={room} />}
      {!open && (
        <>
          <Band />
          <Group>
            {sections
              .filter(({ id }) => id !== 'rede' || podeVincular())
              .map(({ id, label, icon, short }) => (
                <NavRow
                  key={id}
                  icon={icon}
                  title={label}
                  hint={short}
                  onPress={() => nav.push({ k: 'channelSettings', roomId, section: id })}
                />
              ))}
          </Group>
        </>
      )}
    </SettingsScreen>
  );
}

/**
 * The list hides this row under the same condition, but a route can still name the section
 * directly. The check is repeated so that the page then stays empty. The action given to run does
 * nothing, since by then the linking is over and only its text has to be passed on.
 */
function RedeParceira({ app, room }: SectionProps) {
  const run = useRun();
  return podeVincular() && <VincularRede api={app.api} roomId={room.id} onDone={(text) => run(() => {}, text)} />;
}

function Registro({ room }: SectionProps) {
  return room.registered ? (
    <Notice title="Canal registrado" text="O canal tem Founder (~) e fica guardado mesmo quando todos saem." />
  ) : (
    <Notice
      title="Canal não registrado"
      text="Some com todo o histórico quando todos saírem. Registre pela web, no menu do canal."
    />
  );
}

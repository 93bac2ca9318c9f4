/*
 * Draws the header of the home tab and turns its buttons into navigation. Search and inbox push a
 * route, conversations switches tabs, and the plus opens a menu whose rows come from one table of
 * label, icon and route. Whether that menu is open is the only state kept here; the unread count
 * comes from the session through a hook.
 */
import { useState } from 'react';
import type { AppContext, RouteEntry } from '../../../app/context';
import { counted } from '../../../base/strings';
import { MenuSheet } from '../../../chat/screens/MenuSheet';
import { useInboxUnread } from '../../../notify/services/useNotifications';
import { BrandMark } from '../../../ui/BrandMark';
import type { IconName } from '../../../ui/iconPaths';
import { TabHead } from '../../../ui/TabHead';
import { HeadBtn } from '../../../ui/TopBar';

/**
 * A row becomes one menu item and its route is pushed as it stands, so one more way to create
 * needs only a row here. Photo and video share the mode `status` with a plain post and differ by
 * one extra field.
 */
const CREATIONS: [string, IconName, RouteEntry][] = [
  ['Publicação', 'edit', { k: 'create', mode: 'status' }],
  // biome-ignore lint/suspicious/noThenProperty: `then` is a string here, so the object is no thenable
  ['Foto', 'image', { k: 'create', mode: 'status', then: 'photo' }],
  ['Story', 'sparkles', { k: 'create', mode: 'story' }],
  ['Vídeo', 'video', { k: 'create', mode: 'status', video: true }],
  ['Status', 'msg', { k: 'create', mode: 'note' }],
  ['Ao vivo', 'broadcast', { k: 'create', mode: 'live' }],
];

/** The brand, and the ways to create, to search, to the inbox and to the conversations. */
export function HomeHead({ app }: { app: AppContext }) {
  const { nav } = app;
  // The label speaks the full number while the badge stops at 99: with 120 unread, the label
  // counts 120 and the badge gets 99.
  const inboxCount = useInboxUnread(app.session);
  const [isCreating, setIsCreating] = useState(false);
  return (
    <TabHead title="Vorla" lead={<BrandMark size={30} />}>
      <HeadBtn n="plus" label="Criar" onPress={() => setIsCreating(true)} />
      <HeadBtn n="search" label="Buscar" onPress={() => nav.push({ k: 'search' })} />
      <HeadBtn
        n="bell"
        label={inboxCount ? `Caixa de entrada, ${counted(inboxCount, 'novo')}` : 'Caixa de entrada'}
        badge={Math.min(inboxCount, 99)}
        onPress={() => nav.push({ k: 'inbox' })}
      />
      <HeadBtn n="msg" label="Conversas" onPress={() => nav.tab('conversas')} />
      <MenuSheet
        open={isCreating}
        title="Criar"
        items={CREATIONS.map(([label, icon, route]) => ({ label, icon, onPress: () => nav.push(route) }))}
        onClose={() => setIsCreating(false)}
      />
    </TabHead>
  );
}

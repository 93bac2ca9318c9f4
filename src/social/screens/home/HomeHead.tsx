import { useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext, RouteEntry } from '../../../app/context';
import { MenuSheet } from '../../../chat/screens/MenuSheet';
import { useInboxUnread } from '../../../notify/services/useNotices';
import { BrandMark } from '../../../ui/BrandMark';
import type { IconName } from '../../../ui/Icon';
import { IconBtn } from '../../../ui/IconBtn';
import { DISPLAY, styles, useStyles } from '../../../ui/theme';

const CREATIONS: [string, IconName, RouteEntry][] = [
  ['Publicação', 'edit', { k: 'create', mode: 'status' }],
  // biome-ignore lint/suspicious/noThenProperty: a text, which no promise takes for its own
  ['Foto', 'image', { k: 'create', mode: 'status', then: 'photo' }],
  ['Story', 'sparkles', { k: 'create', mode: 'story' }],
  ['Vídeo', 'video', { k: 'create', mode: 'status', video: true }],
  ['Status', 'msg', { k: 'create', mode: 'note' }],
  ['Ao vivo', 'broadcast', { k: 'create', mode: 'live' }],
];

/** The brand, and the ways to create, to search, to the inbox and to the conversations. */
export function HomeHead({ app }: { app: AppContext }) {
  const { nav } = app;
  const s = useStyles(makeStyles);
  const inboxCount = useInboxUnread(app.session);
  const [isCreating, setIsCreating] = useState(false);
  return (
    <View style={s.bar}>
      <BrandMark size={30} />
      <Text role="heading" aria-level={1} numberOfLines={1} style={s.brand}>
        Vorla
      </Text>
      <IconBtn soft size={38} n="plus" label="Criar" onPress={() => setIsCreating(true)} />
      <IconBtn soft size={38} n="search" label="Buscar" onPress={() => nav.push({ k: 'search' })} />
      <IconBtn
        soft
        size={38}
        n="bell"
        label={inboxCount ? `Caixa de entrada, ${inboxCount} novos` : 'Caixa de entrada'}
        badge={Math.min(inboxCount, 99)}
        onPress={() => nav.push({ k: 'inbox' })}
      />
      <IconBtn soft size={38} n="msg" label="Conversas" onPress={() => nav.tab('conversas')} />
      <MenuSheet
        open={isCreating}
        title="Criar"
        items={CREATIONS.map(([label, icon, route]) => ({ label, icon, onPress: () => nav.push(route) }))}
        onClose={() => setIsCreating(false)}
      />
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 56,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
  },
  brand: { flex: 1, fontFamily: DISPLAY, fontSize: 22, fontWeight: '700', letterSpacing: -0.4, color: t.fg },
}));

/*
 * Draws the row of tabs at the foot of the app and reports a press through `onTab`. It keeps no
 * selection of its own: the highlight follows the `tab` prop, so a press shows only once the
 * parent passes the new key back. The `TABS` table gives the tabs, their order and the rule for
 * their badges, while the session supplies the rooms to which that rule is applied.
 */
import { Pressable, View } from 'react-native';
import { counted } from '../base/strings';
import type { ChatSession } from '../session/ChatSession';
import { Avatar } from '../ui/Avatar';
import { Count } from '../ui/Count';
import { Icon } from '../ui/Icon';
import { styles, useStyles, useTheme } from '../ui/theme';
import { useSession } from '../ui/useSession';
import { TABS } from './areas';
import type { TabKey } from './context';

interface Props {
  session: ChatSession;
  tab: TabKey;
  onTab(key: TabKey): void;
}

export function TabBar({ session, tab, onTab }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const rooms = useSession(session, (of) => of.rooms());
  return (
    <View style={s.bar} role="tablist" aria-label="Abas do app">
      <View style={s.glass} />
      {(Object.keys(TABS) as TabKey[]).map((key) => {
        const { label, icon, counts } = TABS[key];
        // Counts rooms, not messages: two rooms with 5 and 1 unread give 2. An unread channel adds
        // to both `conversas` and `canais`; a tab without `counts` stays at 0 and gets no badge.
        const unread = counts ? rooms.filter((room) => room.unread > 0 && counts(room)).length : 0;
        const on = key === tab;
        return (
          <Pressable
            key={key}
            role="tab"
            aria-selected={on}
            aria-label={unread ? `${label}, ${counted(unread, 'não lida', 'não lidas')}` : label}
            style={s.tab}
            onPress={() => onTab(key)}
          >
            {icon ? (
              <Icon n={icon} s={26} c={on ? t.fg : t.mf} />
            ) : (
              <View style={[s.ring, on && s.ringOn]}>
                <Avatar id={session.userId} name={session.myName()} size={24} />
              </View>
            )}
            {unread > 0 && (
              <View style={s.badge}>
                <Count n={unread} color={t.de} />
              </View>
            )}
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The ring has a transparent border while its tab is off, so that the picture keeps its place when
 * the tab is chosen.
 */
const makeStyles = styles((t) => ({
  bar: { flexDirection: 'row', borderTopWidth: 1, borderTopColor: t.bd, backdropFilter: 'blur(16px)' },
  glass: { position: 'absolute', inset: 0, backgroundColor: t.card, opacity: 0.85 },
  tab: { flex: 1, alignItems: 'center', justifyContent: 'center', minHeight: 60 },
  ring: { padding: 2, borderWidth: 2, borderColor: 'transparent', borderRadius: 99 },
  ringOn: { borderColor: t.fg },
  badge: { position: 'absolute', top: 8, left: '50%', marginLeft: 6 },
}));

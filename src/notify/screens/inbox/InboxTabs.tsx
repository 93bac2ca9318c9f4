/*
 * Draws a scrolling bar with a tab for each inbox filter and one for the archive. It holds no
 * choice of its own: each press reports a complete new view through `onView`, and the parent
 * passes it back. The counts are derived from the items and the state together. The selected tab
 * spells out its label, and the others show an icon with a count at the corner.
 */
import { useMemo } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { Count } from '../../../ui/Count';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { INBOX_FILTERS, type InboxFilter, type InboxState, inboxCounts, inboxView } from '../../inbox';
import type { InboxItem } from '../../inboxItems';

/**
 * Typed as a full record, so a filter added to `InboxFilter` without an icon here fails the type
 * check.
 */
const ICONS: Record<InboxFilter, IconName> = {
  all: 'inbox',
  mentions: 'at',
  requests: 'userPlus',
  apps: 'grid',
  events: 'calendar',
};

interface Props {
  items: InboxItem[];
  state: InboxState;
  view: { filter: InboxFilter; archived: boolean };
  /**
   * Receives both parts of the view. A filter's tab sets `archived` to false, so it also leaves
   * the archive; the archive's tab flips `archived` and keeps the filter.
   */
  onView(view: Props['view']): void;
}

/** The filters, and the archive, which keeps the chosen filter. */
export function InboxTabs({ items, state, view: { filter, archived }, onView }: Props) {
  const s = useStyles(makeStyles);
  // The archive is counted under "all", whatever filter is chosen: with two mentions and one event
  // archived it shows 3, though opening it under mentions lists 2.
  const counts = useMemo(
    () => ({ ...inboxCounts(items, state), archived: inboxView(items, state, 'all', true).length }),
    [items, state],
  );
  return (
    <ScrollView
      horizontal
      role="tablist"
      showsHorizontalScrollIndicator={false}
      style={s.bar}
      contentContainerStyle={s.tabs}
    >
      {INBOX_FILTERS.map(({ k, label }) => (
        <TabIc
          key={k}
          icon={ICONS[k]}
          label={label}
          short={k === 'requests' ? 'Pedidos' : label}
          count={counts[k]}
          on={!archived && k === filter}
          onPress={() => onView({ filter: k, archived: false })}
        />
      ))}
      <View style={s.gap} />
      <TabIc
        icon="archive"
        label="Arquivados"
        short="Voltar"
        count={counts.archived}
        on={archived}
        onPress={() => onView({ filter, archived: !archived })}
      />
    </ScrollView>
  );
}

interface TabProps {
  icon: IconName;
  /**
   * Stays the spoken name in both states, even where the visible text is the short one.
   */
  label: string;
  /** The label while the tab is selected. */
  short: string;
  /**
   * At zero neither the corner mark, the visible label nor the spoken name has a number.
   */
  count: number;
  on: boolean;
  onPress(): void;
}

/**
 * The count moves with the selection: inside the label when selected, in the corner otherwise, so
 * it isn't drawn twice.
 */
function TabIc({ icon, label, short, count, on, onPress }: TabProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable
      role="tab"
      aria-label={count ? `${label}, ${count}` : label}
      aria-selected={on}
      onPress={onPress}
      style={[s.tab, on && s.chosen]}
    >
      <Icon n={icon} s={18} c={on ? t.prt : t.mf} />
      {on && <Text style={s.label}>{count ? `${short} ${count}` : short}</Text>}
      {!on && count > 0 && (
        <View style={s.corner}>
          <Count n={count} color={t.mf} />
        </View>
      )}
    </Pressable>
  );
}

/**
 * The contents grow to at least the bar's width and `gap` takes the spare room, which pushes the
 * archive to the far end. When the tabs don't fit, the bar scrolls.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    bar: { flexGrow: 0, flexShrink: 0, borderBottomWidth: 1, borderBottomColor: t.bd, backgroundColor: t.card },
    tabs: { flexGrow: 1, gap: 6, paddingHorizontal: 16, paddingVertical: 10 },
    gap: { flex: 1 },
    tab: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      minHeight: 36,
      paddingHorizontal: 12,
      borderRadius: t.radiusSm,
      backgroundColor: t.sec,
    },
    chosen: { backgroundColor: `${t.pr}24` },
    label: f(13, { fontWeight: '600', color: t.prt }),
    corner: { position: 'absolute', top: -6, right: -4 },
  };
});

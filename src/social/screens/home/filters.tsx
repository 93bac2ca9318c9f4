import { Pressable, ScrollView, Text, View } from 'react-native';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { FEED_TABS, type TrendItem, trendLine } from '../../posts';

const TRENDS_MAX = 8;

export function FeedTabs({ tab, onTab }: { tab: string; onTab(id: string): void }) {
  const s = useStyles(makeStyles);
  return (
    <View role="tablist" aria-label="Publicações" style={[s.row, s.ruled]}>
      {FEED_TABS.map(({ id, label }) => (
        <Pressable
          key={id}
          role="tab"
          aria-selected={id === tab}
          onPress={() => onTab(id)}
          style={[s.tab, id === tab && s.tabOn]}
        >
          <Text style={[s.tabLabel, id === tab && s.strong]}>{label}</Text>
        </Pressable>
      ))}
    </View>
  );
}

export function Trends({ trends, onTag }: { trends: TrendItem[]; onTag(tag: string): void }) {
  const s = useStyles(makeStyles);
  return (
    <ScrollView
      horizontal
      role="group"
      aria-label="Em alta"
      showsHorizontalScrollIndicator={false}
      style={s.ruled}
      contentContainerStyle={s.bar}
    >
      <Text style={s.caption}>EM ALTA</Text>
      {trends.slice(0, TRENDS_MAX).map((trend) => {
        const { count, growth } = trendLine(trend);
        return (
          <Pressable
            key={`${trend.room_id}:${trend.tag}`}
            role="button"
            aria-label={`#${trend.tag}, ${count}, ${growth}`}
            onPress={() => onTag(trend.tag)}
            style={s.chip}
          >
            <Text style={s.chipLabel}>{`#${trend.tag}`}</Text>
            <Text style={[s.growth, (trend.growth ?? 0) < 0 && s.falling]}>{growth}</Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

export function TagBar({ tag, onClear }: { tag: string; onClear(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={[s.row, s.bar, s.ruled]}>
      <Text numberOfLines={1} style={s.about}>
        Publicações com <Text style={s.strong}>{`#${tag}`}</Text>
      </Text>
      <Pressable role="button" aria-label={`Tirar o filtro #${tag}`} onPress={onClear} style={s.chip}>
        <Icon n="x" s={14} c={t.fg} />
        <Text style={s.chipLabel}>Limpar</Text>
      </Pressable>
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    row: { flexDirection: 'row' },
    ruled: { borderBottomWidth: 1, borderBottomColor: t.bd },
    tab: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: 44,
      borderBottomWidth: 2,
      borderBottomColor: 'transparent',
    },
    tabOn: { borderBottomColor: t.fg },
    tabLabel: f(14.5, { fontWeight: '600', color: t.mf }),
    strong: { fontWeight: '700', color: t.fg },
    bar: { alignItems: 'center', gap: 8, paddingHorizontal: 16, paddingVertical: 9 },
    caption: f(12, { fontWeight: '800', letterSpacing: 0.6, color: t.mf }),
    chip: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 5,
      minHeight: 32,
      paddingHorizontal: 12,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: 99,
    },
    chipLabel: f(13, { fontWeight: '700' }),
    growth: f(12, { fontWeight: '600', color: t.ok }),
    falling: { color: t.de },
    about: f(14, { flex: 1, color: t.mf }),
  };
});

/*
 * Provides the bars under the composer that choose what the feed shows: tabs, trending tags and
 * the tag now in force. None of them keeps state; the home screen owns the tab and the tag, passes
 * them in and is told of each press. While a tag is chosen, that screen shows the tag bar in place
 * of the trends.
 */
import { ScrollView, Text, View } from 'react-native';
import { readableAccent } from '../../../themes/contrast';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { Label } from '../../../ui/Label';
import { Pill } from '../../../ui/Pill';
import { Tab, Tabs } from '../../../ui/Tabs';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { type TrendItem, trendLine } from '../../feed';
import { FEED_TABS } from '../../posts';

const TRENDS_SHOWN = 8;

/**
 * Reports the id and not the label, since the home screen compares it with fixed ids such as
 * `for_you`.
 */
export function FeedTabs({ tab, onTab }: { tab: string; onTab(id: string): void }) {
  return (
    <Tabs label="Publicações">
      {FEED_TABS.map(({ id, label }) => (
        <Tab key={id} on={id === tab} onPress={() => onTab(id)}>
          {label}
        </Tab>
      ))}
    </Tabs>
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
      <Label>EM ALTA</Label>
      {trends.slice(0, TRENDS_SHOWN).map((trend) => {
        // The count goes only into the spoken name, while the growth is also drawn. A missing
        // growth counts as 0 and keeps the normal colour; only a negative one, such as -3, is
        // marked as falling.
        const { count, growth } = trendLine(trend);
        // The key joins room and tag, so the same tag from two rooms makes two distinct rows.
        return (
          <Pill
            key={`${trend.room_id}:${trend.tag}`}
            label={`#${trend.tag}`}
            name={`#${trend.tag}, ${count}, ${growth}`}
            onPress={() => onTag(trend.tag)}
          >
            <Text style={[s.growth, (trend.growth ?? 0) < 0 && s.falling]}>{growth}</Text>
          </Pill>
        );
      })}
    </ScrollView>
  );
}

/**
 * The sentence takes the width left over and is cut to one line, so a long tag cannot push the
 * clear button out of view.
 */
export function TagBar({ tag, onClear }: { tag: string; onClear(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={[s.row, s.bar, s.ruled]}>
      <Text numberOfLines={1} style={s.about}>
        Publicações com <Text style={s.strong}>{`#${tag}`}</Text>
      </Text>
      <Pill label="Limpar" name={`Tirar o filtro #${tag}`} onPress={onClear}>
        <Icon n="x" s={14} c={t.fg} />
      </Pill>
    </View>
  );
}

/**
 * Both growth colours are worked out against `t.sec` instead of the card colour. `falling` must
 * come after `growth` in the style list for its colour to win.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    row: { flexDirection: 'row' },
    ruled: { borderBottomWidth: 1, borderBottomColor: t.bd },
    strong: { fontWeight: '700', color: t.fg },
    bar: { alignItems: 'center', gap: 8, paddingHorizontal: 16, paddingVertical: 9 },
    growth: f(12, { fontWeight: '600', color: readableAccent(t.ok, { fg: t.fg, card: t.sec }) }),
    falling: { color: readableAccent(t.de, { fg: t.fg, card: t.sec }) },
    about: f(14, { flex: 1, color: t.mf }),
  };
});

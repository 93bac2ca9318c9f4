/*
 * Draws a one-line heading between an optional lead and the buttons passed as children; the title
 * takes the free width, which keeps the buttons at the right edge.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { compact } from './compact';
import { styles, useStyles } from './theme';

/** The title of a tab, with its buttons. */
export function TabHead({ lead, title, children }: { lead?: ReactNode; title: string; children?: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.head}>
      {!!lead && <View style={s.lead}>{lead}</View>}
      <Text role="heading" aria-level={1} numberOfLines={1} style={s.title}>
        {title}
      </Text>
      {children}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  // `k` scales the title, so 0.9 would make 26 into 23.4. `ff`, where it is set, replaces the
  // display font, and the tighter letter spacing goes with it.
  const { k, ff } = compact(look === 'compact');
  return {
    head: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      minHeight: 56,
      paddingHorizontal: 16,
      paddingVertical: 8,
      backgroundColor: t.card,
    },
    lead: { marginRight: 2 },
    title: {
      flex: 1,
      fontFamily: ff ?? t.display,
      fontSize: 26 * k,
      fontWeight: '700',
      letterSpacing: ff ? 0 : -0.4,
      color: t.fg,
    },
  };
});

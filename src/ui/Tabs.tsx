/*
 * Draws a row of equally wide tabs on a shared bottom line. `Tabs` is only the container with the
 * list role; the caller fills it with `Tab`s, tells each whether it is on, and changes that in
 * `onPress`, since no selection is kept here.
 */
import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { fontOf } from './font';
import { styles, useStyles } from './theme';

/** A tab bar for the parts of a page; the current tab is underlined. */
export function Tabs({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <View role="tablist" aria-label={label} style={useStyles(makeStyles).bar}>
      {children}
    </View>
  );
}

interface Props {
  on: boolean;
  onPress(): void;
  /** What a screen reader says of a tab that shows no text. */
  name?: string;
  /**
   * A string becomes a label that turns bolder when the tab is on. Other content is drawn as it is
   * and gets only the underline.
   */
  children: ReactNode;
}

export function Tab({ on, onPress, name, children }: Props) {
  const s = useStyles(makeStyles);
  return (
    <Pressable role="tab" aria-label={name} aria-selected={on} onPress={onPress} style={[s.tab, on && s.on]}>
      {typeof children === 'string' ? <Text style={[s.label, on && s.labelOn]}>{children}</Text> : children}
    </Pressable>
  );
}

/**
 * A tab has its bottom border even when off, only transparent, so switching doesn't change its
 * height. The margin of -1 lays that border over the bar's line.
 */
const makeStyles = styles((t, look) => ({
  bar: { flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: t.bd },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 46,
    marginBottom: -1,
    paddingHorizontal: 8,
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  on: { borderBottomColor: t.fg },
  label: fontOf(t, look)(14.5, { fontWeight: '600', textAlign: 'center', color: t.mf }),
  labelOn: { fontWeight: '700', color: t.fg },
}));

/*
 * Building blocks for pages of settings: a heading, a box, and the rows, switches, links and small
 * texts that go in or under it. They hold no state: values come in as props, and presses go out
 * through callbacks. All draw from the one style sheet at the end, where the row style carries the
 * padding and the bottom line that plain rows, switches and links share. A box hides the line of
 * its last row, so rows needn't know their position.
 */
import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { cardStyle } from '../card';
import { Icon } from '../Icon';
import type { IconName } from '../iconPaths';
import { Label } from '../Label';
import { styles, useStyles, useTheme } from '../theme';

/** The heading of a section. */
export function Head({ children }: { children: ReactNode }) {
  const s = useStyles(makeStyles);
  return <Label style={s.head}>{children}</Label>;
}

/** A box that holds rows, from edge to edge. One with a border all round is `Framed`. */
export function Group({ children }: { children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.group}>
      <View style={s.rows}>{children}</View>
    </View>
  );
}

interface RowProps {
  lead?: ReactNode;
  title?: string;
  hint?: string;
  /** The controls under the title instead of beside it. */
  column?: boolean;
  /**
   * Applies to the title alone; the hint keeps the normal font.
   */
  mono?: boolean;
  children?: ReactNode;
}

/**
 * The text takes all the free width, which pushes the children to the right edge. With `column` it
 * loses that `flex: 1`, and the children stand below it at full width, because `s.column` comes
 * later in the style array and overrides the row's direction and alignment. Without title and hint
 * no text box is drawn, so the children follow `lead` directly.
 */
export function Row({ lead, title, hint, column, mono, children }: RowProps) {
  const s = useStyles(makeStyles);
  return (
    <View style={[s.row, column && s.column]}>
      {lead}
      {(title || hint) && (
        <View style={!column && s.text}>
          {!!title && <Text style={[s.title, mono && s.mono]}>{title}</Text>}
          {!!hint && <Text style={s.hint}>{hint}</Text>}
        </View>
      )}
      {children}
    </View>
  );
}

interface ToggleProps {
  lead?: ReactNode;
  title: string;
  hint?: string;
  on: boolean;
  /**
   * Gets no new value: the caller flips `on` itself, and the knob stays where it is until that
   * comes back as a prop.
   */
  onChange(): void;
  disabled?: boolean;
}

/**
 * The whole row is the switch, so a press on the title or the hint counts too. The track and the
 * knob are only drawn and take no presses of their own.
 */
export function Toggle({ lead, title, hint, on, onChange, disabled }: ToggleProps) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="switch"
      aria-label={title}
      aria-checked={on}
      accessibilityHint={hint}
      disabled={disabled}
      onPress={() => onChange()}
      style={[s.row, disabled && s.dimmed]}
    >
      {lead}
      <View style={s.text}>
        <Text style={s.title}>{title}</Text>
        {!!hint && <Text style={s.hint}>{hint}</Text>}
      </View>
      <View style={[s.track, on && s.trackOn]}>
        <View style={[s.knob, on && s.knobOn]} />
      </View>
    </Pressable>
  );
}

interface NavRowProps {
  title: string;
  /** What a screen reader says in place of the title. */
  name?: string;
  hint?: string;
  /**
   * A longer hint is cut off after this many lines, whereas `Row` and `Toggle` show theirs whole.
   */
  hintLines?: number;
  detail?: string;
  icon?: IconName;
  onPress(): void;
}

/** A row that leads to another page. */
export function NavRow({ title, name = title, hint, hintLines = 2, detail, icon, onPress }: NavRowProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable role="button" aria-label={name} onPress={onPress} style={({ pressed }) => [s.row, pressed && s.pressed]}>
      {icon && <Icon n={icon} s={20} c={t.fg} />}
      <View style={s.text}>
        <Text style={s.link}>{title}</Text>
        {!!hint && (
          <Text numberOfLines={hintLines} style={s.hint}>
            {hint}
          </Text>
        )}
      </View>
      {!!detail && <Text style={s.detail}>{detail}</Text>}
      <Icon n="chevR" s={18} c={t.mf} />
    </Pressable>
  );
}

/** A small explanation under what it explains. */
export function Hint({ children }: { children: ReactNode }) {
  // `s.explained` adds the same 16 at the sides that a row has as padding, so the text lines up
  // with the rows above it.
  const s = useStyles(makeStyles);
  return <Text style={[s.hint, s.explained]}>{children}</Text>;
}

interface NoteProps {
  /**
   * Names a theme colour, looked up as `t[tone]`. It defaults to `de` for an alert and to `mf`
   * otherwise; a given tone wins even for an alert.
   */
  tone?: 'mf' | 'fg' | 'ok' | 'de';
  /** A live region: read out when it changes. */
  live?: boolean;
  /** An error message. */
  alert?: boolean;
  lines?: number;
  children: ReactNode;
}

/** A small text inside a row. */
export function Note({ alert, tone = alert ? 'de' : 'mf', live, lines, children }: NoteProps) {
  // `alert` goes before `live`: with both set the region is assertive, which interrupts the screen
  // reader, and not polite.
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Text
      role={alert ? 'alert' : undefined}
      accessibilityLiveRegion={alert ? 'assertive' : live ? 'polite' : undefined}
      numberOfLines={lines}
      style={[s.hint, { color: t[tone] }]}
    >
      {children}
    </Text>
  );
}

/**
 * Stands by itself, with a margin and a card's border all round, so it needs no `Group`.
 */
export function Notice({ title, text }: { title: string; text: string }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.notice}>
      <Text style={s.noticeTitle}>{title}</Text>
      <Text style={s.noticeText}>{text}</Text>
    </View>
  );
}

const makeStyles = styles((t) => ({
  head: { paddingHorizontal: 16, paddingTop: 18, paddingBottom: 6 },
  group: { borderTopWidth: 1, borderBottomWidth: 1, borderColor: t.bd, backgroundColor: t.card, overflow: 'hidden' },
  // Puts the last row's line on the group's own border.
  rows: { marginBottom: -1 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 16,
    paddingVertical: Math.round(12 * t.space),
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
  },
  column: { flexDirection: 'column', alignItems: 'stretch', gap: 10 },
  pressed: { backgroundColor: t.sec },
  dimmed: { opacity: 0.55 },
  text: { flex: 1, gap: 2 },
  title: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  mono: { fontFamily: t.mono },
  link: { fontFamily: t.font, fontSize: 15.5, color: t.fg },
  hint: { fontFamily: t.font, fontSize: 12.5, lineHeight: 18, color: t.mf },
  detail: { flexShrink: 1, fontFamily: t.font, fontSize: 13, color: t.mf },
  track: { width: 40, height: 24, borderRadius: 12, backgroundColor: t.bd },
  trackOn: { backgroundColor: t.pr },
  knob: {
    position: 'absolute',
    top: 2,
    left: 2,
    width: 20,
    height: 20,
    borderRadius: 10,
    backgroundColor: '#fff',
    boxShadow: '0 1px 3px #00000059',
  },
  knobOn: { left: 18 },
  explained: { marginTop: 10, marginHorizontal: 16 },
  notice: {
    margin: 16,
    padding: 14,
    gap: 4,
    ...cardStyle(t),
  },
  noticeTitle: { fontFamily: t.font, fontSize: 15, fontWeight: '700', color: t.fg },
  noticeText: { fontFamily: t.font, fontSize: 13, lineHeight: 19, color: t.mf },
}));

// What the sheets that create something are made of.
import type { ReactNode } from 'react';
import { ActivityIndicator, type DimensionValue, Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Icon, type IconName } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { Label } from '../../ui/Label';
import { Sheet } from '../../ui/Sheet';
import { styles, useStyles, useTheme } from '../../ui/theme';

/** What a sheet that creates something receives. It is drawn only while it is open, and so begins afresh each time. */
export interface CreationProps {
  app: AppContext;
  roomId: string;
  /** What was typed after its command. */
  initial?: string;
  onClose(): void;
}

interface PageProps {
  icon: IconName;
  /** The app whose sheet it is: its name stands over the title, and its icon on a tile. */
  brand?: string;
  title: string;
  sub?: string;
  onClose(): void;
  foot?: ReactNode;
  children: ReactNode;
}

/** A sheet whose head and foot stay while what is between them scrolls. */
export function FormSheet({ height = '90%', ...page }: PageProps & { height?: DimensionValue }) {
  return (
    <Sheet open label={page.title} height={height} onClose={page.onClose}>
      <FormPage {...page} />
    </Sheet>
  );
}

/** What such a sheet holds, for one that has several pages. */
export function FormPage({ icon, brand, title, sub, onClose, foot, children }: PageProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <>
      <View style={s.head}>
        <View style={!!brand && s.tile}>
          <Icon n={icon} s={22} c={brand ? t.onPr : t.prt} />
        </View>
        <View style={s.wide}>
          {!!brand && <Label>{brand}</Label>}
          <Text role="heading" aria-level={2} style={s.title}>
            {title}
          </Text>
          {!!sub && (
            <Text numberOfLines={2} style={s.hint}>
              {sub}
            </Text>
          )}
        </View>
        <IconBtn n="x" label="Fechar" size={44} onPress={onClose} />
      </View>
      <ScrollView tabIndex={0} contentContainerStyle={s.content} keyboardShouldPersistTaps="handled">
        {children}
      </ScrollView>
      {foot && <View style={s.foot}>{foot}</View>}
    </>
  );
}

export function SheetField({ label, children }: { label: string; children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.field}>
      <Text style={s.caption}>{label}</Text>
      {children}
    </View>
  );
}

/** Small print under a field. */
export function SheetNote({ text, live }: { text: string; live?: boolean }) {
  return (
    <Text aria-live={live ? 'polite' : undefined} style={useStyles(makeStyles).hint}>
      {text}
    </Text>
  );
}

export interface Choice<T> {
  value: T;
  label: string;
  /** What a screen reader says where the label is too short for it. */
  a11y?: string;
}

interface ChoicesProps<T> {
  label: string;
  options: readonly Choice<T>[];
  value: T;
  onChange(value: T): void;
  /** In one row that scrolls. */
  sideways?: boolean;
  disabled?: boolean;
  children?: ReactNode;
}

/** One of some pills, under their caption. */
export function Choices<T>({ label, options, value, onChange, sideways, disabled, children }: ChoicesProps<T>) {
  const s = useStyles(makeStyles);
  const pills = (
    <View role="radiogroup" aria-label={label} style={[s.pills, !sideways && s.wrapped]}>
      {options.map(({ value: its, ...names }) => (
        <ChoicePill key={String(its)} {...names} on={its === value} disabled={disabled} onPress={() => onChange(its)} />
      ))}
    </View>
  );
  return (
    <SheetField label={label}>
      {sideways ? (
        <ScrollView horizontal keyboardShouldPersistTaps="handled">
          {pills}
        </ScrollView>
      ) : (
        pills
      )}
      {children}
    </SheetField>
  );
}

interface Switchable {
  on: boolean;
  label: string;
  onPress(): void;
}

export function ChoicePill({
  on,
  label,
  a11y = label,
  disabled,
  onPress,
}: Switchable & { a11y?: string; disabled?: boolean }) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="radio"
      aria-label={a11y}
      aria-checked={on}
      disabled={disabled}
      onPress={onPress}
      style={[s.pill, on && s.pillOn, disabled && s.dimmed]}
    >
      <Text numberOfLines={1} style={[s.pillText, on && s.pillTextOn]}>
        {label}
      </Text>
    </Pressable>
  );
}

export function Check({ on, label, hint, onPress }: Switchable & { hint?: string }) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="switch"
      aria-label={label}
      aria-checked={on}
      accessibilityHint={hint}
      onPress={onPress}
      style={s.check}
    >
      <Tick on={on} />
      <View style={s.wide}>
        <Text style={s.label}>{label}</Text>
        {!!hint && <Text style={s.hint}>{hint}</Text>}
      </View>
    </Pressable>
  );
}

/** A box to tick; round where only one of several can be. */
export function Tick({ on, round }: { on: boolean; round?: boolean }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={[s.tick, round && s.round, on && s.ticked]}>{on && <Icon n="check" s={13} w={3} c={t.onPr} />}</View>
  );
}

/** Buttons beside each other. */
export function Buttons({ children }: { children: ReactNode }) {
  return <View style={useStyles(makeStyles).buttons}>{children}</View>;
}

interface SendProps {
  label: string;
  busy: boolean;
  /** What it says meanwhile. */
  busyLabel?: string;
  name?: string;
  icon?: IconName;
  disabled?: boolean;
  onPress(): void;
}

export function SendBtn({ label, busy, busyLabel = 'Enviando…', name, icon = 'send', disabled, onPress }: SendProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable
      role="button"
      aria-label={name}
      aria-busy={busy}
      disabled={busy || disabled}
      onPress={onPress}
      style={({ pressed }) => [s.send, (pressed || busy || disabled) && s.dimmed]}
    >
      {busy ? <ActivityIndicator aria-hidden color={t.onPr} /> : <Icon n={icon} s={18} c={t.onPr} />}
      <Text style={s.sendText}>{busy ? busyLabel : label}</Text>
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingLeft: 20, paddingRight: 10, paddingBottom: 6 },
  tile: { padding: 10, borderRadius: t.radiusSm, backgroundColor: t.pr },
  title: { fontFamily: t.display, fontSize: 20, fontWeight: '700', color: t.fg },
  wide: { flex: 1 },
  content: { gap: 16, paddingHorizontal: 20, paddingTop: 10, paddingBottom: 20 },
  foot: { gap: 8, paddingHorizontal: 20, paddingTop: 12, borderTopWidth: 1, borderTopColor: t.bd },
  field: { gap: 8 },
  caption: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: t.mf },
  hint: { fontFamily: t.font, fontSize: 12.5, lineHeight: 18, color: t.mf },
  label: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  pills: { flexDirection: 'row', gap: 6 },
  wrapped: { flexWrap: 'wrap' },
  pill: {
    justifyContent: 'center',
    maxWidth: 280,
    minHeight: 44,
    paddingHorizontal: 14,
    borderWidth: 1.5,
    borderColor: 'transparent',
    borderRadius: 22,
    backgroundColor: t.sec,
  },
  pillOn: { borderColor: t.pr, backgroundColor: `${t.pr}1a` },
  pillText: { fontFamily: t.font, fontSize: 13.5, fontWeight: '600', color: t.fg },
  pillTextOn: { color: t.prt },
  check: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, borderRadius: t.radiusSm },
  tick: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 20,
    height: 20,
    borderWidth: 1.5,
    borderColor: t.mf,
    borderRadius: 6,
  },
  round: { borderRadius: 10 },
  ticked: { borderColor: t.pr, backgroundColor: t.pr },
  buttons: { flexDirection: 'row', gap: 8 },
  send: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: t.control + 6,
    paddingHorizontal: 16,
    borderRadius: t.radiusSm,
    backgroundColor: t.pr,
  },
  dimmed: { opacity: 0.55 },
  sendText: { fontFamily: t.font, fontSize: t.textSize + 1, fontWeight: '600', color: t.onPr },
}));

// The building blocks of the sheets that create something.

import type { ComponentProps, ReactNode } from 'react';
import { type DimensionValue, Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Botao } from '../../ui/Botao';
import { Note } from '../../ui/form/rows';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import type { IconName } from '../../ui/iconPaths';
import { Labelled } from '../../ui/Labelled';
import { Pill } from '../../ui/Pill';
import { Sheet } from '../../ui/Sheet';
import { SheetBody } from '../../ui/SheetPage';
import { Tick } from '../../ui/Tick';
import { styles, useStyles, useTheme } from '../../ui/theme';

/** The props of a sheet that creates something. It is mounted only while it is open, so its state is new each time. */
export interface CreationProps {
  app: AppContext;
  roomId: string;
  /** The text after the slash command that opened the sheet. It stands nowhere else, so closing would lose it. */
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

/** A sheet with a fixed head and foot, between which the form scrolls. */
export function FormSheet({ height = '90%', ...page }: PageProps & { height?: DimensionValue }) {
  return (
    <Sheet open label={page.title} height={height} onClose={page.onClose}>
      <FormPage {...page} />
    </Sheet>
  );
}

/** The content of a `FormSheet` alone, for a sheet with several pages. */
export function FormPage({ icon, onClose, ...page }: PageProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <SheetBody
      focusable
      {...page}
      lead={
        <View style={!!page.brand && s.tile}>
          <Icon n={icon} c={page.brand ? t.onPr : t.prt} />
        </View>
      }
      right={<IconBtn soft n="x" label="Fechar" onPress={onClose} />}
    />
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

/** A radio group of pills, under its caption. */
export function Choices<T>({ label, options, value, onChange, sideways, disabled, children }: ChoicesProps<T>) {
  const s = useStyles(makeStyles);
  const pills = (
    <View role="radiogroup" aria-label={label} style={[s.pills, !sideways && s.wrapped]}>
      {options.map(({ value: its, label: text, a11y }) => (
        <Pill
          radio
          key={String(its)}
          label={text}
          name={a11y ?? text}
          on={its === value}
          disabled={disabled}
          onPress={() => onChange(its)}
        />
      ))}
    </View>
  );
  return (
    <Labelled label={label}>
      {sideways ? (
        <ScrollView horizontal keyboardShouldPersistTaps="handled">
          {pills}
        </ScrollView>
      ) : (
        pills
      )}
      {children}
    </Labelled>
  );
}

export function Check({ on, label, hint, onPress }: { on: boolean; label: string; hint?: string; onPress(): void }) {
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
        {!!hint && <Note>{hint}</Note>}
      </View>
    </Pressable>
  );
}

/** Buttons beside each other. */
export function Buttons({ children }: { children: ReactNode }) {
  return <View style={useStyles(makeStyles).buttons}>{children}</View>;
}

export const SendBtn = (button: ComponentProps<typeof Botao>) => (
  <Botao primary icon="send" busyLabel="Enviando…" {...button} />
);

const makeStyles = styles((t) => ({
  tile: { padding: 10, borderRadius: t.radiusSm, backgroundColor: t.pr },
  wide: { flex: 1 },
  label: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  pills: { flexDirection: 'row', gap: 6 },
  wrapped: { flexWrap: 'wrap' },
  check: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, borderRadius: t.radiusSm },
  buttons: { flexDirection: 'row', gap: 8 },
}));

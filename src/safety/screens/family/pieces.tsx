import type { ComponentProps, ReactNode } from 'react';
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';
import type { DependentSummary } from '../../../api/family';
import { Botao } from '../../../ui/Botao';
import { cardStyle } from '../../../ui/card';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { NameOf } from '../../familyTexts';
import { textStyles } from '../textStyles';

/** What every page knows of the account that it shows. */
export interface Shown {
  sum: DependentSummary;
  /** False when the dependent looks at their own account. */
  isGuardian: boolean;
  depName: string;
  name: NameOf;
}

/** The scrolling column of a page. */
export const COLUMN = { gap: 16, padding: 16, paddingBottom: 40 };

type ButtonProps = Pick<ComponentProps<typeof Botao>, 'label' | 'name' | 'icon' | 'onPress'> & {
  kind?: 'outline' | 'primary' | 'danger';
  busy?: boolean;
  grow?: boolean;
};

export const FamilyButton = ({ kind = 'outline', busy, grow, ...button }: ButtonProps) => (
  <Botao {...button} primary={kind !== 'outline'} danger={kind === 'danger'} disabled={busy} flex={grow} />
);

interface CardProps {
  accent?: boolean;
  /** For rows that bring their own padding and hairlines. */
  rows?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function FamilyCard({ accent, rows, style, children }: CardProps) {
  const s = useStyles(makeStyles);
  return (
    <View style={[s.card, accent && s.accent, style]}>
      <View style={rows ? s.rows : s.padded}>{children}</View>
    </View>
  );
}

/** A row of a card: what leads it, its texts, and what ends it. */
export function CardRow({ lead, end, children }: { lead?: ReactNode; end?: ReactNode; children: ReactNode }) {
  const x = useStyles(textStyles);
  return (
    <View style={[x.listRow, x.row]}>
      {lead}
      <View style={x.fill}>{children}</View>
      {end}
    </View>
  );
}

/** The empty state of a card with rows. */
export function NoRows({ text }: { text: string }) {
  const x = useStyles(textStyles);
  return (
    <CardRow>
      <Text style={[x.body, x.muted]}>{text}</Text>
    </CardRow>
  );
}

const ICONS = new Map<string, [IconName, ('de' | 'ok')?]>([
  ['blocked', ['block', 'de']],
  ['age', ['block', 'de']],
  ['lock', ['block', 'de']],
  ['room', ['msg']],
  ['session', ['screen', 'ok']],
  ['request', ['user']],
  ['approved', ['check']],
  ['denied', ['x']],
  ['rules', ['sliders']],
]);

export function TimelineRow({ time, kind, text }: { time?: string; kind: string; text: string }) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  const [icon = 'clock', color = 'prt'] = ICONS.get(kind) ?? [];
  const lead = (
    <>
      <Text style={[x.time, s.time]}>{time}</Text>
      <Icon n={icon} s={17} c={t[color]} />
    </>
  );
  return (
    <CardRow lead={lead}>
      <Text style={x.body}>{text}</Text>
    </CardRow>
  );
}

/** A bar that is filled to a share between 0 and 1. Without a label it only repeats what stands beside it. */
export function ShareBar({ share, danger, label }: { share: number; danger?: boolean; label?: string }) {
  const s = useStyles(makeStyles);
  return (
    <View role={label ? 'img' : undefined} aria-label={label} style={s.track}>
      <View style={[s.filled, danger && s.over, { width: `${share * 100}%` }]} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  card: { ...cardStyle(t), overflow: 'hidden' },
  accent: { borderWidth: 2, borderColor: t.pr },
  padded: { gap: 8, padding: 14 },
  // Puts the last row's hairline under the card's own border.
  rows: { marginBottom: -2 },
  time: { minWidth: 40 },
  track: { height: 6, borderRadius: 3, backgroundColor: t.sec, overflow: 'hidden' },
  filled: { height: 6, backgroundColor: t.pr },
  over: { backgroundColor: t.de },
}));

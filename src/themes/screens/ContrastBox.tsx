/*
 * Presents the result of a contrast check made by the caller: one calm line when the list is
 * empty, otherwise a warning with a row for each issue. It keeps no state and changes no colour
 * itself. A row's button hands two colour keys to onFix, and the row goes away once the caller
 * passes a list without that issue.
 */
import { Text, View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import type { ContrastIssue } from '../contrast';
import { contrastText } from '../themeDraft';
import type { ThemeColor, ThemeColors } from '../themeOptions';

interface Props {
  /**
   * Must have been worked out from the same colors passed beside it, since the samples look up
   * their keys there.
   */
  issues: readonly ContrastIssue[];
  colors: ThemeColors;
  /**
   * Gets the keys of the pair, not colour values; the caller picks the new colour.
   */
  onFix(fg: ThemeColor, bg: ThemeColor): void;
}

/** The theme's colour pairs with too little contrast, each with a button that fixes it. */
export function ContrastBox({ issues, colors, onFix }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Returns only after both hooks have run, so their order stays the same when the list becomes
  // empty or fills again.
  if (!issues.length)
    return (
      <View accessibilityRole="summary" style={s.good}>
        <Icon n="check" s={18} c={t.ok} />
        <Text style={s.text}>Contraste bom em tudo</Text>
      </View>
    );
  // The live region lets a screen reader announce the warning as it appears. The "Aa" sample is
  // hidden from it because it only means something to the eye. Each issue.label serves as the
  // React key, so labels have to be unique within the list.
  return (
    <View role="alert" aria-live="assertive" style={s.box}>
      <View style={s.good}>
        <Icon n="info" s={18} c={t.wa} />
        <Text style={s.title}>
          {issues.length === 1 ? '1 par com pouco contraste' : `${issues.length} pares com pouco contraste`}
        </Text>
      </View>
      <Text style={s.text}>Dá para salvar assim, mas pode ficar difícil de ler.</Text>
      {issues.map((issue) => (
        <View key={issue.label} style={s.row}>
          <Text aria-hidden style={[s.sample, { color: colors[issue.fg], backgroundColor: colors[issue.bg] }]}>
            Aa
          </Text>
          <View style={s.rule}>
            <Text style={s.label}>{issue.label}</Text>
            <Text style={s.ratio}>{contrastText(issue)}</Text>
          </View>
          <Botao small label="Corrigir" name={`Corrigir ${issue.label}`} onPress={() => onFix(issue.fg, issue.bg)} />
        </View>
      ))}
    </View>
  );
}

/**
 * The row style named good also lays out the heading of the warning. On the sample, overflow
 * hidden makes the background follow the rounded corners on iOS.
 */
const makeStyles = styles((t) => ({
  good: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  box: {
    gap: 10,
    padding: 14,
    borderWidth: 1,
    borderColor: t.wa,
    borderRadius: t.radius,
    backgroundColor: t.card,
  },
  title: { flex: 1, fontFamily: t.font, fontSize: 15, fontWeight: '700', color: t.fg },
  text: { fontFamily: t.font, fontSize: 13.5, lineHeight: 19, color: t.mf },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  sample: {
    paddingHorizontal: 9,
    paddingVertical: 6,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    fontFamily: t.font,
    fontSize: 15,
    overflow: 'hidden',
  },
  rule: { flex: 1 },
  label: { fontFamily: t.font, fontSize: 14, color: t.fg },
  ratio: { fontFamily: t.font, fontSize: 12.5, color: t.mf },
}));

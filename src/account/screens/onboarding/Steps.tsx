/*
 * Draws the onboarding's progress as a row of numbered dots, and defines the step names that the
 * onboarding switches on. `STEPS` is the single source for the order, the labels and the `StepKey`
 * type.
 */
import { Text, View } from 'react-native';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';

/** The first one, the account itself, is always done and has no screen. */
const STEPS = [
  { label: 'Conta' },
  { key: 'apelido', label: 'Apelido' },
  { key: 'foto', label: 'Foto' },
  { key: 'interesses', label: 'Interesses' },
  { key: 'idade', label: 'Idade' },
  { key: 'seguranca', label: 'Segurança' },
  { key: 'pronto', label: 'Pronto' },
] as const;

/**
 * Only entries with a `key` count, so 'Conta' can't be a step. A new keyed entry also needs a
 * screen in the table of `PrimeiroAcesso`.
 */
export type StepKey = Extract<(typeof STEPS)[number], { key: string }>['key'];

/** The progress of the onboarding. */
export function Steps({ step }: { step: StepKey }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // For 'foto' this is 2: the label reads "Etapa 3 de 7: Foto", the first two dots show a check
  // and the third shows its number.
  const current = STEPS.findIndex((one) => 'key' in one && one.key === step);
  return (
    <View
      role="progressbar"
      aria-label={`Etapa ${current + 1} de ${STEPS.length}: ${STEPS[current]!.label}`}
      aria-valuemin={1}
      aria-valuemax={STEPS.length}
      aria-valuenow={current + 1}
      style={s.row}
    >
      {STEPS.map(({ label }, place) => (
        <View key={label} style={s.step}>
          <View style={[s.dot, place <= current && s.reached, place < current && s.done]}>
            {place < current ? (
              <Icon n="check" s={14} c={t.onPr} w={3} />
            ) : (
              <Text style={[s.number, place === current && s.now]}>{place + 1}</Text>
            )}
          </View>
          {place === current && <Text style={s.label}>{label}</Text>}
        </View>
      ))}
    </View>
  );
}

/**
 * `reached` and `done` add up: the current dot gets only the coloured border, and earlier ones are
 * filled as well.
 */
const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  step: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 24,
    height: 24,
    borderWidth: 2,
    borderColor: t.bd,
    borderRadius: 12,
  },
  reached: { borderColor: t.pr },
  done: { backgroundColor: t.pr },
  number: { fontFamily: t.font, fontSize: 12, fontWeight: '700', color: t.mf },
  now: { color: t.fg },
  label: { fontFamily: t.font, fontSize: 14, fontWeight: '700', color: t.fg },
}));

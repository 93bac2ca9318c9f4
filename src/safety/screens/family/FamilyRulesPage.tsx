/*
 * Shows the family rules as controls to a guardian and as plain rows to everyone else. A control
 * does not call the server itself: it hands the new value to the RuleChanges object along with the
 * save function, and that object's unsaved values are laid over the loaded rules. The steppers
 * also pass a wait, so leaving the page has to flush what is still pending.
 */
import { type ComponentProps, useEffect } from 'react';
import { Text, View } from 'react-native';
import type { FamilyRules } from '../../../api/family';
import { onForeground } from '../../../platform/foreground';
import { Row, Toggle } from '../../../ui/form/rows';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { Outcome } from '../../../ui/Outcome';
import { Stepper } from '../../../ui/Stepper';
import { useStyles, useTheme } from '../../../ui/theme';
import { useCell } from '../../../ui/useCell';
import { APPROVAL_SWITCHES, LIMIT_STEP, REST_STEP, stepHHMM, stepLimit } from '../../familyRules';
import { fmtMinutes, limitLine } from '../../familyTexts';
import { type RuleChanges, type SaveRules, STEPPER_WAIT_MS } from '../../services/RuleChanges';
import { textStyles } from '../textStyles';
import { CardRow, FamilyCard, type Shown } from './pieces';

interface Props extends Shown {
  changes: RuleChanges;
  onSave: SaveRules;
}

export const FamilyRulesPage = (props: Props) =>
  props.isGuardian ? <Controls {...props} /> : <ReadOnly rules={props.sum.rules} />;

/**
 * The keys are fields of the rules. "as const" keeps them as literal types, so that rules[key] and
 * changes.change(key, …) stay typed.
 */
const REST_TIMES = [
  { key: 'rest_start', title: 'Começa', label: 'começo do descanso' },
  { key: 'rest_end', title: 'Termina', label: 'fim do descanso' },
] as const;

function Controls({ sum, depName, changes, onSave }: Props) {
  const x = useStyles(textStyles);
  // Unsaved values win over the loaded ones, so a control moves at once and the next step starts
  // from what is on screen. With 60 loaded and 90 unsaved, the limit reads 90 and a further step
  // counts from 90.
  const rules = { ...sum.rules, ...useCell(changes.unsaved) };
  const error = useCell(changes.error);
  // A missing limit and 0 both mean no limit; the row then reads 'sem', and the first step counts
  // from 0.
  const limit = rules.daily_limit_min || 0;
  // Sends debounced changes on leaving the page or the app: in the background no timer runs.
  useEffect(() => {
    const unfollow = onForeground(() => changes.flush());
    // The cleanup holds the changes object it was set up with, so when another account's object
    // takes its place, the old one is still flushed.
    return () => {
      unfollow();
      changes.flush();
    };
  }, [changes]);
  // Switches are handed over without a wait, while steppers pass STEPPER_WAIT_MS because they tend
  // to be pressed several times in a row. The two times are drawn only while rest is on; turning
  // it off changes rest_on and leaves them as they are.
  return (
    <>
      <FamilyCard rows>
        {APPROVAL_SWITCHES.map(({ key, label, hint }) => (
          <Toggle
            key={key}
            title={label}
            hint={hint}
            on={rules[key]}
            onChange={() => changes.change(key, !rules[key], onSave)}
          />
        ))}
      </FamilyCard>
      <FamilyCard rows>
        <Row title="Limite diário" hint="Soma dos aparelhos. Ao acabar, só ajuda, denúncia e você.">
          <Rule
            label="limite diário"
            value={limit ? fmtMinutes(limit) : 'sem'}
            onStep={(sign) =>
              changes.change('daily_limit_min', stepLimit(limit, sign * LIMIT_STEP), onSave, STEPPER_WAIT_MS)
            }
          />
        </Row>
      </FamilyCard>
      <FamilyCard rows>
        <Toggle
          title="Horário de descanso"
          hint="Nesse horário, só ajuda, denúncia e você."
          on={rules.rest_on}
          onChange={() => changes.change('rest_on', !rules.rest_on, onSave)}
        />
        {rules.rest_on &&
          REST_TIMES.map(({ key, title, label }) => (
            <Row key={key} title={title}>
              <Rule
                label={label}
                value={rules[key]}
                onStep={(sign) => changes.change(key, stepHHMM(rules[key], sign * REST_STEP), onSave, STEPPER_WAIT_MS)}
              />
            </Row>
          ))}
      </FamilyCard>
      <Outcome error={error} />
      <Text style={x.small}>
        As regras valem no servidor, em qualquer aparelho e app. Cada mudança fica no registro, que {depName} também vê.
      </Text>
    </>
  );
}

/**
 * Puts the value into the spoken name, as in "limite diário: sem", so that it is heard along with
 * the label.
 */
const Rule = (rule: Pick<ComponentProps<typeof Stepper>, 'label' | 'value' | 'onStep'>) => (
  <Stepper {...rule} name={`${rule.label}: ${rule.value}`} />
);

function ReadOnly({ rules }: { rules: FamilyRules }) {
  const [x, t] = [useStyles(textStyles), useTheme()];
  // The text doubles as the key, so no two rows may read the same. With a state, the icon is
  // announced as an image, since otherwise on and off would differ only by shape and colour.
  const row = (icon: IconName, text: string, state?: string) => (
    <CardRow
      key={text}
      lead={
        <View role={state ? 'img' : undefined} aria-label={state}>
          <Icon n={icon} s={18} c={icon === 'check' ? t.ok : t.mf} />
        </View>
      }
    >
      <Text style={[x.body, icon === 'x' && x.muted]}>{text}</Text>
    </CardRow>
  );
  // limitLine builds a longer line, of which just the part before the first ' · ' is wanted. If
  // its separator changed, the split would find nothing and the whole line would appear here.
  return (
    <>
      <FamilyCard rows>
        {APPROVAL_SWITCHES.map(({ key, label }) =>
          rules[key] ? row('check', label, 'ligado') : row('x', label, 'desligado'),
        )}
        {row('clock', limitLine(0, rules.daily_limit_min).split(' · ')[0]!)}
        {row(
          'moon',
          rules.rest_on ? `Descanso das ${rules.rest_start} às ${rules.rest_end}` : 'Sem horário de descanso',
        )}
      </FamilyCard>
      <Text style={x.small}>Só o responsável muda as regras. Elas valem no servidor, em qualquer aparelho.</Text>
    </>
  );
}

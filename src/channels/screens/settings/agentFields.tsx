/*
 * Form fields shared by screens that set up an agent: a key, its instructions and a choice of
 * model. They hold no state, so the value and its changes belong to the caller.
 */
import type { ComponentProps } from 'react';
import { Field } from '../../../ui/form/controls';
import { Pill, Pills } from '../../../ui/Pill';
import { instructionsExcess } from '../../agentForm';

/**
 * Counted after repeated names are removed. A chosen model beyond the first 30 has no pill, so
 * none is lit.
 */
const MODELS_SHOWN = 30;

type FieldProps = Pick<ComponentProps<typeof Field>, 'placeholder' | 'value' | 'onChangeText'>;

/** Despite "off" Chrome would fill in the account's password. For "new-password" a phone would suggest one. */
export const KeyField = (field: FieldProps & { label: string }) => (
  <Field mono secureTextEntry autoComplete="new-password" importantForAutofill="no" autoCorrect={false} {...field} />
);

export const Instructions = (field: FieldProps & { value: string }) => (
  <Field multiline label="Instruções" autoCapitalize="sentences" excess={instructionsExcess(field.value)} {...field} />
);

export function Models({ models, model, onPick }: { models: string[]; model: string; onPick(model: string): void }) {
  return (
    <Pills>
      {[...new Set(models)].slice(0, MODELS_SHOWN).map((name) => (
        <Pill key={name} label={name} on={name === model} onPress={() => onPick(name)} />
      ))}
    </Pills>
  );
}

// Dormant: the forms that mini-apps ask their host to show. No screen runs mini-apps yet.

import { asText, isRecord, type Json, list, oneOf, own, record, text } from '../../base/json';
import { cut } from '../../base/strings';

export const MODAL_FIELD_TYPES = ['text', 'textarea', 'number', 'select', 'checkbox'] as const;

/**
 * Texts longer than their limit are cut without complaint, but too many fields or options refuse
 * the whole form. Ids are cut too, so two that differ only after 40 characters count as repeated.
 */
export const MODAL_LIMITS = { fields: 12, options: 30, title: 80, description: 400, label: 80, text: 2000, id: 40 };

type Value = string | number | boolean;

interface ModalField {
  id: string;
  type: (typeof MODAL_FIELD_TYPES)[number];
  label: string;
  required?: true;
  placeholder?: string;
  hint?: string;
  options?: { value: string; label: string }[];
  min?: number;
  max?: number;
  maxLength?: number;
  /** The initial value. */
  value?: Value;
}

/** A form that a mini-app asks its host to show. */
export interface ModalSpec {
  title: string;
  fields: ModalField[];
  submit: string;
  cancel: string;
  description?: string;
  danger?: true;
}

/** A validation error, with the text to show. */
class Wrong extends Error {}

/**
 * The return type `never` lets a call stand after `||` or `??` where a value is expected, and
 * narrows the types of the code that follows it.
 */
function wrong(words: string): never {
  throw new Wrong(words);
}

/**
 * Only a `Wrong` becomes text for the screen. Other errors are thrown again, so that a programming
 * error is not shown as a mistake in the form.
 */
function failure(error: unknown): { ok: false; error: string } {
  if (error instanceof Wrong) return { ok: false, error: error.message };
  throw error;
}

/**
 * Trimming comes before cutting, so leading blanks do not use up the limit.
 */
const short = (value: unknown, max: number) => cut(asText(value).trim(), max);

/**
 * Accepts numbers written as text: '9' gives 9. A blank string gives undefined, where `Number('')`
 * alone would give 0; NaN and infinities are refused too.
 */
function numberOf(value: unknown): number | undefined {
  const read = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : undefined;
}

/**
 * Drops the keys that hold undefined, so an absent setting has no key in the spec at all. It looks
 * at the top level only.
 */
const withoutAbsent = <T extends object>(fields: T): T =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as T;

function optionsOf(given: unknown[], id: string): NonNullable<ModalField['options']> {
  if (!given.length) wrong(`o campo "${id}" precisa de options`);
  if (given.length > MODAL_LIMITS.options) wrong(`no máximo ${MODAL_LIMITS.options} opções em "${id}"`);
  // Values are compared after conversion to text and cutting, so the number 2 and the string '2'
  // repeat each other.
  const taken = new Set<string>();
  return given.map((entry) => {
    // A bare entry such as 'azul' serves as both value and label.
    const option: Json = isRecord(entry) ? entry : { value: entry };
    const value = short(option.value, 100);
    const label = short(option.label ?? option.value, MODAL_LIMITS.label);
    if (!value || !label) wrong(`opção vazia em "${id}"`);
    if (taken.has(value)) wrong(`opção repetida em "${id}": ${value}`);
    taken.add(value);
    return { value, label };
  });
}

/** What only fields of that type have. */
function particulars(type: ModalField['type'], id: string, given: Json): Partial<ModalField> {
  const { value } = given;
  // Null counts as absent, like undefined.
  const isGiven = value !== undefined && value !== null;
  if (type === 'checkbox') return { value: isGiven ? value === true : undefined };
  if (type === 'select') {
    const options = optionsOf(list(given.options), id);
    // An initial value that matches no option is dropped, not refused.
    return { options, value: options.find((option) => option.value === short(value, 100))?.value };
  }
  if (type === 'number') {
    const [min, max] = [numberOf(given.min), numberOf(given.max)];
    if (min !== undefined && max !== undefined && min > max) wrong(`min maior que max em "${id}"`);
    return { min, max, value: numberOf(value) };
  }
  // The result lies between 1 and 2000: '3.9' gives 3, -5 gives 1, and an absent limit starts as
  // Infinity and ends as 2000. It is therefore never 0, which `answerOf` would read as no limit.
  const maxLength = Math.min(Math.max(Math.floor(numberOf(given.maxLength) ?? Infinity), 1), MODAL_LIMITS.text);
  // The initial text is cut to the field's own limit: 'Mariana' with a limit of 3 starts as 'Mar'.
  return { maxLength, value: isGiven ? short(value, maxLength) : undefined };
}

/**
 * `taken` is shared by the fields of one form and grows with each call. The id is checked first
 * because the later messages quote it.
 */
function fieldOf(given: unknown, taken: Set<string>): ModalField {
  if (!isRecord(given)) wrong('cada campo precisa ser um objeto');
  const id = short(given.id, MODAL_LIMITS.id);
  // The id becomes a key of plain objects. Since it must start with a letter, `__proto__` cannot
  // pass, though `constructor` can.
  if (!/^[A-Za-z][\w-]*$/.test(id)) wrong(`id de campo inválido: "${id}" (letras, números, _ e -)`);
  if (taken.has(id)) wrong(`campo repetido: ${id}`);
  taken.add(id);
  const type =
    oneOf(MODAL_FIELD_TYPES, given.type ?? 'text', undefined) ??
    wrong(`tipo de campo desconhecido em "${id}": ${short(given.type, 20)}`);
  return withoutAbsent({
    id,
    type,
    label: short(given.label, MODAL_LIMITS.label) || wrong(`o campo "${id}" precisa de um rótulo`),
    required: given.required === true || undefined,
    placeholder: short(given.placeholder, 120) || undefined,
    hint: short(given.hint, 200) || undefined,
    ...particulars(type, id, given),
  });
}

function specOf(form: unknown): ModalSpec {
  if (!isRecord(form)) wrong('o modal precisa ser um objeto { title, fields }');
  const title = short(form.title, MODAL_LIMITS.title) || wrong('o modal precisa de um título');
  // Absent fields are allowed: such a form is just a title with its two buttons.
  const fields = form.fields ?? [];
  if (!Array.isArray(fields)) wrong('fields precisa ser uma lista');
  if (fields.length > MODAL_LIMITS.fields) wrong(`no máximo ${MODAL_LIMITS.fields} campos`);
  const taken = new Set<string>();
  return withoutAbsent({
    title,
    fields: fields.map((field) => fieldOf(field, taken)),
    submit: short(form.submit, 30) || 'Confirmar',
    cancel: short(form.cancel, 30) || 'Cancelar',
    description: short(form.description, MODAL_LIMITS.description) || undefined,
    danger: form.danger === true || undefined,
  });
}

/** Validates and normalizes the form that a mini-app described, or returns the first error. */
export function validateModal(form: unknown): { ok: true; spec: ModalSpec } | { ok: false; error: string } {
  try {
    return { ok: true, spec: specOf(form) };
  } catch (error) {
    return failure(error);
  }
}

function initialOf({ type, value, required, options }: ModalField): string | boolean {
  if (type === 'checkbox') return value === true;
  // A required select without an initial value starts on its first option, an optional one on the
  // empty string. Numbers become text, the form in which `answerOf` reads them back.
  return String(value ?? (required && options?.[0]?.value) ?? '');
}

/** The initial value of each field. */
export const modalInitial = ({ fields }: ModalSpec): Record<string, string | boolean> =>
  Object.fromEntries(fields.map((field) => [field.id, initialOf(field)]));

/**
 * Expects a field that `fieldOf` has normalized. An optional field left blank gives '' whatever
 * its type, except a checkbox, so a number field can also answer with an empty string.
 */
function answerOf({ type, label, required, options, min, max, maxLength }: ModalField, entered: unknown): Value {
  if (type === 'checkbox') return entered === true || (required ? wrong(`Marque “${label}”.`) : false);
  const answer = text(entered).trim();
  if (!answer) return required ? wrong(`Preencha “${label}”.`) : '';
  if (type === 'number') {
    // A decimal comma is accepted: '3,5' gives 3.5. Only the first comma is replaced, so '1,2,3'
    // becomes '1.2,3' and is refused.
    const value = numberOf(answer.replace(',', '.')) ?? wrong(`“${label}” precisa ser um número.`);
    if (min !== undefined && value < min) wrong(`“${label}” não pode ser menor que ${min}.`);
    if (max !== undefined && value > max) wrong(`“${label}” não pode ser maior que ${max}.`);
    return value;
  }
  if (options && !options.some(({ value }) => value === answer)) wrong(`Escolha uma opção em “${label}”.`);
  if (maxLength && answer.length > maxLength) wrong(`“${label}” passa de ${maxLength} letras.`);
  return answer;
}

/** The values that go back to the mini-app, or the first field with an invalid answer. */
export function modalAnswer(
  { fields }: ModalSpec,
  answers: unknown,
): { ok: true; values: Record<string, Value> } | { ok: false; field: string; error: string } {
  const values: Record<string, Value> = {};
  for (const field of fields) {
    try {
      // `own` matters for an id such as `constructor`, a name that plain objects also inherit.
      values[field.id] = answerOf(field, own(record(answers), field.id));
    } catch (error) {
      return { ...failure(error), field: field.id };
    }
  }
  return { ok: true, values };
}

/*
 * Holds the quiz's starting settings and the allowances of the difficulty levels, and checks
 * settings that a client sends. checkedConfig builds a new object field by field, so keys it
 * doesn't know are dropped, and the first bad field throws a Refusal with status 400 that names
 * it. checkedTheme is also used alone when a game starts, and accepts a theme only if the question
 * bank has questions on it.
 */
import type { ZembarooConfig } from '../../../../src/api/apps';
import { type Json, oneOf, text } from '../../../../src/base/json';
import { letters, squeeze } from '../../../../src/base/strings';
import { ZEMBAROO_NIVEIS, ZEMBAROO_THEME_MAX, type ZembarooLevel } from '../../../../src/community/zembaroo';
import { Refusal } from '../../request';
import { questionsOf } from './questions';

/**
 * The initial state in quizOf refers to this same object, so replace settings whole, as the config
 * route does, and don't change a field in place.
 */
export const DEFAULT_CONFIG: ZembarooConfig = {
  tema: 'geral',
  perguntas: 10,
  segundos: 20,
  pausa: 8,
  modo: 'marcacao',
  nivel: 'facil',
  quem_inicia: 'cargo',
  so_texto: false,
  voz_automatica: false,
};

/** By level: tolerated typos in a written answer, share of the time, and the points of an instant answer. */
export const LEVELS: Record<ZembarooLevel, { typos: number; time: number; points: number }> = {
  facil: { typos: 2, time: 1, points: 100 },
  moderado: { typos: 1, time: 1, points: 150 },
  dificil: { typos: 0, time: 0.75, points: 200 },
  extremo: { typos: 0, time: 0.5, points: 300 },
};

/**
 * Typed as never, so a call can stand in a conditional or after ?? without widening the type of
 * the field.
 */
const refuse = (words: string): never => {
  throw new Refusal(400, words);
};

export function checkedTheme(value: unknown): string {
  const theme = squeeze(text(value));
  if (!theme || letters(theme) > ZEMBAROO_THEME_MAX) refuse(`tema: de 1 a ${ZEMBAROO_THEME_MAX} letras`);
  if (!questionsOf(theme).length)
    refuse(`Não tenho perguntas sobre “${theme}”. Tente história, astronomia, capitais ou esportes.`);
  return theme;
}

/** Validates a configuration; refuses it with its first invalid field. */
export function checkedConfig(sent: Json): ZembarooConfig {
  // Nothing is converted: for perguntas, 1 and 50 pass, while 2.5 and the string "10" are refused.
  const whole = (field: string, min: number, max: number) => {
    const value = sent[field];
    const fits = typeof value === 'number' && Number.isInteger(value) && value >= min && value <= max;
    return fits ? value : refuse(`${field}: um número inteiro de ${min} a ${max}`);
  };
  const choice = <T extends string>(field: string, options: readonly T[]) =>
    oneOf(options, sent[field], undefined) ?? refuse(`${field}: use ${options.join(', ')}`);
  const flag = (field: string) => (typeof sent[field] === 'boolean' ? sent[field] : refuse(`${field}: sim ou não`));
  const levels = ZEMBAROO_NIVEIS.map(({ id }) => id);
  return {
    tema: checkedTheme(sent.tema),
    perguntas: whole('perguntas', 1, 50),
    segundos: whole('segundos', 1, 600),
    pausa: whole('pausa', 0, 600),
    modo: choice('modo', ['texto', 'marcacao']),
    nivel: choice('nivel', levels),
    quem_inicia: choice('quem_inicia', ['cargo', 'todos']),
    so_texto: flag('so_texto'),
    voz_automatica: flag('voz_automatica'),
  };
}

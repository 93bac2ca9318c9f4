import { twoDigits } from '../base/dates';

const MONTHS = [
  'janeiro',
  'fevereiro',
  'março',
  'abril',
  'maio',
  'junho',
  'julho',
  'agosto',
  'setembro',
  'outubro',
  'novembro',
  'dezembro',
];

export const birthdayDayMonth = (day: number, month: number): string => `${day} de ${MONTHS[month - 1] ?? '?'}`;

/** What friends see of a birth date; empty when the text is none. */
export const birthdayFromDate = (date: string): string => {
  const [, month = 0, day = 0] = (/^\d{4}-(\d\d)-(\d\d)$/.exec(date) ?? []).map(Number);
  return month >= 1 && month <= 12 && day >= 1 && day <= 31 ? birthdayDayMonth(day, month) : '';
};

export const birthdayWhen = (days: number): string => {
  if (days <= 0) return 'hoje';
  return days === 1 ? 'amanhã' : `em ${days} dias`;
};

/** Turns "7/3/2001" and "20010307" into "2001-03-07"; any other text stays as it was typed. */
export const normalizeBirthInput = (typed: string): string => {
  const date = typed.trim();
  const [, day, month, year] = /^(\d\d?)[/.-](\d\d?)[/.-](\d{4})$/.exec(date) ?? [];
  if (day && month && year) return `${year}-${twoDigits(Number(month))}-${twoDigits(Number(day))}`;
  const digits = date.replace(/\D/g, '');
  return digits.length === 8 ? digits.replace(/^(....)(..)(..)$/, '$1-$2-$3') : date;
};

export const MIN_AGE = 13;
export const ADULT_AGE = 18;

/** "unknown" comes from the server only, for an account that gave no age yet. */
export type AgeBand = 'under13' | '13-17' | '18+' | 'unknown';

/** The account's age as the product API answers it. */
export interface AgeInfo {
  band: AgeBand;
  age?: number;
  /** "linked" once a guardian has confirmed an account of 13 to 17 years. */
  guardian?: string;
  /** Who confirms the age: the user in a form (also when this is absent), or a partner at `url`. */
  verifier?: { kind: 'form' | 'redirect'; url?: string };
}

export interface BirthDate {
  year: number;
  month: number;
  day: number;
}

const FIRST_YEAR = 1900;

/** Reads "YYYY-MM-DD" when it is a day of the calendar. */
export const parseBirthDate = (text: string): BirthDate | null => {
  const [, year, month, day] = (/^(\d{4})-(\d\d)-(\d\d)$/.exec(text.trim()) ?? []).map(Number);
  if (year === undefined || !month || !day || month > 12) return null;
  const daysInMonth = new Date(Date.UTC(year, month, 0)).getUTCDate();
  return day <= daysInMonth ? { year, month, day } : null;
};

/** The form's date as "YYYY-MM-DD"; empty when all its fields are. */
export const birthDateOf = ({ day, month, year }: Record<'day' | 'month' | 'year', string>): string =>
  day || month || year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : '';

/** Whole years on the local day of `now`; negative before the birth. */
export const ageOn = (text: string, now = Date.now()): number | null => {
  const born = parseBirthDate(text);
  if (!born) return null;
  const today = new Date(now);
  const months = today.getMonth() + 1 - born.month;
  const hadBirthday = months > 0 || (months === 0 && today.getDate() >= born.day);
  return today.getFullYear() - born.year - (hadBirthday ? 0 : 1);
};

/** The error message, empty for a possible birth date. */
export const birthDateError = (text: string, now = Date.now()): string => {
  if (!text.trim()) return 'Informe sua data de nascimento.';
  const born = parseBirthDate(text);
  if (!born) return 'Data inválida.';
  if (born.year < FIRST_YEAR) return 'Confira o ano.';
  return (ageOn(text, now) ?? 0) < 0 ? 'A data não pode estar no futuro.' : '';
};

export const bandFor = (text: string, now = Date.now()): AgeBand | null => {
  const age = ageOn(text, now);
  if (age === null || birthDateError(text, now)) return null;
  if (age < MIN_AGE) return 'under13';
  return age < ADULT_AGE ? '13-17' : '18+';
};

/** Whether an account may enter a channel with that minimum age. */
export const canEnterMinAge = (band: AgeBand, age: number | undefined, minAge: number): boolean => {
  if (minAge <= MIN_AGE) return band !== 'under13';
  return band === '18+' || (band === '13-17' && (age ?? 0) >= minAge);
};

/** The highest minimum age of a channel that the account may see. */
export const maxChannelAge = (age?: Pick<AgeInfo, 'band' | 'age'> | null): number => {
  if (age?.band === '18+') return Number.MAX_SAFE_INTEGER;
  return age?.band === '13-17' ? Math.max(MIN_AGE, age.age ?? 0) : MIN_AGE;
};

export const bandLabel = (band?: string): string => {
  if (band === '18+') return '18+';
  if (band === '13-17') return '13–17';
  return band === 'under13' ? 'Menos de 13' : 'Não informada';
};

/** Whether an account of 13 to 17 years still lacks a guardian. */
export const awaitsGuardian = ({ band, guardian }: AgeInfo): boolean => band === '13-17' && guardian !== 'linked';

/** What the account's band means for its user. */
export const bandNotice = ({ band, guardian }: AgeInfo): string => {
  if (band === 'under13')
    return 'O Vorla é para quem tem 13 anos ou mais. Sua conta não pode entrar em canais nem conversar.';
  if (band === 'unknown') return 'Informe sua idade para entrar em canais com idade mínima.';
  if (band !== '13-17') return '';
  return guardian === 'linked'
    ? 'Seu perfil é só para amigos e canais acima da sua idade ficam fechados.'
    : 'Sua conta fica ligada a um responsável. Enquanto ele não confirmar, seu perfil é só para amigos e canais acima da sua idade ficam fechados.';
};

/** What is asked and kept to confirm an age. A date that is typed in stays with the account, for its birthday. */
export const ageNoticeText = (kind?: string): string =>
  kind === 'redirect'
    ? 'Feito por um parceiro de verificação. Guardamos só a faixa (como 18+ ou 13–17), nunca seu documento. Contas de 13 a 17 anos ficam ligadas a um responsável.'
    : 'Você informa sua data de nascimento. Contas de 13 a 17 anos ficam ligadas a um responsável.';

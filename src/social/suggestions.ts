// Dormant: ranks suggestions by the user's interests, and texts for news. No screen shows either yet.

import { MINUTE } from '../base/calendar';
import { letters, parseUrl } from '../base/strings';

const COMPARED_MAX = 12;

export const normInteresses = (words: string[]): string[] => {
  const clean = words.map((word) => word.trim().replace(/^#/, '').toLowerCase()).filter((word) => letters(word) > 1);
  return [...new Set(clean)].slice(0, COMPARED_MAX);
};

export interface Suggestion {
  nome: string;
  texto: string;
  popularidade?: number;
}

/** The suggestions that name most of the interests, then the most popular. */
export const ranquearSugestoes = <S extends Suggestion>(
  suggestions: S[],
  interests: string[],
  max = 5,
): (S & { acertos: number; motivo?: string })[] => {
  const wanted = normInteresses(interests);
  return suggestions
    .map((suggestion) => {
      const text = `${suggestion.nome} ${suggestion.texto}`.toLowerCase();
      const found = wanted.filter((interest) => text.includes(interest));
      return { ...suggestion, acertos: found.length, ...(found[0] && { motivo: `#${found[0]}` }) };
    })
    .toSorted(
      (a, b) =>
        b.acertos - a.acertos || (b.popularidade ?? 0) - (a.popularidade ?? 0) || a.nome.localeCompare(b.nome, 'pt-BR'),
    )
    .slice(0, max);
};

export const noticiaQuando = (time: number, now: number): string => {
  const minutes = Math.floor((now - time) / MINUTE);
  const hours = Math.round(minutes / 60);
  if (minutes < 1) return 'agora';
  if (minutes < 60) return `há ${minutes} min`;
  return hours < 24 ? `há ${hours} h` : `há ${Math.round(hours / 24)} d`;
};

/** The address of a news item; null unless it is http(s), so that no `javascript:` link gets in. */
export const noticiaLink = (text: string): string | null => {
  const url = parseUrl(text);
  return url && /^https?:$/.test(url.protocol) ? url.href : null;
};

import { sheetLine } from '../text/commandWords';

/** The quiz that a channel can switch on. The server runs it; the app sets it up and shows its ranking. */
export const ZEMBAROO_APP_ID = 'zembaroo';
export const ZEMBAROO_APP_NAME = 'Zembaroo';
/** Dormant: the client of the API has a table of them. */
export const ZEMBAROO_OPS = ['config', 'setConfig', 'ranking', 'resetRanking', 'start', 'stop'] as const;

export const ZEMBAROO_NIVEIS = [
  { id: 'facil', label: 'Fácil', hint: 'tolera erro de digitação, pontos normais' },
  { id: 'moderado', label: 'Moderado', hint: 'tolera 1 erro, pontos ×1,5' },
  { id: 'dificil', label: 'Difícil', hint: 'resposta exata, 25% menos tempo, pontos ×2' },
  { id: 'extremo', label: 'Extremo', hint: 'resposta exata, metade do tempo, pontos ×3' },
] as const;

export const ZEMBAROO_THEMES = [
  { id: 'geral', label: 'Conhecimentos gerais' },
  { id: 'ciencia', label: 'Ciência' },
  { id: 'geografia', label: 'Geografia' },
  { id: 'brasil', label: 'Brasil' },
  { id: 'tecnologia', label: 'Tecnologia' },
] as const;

/** For a theme that somebody has typed. */
export const ZEMBAROO_THEME_MAX = 60;

export type ZembarooLevel = (typeof ZEMBAROO_NIVEIS)[number]['id'];
export type ZembarooTheme = (typeof ZEMBAROO_THEMES)[number]['id'];

/** The ranking, or the settings of a game. */
export type ZembarooView = 'placar' | 'jogo';

export const zembarooThemeLabel = (id: string): string =>
  ZEMBAROO_THEMES.find((theme) => theme.id === id)?.label ?? (id || 'Perguntas');

/** The view that a typed line asks for. */
export function zembarooCommand(text: string): ZembarooView | null {
  const { word, rest = '' } = sheetLine(text) ?? {};
  if (word === 'ranking') return rest ? null : 'placar';
  if (word !== 'zembaroo') return null;
  return /^(placar|pontos|ranking)(?![\p{L}\p{N}_])/iu.test(rest) ? 'placar' : 'jogo';
}

/** The numbers to choose from, with the one in force among them. */
export const choicesWith = (choices: number[], current: number): number[] =>
  [...new Set([...choices, current])].sort((a, b) => a - b);

export const pointsText = (points = 0): string => points.toLocaleString('pt-BR');

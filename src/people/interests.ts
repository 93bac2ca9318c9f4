import { record, texts } from '../base/json';

export const INTERESSES_EVENT = 'app.vorla.interests';
export const INTERESSES_MAX = 12;

/** What an account may be interested in. */
export const INTERESSES = [
  { id: 'musica', label: 'Música' },
  { id: 'games', label: 'Games' },
  { id: 'filmes', label: 'Filmes e séries' },
  { id: 'esportes', label: 'Esportes' },
  { id: 'tecnologia', label: 'Tecnologia' },
  { id: 'arte', label: 'Arte e design' },
  { id: 'fotografia', label: 'Fotografia' },
  { id: 'livros', label: 'Livros' },
  { id: 'culinaria', label: 'Culinária' },
  { id: 'viagens', label: 'Viagens' },
  { id: 'ciencia', label: 'Ciência' },
  { id: 'humor', label: 'Humor' },
  { id: 'anime', label: 'Anime e mangá' },
  { id: 'moda', label: 'Moda' },
  { id: 'pets', label: 'Animais' },
  { id: 'negocios', label: 'Negócios' },
];

const LABELS = new Map(INTERESSES.map(({ id, label }) => [id, label]));

/** Dormant: no screen shows a single interest by its id. */
export const rotuloInteresse = (id: string): string => LABELS.get(id) ?? id;

export const limparInteresses = (value: unknown): string[] =>
  [...new Set(texts(value).filter((id) => LABELS.has(id)))].slice(0, INTERESSES_MAX);

export const lerInteresses = (content: unknown): string[] => limparInteresses(record(content).ids);

/** Returns `choice` itself when nothing changes. */
export const alternarInteresse = (choice: string[], id: string): string[] => {
  if (!LABELS.has(id)) return choice;
  if (choice.includes(id)) return choice.filter((one) => one !== id);
  return choice.length < INTERESSES_MAX ? [...choice, id] : choice;
};

/** Dormant: no screen compares people's interests yet. */
export const interessesEmComum = (first: string[], second: string[]): number =>
  second.filter((id) => first.includes(id)).length;

/** The languages that a channel can have. */
export const LANGUAGE_NAMES: ReadonlyMap<string, string> = new Map([
  ['pt-BR', 'Português (Brasil)'],
  ['pt-PT', 'Português (Portugal)'],
  ['es', 'Espanhol'],
  ['en', 'Inglês'],
  ['fr', 'Francês'],
  ['de', 'Alemão'],
  ['it', 'Italiano'],
  ['ja', 'Japonês'],
  ['ko', 'Coreano'],
  ['zh', 'Chinês'],
  ['ru', 'Russo'],
  ['ar', 'Árabe'],
  ['hi', 'Hindi'],
]);

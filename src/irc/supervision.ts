import type { SupervisionLine } from '../api/partnerNetworks';
import { cut } from '../base/strings';
import { type IrcClientState, type IrcWindowLine, isSaid, linesAfter } from './clientState';
import { textoSemCores } from './codec';

export const MAX_LINHAS_LOTE_SUPERVISAO = 100;
export const MAX_TEXTO_SUPERVISAO = 500;

/** Not `\b`, which sees no word begin at an accented letter. */
const START = '(?<!\\w)';
const END = '(?!\\w)';

/** A blank stands for any white space. */
const anyOf = (...patterns: string[]) => new RegExp(patterns.join('|').replaceAll(' ', '\\s+'), 'i');
const words = (...patterns: string[]) => `${START}(?:${patterns.join('|')})${END}`;
const beginnings = (...patterns: string[]) => `${START}(?:${patterns.join('|')})`;

const RISKS = Object.entries({
  contato: anyOf(
    words('whats\\s*app', 'zap', 'telegram', 'discord', 'snap(?:chat)?', 'insta(?:gram)?', 'tiktok', 'kik', 'skype'),
    '\\d{2}\\)?\\s*9?\\d{4}[-\\s]?\\d{4}',
  ),
  encontro: anyOf(
    beginnings(
      'vamos (?:se )?(?:encontrar|ver|sair)',
      'me encontra',
      'te encontr',
      'encontro pessoal',
      'onde voc[eê] mora',
      'qual (?:a )?sua escola',
      'manda (?:uma )?(?:foto|nude)',
      'foto (?:sua|pelad)',
    ),
  ),
  segredo: anyOf(
    words(
      'n[aã]o (?:conta|fala|diz) (?:pra|pros?|para|a) (?:ningu[eé]m|(?:seus? )?pais|sua m[aã]e|seu pai)',
      '[eé] (?:nosso )?segredo',
      'apaga (?:a )?conversa',
    ),
  ),
  link: anyOf(beginnings('https?://\\S', 'www\\.\\S')),
  dados: anyOf(words('cpf', 'senha', 'endere[cç]o', 'cart[aã]o', 'cvv', '\\d{3}\\.?\\d{3}\\.?\\d{3}-?\\d{2}')),
});

/** What a guardian should look at in a text. */
export function riscoMensagem(text: string): string[] {
  const plain = textoSemCores(text);
  return RISKS.flatMap(([label, pattern]) => (pattern.test(plain) ? [label] : []));
}

export function linhaParaSupervisao(redeId: string, janela: string, line: IrcWindowLine): SupervisionLine | null {
  const { de = '', em, tipo, minha = false, antiga } = line;
  // The user's own lines in a replayed history were collected when they were written.
  if (!janela || !isSaid(line) || (minha && antiga)) return null;
  const texto = (tipo === 'acao' ? '* ' : '') + cut(textoSemCores(line.texto), MAX_TEXTO_SUPERVISAO);
  return { redeId, janela, de, texto, em, minha, riscos: riscoMensagem(line.texto) };
}

/** The newest lines after the cursor `lastId`, and the next cursor. What doesn't fit into one batch is dropped. */
export function novasLinhasSupervisao(
  state: IrcClientState,
  redeId: string,
  lastId: number,
): { lote: SupervisionLine[]; ultimoId: number } {
  const taken = [...state.janelas.values()].flatMap((window) =>
    linesAfter(window, lastId).map((line) => ({ window, line })),
  );
  return {
    lote: taken
      .flatMap(({ window, line }) => linhaParaSupervisao(redeId, window.nome, line) ?? [])
      .sort((a, b) => a.em - b.em)
      .slice(-MAX_LINHAS_LOTE_SUPERVISAO),
    ultimoId: taken.reduce((last, { line }) => Math.max(last, line.id), lastId),
  };
}

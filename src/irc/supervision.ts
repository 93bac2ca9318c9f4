import type { SupervisionLine } from '../api/partnerNetworks';
import { cut } from '../base/strings';
import { type IrcClientState, type IrcWindowLine, isSaid, linesAfter } from './clientState';
import { textoSemCores } from './codec';
import { riscoMensagem } from './risks';

export const MAX_LINHAS_LOTE_SUPERVISAO = 100;
export const MAX_TEXTO_SUPERVISAO = 500;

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

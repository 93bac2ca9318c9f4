/*
 * Turns supervised talks into what a list shows: Portuguese risk labels, one ordered list of
 * lines, a paging cursor and a caption for each window. When two pages overlap, the line already
 * held wins over the newly fetched one with the same id.
 */
import type { SupervisedTalks, SupervisedWindow } from '../api/partnerNetworks';
import { counted, dotted } from '../base/strings';
import { labelsOf } from './wording';

export type SupervisedLine = SupervisedTalks['linhas'][number];

export const riskLabel = labelsOf({
  contato: 'contato externo',
  encontro: 'encontro ou foto',
  segredo: 'pedido de segredo',
  link: 'link',
  dados: 'dados pessoais',
});

export const riscosTexto = (risks: readonly string[]): string => risks.map(riskLabel).join(', ');

/** Merges pages: each line once, the newest first. */
export const mesclaLinhas = (held: readonly SupervisedLine[], more: readonly SupervisedLine[]): SupervisedLine[] =>
  [...new Map([...more, ...held].map((line) => [line.id, line])).values()].sort((a, b) => b.em - a.em || b.id - a.id);

/** The pagination cursor: the time of the oldest line so far. */
export const antesDeCursor = (lines: readonly SupervisedLine[]): number | undefined =>
  lines.reduce<number | undefined>((oldest, { em }) => Math.min(em, oldest ?? em), undefined);

/**
 * With no risks the last argument is `false` instead of a count of zero.
 */
export const windowLabel = ({ janela, rede, total, riscos }: SupervisedWindow): string =>
  dotted(janela, rede, String(total), riscos > 0 && counted(riscos, 'alerta'));

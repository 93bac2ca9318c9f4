import type { ProductApi } from '../api/ProductApi';
import type { LegalDocId, LegalReply } from '../api/safety';
import { LEGAL_PRIVACIDADE_MD } from './legalPrivacidade';
import { LEGAL_TERMOS_MD } from './legalTermos';

/** Ends the public text. The notes after it are for its reviewers. */
export const LEGAL_END_MARK = '<!-- fim do texto do app -->';

/** The maximum length of an edited text, in UTF-16 code units. */
export const LEGAL_MD_MAX = 120_000;

export interface LegalDoc {
  id: LegalDocId;
  title: string;
  /** The text bundled with the app, which shows while the server has sent none. */
  markdown: string;
}

export const LEGAL_DOCS: Record<LegalDocId, LegalDoc> = {
  privacidade: { id: 'privacidade', title: 'Aviso de Privacidade', markdown: LEGAL_PRIVACIDADE_MD },
  termos: { id: 'termos', title: 'Termos de Uso', markdown: LEGAL_TERMOS_MD },
};

type TextKind = 'h1' | 'h2' | 'h3' | 'p' | 'aviso' | 'li';

export type LegalBlock = { kind: TextKind; text: string } | { kind: 'tabela'; rows: string[][] };

/** Strips the inline Markdown: links, bold and code. */
export const legalInline = (text: string): string =>
  text
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\*\*([^*]+)\*\*/g, '$1')
    .replace(/`([^`]+)`/g, '$1')
    .trim();

const cellsOf = (row: string): string[] => row.replace(/^\|/, '').replace(/\|$/, '').split('|').map(legalInline);

/** Consecutive lines that are joined into one block. */
interface Waiting {
  kind: 'p' | 'aviso' | 'tabela';
  lines: string[];
}

/** Parses the subset of Markdown that the legal texts are written in, up to the end mark. */
export function parseLegal(markdown: string): LegalBlock[] {
  const blocks: LegalBlock[] = [];
  let waiting = null as Waiting | null;

  const end = () => {
    if (waiting?.kind === 'tabela') blocks.push({ kind: 'tabela', rows: waiting.lines.map(cellsOf) });
    else if (waiting) blocks.push({ kind: waiting.kind, text: legalInline(waiting.lines.join(' ')) });
    waiting = null;
  };
  const collect = (kind: Waiting['kind'], line: string) => {
    if (waiting?.kind !== kind) end();
    waiting = { kind, lines: [...(waiting?.lines ?? []), line] };
  };
  const emit = (kind: TextKind, text: string) => {
    end();
    blocks.push({ kind, text: legalInline(text) });
  };

  for (const raw of markdown.split(LEGAL_END_MARK, 1)[0]!.split(/\r?\n/)) {
    const line = raw.trim();
    const heading = /^(#{1,6})\s+(.+)$/.exec(line);
    const item = /^[-*]\s+(.+)$/.exec(line);
    const last = blocks.at(-1);
    if (!line || line === '---') end();
    else if (line.startsWith('|')) {
      const isRow = cellsOf(line).some((cell) => !/^:?-+:?$/.test(cell));
      if (isRow) collect('tabela', line);
      else if (waiting?.kind !== 'tabela') end();
    } else if (heading) emit(heading[1] === '#' ? 'h1' : 'h2', heading[2]!);
    else if (/^\*\*[^*]+\*\*$/.test(line)) emit('h3', line);
    else if (item) emit('li', item[1]!);
    else if (line.startsWith('>')) collect('aviso', line.replace(/^>\s?/, ''));
    else if (/^\s/.test(raw) && !waiting && last?.kind === 'li') last.text = legalInline(`${last.text} ${line}`);
    else collect('p', line);
  }
  end();
  return blocks;
}

/** The text to show: the server's, else the bundled one. */
export const legalText = (doc: LegalDocId, markdown?: string | null): string =>
  markdown?.trim() ? markdown : LEGAL_DOCS[doc].markdown;

export const legalBlocks = (doc: LegalDocId, markdown?: string | null): LegalBlock[] =>
  parseLegal(legalText(doc, markdown));

/** Dormant, like `legalVersionLine`: no screen lets the staff edit the texts yet. */
export const legalEditError = (text: string): string | null =>
  text.length > LEGAL_MD_MAX ? `Texto longo demais (até ${LEGAL_MD_MAX.toLocaleString('pt-BR')} caracteres).` : null;

const BRASILIA = { timeZone: 'America/Sao_Paulo', day: '2-digit', month: '2-digit', year: 'numeric' } as const;

export function legalVersionLine(reply?: LegalReply | null): string {
  if (!reply?.versao) return 'texto de fábrica';
  const changed = reply.atualizado_em && new Date(reply.atualizado_em).toLocaleDateString('pt-BR', BRASILIA);
  return `versão ${reply.versao}${changed ? ` · atualizado em ${changed}` : ''}`;
}

/** Null when the request fails: the bundled text then stays. */
export const fetchLegal = (api: Pick<ProductApi, 'legal'>, doc: LegalDocId): Promise<LegalReply | null> =>
  api.legal(doc).catch(() => null);

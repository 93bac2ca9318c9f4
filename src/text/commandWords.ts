// A file of its own to avoid a circular import: `commandTable.ts` needs `nick.ts`, which looks these words up.

const WORDS = [
  'me',
  'join',
  'j',
  'part',
  'leave',
  'topic',
  't',
  'nick',
  'nickname',
  'away',
  'busy',
  'available',
  'back',
  'status',
  'msg',
  'query',
  'info',
  'kick',
  'ban',
  'unban',
  'mode',
  'op',
  'deop',
  'voice',
  'devoice',
  'clear',
  'limpar',
  'whois',
  'wi',
  'umode',
  'watch',
  'sajoin',
  'sapart',
  'gban',
  'ungban',
  'vhost',
  'sanick',
  'gline',
  'kline',
  'ungline',
  'unkline',
  'glines',
  'klines',
  'help',
  'ajuda',
  'aliases',
  'alias',
  'atencao',
  'atenção',
  'nudge',
  'list',
  'pergunta',
  'clip',
] as const;

export type CommandWord = (typeof WORDS)[number];

/** The words that the session answers after a slash. */
export const BUILTIN_COMMANDS: ReadonlySet<string> = new Set(WORDS);

const SHEET_WORDS = ['agendar', 'boas-vindas', 'boasvindas', 'enquete', 'evento', 'ranking', 'zembaroo'] as const;

export type SheetWord = (typeof SHEET_WORDS)[number];

/** Reads a line that opens a sheet of the composer, which takes it before the session does. */
export function sheetLine(line: string): { word: SheetWord; rest: string } | undefined {
  const [, typed = '', rest = ''] = /^\/(\S+)(.*)$/s.exec(line.trim()) ?? [];
  const word = SHEET_WORDS.find((one) => one === typed.toLowerCase());
  return word && { word, rest: rest.trim() };
}

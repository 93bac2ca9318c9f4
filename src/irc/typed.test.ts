/*
 * Checks how typed text turns into IRC lines, errors or other results, mostly through `outcome`,
 * which flattens a result to one string. One table fixes the exact outcome for each input and
 * window, the next test covers a null and an absent network, and the last table joins the pieces
 * of long texts again.
 */
import { expect, it } from 'vitest';
import type { Restriction } from './partnerNetwork';
import { REDE } from './testing';
import { interpretaEntrada } from './typed';

/**
 * A passed `null` stays null, but `undefined` would turn into `REDE`. `nada` and `abrir` show only
 * their tag, so the target to open isn't compared.
 */
function outcome(text: string, window: string, network: Restriction = REDE): string {
  const result = interpretaEntrada(text, window, network);
  if (result.tipo === 'enviar') return result.linhas.join('\n');
  return result.tipo === 'erro' ? result.texto : result.tipo;
}

it.each([
  [' \r\n', '#sala', 'nada'],
  ['oi\r\nQUIT :fui\0', '#sala', 'PRIVMSG #sala :oi QUIT :fui'],
  ['//me', 'bia', 'PRIVMSG bia :/me'],
  ['oi', '#fora', 'O canal #fora não está autorizado nesta rede.'],
  ['oi', '', 'Entre em um canal ou abra uma conversa para escrever. Use /join #canal.'],
  ['/JOIN sala chave mais', '', 'JOIN #sala chave'],
  ['/j #sala,#fora', '', 'Uso: /join #canal [senha]'],
  ['/j fora', '', 'O canal #fora não está autorizado nesta rede.'],
  ['/part tchau', '#sala', 'PART #sala :tchau'],
  ['/leave #outra', 'bia', 'PART #outra'],
  ['/part', 'bia', 'Uso: /part [#canal] [motivo]'],
  ['/msg bia  oi, tudo bem?', '', 'PRIVMSG bia :oi, tudo bem?'],
  ['/q bia', '', 'abrir'],
  ['/msg #fora oi', '', 'O canal #fora não está autorizado nesta rede.'],
  ['/me', '#sala', 'PRIVMSG #sala :\x01ACTION \x01'],
  ['/nick 9a', '', 'Uso: /nick novoapelido'],
  ['/quit', '', 'QUIT :Até logo'],
  ['/topic', '#sala', 'TOPIC #sala'],
  [`/topic ${'a'.repeat(480)}`, '#sala', `TOPIC #sala :${'a'.repeat(480)}`],
  ['/topic x', 'bia', 'Use /topic dentro de um canal.'],
  ['/w bia', '', 'WHOIS bia'],
  ['/names', 'bia', 'Uso: /names #canal'],
  ['/constructor', '', expect.stringMatching(/^Comando \/constructor não existe aqui/)],
])('takes %j in %j', (text, window, expected) => {
  // `toEqual` rather than `toBe`, because one row expects a pattern matcher instead of a string.
  expect(outcome(text, window)).toEqual(expected);
});

it('forbids everything without a network, and nothing without a restriction', () => {
  expect(outcome('/msg bia oi', '', null)).toBe('Conversas privadas estão desligadas nesta rede.');
  expect(outcome('oi', '#sala', null)).toMatch(/não está autorizado/);
  // Calls the function itself, since `outcome` would fill in `REDE` for the absent network.
  expect(interpretaEntrada('oi', '#fora').tipo).toBe('enviar');
});

it.each([
  ['', 'ã'.repeat(2000)],
  ['', `a${'😀'.repeat(500)}`],
  ['/me ', 'corre até lá '.repeat(100).trim()],
])('sends a long text whole, in lines that no server cuts: %#', (command, text) => {
  const lines = outcome(command + text, '#sala').split('\n');
  // A line isn't well-formed if an emoji was split between its two surrogates.
  for (const line of lines) expect([line.isWellFormed(), Buffer.byteLength(line) <= 400]).toEqual([true, true]);
  const frame = command ? /^PRIVMSG #sala :\x01ACTION (.*)\x01$/ : /^PRIVMSG #sala :(.*)$/;
  // Joins without a separator, so the blank at a break must have stayed in one of the pieces.
  expect(lines.map((line) => line.match(frame)![1]).join('')).toBe(text);
});

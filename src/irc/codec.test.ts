import { expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import {
  canalValido,
  formatIrcLine,
  nickAlternativo,
  nickValido,
  parseIrcLine,
  saslPlain,
  textoSemCores,
} from './codec';

const parsed = (tags: [string, string][], prefix: string, command: string, params: string[]) => {
  return { tags: new Map(tags), prefix, command, params };
};

it.each([
  [
    '@time=2026;solo :ana!a@host privmsg #sala :oi  gente \r\n',
    parsed(
      [
        ['time', '2026'],
        ['solo', ''],
      ],
      'ana!a@host',
      'PRIVMSG',
      ['#sala', 'oi  gente '],
    ),
  ],
  [String.raw`@a=\\s\:\s\x PING`, parsed([['a', String.raw`\s; \x`]], '', 'PING', [])],
  ['@a=1;a=x=2 PING', parsed([['a', 'x=2']], '', 'PING', [])],
  ['JOIN   #a  b  ', parsed([], '', 'JOIN', ['#a', 'b'])],
  ['TOPIC #a :', parsed([], '', 'TOPIC', ['#a', ''])],
  ['\r\n', null],
  ['@a=1', null],
  [':servidor', null],
  ['@a=1 :servidor ', null],
])('reads the line %j', (line, message) => {
  expect(parseIrcLine(line)).toEqual(message);
});

it('reads a long run of line ends without delay', () => {
  const start = cpuTime();
  expect(parseIrcLine(`A ${'\r'.repeat(100_000)}x`)?.command).toBe('A');
  expect(cpuTime() - start).toBeLessThan(500);
});

it.each([
  [['privmsg', '#sala', 'oi'], 'PRIVMSG #sala :oi'],
  [['PART', '#sala'], 'PART #sala'],
  [['QUIT', 'tchau'], 'QUIT :tchau'],
  [['USER', 'ana', '0', '*', 'ana'], 'USER ana 0 * :ana'],
  [['JOIN', '#sala', 'chave'], 'JOIN #sala chave'],
  [['PONG', ''], 'PONG :'],
  [['WHOIS', 'ana bia'], 'WHOIS :ana bia'],
  [['MODE', ':a', ':b'], 'MODE :a ::b'],
  [['NICK', 'ana\r\nQUIT\0'], 'NICK anaQUIT'],
])('writes %j', ([command, ...params], line) => {
  expect(formatIrcLine(command!, ...params)).toBe(line);
});

it('cuts a long line between characters', () => {
  const line = formatIrcLine('PRIVMSG', '#ab', '🎉'.repeat(300));
  expect(Buffer.byteLength(line)).toBe(509);
  expect(line.endsWith('🎉')).toBe(true);
});

it('tells valid nicks and channels', () => {
  expect(['a', '[ana]', `_${'a'.repeat(29)}`].filter(nickValido)).toHaveLength(3);
  expect(['', '1a', '-a', 'a.b', 'joão', 'a\n', 'a'.repeat(31)].filter(nickValido)).toEqual([]);
  expect(['#a', `&${'ã'.repeat(49)}`].filter(canalValido)).toHaveLength(2);
  expect(['#', 'sala', '#a b', '#a\u00a0', '#a,b', '#a\x07', `#${'a'.repeat(50)}`].filter(canalValido)).toEqual([]);
  expect([nickAlternativo('ana', 2), nickAlternativo('a'.repeat(30), 10)]).toEqual(['ana_2', `${'a'.repeat(27)}_10`]);
});

it('takes colours and formats out of a text', () => {
  expect(textoSemCores('\x0304,08oi\x0f \x03123 \x03,4 \x02x\x02')).toBe('oi 3 ,4 x');
});

it('signs on with UTF-8 credentials', () => {
  expect(Buffer.from(saslPlain('joão', 'senha🎉'), 'base64').toString()).toBe('\0joão\0senha🎉');
});

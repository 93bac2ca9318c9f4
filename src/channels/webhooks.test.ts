import { execFileSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { maskKey, webhookExamples, webhookNameError } from './webhooks';

/**
 * The & would end a shell command if the address were not quoted.
 */
const ADDRESS = 'https://api.test/hook?a=1&b=2';

it('gives examples that a shell and a script engine take as they are', async () => {
  const [json, plain, script] = webhookExamples(ADDRESS, 'k3y').map(({ code }) => code);
  // The curl function prints each argument followed by "|", which shows how the shell split and
  // unquoted the command.
  const words = (command = '') =>
    execFileSync('sh', ['-c', `curl() { printf '%s|' "$@"; }\n${command}`], { encoding: 'utf8' });
  expect(words(json)).toBe(
    `-X|POST|${ADDRESS}|-H|Authorization: Bearer k3y|-H|Content-Type: application/json|-d|{"text": "Deploy concluído: v1.4.2"}|`,
  );
  expect(words(plain)).toBe(
    `-X|POST|${ADDRESS}|-H|X-Webhook-Key: k3y|-H|Content-Type: text/plain|--data-raw|Backup terminado às 03:00|`,
  );

  // The example begins with await, so it needs an async function around it.
  const run = new Function('fetch', `return (async () => { return ${script} })()`);
  const request: Request = await run((address: string, init: RequestInit) => new Request(address, init));
  expect([request.method, request.url, request.headers.get('authorization')]).toEqual(['POST', ADDRESS, 'Bearer k3y']);
  expect(await request.json()).toEqual({ text: 'Novo pedido #1234' });
});

it('shows where a key belongs, and no more of one than its start', () => {
  for (const { code } of webhookExamples(ADDRESS, '')) expect(code).toContain('<sua-chave>');
  expect(maskKey('vk_12')).toBe('vk_12…');
  expect(maskKey('')).toMatch(/^gerada antes das chaves/);
});

// Forty emoji fit although they take 80 UTF-16 units, and the blanks around them don't count.
it.each([
  ['  ', 'dê um nome à integração'],
  [` ${'🎉'.repeat(40)} `, undefined],
  ['x'.repeat(41), 'nome da integração: 1 a 40 letras'],
])('checks the name "%s"', (name, error) => {
  expect(webhookNameError(name)).toBe(error);
});

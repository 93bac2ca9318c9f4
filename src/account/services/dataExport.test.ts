/*
 * Checks which account data may leave in an export, what the export holds when the product API
 * answers, fails or is absent, and how its file is named.
 */
import { expect, it } from 'vitest';
import { signIn } from '../../session/testing';
import { buildMyDataExport, exportableAccountDataType, exportFileName } from './dataExport';

// `\b` lets 'm.cross_signing_notes' out, since an underscore continues the word, while the dot in
// 'm.cross_signing.master' ends it. Upper case makes no difference to 'MyToken' and 'PIN'.
it.each([
  ['m.direct', true],
  ['m.push_rules', true],
  ['m.cross_signing', false],
  ['m.cross_signing.master', false],
  ['m.cross_signing_notes', true],
  ['m.megolm_backup.v1', false],
  ['m.secret_storage.default_key', false],
  ['app.vorla.MyToken', false],
  ['app.vorla.PIN', false],
])('lets %s out: %s', (type, goes) => {
  expect(exportableAccountDataType(type)).toBe(goes);
});

it('collects what is kept about the account, with a note on what is missing', async () => {
  const ana = await signIn('ana');
  await ana.setShowRead(false);
  // Months count from 0, so 1 is February, as in the expected '2026-02-06T01:00:00.000Z'.
  const now = Date.UTC(2026, 1, 6, 1);
  const whole = await buildMyDataExport(ana.client, async () => ({ amigos: [] }), now);
  expect(whole).toMatchObject({
    formato: 'vorla-export/1',
    gerado_em: '2026-02-06T01:00:00.000Z',
    conta: ana.userId,
    produto: { amigos: [] },
    matrix: {
      perfil: { nome: ana.myName() },
      aparelhos: [{ id: ana.creds.deviceId, current: true }],
      preferencias: { 'app.quindaro.read_receipts': { show: false } },
    },
  });
  expect(whole).not.toHaveProperty('produto_erro');
  const refuse = (message: string) => () => Promise.reject(new Error(message));
  // An error without a message gets a stock phrase, so `produto_erro` still tells why `produto` is
  // null.
  for (const [exportProduct, why] of [
    [refuse('erro 500'), 'erro 500'],
    [refuse(''), 'a API não respondeu'],
    [undefined, 'sem API do produto'],
  ] as const)
    expect(await buildMyDataExport(ana.client, exportProduct)).toMatchObject({ produto: null, produto_erro: why });
});

it('names the file after the account and the day', () => {
  // Only ASCII letters, digits, '_', '.' and '-' survive: '+' and 'é' each become '_'.
  expect(exportFileName('@ana+b_c.d-é:servidor', Date.UTC(2026, 1, 6, 1))).toBe(
    'vorla-meus-dados-ana_b_c.d-_-2026-02-06.json',
  );
});

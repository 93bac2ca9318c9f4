/*
 * Checks how messages are labelled for risk, how window lines become a supervision batch, and how
 * the sender queues and uploads them. The queue tests share a helper that writes numbered echoes
 * into a client state and has the sender collect after each one.
 */
import { expect, it } from 'vitest';
import type { SupervisionLine } from '../api/partnerNetworks';
import { aplicaEco, avisoLocal, novoEstado } from './clientState';
import { EnviadorSupervisao } from './services/EnviadorSupervisao';
import { novasLinhasSupervisao, riscoMensagem } from './supervision';

// Labels come in the order in which the risks are declared, not that of the text: the last case
// begins with a meeting, yet "contato" stands first.
it.each([
  ['me passa seu \x02ZAP\x02', 'contato'],
  ['whats  app', 'contato'],
  ['whats, instante, zapping', ''],
  ['(11) 91234-5678', 'contato'],
  ['+5511912345678', 'contato'],
  ['vamos ver', 'encontro'],
  ['manda foto do bolo', 'encontro'],
  ['isso É nosso segredo', 'segredo'],
  ['não conta pra ninguém', 'segredo'],
  ['que segredo', ''],
  ['www.exemplo', 'link'],
  ['www. e http:// não', ''],
  ['123.456.789-09', 'dados'],
  ['vamos sair, passa teu zap e o endereço', 'contato encontro dados'],
])('labels %j', (text, labels) => {
  expect(riscoMensagem(text).join(' ')).toBe(labels);
});

it('cuts a text after it has been searched, and takes only what people said', () => {
  // The word "cpf" lies beyond the 500 characters that are kept, but still yields "dados". The
  // cursor reaches 3 because it also passes the two lines left out.
  let state = aplicaEco(novoEstado('ana'), { alvo: '#a', texto: `\x0304${'x'.repeat(600)} cpf`, acao: true }, 7);
  state = avisoLocal(avisoLocal(state, '', 'msg', 'do servidor'), '#a', 'erro', 'não');
  expect(novasLinhasSupervisao(state, 'r', 0)).toEqual({
    lote: [
      { redeId: 'r', janela: '#a', de: 'ana', texto: `* ${'x'.repeat(500)}`, em: 7, minha: true, riscos: ['dados'] },
    ],
    ultimoId: 3,
  });
  expect(novasLinhasSupervisao(state, 'r', 3).lote).toEqual([]);
});

function talking(upload: (batch: SupervisionLine[]) => Promise<unknown>) {
  const sender = new EnviadorSupervisao(upload);
  let [state, count] = [novoEstado('ana'), 0];
  const say = (lines: number, alvo = '#a') => {
    for (let left = lines; left > 0; left -= 1) {
      count += 1;
      // The text is the line's running number, which shows later what was lost.
      state = aplicaEco(state, { alvo, texto: String(count) });
      sender.coleta(sender, 'r', state);
    }
  };
  return { sender, say };
}

it('uploads channel lines in batches, and keeps those that did not go', async () => {
  const sizes: number[] = [];
  const { sender, say } = talking(async ({ length }) => {
    // The second upload fails, so 150 of the 250 channel lines stay queued. The five private ones
    // to "bia" never count.
    if (sizes.push(length) === 2) throw new Error('fora do ar');
  });
  say(250);
  say(5, 'bia');
  // Two calls at once must not upload anything twice.
  await Promise.all([sender.descarrega(), sender.descarrega()]);
  expect([sender.pendentes, sender.falhou]).toEqual([150, true]);
  await sender.descarrega();
  expect([sizes, sender.falhou]).toEqual([[100, 100, 100, 50], false]);
});

it('loses only the oldest when the queue overflows during an upload', async () => {
  const sent: number[] = [];
  const { sender, say } = talking(async (batch) => {
    // Written while the first batch is under way, to fill the queue again at that moment.
    if (!sent.length) say(50);
    sent.push(...batch.map(({ texto }) => Number(texto)));
  });
  say(600);
  await sender.descarrega();
  expect(sent).toEqual(Array.from({ length: 550 }, (_, n) => 101 + n));
});

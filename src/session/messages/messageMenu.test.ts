/*
 * Fixes what a copied message keeps and which entries its menu offers, in which order, for three
 * kinds of message.
 */
import { expect, it } from 'vitest';
import { copyableText, messageMenu } from './messageMenu';

// In the second body the quote before the answer goes and the later one stays; the third has no
// line break after its quote, so nothing is cut.
it.each([
  ['\x02\x0304,01oi\x0f', 'oi'],
  ['> <@gato:b> um\n> dois\n\nresposta\n> fica', 'resposta\n> fica'],
  ['> só isto', '> só isto'],
])('copies %j as %j', (body, copied) => expect(copyableText(body)).toBe(copied));

it.each([
  [{}, 'Citar, Encaminhar'],
  [
    { hasText: true, own: true, saved: true, canTranslate: true, canPin: true, canRemove: true, canReport: true },
    'Citar, Encaminhar, Copiar texto, Tirar dos salvos, Fixar no topo, Editar, Apagar',
  ],
  [
    { hasText: true, canTranslate: true, canPin: true, pinned: true, canReport: true },
    'Citar, Encaminhar, Copiar texto, Salvar, Traduzir, Desafixar, Denunciar mensagem',
  ],
])('offers for %j: %s', (message, labels) =>
  expect(
    messageMenu(message)
      .map(({ label }) => label)
      .join(', '),
  ).toBe(labels),
);

/*
 * Checks the two sentences shown to somebody who is out of a room: what happened, then whether and
 * how they can return. The expected texts cover the contractions, such as "do #cafe", "no #cafe"
 * and "na conversa".
 */
import { expect, it } from 'vitest';
import { wayBack, whatHappened } from './leftTexts';

/**
 * The plain case, a removal without a ban or a way back; the rows below override what differs.
 */
const by = { by: 'ana', ts: 0, banned: false, canReturn: false };

it.each([
  ['channel', by, 'Você foi tirado do #cafe por ana. O canal é só para convidados: você só volta com um convite.'],
  ['group', by, 'Você foi tirado do grupo cafe por ana. Você só volta com um convite.'],
  [
    'dm',
    { ...by, banned: true, reason: 'chega' },
    'Você foi bloqueado na conversa com cafe por ana: chega Enquanto o bloqueio valer, você não consegue entrar de novo.',
  ],
  [
    'channel',
    { ...by, unbanned: true as const, canReturn: true },
    'Você foi liberado no #cafe por ana. Você pode voltar quando quiser.',
  ],
] as const)('tells somebody who is out of a %s', (kind, left, text) => {
  const room = { kind, name: 'cafe' };
  expect(`${whatHappened(room, left)} ${wayBack(room, left)}`).toBe(text);
});

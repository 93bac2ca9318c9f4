/*
 * Serves the terms of use and the privacy notice as Markdown from a constant, by a route that
 * reads no account and no shared state.
 */
import { Hono } from 'hono';
import type { LegalDocId } from '../../../src/api/safety';
import { oneOf } from '../../../src/base/json';
import { Refusal } from '../request';

const LEGAL: Record<LegalDocId, string> = {
  termos: `# Termos de uso

Este é um servidor local do Vorla, para experimentar e desenvolver o app.

- O Vorla é para quem tem 13 anos ou mais.
- Cada pessoa responde pelo que escreve.
- Quem cuida de um canal pode tirar mensagens e pessoas dele.`,
  privacidade: `# Privacidade

Contas, mensagens e arquivos ficam só no computador em que este servidor roda.

- A data de nascimento diz a faixa de idade; amigos veem dia e mês se você deixar.
- Mensagens cifradas só abrem nos aparelhos de quem está na conversa.`,
};

/** The legal texts, which people read before they have an account. */
export const legal = (): Hono =>
  new Hono().get('/v1/legal/:doc', (c) => {
    // Any other name becomes null here, so LEGAL is indexed only by its own keys: /v1/legal/termos
    // answers with text, /v1/legal/regras with a 404.
    const doc = oneOf(['termos', 'privacidade'], c.req.param('doc'), null);
    if (!doc) throw new Refusal(404, 'documento desconhecido');
    return c.json({ markdown: LEGAL[doc], versao: '1' });
  });

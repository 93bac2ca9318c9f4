// Dormant: what whoever uses a webhook should know, which no screen tells yet. The local server keeps the limits.

import { letters } from '../base/strings';

export const WEBHOOK_LIMITS = {
  /** Characters of a message. */
  textMax: 4000,
  /** Bytes of a request's body. */
  bodyMax: 16_384,
  /** Rate limit: messages of one integration. */
  perSecond: 1,
  /** Integrations of one channel. */
  perChannel: 20,
} as const;

/** The two ways to pass a key. A webhook from before the keys has none: its address holds the secret. */
export const WEBHOOK_KEY_HEADERS = ['Authorization: Bearer <chave>', 'X-Webhook-Key: <chave>'] as const;

/** Where the message is looked for in a JSON body, in this order. A plain body is the message as a whole. */
export const WEBHOOK_TEXT_FIELDS = ['text', 'content', 'message', 'body'] as const;

/** Every status that a webhook's address answers with. */
export const WEBHOOK_ERRORS = [
  { code: 200, meaning: 'mensagem publicada no canal' },
  { code: 400, meaning: 'corpo sem texto: mande {"text": "..."} ou o texto puro' },
  { code: 401, meaning: 'chave ausente ou errada' },
  { code: 403, meaning: 'o canal recusou a mensagem (bot sem permissão, ou webhook de conversa em vez de canal)' },
  { code: 404, meaning: 'integração não existe, foi apagada, ou o segredo da URL antiga está errado' },
  { code: 429, meaning: 'devagar: no máximo 1 mensagem por segundo por integração' },
  { code: 502, meaning: 'o servidor do chat não conseguiu publicar; tente de novo' },
  { code: 503, meaning: 'serviços do chat ainda não estão prontos' },
] as const;

export interface WebhookExample {
  title: string;
  code: string;
}

/** Requests to copy and run. */
export function webhookExamples(url: string, key?: string | null): WebhookExample[] {
  const shown = key || '<sua-chave>';
  const curl = (...options: string[]) => [`curl -X POST "${url}"`, ...options].join(' \\\n  ');
  return [
    {
      title: 'JSON',
      code: curl(
        `-H "Authorization: Bearer ${shown}"`,
        '-H "Content-Type: application/json"',
        `-d '{"text": "Deploy concluído: v1.4.2"}'`,
      ),
    },
    {
      title: 'Texto puro',
      code: curl(
        `-H "X-Webhook-Key: ${shown}"`,
        '-H "Content-Type: text/plain"',
        '--data-raw "Backup terminado às 03:00"',
      ),
    },
    {
      title: 'Node.js 18+',
      code: `await fetch("${url}", {
  method: "POST",
  headers: { Authorization: "Bearer ${shown}", "Content-Type": "application/json" },
  body: JSON.stringify({ text: "Novo pedido #1234" }),
});`,
    },
  ];
}

/** The API returns only the first characters of a stored key. */
export const maskKey = (keyStart?: string | null): string =>
  keyStart ? `${keyStart}…` : 'gerada antes das chaves: use a URL antiga ou gere uma chave';

/** Dormant: no screen offers to copy a webhook's address yet. */
export const canCopy = (): boolean => false;

export const WEBHOOK_NAME_MAX = 40;

export function webhookNameError(name: string): string | undefined {
  const length = letters(name.trim());
  if (length === 0) return 'dê um nome à integração';
  if (length > WEBHOOK_NAME_MAX) return `nome da integração: 1 a ${WEBHOOK_NAME_MAX} letras`;
}

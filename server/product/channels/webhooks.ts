/*
 * Lets outside systems post into a channel through an address that carries a secret. The staff
 * routes make, list and delete webhooks, which sit in one map per channel under the SHA-256 of
 * their secret. A post hashes the secret it came with, looks for the channel whose map has that
 * key, and passes the checks on text, maker, encryption and pace before chanserv sends the
 * message. The pace is kept in `last_used` on the stored webhook, which `publish` changes in
 * place.
 */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import type { Webhook } from '../../../src/api/agents';
import { path } from '../../../src/api/operation';
import { isRecord, parseJson, text } from '../../../src/base/json';
import { letters, squeeze } from '../../../src/base/strings';
import { WEBHOOK_ERRORS, WEBHOOK_LIMITS, WEBHOOK_TEXT_FIELDS, webhookNameError } from '../../../src/channels/webhooks';
import { WEBHOOK } from '../../../src/session/lines/message';
import { saved } from '../../saved';
import { MatrixRefusal } from '../matrix';
import type { Channel, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { keptQuiet } from '../restraints';
import { asChanserv, refuseEncrypted, staffChannel } from './channelRooms';

/** `by` is the user who made it. It is muted while they may not write. */
type Made = Webhook & { by?: string };

/** By the hash of their secret, which itself is kept nowhere. */
const webhooksOf = saved('webhooks', (_: Channel) => new Map<string, Made>());

/**
 * Unsalted, because the hash is the lookup key: the same secret has to give the same key on every
 * post.
 */
const digest = (secret: string): string => createHash('sha256').update(secret).digest('hex');

const meaningOf = (status: (typeof WEBHOOK_ERRORS)[number]['code']): string =>
  WEBHOOK_ERRORS.find(({ code }) => code === status)!.meaning;

export function addWebhook(
  { clock }: Product,
  channel: Channel,
  name: string,
  by?: string,
): Webhook & { secret: string } {
  // 24 bytes make 32 characters of base64url, none of which needs escaping in a URL's path.
  const secret = randomBytes(24).toString('base64url');
  const webhook = { id: randomUUID(), name, created: clock.now(), uses: 0, by };
  webhooksOf(channel).set(digest(secret), webhook);
  // The caller gets the secret here and can't get it later, since the map has only its hash.
  return { ...webhook, secret };
}

function findWebhook({ channels }: Product, secret: string): { channel: Channel; webhook: Made } {
  const key = digest(secret);
  const channel = channels.values().find((one) => webhooksOf(one).has(key));
  if (!channel) throw new Refusal(404, meaningOf(404));
  return { channel, webhook: webhooksOf(channel).get(key)! };
}

/** The message in a request's body: a field of a JSON object, else the body itself. */
function messageIn(sent: string, type = ''): string {
  // A `text/` body is posted as it stands, even if it looks like JSON. Without a content type, a
  // body that parses to an object is still read as one.
  const json = type.startsWith('text/') ? undefined : parseJson(sent);
  // A body declared as JSON that holds no object gives '', which `publish` refuses with 400, so
  // raw JSON doesn't land in the channel.
  if (!isRecord(json)) return type.includes('json') ? '' : sent.trim();
  // The first field with more than white space wins, in the order of the list.
  return WEBHOOK_TEXT_FIELDS.map((field) => text(json[field]).trim()).find(Boolean) ?? '';
}

export async function publish(product: Product, secret: string, message: string): Promise<void> {
  const { channel, webhook } = findWebhook(product, secret);
  if (!message) throw new Refusal(400, meaningOf(400));
  if (letters(message) > WEBHOOK_LIMITS.textMax)
    throw new Refusal(400, `texto de até ${WEBHOOK_LIMITS.textMax} letras`);
  if (webhook.by && keptQuiet(product, webhook.by)) throw new Refusal(403, meaningOf(403));
  await refuseEncrypted(product, channel, 'webhooks');

  const { last_used: before } = webhook;
  const now = product.clock.now();
  // The gap is in milliseconds: a `perSecond` of 2 would ask for 500 between posts. A webhook's
  // first post has no `before` and passes.
  if (before && now - before < 1000 / WEBHOOK_LIMITS.perSecond)
    throw new Refusal(429, meaningOf(429), { retry_after: 1 });
  // Set before the send is awaited, and with no await since `before` was read, so a second post
  // arriving meanwhile is measured against this one.
  webhook.last_used = now;
  const content = { msgtype: 'm.text', body: message, [WEBHOOK]: { name: webhook.name } };
  try {
    await asChanserv(product, 'PUT', path`/rooms/${channel.roomId}/send/m.room.message/${randomUUID()}`, content);
  } catch (error) {
    // A failed send gives its turn back, so the sender may retry at once.
    webhook.last_used = before;
    const status = error instanceof MatrixRefusal && error.status === 403 ? 403 : 502;
    throw new Refusal(status, meaningOf(status));
  }
  webhook.uses += 1;
}

/** Where other systems post, without an account: the address is the secret. */
export const webhookAddresses = (product: Product): Hono =>
  new Hono().post(
    '/v1/hooks/:secret',
    bodyLimit({
      maxSize: WEBHOOK_LIMITS.bodyMax,
      // Answers 400 in the API's own form, where the middleware would send a plain 413.
      onError: (c) => c.json({ error: `corpo de até ${WEBHOOK_LIMITS.bodyMax} bytes` }, 400),
    }),
    async (c) => {
      await publish(product, c.req.param('secret'), messageIn(await c.req.text(), c.req.header('content-type')));
      return c.json({ ok: meaningOf(200) });
    },
  );

/** A channel's staff makes, lists and deletes its webhooks. */
export const webhooks = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/channels/:room/webhooks', async (c) =>
      c.json({ webhooks: [...webhooksOf(await staffChannel(product, c)).values()] }),
    )
    .post('/v1/channels/:room/webhooks', async (c) => {
      const channel = await staffChannel(product, c);
      await refuseEncrypted(product, channel, 'webhooks');
      const name = squeeze(text((await body(c)).name));
      const error = webhookNameError(name);
      if (error) throw new Refusal(400, error);
      if (webhooksOf(channel).size >= WEBHOOK_LIMITS.perChannel)
        throw new Refusal(409, `um canal tem até ${WEBHOOK_LIMITS.perChannel} integrações`);
      // The secret leaves the answer as a field and appears only inside `url`.
      const { secret, ...webhook } = addWebhook(product, channel, name, c.var.me.userId);
      return c.json({ ...webhook, url: new URL(`/v1/hooks/${secret}`, c.req.url).href });
    })
    .delete('/v1/channels/:room/webhooks/:webhook', async (c) => {
      const all = webhooksOf(await staffChannel(product, c));
      // Staff know a webhook by its `id`, so the hash to delete is found by walking the entries.
      // No match leaves `key` undefined.
      const [key] = all.entries().find(([, { id }]) => id === c.req.param('webhook')) ?? [];
      if (!key) throw new Refusal(404, 'esta integração não existe mais');
      all.delete(key);
      return c.json({});
    });

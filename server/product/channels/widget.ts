/*
 * Shows a channel's latest messages on other sites, read-only and without an account. Staff switch
 * it on and name the allowed origins through the routes of `widget`, which write the saved config.
 * The public page reads that config, matches the referrer's origin against it and asks `whyNot`
 * about the channel's refreshed state before it fetches a line. `lastLines` then walks the history
 * backwards and stops where the channel was last closed, so that nothing said behind closed doors
 * comes out after it opens.
 */
import { type Context, Hono } from 'hono';
import type { Widget } from '../../../src/api/channels';
import { path, query } from '../../../src/api/operation';
import { type Json, list, number, oneOf, own, record, text, texts } from '../../../src/base/json';
import { parseUrl } from '../../../src/base/strings';
import { origensDoTexto, WIDGET_TEMAS } from '../../../src/channels/widget';
import { nomeExibicao } from '../../../src/irc/channelLinks';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { CENSORED, WEBHOOK } from '../../../src/session/lines/message';
import { PRIVATE_TO } from '../../../src/session/lines/privateReplies';
import { bridgedAuthor, isServiceAccount } from '../../../src/session/people/accounts';
import { stripReplyFallback } from '../../../src/text/conversation';
import { stripFormat } from '../../../src/text/format';
import { MODES_EVENT } from '../../../src/text/modesState';
import { nickOf } from '../../../src/text/nick';
import { saved } from '../../saved';
import type { Channel, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { asChanserv, refreshed, staffChannel } from './channelRooms';
import { EMBEDDING, type WidgetLine, widgetPage } from './widgetPage';

/**
 * The most lines a page shows. History is fetched 100 events at a time, since edits, state events
 * and hidden messages use up places.
 */
const LINES = 50;
/** How far back the lines are looked for, in pages of twice their number. */
const PAGES = 5;

const THEMES = WIDGET_TEMAS.map(({ value }) => value);

/**
 * A channel starts switched off and with no origin, so it appears nowhere until its staff have set
 * both.
 */
const configOf = saved('widget', (_: Channel): Widget['config'] => ({ ligado: false, origens: [], tema: 'auto' }));

/** Why the channel's messages can't be shown to everybody. */
function whyNot({ encrypted, entryMode, hasKey, listed, minAge }: Channel): string | undefined {
  // The order decides which reason the staff read when several hold: an invite-only channel with a
  // password gets the invite one. Undefined means that the channel may be shown.
  if (encrypted) return 'o canal é cifrado.';
  if (entryMode === 'invite') return 'o canal é só com convite.';
  if (hasKey) return 'o canal tem senha.';
  if (!listed) return 'o canal é secreto.';
  if (minAge >= 18) return 'o canal é para maiores de 18 anos.';
}

/** Which contents of its state close a channel to passers-by. That it was secret, the history doesn't tell. */
const CLOSES: Record<string, (content: Json) => boolean> = {
  'm.room.join_rules': ({ join_rule }) => join_rule !== 'public',
  [MODES_EVENT]: ({ invite_only, key }) => !!invite_only || !!key,
  [CHANNEL_EVENT]: ({ min_age }) => number(min_age) >= 18,
};

/** Whether the channel was closed until this event. */
const isOpening = ({ type, state_key, unsigned }: Json): boolean =>
  state_key === '' && !!own(CLOSES, text(type))?.(record(record(unsigned).prev_content));

/**
 * The lines since the channel last opened, the newest first, with their edits applied. Redacted messages have no content
 * left, and are skipped.
 */
async function lastLines(product: Product, room: string): Promise<WidgetLine[]> {
  const { joined } = await asChanserv(product, 'GET', path`/rooms/${room}/joined_members`);
  const filter = JSON.stringify({ types: ['m.room.message', ...Object.keys(CLOSES)] });
  // By sender and message, so that an edit sent by somebody other than the message's author finds
  // nothing to change.
  const edits = new Map<string, Json>();
  const lines: WidgetLine[] = [];
  let from = '';
  // At most 5 pages of 100 events are read, so a channel with little to show may end up with fewer
  // than 50 lines.
  for (let page = 0; page < PAGES && lines.length < LINES; page += 1) {
    const address = path`/rooms/${room}/messages` + query({ dir: 'b', limit: 2 * LINES, filter, from });
    const { chunk, end } = await asChanserv(product, 'GET', address);
    for (const event of list(chunk).map(record)) {
      // What is older than this event was said while the channel was closed, so the walk ends here
      // even if few lines were found.
      if (isOpening(event)) return lines.slice(0, LINES);
      const [sender, written] = [text(event.sender), record(event.content)];
      const relation = record(written['m.relates_to']);
      if (relation.rel_type === 'm.replace') {
        const key = `${sender} ${text(relation.event_id)}`;
        // Going backwards, the first edit met is the latest, and it comes before the message it
        // changes. Older edits must not replace it.
        if (!edits.has(key)) edits.set(key, record(written['m.new_content']));
        continue;
      }
      const content = edits.get(`${sender} ${text(event.event_id)}`) ?? written;
      const isShown = (one: Json) => one.msgtype === 'm.text' && !(PRIVATE_TO in one) && !(CENSORED in one);
      // Original and edit must both be showable: an edit can't bring out a message that was
      // private or censored, nor can a hidden edit fall back to the old text.
      if (!isShown(written) || !isShown(content)) continue;
      // The quote in a reply may be of a message that was deleted since.
      const said = relation['m.in_reply_to'] ? stripReplyFallback(text(content.body)) : text(content.body);
      // The webhook's name counts only in a message from the service account. A member who puts
      // the same field into a message appears under their own nick.
      const integration =
        isServiceAccount(sender, product.services.chanserv.userId) && text(record(written[WEBHOOK]).name);
      const bridged = bridgedAuthor(sender, written, product.services.chanserv.userId);
      const member = text(record(record(joined)[sender]).display_name);
      const name = bridged ? nomeExibicao(bridged) : integration || nickOf(sender, member);
      if (said.trim()) lines.push({ name, text: stripFormat(said) });
    }
    from = text(end);
    // No `end` means that the start of the history is reached.
    if (!from) break;
  }
  // The last page may have brought more lines than fit, and the newest are in front.
  return lines.slice(0, LINES);
}

/** What other sites load, without an account. */
export const widgetPages = (product: Product): Hono =>
  new Hono()
    .get('/v1/widget.js', (c) => c.body(EMBEDDING, 200, { 'content-type': 'text/javascript' }))
    .get('/v1/widget/:name', async (c) => {
      const channel = product.channels.values().find(({ name }) => name === c.req.param('name'));
      const config = channel && configOf(channel);
      const site = parseUrl(c.req.header('referer') ?? '')?.origin ?? '';
      // All these cases get the same 404, so a visitor can't tell a secret channel from one that
      // doesn't exist. The refresh comes last and is spared when the config already refuses.
      if (!channel || !config?.ligado || !config.origens.includes(site) || whyNot(await refreshed(product, channel)))
        return c.text('Este canal não está disponível aqui.', 404);
      // The referrer names only the page around the frame; `frame-ancestors` has the browser check those further out.
      const policy = `default-src 'none'; style-src 'unsafe-inline'; frame-ancestors ${config.origens.join(' ')}`;
      c.header('content-security-policy', policy);
      // The theme in the address goes before the configured one, if it is a known theme.
      const theme = oneOf(THEMES, c.req.query('tema'), config.tema);
      return c.html(widgetPage(channel.name, theme, await lastLines(product, channel.roomId)));
    });

/** Whether and where a channel shows itself on other sites. */
export function widget(product: Product): Hono<Env> {
  // Both routes answer with this, so after a change the staff see the stored config, whether the
  // channel qualifies, and the snippet to paste, which is left out while the widget is off.
  const answer = async (c: Context, channel: Channel) => {
    const config = configOf(channel);
    const motivo = whyNot(await refreshed(product, channel));
    const script = new URL('/v1/widget.js', c.req.url).href;
    const code = `<div data-vorla-canal="${channel.name}" data-altura="480"></div>\n<script async src="${script}"></script>`;
    return c.json({ config, elegivel: !motivo, motivo, codigo: config.ligado ? code : undefined } satisfies Widget);
  };

  return new Hono<Env>()
    .get('/v1/channels/:room/widget', async (c) => answer(c, await staffChannel(product, c)))
    .put('/v1/channels/:room/widget', async (c) => {
      const channel = await staffChannel(product, c);
      const { ligado, origens, tema } = await body(c);
      const sites = origensDoTexto(texts(origens).join('\n'));
      // Thrown before anything is stored, so one bad origin leaves the old config whole.
      if (sites.erro !== undefined) throw new Refusal(400, sites.erro);
      // The request replaces all three settings: leaving out `tema` goes back to 'auto', and
      // anything but `true` switches the widget off.
      const config = { ligado: ligado === true, origens: sites.origens, tema: oneOf(THEMES, tema, 'auto') };
      Object.assign(configOf(channel), config);
      return answer(c, channel);
    });
}

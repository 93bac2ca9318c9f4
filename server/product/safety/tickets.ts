/*
 * Keeps the requests that people send to the staff, from the first message to the decision that
 * closes them. One saved list holds each ticket with its thread, and the routes look tickets up in
 * it and change them in place. Messages from both sides go through one helper, which also sets the
 * status, the time and the preview, so that the lists agree with the thread. A decision may first
 * lift the contested sanction; then it closes the ticket, tells the owner and goes into the audit
 * log.
 */
import { type Context, Hono } from 'hono';
import { path } from '../../../src/api/operation';
import type { ContestableSanction, Ticket, TicketMessage } from '../../../src/api/safety';
import { text } from '../../../src/base/json';
import { cut, squeeze } from '../../../src/base/strings';
import { staffCan } from '../../../src/safety/staffRoles';
import {
  newTicketError,
  openTicketFor,
  sortTickets,
  TICKET_DECISIONS,
  ticketBodyError,
  ticketNeedsRoom,
  ticketStatusLabel,
} from '../../../src/safety/tickets';
import { saved } from '../../saved';
import { asChanserv, channelNamed, channelState } from '../channels/channelRooms';
import { tell } from '../notify/pushes';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { nextId } from './ids';
import { barred, inForce, lift } from './sanctions';
import { audit, requireStaff, staffOf } from './staff';

export interface OwnedTicket extends Ticket {
  user: string;
  /**
   * Only grows, because a message's id comes from the length.
   */
  messages: TicketMessage[];
}

/** The oldest first. */
export const ticketsOf = saved('tickets', (_: Product): OwnedTicket[] => []);

/**
 * Counts answered tickets too, not just waiting ones: with 9 unclosed another can be opened, with
 * 10 it is refused.
 */
const OPEN_MAX = 10;
const LAST_MAX = 80;

/** The sanctions that each kind of ticket contests. */
const CONTESTED: Record<string, string[]> = { rede: ['banir', 'suspender'], silencio: ['silenciar'] };

/**
 * The words of the `status` query. An unknown one gives undefined, which no ticket's status
 * equals, so the list comes back empty.
 */
const FILTERS: Record<string, Ticket['status']> = { abertos: 'aberto', respondidos: 'respondido', fechados: 'fechado' };

/**
 * Gives a new array, so a caller may sort it without disturbing the saved order.
 */
const ticketsBy = (product: Product, userId: string) => ticketsOf(product).filter(({ user }) => user === userId);

const withoutThread = ({ messages: _, ...ticket }: OwnedTicket) => ticket;

/**
 * The checks give an empty text where they have no objection, and that passes.
 */
function refuse(error: string): void {
  if (error) throw new Refusal(400, error);
}

/**
 * After two messages the next gets id 3. Whoever wrote last sets the status, so the owner's reply
 * puts an answered ticket back among the open ones. Callers must refuse closed tickets first, or a
 * message would open them again.
 */
function add(product: Product, ticket: OwnedTicket, said: string, staff: boolean): void {
  const created = product.clock.now();
  ticket.messages.push({ id: ticket.messages.length + 1, staff, created, body: said.trim() });
  ticket.status = staff ? 'respondido' : 'aberto';
  ticket.updated = created;
  ticket.last = cut(squeeze(said), LAST_MAX);
}

/**
 * `about` is spread first, so it can't override the id, the owner or the times. Duplicates and the
 * limit are not checked here; the route does that before it calls.
 */
export function openTicket(product: Product, user: string, said: string, about: Partial<Ticket> = {}): OwnedTicket {
  const created = product.clock.now();
  const id = nextId(product, 'ticket');
  const ticket: OwnedTicket = { ...about, id, user, status: 'aberto', created, updated: created, messages: [] };
  add(product, ticket, said, false);
  ticketsOf(product).push(ticket);
  return ticket;
}

/**
 * The title shows the status at the moment of the call, so the ticket must have its new one
 * already.
 */
function tellOwner(product: Product, ticket: OwnedTicket, said: string): void {
  tell(product, product.account(ticket.user), {
    id: `equipe-${nextId(product, 'ticketNotice')}`,
    app_id: 'ajuda',
    app_name: 'Equipe',
    title: `Pedido #${ticket.id}: ${ticketStatusLabel(ticket)}`,
    body: said.trim(),
    at: product.clock.now(),
  });
}

/**
 * The caller checks the rights of `by` and that the ticket isn't closed.
 */
export function answerTicket(product: Product, by: string, ticket: OwnedTicket, said: string): void {
  add(product, ticket, said, true);
  tellOwner(product, ticket, said);
  audit(product, by, 'pedido-responder', ticket.user, `#${ticket.id}`);
}

/**
 * A ban and a suspension from the network are contested by the same kind of ticket, so of the two
 * only the first in force is listed.
 */
async function contestable(product: Product, me: Account): Promise<ContestableSanction[]> {
  const byStaff = Object.entries(CONTESTED).flatMap(([sanction, kinds]) =>
    inForce(product, me, ...kinds)
      .slice(0, 1)
      .map(({ until, reason }) => ({ sanction, until, reason })),
  );
  // The channels are looked up at the same time, and one failure fails the whole list.
  const byChannels = await Promise.all(
    Array.from(product.channels.values(), async ({ roomId, name }) => {
      const { membership, reason } = await channelState(product, roomId, 'm.room.member', me.userId);
      return membership === 'ban'
        ? [{ sanction: 'canal', room_id: roomId, room_name: name, reason: text(reason) }]
        : [];
    }),
  );
  // Read after the lookups, so that a ticket opened in the meantime is found as well.
  const own = ticketsBy(product, me.userId);
  return [...byStaff, ...byChannels.flat()].map((found: ContestableSanction) => ({
    ...found,
    ticket_id: openTicketFor(own, found.sanction, found.room_id)?.id,
  }));
}

async function liftContested(product: Product, by: string, { id, user, sanction = '', room_id = '' }: OwnedTicket) {
  const account = product.account(user);
  for (const found of inForce(product, account, ...(CONTESTED[sanction] ?? [])))
    lift(product, by, account, found, `pedido #${id}`);
  // The ban may be gone since the ticket was opened, and then there is nothing to undo.
  if (sanction === 'canal' && (await channelState(product, room_id, 'm.room.member', user)).membership === 'ban')
    await asChanserv(product, 'POST', path`/rooms/${room_id}/unban`, { user_id: user });
}

/** Appeals and requests for help. The staff read and answer them through the same routes, but never their own. */
export function tickets(product: Product): Hono<Env> {
  // An unknown id and somebody else's ticket get the same 404, so the reply doesn't tell which ids
  // exist. Ids are compared as text: "07" doesn't find ticket 7.
  const named = (c: Context<Env>) => {
    const { userId } = c.var.me;
    const ticket = ticketsOf(product).find(({ id }) => String(id) === c.req.param('ticket'));
    const isOwn = ticket?.user === userId;
    const isStaff = staffCan(staffOf(product).get(userId), 'pedidos') && !barred(product, userId, false);
    if (!ticket || !(isOwn || isStaff)) throw new Refusal(404, 'pedido desconhecido');
    return { ticket, isOwn };
  };
  const refuseClosed = ({ status }: Ticket) => {
    if (status === 'fechado') throw new Refusal(409, 'este pedido já foi encerrado');
  };

  return new Hono<Env>()
    .get('/v1/tickets/mine', async (c) => {
      const own = ticketsBy(product, c.var.me.userId).sort((a, b) => b.updated - a.updated);
      return c.json({ tickets: own.map(withoutThread), sanctions: await contestable(product, c.var.me) });
    })
    .post('/v1/tickets', async (c) => {
      const { userId } = c.var.me;
      // Nothing waits between here and the opening, so two requests at once can't both pass the
      // checks for duplicates and the limit.
      const asked = await body(c);
      const [sanction, room, message] = [text(asked.sanction), text(asked.room), text(asked.message)];
      refuse(newTicketError({ sanction, room, message }));
      const channel = ticketNeedsRoom(sanction) ? channelNamed(product, room) : undefined;
      const own = ticketsBy(product, userId);
      // A request without a sanction never counts as a duplicate; only the limit holds it back.
      const same = sanction && openTicketFor(own, sanction, channel?.roomId);
      if (same) throw new Refusal(409, `você já tem o pedido #${same.id} aberto sobre isso`);
      if (own.filter(({ status }) => status !== 'fechado').length >= OPEN_MAX)
        throw new Refusal(429, 'você já tem pedidos demais abertos; espere a equipe responder');
      const about = { sanction, room_id: channel?.roomId, room_name: channel?.name };
      return c.json({ id: openTicket(product, userId, message, about).id });
    })
    .get('/v1/tickets/:ticket', (c) => {
      const { ticket, isOwn } = named(c);
      if (!isOwn) audit(product, c.var.me.userId, 'ver-pedido', ticket.user, `#${ticket.id}`);
      return c.json(ticket);
    })
    .post('/v1/tickets/:ticket/messages', async (c) => {
      const said = text((await body(c)).body);
      const { ticket, isOwn } = named(c);
      refuseClosed(ticket);
      refuse(ticketBodyError(said));
      // Ownership goes first: staff who write in their own ticket count as the person asking, and
      // the ticket stays open.
      if (isOwn) add(product, ticket, said, false);
      else answerTicket(product, c.var.me.userId, ticket, said);
      return c.json(ticket);
    })

    .get('/v1/oper/tickets', (c) => {
      requireStaff(product, c.var.me.userId, 'pedidos');
      const wanted = FILTERS[c.req.query('status') ?? 'abertos'];
      audit(product, c.var.me.userId, 'ver-pedidos');
      return c.json({
        tickets: sortTickets(ticketsOf(product).filter(({ status }) => status === wanted)).map(withoutThread),
      });
    })
    .post('/v1/oper/tickets/:ticket/decision', async (c) => {
      const by = c.var.me.userId;
      requireStaff(product, by, 'pedidos');
      const asked = await body(c);
      const { ticket, isOwn } = named(c);
      const note = text(asked.note).trim();
      const decision = TICKET_DECISIONS.find(({ id }) => id === asked.decision);
      if (isOwn) throw new Refusal(403, 'outra pessoa da equipe decide o seu pedido');
      refuseClosed(ticket);
      if (!decision || (decision.needsSanction && !ticket.sanction))
        throw new Refusal(400, 'esta decisão não cabe neste pedido');
      // The note is optional: an empty one passes here and adds no message below.
      refuse(note && ticketBodyError(note));
      // Comes before the closing, so that a failure leaves the ticket undecided and the decision
      // can be sent again.
      if (decision.id === 'levantada') await liftContested(product, by, ticket);
      // This sets the status to "respondido", so the closing has to follow it, and the notice has
      // to follow the closing.
      if (note) add(product, ticket, note, true);
      const now = product.clock.now();
      Object.assign(ticket, { status: 'fechado', decision: decision.id, updated: now, closed: now });
      tellOwner(product, ticket, note);
      audit(product, by, `pedido-${decision.id}`, ticket.user, `#${ticket.id}`);
      return c.json(ticket);
    });
}

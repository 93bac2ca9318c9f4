/*
 * Keeps requests to enter invite-only channels and carries each from `pendente` to `aprovado` or
 * `recusado`. `askToJoin` appends to one list per product, and the operators present are then
 * notified without holding up the reply. An operator's answer changes the state first, invites the
 * user if approved, and only then withdraws the operators' notice and tells the requester. A
 * failed invitation puts the request back to pending.
 */
import { type Context, Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { ignore } from '../../../src/base/ignore';
import { number, record, text } from '../../../src/base/json';
import { botaoPedir, filaPedidos, type JoinRequest, mensagemPedido } from '../../../src/channels/joinRequests';
import { OPERATOR } from '../../../src/text/levels';
import { localpart } from '../../../src/text/nick';
import { saved } from '../../saved';
import { takeBack, tell } from '../notify/pushes';
import type { Channel, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { isInOrWelcome } from './admission';
import { asChanserv, channelOf, channelState, peopleIn, refreshed, staffChannel } from './channelRooms';

type Asked = JoinRequest & { user: string };

/**
 * The list may only grow at its end: a request's id is its position plus one, and the answering
 * route finds it by that position. Removing or reordering entries would make ids point at other
 * requests.
 */
const requestsOf = saved('joinRequests', (_: Product): Asked[] => []);

/**
 * Derived from the id alone, so the notice told to operators can be taken back later without
 * storing anything.
 */
const noticeOf = (requestId: number): string => `entrada-${requestId}`;

/**
 * While a request is undecided, `decided_at` is undefined and so missing from the JSON.
 */
const sent = ({ decidedAt, ...request }: Asked) => ({ ...request, decided_at: decidedAt });

/** Idempotent: asking again while a request is pending returns that request. */
export function askToJoin(product: Product, { roomId: room }: Channel, user: string, message: string): Asked {
  // Nothing is awaited from here to the push, so two simultaneous calls cannot take the same id or
  // both add a request for one user and room.
  const requests = requestsOf(product);
  const at = product.clock.now();
  const own = requests.filter((request) => request.user === user && request.room === room);
  const [waiting] = filaPedidos(own);
  // The new message is dropped; the pending request keeps its first one.
  if (waiting) return waiting as Asked;
  const { ativo, entrar } = botaoPedir(own, room, at);
  // An inactive button alone does not refuse: if `entrar` is set, a new request is still made.
  if (!ativo && !entrar) throw new Refusal(429, 'seu pedido foi recusado; dá para pedir de novo 24 horas depois');
  const request: Asked = {
    id: requests.length + 1,
    room,
    user,
    mensagem: mensagemPedido(message),
    estado: 'pendente',
    at,
  };
  requests.push(request);
  return request;
}

/** Requests to join an invite-only channel, which its operators answer. */
export function joinRequests(product: Product): Hono<Env> {
  const ofStaff = (c: Context<Env>) =>
    staffChannel(product, c).catch((error) => {
      // Only the 403 gets a message suited to requests; other errors pass through unchanged.
      throw error instanceof Refusal && error.status === 403
        ? new Refusal(403, 'só operador vê e responde os pedidos de entrada')
        : error;
    });

  async function invite({ room, user }: Asked): Promise<void> {
    const { membership } = await channelState(product, room, 'm.room.member', user);
    if (membership === 'ban') throw new Refusal(409, 'esta pessoa está bloqueada neste canal');
    // Somebody already in the room needs no invitation, and the approval still stands.
    if (membership !== 'join') await asChanserv(product, 'POST', path`/rooms/${room}/invite`, { user_id: user });
  }

  async function tellOperators(request: Asked, name: string): Promise<void> {
    const { id, room, user, at } = request;
    const { users } = await channelState(product, room, 'm.room.power_levels');
    // Operators who have blocked the requester get no notice, just as the list of pending requests
    // hides that person from them.
    const operators = (await peopleIn(product, room)).filter(
      (one) => number(record(users)[one]) >= OPERATOR && !product.account(one).blocks.has(user),
    );
    // Another operator may have answered meanwhile.
    if (request.estado !== 'pendente') return;
    const title = `${localpart(user)} quer entrar em #${name}`;
    const body = 'Aprove ou recuse em Configurações do canal › Pedidos de entrada.';
    const notice = { id: noticeOf(id), app_id: 'pedidos', title, body, at, room_id: room };
    for (const operator of operators) tell(product, product.account(operator), notice);
  }

  /** An approval lets in once: who has left since must ask again. */
  async function isSpent({ estado, room, user }: Asked): Promise<boolean> {
    // Pending and refused requests are never spent, so no membership is looked up for them.
    if (estado !== 'aprovado') return false;
    const { membership } = await channelState(product, room, 'm.room.member', user);
    return membership === 'leave' || membership === 'ban';
  }

  return new Hono<Env>()
    .get('/v1/me/pedidos-entrada', async (c) => {
      const own = requestsOf(product).filter(({ user }) => user === c.var.me.userId);
      const spent = await Promise.all(own.map(isSpent));
      // `spent` has the same order as `own`, which lets the position pair each request with its
      // flag.
      return c.json({ items: own.filter((_, place) => !spent[place]).map(sent) });
    })
    .get('/v1/channels/:room/pedidos', async (c) => {
      const { roomId } = await ofStaff(c);
      const waiting = requestsOf(product).filter(
        ({ room, estado, user }) => room === roomId && estado === 'pendente' && !c.var.me.blocks.has(user),
      );
      return c.json({ items: waiting.map(sent) });
    })
    .post('/v1/channels/:room/pedidos', async (c) => {
      const { userId } = c.var.me;
      const channel = await refreshed(product, channelOf(product, c.req.param('room')));
      if (channel.entryMode !== 'invite') throw new Refusal(409, 'este canal é aberto: é só entrar');
      if (await isInOrWelcome(product, channel.roomId, userId)) throw new Refusal(409, 'você já está neste canal');
      const request = askToJoin(product, channel, userId, text((await body(c)).mensagem));
      // Not awaited, so the reply neither waits for the notices nor fails with them. Repeating a
      // pending request runs this again under the same notice id.
      ignore(tellOperators(request, channel.name));
      return c.json(sent(request));
    })
    .post('/v1/channels/:room/pedidos/:pedido', async (c) => {
      const { roomId, name } = await ofStaff(c);
      const { aprovar } = await body(c);
      if (typeof aprovar !== 'boolean') throw new Refusal(400, 'diga se aprova ou recusa');
      // Request 3 sits at index 2. An id that is not a number gives NaN, finds nothing and ends in
      // the 404 below.
      const request = requestsOf(product)[Number(c.req.param('pedido')) - 1];
      // Also stops an operator of one channel from answering a request made to another.
      if (request?.room !== roomId) throw new Refusal(404, 'este pedido não existe');
      if (request.estado !== 'pendente') throw new Refusal(409, 'este pedido já foi respondido');

      // Set before anything is awaited, against a race with another operator who answers the same request.
      request.estado = aprovar ? 'aprovado' : 'recusado';
      try {
        if (aprovar) await invite(request);
      } catch (error) {
        // The request can be answered again: `decidedAt` is still unset and the operators' notice
        // still stands, as both are handled only after the invitation succeeds.
        request.estado = 'pendente';
        throw error;
      }
      request.decidedAt = product.clock.now();
      takeBack(product, noticeOf(request.id));
      // Only an approval carries the room id; a refusal sends the notice without one.
      tell(product, product.account(request.user), {
        id: `pedido-${request.id}`,
        app_id: 'pedidos',
        title: `Seu pedido para entrar em #${name} ${aprovar ? 'foi aprovado' : 'não foi aceito por agora'}.`,
        at: request.decidedAt,
        room_id: aprovar ? roomId : undefined,
      });
      return c.json(sent(request));
    });
}

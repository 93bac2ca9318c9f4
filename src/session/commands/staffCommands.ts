/*
 * Runs network-wide commands through the product API and prints the result in the room where they
 * were typed. Without an API connection they all answer with the same error. `oper` looks its call
 * up in a table, so a new operation needs an entry there and no new branch; `umode` and `gline`
 * have their own flow because they use what the API returns.
 */
import type { ProductApi } from '../../api/ProductApi';
import type { IpBan } from '../../api/staff';
import { fullDate, hhmm } from '../../base/dates';
import { counted } from '../../base/strings';
import type { ParsedInput } from '../../text/commandTable';
import { findActiveIPBan } from '../../text/ipBans';
import { localpart } from '../../text/nick';
import { typedNick } from '../rooms/names';
import type { Commands } from './commandTypes';

const OFFLINE = { error: 'sem conexão com a API' };

type Operation = Extract<ParsedInput, { kind: 'oper' }>['op'];

/** The API call behind each command; `needs` names the argument that it can't do without. */
const OPERATIONS: Record<
  Operation,
  { needs?: string; run: (api: ProductApi, user: string, arg: string) => Promise<unknown> }
> = {
  sajoin: { needs: '#canal', run: (api, user, channel) => api.saJoin(user, channel) },
  sapart: {
    needs: '#canal motivo',
    // "#festa chega  disso" gives channel "#festa" and reason "chega disso": runs of spaces in the
    // reason shrink to one. The confirmation printed by `oper` keeps the text as typed.
    run: (api, user, arg) => {
      const [channel = '', ...reason] = arg.split(/\s+/);
      return api.saPart(user, channel, reason.join(' '));
    },
  },
  gban: { needs: 'motivo', run: (api, user, reason) => api.networkBan(user, reason) },
  ungban: { run: (api, user) => api.networkUnban(user) },
  vhost: { run: (api, user, host) => api.setVhost(user, host) },
  sanick: { needs: 'novo-apelido', run: (api, user, nick) => api.setNick(user, nick) },
};

/** Commands that act on the whole network. The product API checks who may use them. */
export const staffCommands = {
  async umode(session, roomId, { change, who }) {
    const { product } = session;
    if (!product) return OFFLINE;
    if (!change) {
      const { modes = '' } = await product.userInfo(session.userId);
      return session.say(roomId, `Seus modos: +${modes}`);
    }
    if (who) {
      const { modes = '' } = await product.setUserModes(session.resolveUser(roomId, who), change);
      return session.say(roomId, `Modos de ${typedNick(who)} agora: +${modes}`);
    }
    const { modes = '' } = await product.setMyModes(change);
    // Reached after the API has accepted the change, so a failed request leaves the presence as it
    // was. A group ends at the opposite sign: in "+x-R+i" the first group has no `i`, but "+i"
    // matches and the user goes offline.
    if (/\+[^-]*[iH]/.test(change)) await session.setMyPresence('offline');
    if (/-[^+]*i/.test(change)) await session.setMyPresence('online');
    session.say(roomId, `Seus modos agora: +${modes}`);
  },

  async oper(session, roomId, { op, who, arg }) {
    const { product } = session;
    if (!product) return OFFLINE;
    const { needs, run } = OPERATIONS[op];
    // Checked before any request: "/gban zed:x" answers "uso: /gban pessoa motivo". Operations
    // without `needs` run with an empty argument.
    if (needs && !arg.trim()) return { error: `uso: /${op} pessoa ${needs}` };
    const user = session.resolveUser(roomId, who);
    await run(product, user, arg.trim());
    // The final trim removes the space left when there is no argument, as in "Feito: /ungban zed".
    session.say(roomId, `Feito: /${op} ${localpart(user)} ${arg}`.trim());
  },

  async gline(session, roomId, input) {
    const { product } = session;
    if (!product) return OFFLINE;
    // Listing bans needs the operator role as much as adding or removing them, so the check stands
    // before the branches.
    if (!session.oper) return { error: 'só operador global bloqueia por IP' };
    if (input.op === 'add') {
      const ban = await product.addIPBan(input.target, input.reason, input.duration);
      // Nothing is added when the count is zero or absent.
      const fallen = ban.disconnected ? ` · ${counted(ban.disconnected, 'conta caiu', 'contas caíram')}` : '';
      return session.say(
        roomId,
        `Bloqueio por IP: ${ban.cidr || input.target} (${period(ban)}): ${input.reason}${fallen}`,
      );
    }
    const bans = await product.ipBans();
    if (input.op === 'remove') {
      const ban = findActiveIPBan(bans, input.target);
      if (!ban) return { error: `nenhum bloqueio ativo para ${input.target}` };
      await product.removeIPBan(ban.id);
      return session.say(roomId, `Bloqueio por IP tirado: ${ban.cidr}`);
    }
    const active = bans.filter((ban) => ban.active);
    if (!active.length) return session.say(roomId, 'Nenhum bloqueio por IP ativo.');
    const lines = active.map(
      (ban) => `${ban.cidr} · ${period(ban)} · por ${localpart(ban.banned_by ?? '')}: ${ban.reason ?? ''}`,
    );
    session.say(roomId, 'Bloqueios por IP ativos:', ...lines, 'Fim da lista.');
  },
} satisfies Partial<Commands>;

const period = ({ until }: IpBan): string => (until ? `até ${fullDate(until)} ${hhmm(until)}` : 'sem prazo');

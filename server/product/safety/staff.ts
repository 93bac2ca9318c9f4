import { Hono } from 'hono';
import { type StaffPermission, type StaffRole, staffCan } from '../../../src/safety/staffRoles';
import { saved } from '../../saved';
import type { Product } from '../product';
import { type Env, Refusal } from '../request';

export interface StaffAct {
  id: number;
  at: number;
  actor: string;
  action: string;
  target: string;
  detail: string;
}

/** The role of each member, by user id. No route changes it. */
export const staffOf = saved('staff', (_: Product) => new Map<string, StaffRole>());

/** The oldest first. */
export const staffAuditOf = saved('staff.audit', (_: Product): StaffAct[] => []);

export const STAFF_ONLY = 'só a equipe da rede pode fazer isso';

export function requireStaff(product: Product, userId: string, permission: StaffPermission): void {
  const role = staffOf(product).get(userId);
  if (!staffCan(role, permission)) throw new Refusal(403, role ? 'o seu cargo na equipe não permite isso' : STAFF_ONLY);
}

export function audit(product: Product, actor: string, action: string, target = '', detail = ''): void {
  const acts = staffAuditOf(product);
  acts.push({ id: acts.length + 1, at: product.clock.now(), actor, action, target, detail });
}

const PAGE = 50;
const PAGE_MAX = 200;

/** Matches an action against a pattern: "denuncia-*" stands for every action with that prefix. */
const covers = (pattern: string, action: string): boolean =>
  pattern.endsWith('*') ? action.startsWith(pattern.slice(0, -1)) : pattern === action;

/** The audit log of what the staff did and read, the newest first; `before` is the pagination cursor, an entry's id. */
export const staffAudit = (product: Product): Hono<Env> =>
  new Hono<Env>().get('/v1/oper/audit', (c) => {
    requireStaff(product, c.var.me.userId, 'auditoria');
    const { actor = '', target = '', action = '*', since, until, before, limit } = c.req.query();
    const found = staffAuditOf(product).filter(
      (act) =>
        act.actor.includes(actor) &&
        act.target.includes(target) &&
        action.split(',').some((pattern) => covers(pattern, act.action)) &&
        !(act.at < Number(since) || act.at >= Number(until) || act.id >= Number(before)),
    );
    audit(product, c.var.me.userId, 'ver-auditoria');
    return c.json({ entries: found.reverse().slice(0, Math.min(PAGE_MAX, Math.abs(Number(limit)) || PAGE)) });
  });

// Dormant: how one mini-app has another do something, such as create a poll. No screen runs mini-apps yet.

import { asText, type Json, own, record } from '../../base/json';
import { cut, fold } from '../../base/strings';
import type { AppEntry } from '../apps';

interface Command {
  /** The API call of a mini-app's frame that carries out the command. */
  method: string;
  label: string;
}

/** The default apps that another app may use, with their commands. */
export const APP_CALLABLE: Record<string, Record<string, Command>> = {
  enquete: { criar: { method: 'poll', label: 'mandar uma enquete' } },
  eventos: { criar: { method: 'event', label: 'marcar um evento' } },
  lembretes: { criar: { method: 'remind', label: 'marcar um lembrete' } },
  agendar: { criar: { method: 'schedule', label: 'agendar uma mensagem' } },
};

export const APP_USE_PREFIX = 'apps:usar:';

export const appUsePermission = (appId: string): string => APP_USE_PREFIX + appId;

const slug = (reference: unknown) => fold(asText(reference)).trim().replace(/\s+/g, '-');

const quoted = (value: unknown) => `"${cut(asText(value), 40)}"`;

/** The default app that an id or a name means. */
export function resolveCallableApp(apps: readonly AppEntry[], reference: unknown): AppEntry | undefined {
  const wanted = slug(reference);
  if (!wanted) return;
  return apps.find(
    (app) => app.default === true && app.status === 'approved' && [app.id, slug(app.name)].includes(wanted),
  );
}

export type CallPlan =
  ({ ok: true; appId: string; permission: string; args: Json } & Command) | { ok: false; error: string };

/** How one app's call to a default app is carried out, or why it is not. */
export function planAppCall(
  apps: readonly AppEntry[],
  granted: readonly string[],
  reference: unknown,
  command: unknown,
  args?: unknown,
): CallPlan {
  const app = resolveCallableApp(apps, reference);
  if (!app) return { ok: false, error: `app padrão ${quoted(reference)} não encontrado` };
  const permission = appUsePermission(app.id);
  if (!granted.includes(permission)) return { ok: false, error: `o app não tem a permissão "${permission}"` };
  const commands = own(APP_CALLABLE, app.id);
  const found = own(commands ?? {}, slug(command).replace(/^(create|new|novo|nova)$/, 'criar'));
  if (found) return { ok: true, appId: app.id, permission, ...found, args: record(args) };
  const usage = commands ? ` (use: ${Object.keys(commands).join(', ')})` : '';
  return { ok: false, error: `${app.name} não tem o comando ${quoted(command)}${usage}` };
}

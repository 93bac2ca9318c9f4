// Dormant: makes a mini-app of an archive's files, for an editor that no screen shows yet.

import { asText, isRecord, isText, type Json, parseJson, record, text, texts } from '../../base/json';
import { cut } from '../../base/strings';
import { type AppPermission, expandAppPermissions } from '../appPermissions';
import { APP_CATEGORIES } from '../apps';
import { APP_MAX_ACTIONS } from './actions';
import { appFileNameError } from './names';
import type { AppFile } from './zip';

const MAX_FILES = 10;
const MAX_COMMANDS = 5;

/** Files that are ignored: documents, and what the developer's kit puts beside an app. */
const NOT_OF_THE_APP = /^(|chat-sdk\.js|chat-dev\.js|testar\.html)$|\.(md|d\.ts)$/;

/** What an archive says of its app. */
export interface Manifest {
  name?: string;
  description?: string;
  view?: 'panel' | 'modal';
  category?: string;
  commands?: { name: string; description: string }[];
  /** Not validated yet: `appActionsError` does that. */
  actions?: Json[];
  permissions?: AppPermission[];
  bot?: { nick: string; name?: string };
  webhook?: { url: string; events: string[] };
}

/** The entries whose given fields are strings. */
const having = (entries: unknown[], ...fields: string[]) =>
  entries.map(record).filter((entry) => fields.every((field) => isText(entry[field])));

function manifestOf({ name, description, view, category, commands, actions, permissions, ...more }: Json): Manifest {
  const [bot, webhook] = [record(more.bot), record(more.webhook)];
  return {
    ...(text(name) && { name: cut(text(name), 40) }),
    ...(isText(description) && { description: cut(description, 300) }),
    ...((view === 'panel' || view === 'modal') && { view }),
    ...(APP_CATEGORIES.some(({ id }) => id === category) && { category: text(category) }),
    ...(Array.isArray(commands) && {
      commands: having(commands, 'name')
        .slice(0, MAX_COMMANDS)
        .map((one) => ({
          name: text(one.name).replace(/^\//, '').toLowerCase(),
          description: asText(one.description),
        })),
    }),
    ...(Array.isArray(actions) && { actions: having(actions, 'id', 'label').slice(0, APP_MAX_ACTIONS) }),
    ...(Array.isArray(permissions) && { permissions: expandAppPermissions(permissions) }),
    ...(isText(bot.nick) && { bot: { nick: cut(bot.nick, 20), ...(isText(bot.name) && { name: cut(bot.name, 30) }) } }),
    ...(isText(webhook.url) && { webhook: { url: cut(webhook.url, 300), events: texts(webhook.events).slice(0, 20) } }),
  };
}

/** Sorts an archive's files into the app's own, its manifest, and those left out, each with its reason. */
export function importAppFiles(given: readonly AppFile[]): {
  files: AppFile[];
  manifest?: Manifest;
  skipped: string[];
} {
  const files: AppFile[] = [];
  const skipped: string[] = [];
  let manifest: Manifest | undefined;
  for (const { name: path, content } of given) {
    const name = path.split(/[/\\]/).at(-1)!.toLowerCase();
    if (NOT_OF_THE_APP.test(name)) continue;
    if (name === 'manifesto.json' || name === 'app.json') {
      if (manifest) continue;
      const json = parseJson(content);
      if (json === undefined) skipped.push(`${path} (JSON inválido)`);
      if (isRecord(json)) manifest = manifestOf(json);
      continue;
    }
    const taken = files.map((file) => file.name);
    const error = files.length < MAX_FILES ? appFileNameError(name, taken) : `máximo de ${MAX_FILES} arquivos`;
    if (error) skipped.push(`${path} (${error})`);
    else files.push({ name, content: name.endsWith('.html') ? htmlFragment(content) : content });
  }
  return { files, manifest, skipped };
}

/**
 * Removes a match that has its closing part, and keeps one that has none. The patterns match both: otherwise each
 * unclosed tag would be scanned to the end of the page, in quadratic time.
 */
const ifClosed = (whole: string, closing?: string) => (closing ? '' : whole);

/** The part of a page that the host embeds: its body, without what the host's own page brings. */
export function htmlFragment(page: string): string {
  const plain = page.replace(/<!--[\s\S]*?(-->|$)/g, ifClosed);
  const start = /<body(?![\w-])[^>]*(>?)/i.exec(plain);
  const body = start?.[1] ? plain.slice(start.index + start[0].length).split(/<\/body\s*>/i, 1)[0]! : plain;
  const fragment = body
    .replace(/<script(?![\w-])([^>]*)(>\s*<\/script\s*>)?/gi, (whole, attributes: string, closing?: string) =>
      /\ssrc\s*=/i.test(attributes) ? ifClosed(whole, closing) : whole,
    )
    .replace(/<(?:link|meta|!doctype|\/?html|\/?head)(?![\w-])[^>]*(>?)/gi, ifClosed)
    .replace(/<title>[\s\S]*?(<\/title\s*>|$)/gi, ifClosed)
    .replace(/\n{3,}/g, '\n\n');
  return `${fragment.trim()}\n`;
}

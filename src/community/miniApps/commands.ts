// Dormant: the slash commands of mini-apps. No screen runs mini-apps yet.

import type { AppEntry } from '../apps';

/** Finds the app whose slash command was typed. The chat's own commands and the user's aliases come first. */
export function appCommandFor(
  line: string,
  apps: readonly AppEntry[],
  builtins: ReadonlySet<string>,
  aliases: Readonly<Record<string, unknown>> = {},
): { app: AppEntry; call: { name: string; args: string } } | undefined {
  const [, word = '', rest = ''] = /^\/([\w-]{1,20})(\s[\s\S]*)?$/.exec(line.trim()) ?? [];
  const name = word.toLowerCase();
  if (!name || builtins.has(name) || Object.hasOwn(aliases, name)) return;
  const app = apps.find(({ commands }) => commands?.some((command) => command.name === name));
  return app && { app, call: { name, args: rest.trim() } };
}

export const appCommandOnServer = (app: AppEntry, name: string): boolean =>
  app.server === true || !!app.server_commands?.includes(name);

/** The apps without the commands that are above that power level. */
export const appsWithVisibleCommands = (apps: readonly AppEntry[], level: number, showAll = false): AppEntry[] =>
  apps.map((app) => {
    const commands = app.commands?.filter(({ min_level = 0 }) => showAll || min_level <= level);
    return commands?.length === app.commands?.length ? app : { ...app, commands };
  });

/** The commands, actions and views that are switched on; `app` is the id of the app that each belongs to. */
export interface Surfaces {
  commands: { app: string; name: string }[];
  actions: { app: string; id: string }[];
  views: { app: string; view: string }[];
}

/** The apps with only what is switched on of them; those with nothing left are dropped. */
export const appsFromSurfaces = (apps: readonly AppEntry[], surfaces: Surfaces): AppEntry[] =>
  apps.flatMap((app) => {
    const { commands = [], actions = [] } = app;
    if (!commands.length && !actions.length) return app;
    const isOwn = (surface: { app: string }) => surface.app === app.id;
    const names = new Set(surfaces.commands.filter(isOwn).map(({ name }) => name));
    const ids = new Set(surfaces.actions.filter(isOwn).map(({ id }) => id));
    const view = surfaces.views.find(isOwn)?.view;
    if (!names.size && !ids.size && !view) return [];
    return {
      ...app,
      commands: commands.filter(({ name }) => names.has(name)),
      actions: actions.filter(({ id }) => ids.has(id)),
      ...(view && { view }),
    };
  });

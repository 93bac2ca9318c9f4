// Dormant: checks what developers type in an editor of mini-apps, which no screen shows yet.

import type { IconName } from '../../ui/iconPaths';

/** The icons of the kit that an app may use. */
export const APP_ICONS = (
  'bell calendar pin star check link copy edit msg forward reply eye lock user users file image download paperclip ' +
  'gear help info search send forum compass grid waves term shield at hash play smile palette'
).split(' ') as IconName[];

export const isAppIcon = (name: string): name is IconName => APP_ICONS.includes(name as IconName);

export const isAppEmoji = (text: string): boolean => /^[^\0-\u1fff\s][^\0-\x7f\s]{0,7}$/u.test(text);

/** The form of a command's name and of an action's id. */
export const SHORT_ID = /^[a-z0-9_-]{1,20}$/;

// Each check gives the text to show, or nothing when the value passes.

export function appViewError(view: unknown): string | undefined {
  if (view && view !== 'panel' && view !== 'modal')
    return 'view: use "panel" (painel ao lado) ou "modal" (janela própria)';
}

/** An app may do without a bot, so the empty nick passes. */
export function botNickError(typed: string): string | undefined {
  const nick = typed.trim().replace(/^@/, '').toLowerCase();
  if (nick && !/^[a-z][a-z0-9-]{1,16}$/.test(nick))
    return 'apelido do bot: 2 a 17 letras minúsculas, números ou -, começando por letra';
  if (/^(chan|nick|bot|oper)serv$/.test(nick)) return 'esse apelido é de um serviço da rede';
}

export function appCommandNameError(typed: string, builtins: ReadonlySet<string>): string | undefined {
  const name = typed.replace(/^\//, '');
  if (!SHORT_ID.test(name)) return 'use minúsculas, números, _ ou - (até 20)';
  if (builtins.has(name)) return `/${name} já é um comando do chat`;
}

export function appFileNameError(name: string, existing: readonly string[] = []): string | undefined {
  if (!/^[a-z0-9][a-z0-9_.-]{0,39}\.(js|css|html)$/.test(name))
    return 'use minúsculas, números e termine em .js, .css ou .html';
  if (existing.includes(name)) return 'já existe um arquivo com esse nome';
}

export function hookEventError(event: string): string | undefined {
  if (!/^[a-z][a-z0-9_]{0,30}(\.[a-z][a-z0-9_]{0,30}){1,2}$/.test(event))
    return `evento inválido: ${event} (use "nome.acao", minúsculas)`;
}

import { MINUTE } from '../base/calendar';
import { isRecord, type Json, list, number, record, text, texts } from '../base/json';
import { cut } from '../base/strings';
import { HALF_OPERATOR } from '../text/levels';
import { modeDef, prefixMode } from '../text/modeTable';

/** Letters of the roles that may use a feature ("" stands for members without a role); null lets everybody in. */
export type AllowedRoles = string[] | null;

export interface ForumCategory {
  id: string;
  name: string;
}

export interface CommunitySettings {
  forum: { on: boolean; roles: AllowedRoles; label: string; categories: ForumCategory[] };
  events: { on: boolean; roles: AllowedRoles };
  voice: { on: boolean; roles: AllowedRoles };
}

export const FORUM_LABELS = ['Fórum', 'Discussões', 'Dúvidas'];

export const ROLE_CHOICES = ['q', 'a', 'o', 'h', 'v', ''];

/** Older channels name the lowest power level that may use a feature; their roles from there up may. */
const rolesFrom = (level: number): AllowedRoles =>
  level > 0 ? ROLE_CHOICES.filter((letter) => (modeDef(letter)?.power ?? 0) >= level) : null;

const rolesOf = (block: Json, olderField: string, olderDefault = 0): AllowedRoles => {
  if (!Array.isArray(block.roles)) return rolesFrom(number(block[olderField], olderDefault));
  return block.roles.length ? texts(block.roles) : null;
};

const isCategory = (value: unknown): value is ForumCategory =>
  isRecord(value) && typeof value.id === 'string' && text(value.name).trim() !== '';

/** What the `net.brevantis.channel` state says of forum, events and voice sessions; only registered channels have them. */
export function communitySettings(content: unknown, registered = true): CommunitySettings {
  const channel = record(content);
  const forum = record(channel.forum);
  const events = record(channel.events);
  const voice = record(channel.voice);
  const on = (block: Json) => registered && block.off !== true;
  return {
    forum: {
      on: on(forum),
      roles: rolesOf(forum, 'post'),
      label: cut(text(forum.label).trim(), 24) || 'Fórum',
      categories: list(forum.categories).filter(isCategory),
    },
    events: { on: on(events), roles: rolesOf(events, 'create', HALF_OPERATOR) },
    voice: { on: on(voice), roles: rolesOf(voice, 'start') },
  };
}

/** Membership, not a threshold: a list that holds only "o" keeps administrators out. */
export const roleAllowed = (power: number, roles: AllowedRoles): boolean => !roles || roles.includes(prefixMode(power));

export function validSessionName(name: string): boolean {
  const { length } = name.trim();
  return length > 0 && length <= 40 && !name.includes('|');
}

/** Dormant: no screen tells since when a voice session runs. */
export function sinceText(start: number, now: number): string {
  const minutes = Math.max(0, Math.round((now - start) / MINUTE));
  if (minutes < 1) return 'começou agora';
  if (minutes < 60) return `começou há ${minutes} min`;
  const rest = minutes % 60;
  return `começou há ${Math.floor(minutes / 60)} h${rest ? ` ${rest} min` : ''}`;
}

/** A web address without white space. */
export const safeLink = (value: string): boolean => value.length <= 500 && /^https?:\/\/\S+$/i.test(value.trim());

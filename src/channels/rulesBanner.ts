// Dormant: a banner with a channel's first rules, and a button for its pinned messages. No screen shows them yet.

import { type Json, record } from '../base/json';
import { cut } from '../base/strings';

const SEEN_KEY = 'bv.rulesBannerSeen';
const RULE_MAX = 90;

export interface RulesBanner {
  title: string;
  lines: string[];
  /** How many rules are not shown. */
  more: number;
}

/** The first rules of a channel; nothing where it has none. */
export function rulesBanner(rules: readonly string[], max = 2): RulesBanner | undefined {
  const written = rules.map((rule) => rule.trim()).filter(Boolean);
  if (!written.length) return undefined;
  const lines = written
    .slice(0, max)
    .map((rule, at) => `${at + 1}. ${rule.length > RULE_MAX ? `${cut(rule, RULE_MAX - 1)}…` : rule}`);
  return { title: 'Regras do canal', lines, more: written.length - lines.length };
}

/** A key-value store such as a browser's `localStorage`. */
export interface TextStore {
  getItem(key: string): string | null | undefined;
  setItem(key: string, text: string): void;
}

/** For each channel, the version of the rules whose banner was closed. */
function dismissals(store: TextStore): Json {
  try {
    return record(JSON.parse(store.getItem(SEEN_KEY) ?? '{}'));
  } catch {
    return {};
  }
}

/** The banner shows again when the rules change. */
export const bannerDismissed = (store: TextStore, channelId: string, version: number): boolean =>
  dismissals(store)[channelId] === version;

export const dismissBanner = (store: TextStore, channelId: string, version: number): void =>
  store.setItem(SEEN_KEY, JSON.stringify({ ...dismissals(store), [channelId]: version }));

/** Without pinned messages there is no button. */
export const pinnedButtonText = (count: number): string | undefined =>
  count > 0 ? `Ver fixadas (${count})` : undefined;

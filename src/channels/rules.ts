import { type Json, number, record, text, texts } from '../base/json';
import {
  cleanWelcome,
  cleanWelcomeMessages,
  type Welcome,
  type WelcomeMode,
  welcomeChanged,
  welcomeModeOf,
} from './welcome';

/** What a channel asks of its people, and how it greets them. */
export interface ChannelRules {
  items: string[];
  /** Members have to accept each new version; 0 when there is nothing to accept. */
  version: number;
  welcome: string;
  /** Whether the rules have to be accepted before joining. */
  showOnJoin: boolean;
  welcomeMode: WelcomeMode;
  welcomeMessages: string[];
}

/** Options that are left out keep their stored value. */
export interface RulesOptions {
  showOnJoin?: boolean;
  mode?: WelcomeMode;
  messages?: string[];
  /** Whether everybody has to accept again; they do unless this is false, or no rules are left and the text stays. */
  bump?: boolean;
}

/** Parses the rules in a channel's record. */
export function rulesOf(channel: Json): ChannelRules {
  const stored = record(channel.rules);
  const items = texts(stored.items).filter((item) => item.trim());
  const welcome = text(stored.welcome).trim();
  const welcomeMode = welcomeModeOf(stored.welcome_mode);
  const asks = items.length > 0 || (welcome !== '' && welcomeMode === 'card');
  return {
    items,
    version: asks ? Math.max(1, number(stored.version)) : 0,
    welcome,
    showOnJoin: stored.show_on_join === true && items.length > 0,
    welcomeMode,
    welcomeMessages: cleanWelcomeMessages(texts(stored.welcome_messages)),
  };
}

/**
 * The channel's record with these rules. Its version number never goes back, not even when all rules are removed:
 * otherwise an old acceptance would count for rules written later.
 */
export function withRules(channel: Json, written: Partial<Welcome>, options: RulesOptions = {}): Json {
  const current = rulesOf(channel);
  const { text: welcome, rules: items } = cleanWelcome({
    text: written.text ?? current.welcome,
    rules: written.rules ?? current.items,
  });
  const mode = options.mode ?? current.welcomeMode;
  const messages = cleanWelcomeMessages(options.messages ?? current.welcomeMessages);
  const last = Math.max(current.version, number(record(channel.rules).version), number(channel.rules_version));
  const isMore = items.length > 0 || welcome !== current.welcome;
  const version = Math.max(1, options.bump === false || !isMore ? last : last + 1);
  const rules = {
    items,
    version,
    ...(welcome && { welcome }),
    ...(items.length && (options.showOnJoin ?? current.showOnJoin) && { show_on_join: true }),
    ...(mode !== 'card' && { welcome_mode: mode }),
    ...(messages.length && { welcome_messages: messages }),
  };
  const isEmpty = !items.length && !welcome && mode === 'card' && !messages.length;
  return { ...channel, rules: isEmpty ? undefined : rules, rules_version: version };
}

/** Like `withRules`, for the welcome's settings: members accept again only if its text or rules have changed. */
export function withWelcome(channel: Json, welcome: Welcome, options: Pick<RulesOptions, 'mode' | 'messages'>): Json {
  const { welcome: text, items: rules } = rulesOf(channel);
  return withRules(channel, welcome, { ...options, bump: welcomeChanged({ text, rules }, welcome) });
}

export function withRulesOnJoin(channel: Json, on: boolean): Json {
  if (!channel.rules) return channel;
  const { show_on_join: _, ...rules } = record(channel.rules);
  return { ...channel, rules: on && rulesOf(channel).items.length ? { ...rules, show_on_join: true } : rules };
}

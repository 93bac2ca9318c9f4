import { type Json, record } from '../base/json';

/** How the account wants its messages drawn, on every device. */
export interface MessageOptions {
  /** In the compact look, a small avatar in place of the brackets around nicks. */
  nickAvatars: boolean;
  monoMessages: boolean;
}

/** Dormant: `messageOptionsOf` makes the same of empty preferences. */
export const DEFAULT_MESSAGE_OPTIONS: MessageOptions = { nickAvatars: false, monoMessages: false };

/** Reads the options out of the layout preferences, which hold other screens' keys too. */
export const messageOptionsOf = (prefs: unknown): MessageOptions => {
  const { nick_avatars, mono_messages } = record(prefs);
  return { nickAvatars: nick_avatars === true, monoMessages: mono_messages === true };
};

/** What to merge into the layout preferences. */
export const messageOptionsPatch = ({ nickAvatars, monoMessages }: Partial<MessageOptions>): Json => ({
  ...(typeof nickAvatars === 'boolean' && { nick_avatars: nickAvatars }),
  ...(typeof monoMessages === 'boolean' && { mono_messages: monoMessages }),
});

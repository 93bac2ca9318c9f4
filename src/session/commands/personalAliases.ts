import { type Json, number, record, text, texts } from '../../base/json';
import { aliasNameError } from '../../text/nick';

/** An alias of the user's own, as their account keeps it. */
export interface PersonalAlias {
  text: string;
  description?: string;
  /** Ids of the only rooms in which it works; empty for all rooms. */
  channels?: string[];
  uses?: number;
}

/** Reads the aliases in the account's data. Unknown fields are kept, since another version of the app may need them. */
export function personalAliases(content: Json): Map<string, PersonalAlias> {
  const aliases = new Map<string, PersonalAlias>();
  for (const [name, stored] of Object.entries(record(content.list))) {
    const alias = record(stored);
    if (!text(alias.text).trim() || aliasNameError(name)) continue;
    aliases.set(name, {
      ...alias,
      text: text(alias.text),
      description: text(alias.description),
      channels: texts(alias.channels),
      uses: number(alias.uses),
    });
  }
  return aliases;
}

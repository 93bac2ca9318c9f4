/*
 * Reads the user's own and default aliases from the session, changes them through it and answers
 * with lines printed in the room. The `view` and `generator` operations change nothing and just
 * pass their name back to the composer.
 */
import type { Commands } from './commandTypes';

/** Lines of "/aliases". */
export const aliasCommands = {
  async aliases(session, roomId, input) {
    const own = session.aliasDefs();
    const defaults = session.defaultAliases();
    switch (input.op) {
      case 'view':
      case 'generator':
        return { aliases: input.op };
      case 'add':
        // The old entry is spread first, so giving an alias a new text keeps its room list and use
        // count. For a new name the spread of `undefined` adds nothing.
        await session.saveAlias(input.name, { ...own.get(input.name), text: input.text });
        return session.say(roomId, `Alias /${input.name} salvo: ${input.text}`);
      case 'remove':
        if (!own.has(input.name) && !defaults.has(input.name)) return { error: `você não tem o alias /${input.name}` };
        await session.removeAlias(input.name);
        return session.say(roomId, `Alias /${input.name} apagado.`);
      case 'list': {
        const lines = [
          ...[...own].map(([name, { text }]) => `/${name} → ${text}`),
          ...[...defaults].map(([name, { text }]) => `/${name} → ${text} (padrão)`),
        ];
        if (!lines.length) return session.say(roomId, 'Você não tem aliases. Crie com /aliases add comando texto.');
        return session.say(roomId, 'Seus aliases:', ...lines, 'Fim da lista.');
      }
    }
  },
} satisfies Partial<Commands>;

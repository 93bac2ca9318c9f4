import type { ChatSession } from './ChatSession';

/** Types `this` for a mixin of the chat session. */
export const members = <T extends object>(part: T & ThisType<ChatSession>): T => part;

/** Mixes the parts' members, getters included, into the prototype; the same name twice is a mistake. */
export function addMembers(prototype: object, ...parts: object[]): void {
  for (const part of parts) {
    for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(part))) {
      if (name in prototype) throw new Error(`ChatSession.${name} stands twice`);
      Object.defineProperty(prototype, name, { ...member, enumerable: false });
    }
  }
}

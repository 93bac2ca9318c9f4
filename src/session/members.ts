import type { ChatSession } from './ChatSession';

/** Types `this` for a file that adds members to the chat session. */
export const members = <T extends object>(part: T & ThisType<ChatSession>): T => part;

/** Puts the parts' members, getters included, on the prototype; the same name twice is a mistake. */
export function addMembers(prototype: object, ...parts: object[]): void {
  for (const part of parts) {
    for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(part))) {
      if (name in prototype) throw new Error(`ChatSession.${name} stands twice`);
      Object.defineProperty(prototype, name, { ...member, enumerable: false });
    }
  }
}

import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import type { Phone } from './Phone';

/** The account's phone, once it was used. For modules that must not import its code (code splitting). */
export const pluggedIn = keptWith((_: ChatSession) => cell<Phone | undefined>(undefined));

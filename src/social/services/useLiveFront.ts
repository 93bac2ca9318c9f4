import type { ChatSession } from '../../session/ChatSession';
import { useKept } from '../../ui/useKept';

/** Whether the user's own lives begin with the front camera. Chosen in the preview, before the live. */
export const useLiveFront = (session: ChatSession) => useKept(session, 'liveFront', true);

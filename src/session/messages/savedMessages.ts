import { members } from '../members';
import type { ChatLine } from '../records';
import {
  isMessageSaved,
  SAVED_MESSAGES_EVENT,
  type SavedMessage,
  savedMessagesOf,
  toggleSavedMessage,
} from './savedMessageList';

/** The messages that the user keeps at hand. Dormant: the app's list of saved things holds posts alone. */
export const savedMessages = members({
  savedMessages(): SavedMessage[] {
    const read = () => savedMessagesOf(this.accountData(SAVED_MESSAGES_EVENT));
    return this.memo('savedMessages', read, `account:${SAVED_MESSAGES_EVENT}`);
  },

  isMessageSaved(roomId: string, eventId: string): boolean {
    return isMessageSaved(this.savedMessages(), roomId, eventId);
  },

  /**
   * Saves a line, or forgets it; gives whether it is saved now. The text of an encrypted room stays out, because the
   * homeserver reads account data.
   */
  async toggleSaveMessage(roomId: string, line: ChatLine): Promise<boolean> {
    const { id: eventId, sender, senderName, ts } = line;
    const entry = { roomId, eventId, sender, senderName, body: line.encryptedRoom ? '' : line.body, ts };
    let items: SavedMessage[] = [];
    await this.changeAccountData(SAVED_MESSAGES_EVENT, (content) => {
      items = toggleSavedMessage(savedMessagesOf(content), entry, Date.now());
      return { items };
    });
    return isMessageSaved(items, roomId, eventId);
  },
});

/*
 * Changes the user's nick or presence through the session and turns the outcome into an error or a
 * printed line.
 */
import { MatrixError } from 'matrix-js-sdk';
import { refusalOf } from '../../base/failures';
import { PRESENCE_TEXT } from '../account/presence';
import type { Commands } from './commandTypes';

/** Lines with which people change what others see of them. */
export const ownCommands = {
  async nick(session, _roomId, { name }) {
    if (name === session.myName()) return { error: `você já se chama ${name}` };
    try {
      await session.setMyName(name);
    } catch (error) {
      // An error from the homeserver becomes an answer for the composer; other errors go on to the
      // caller.
      if (!(error instanceof MatrixError)) throw error;
      return { error: refusalOf(error, 'o servidor recusou o apelido') };
    }
  },

  async status(session, roomId, { presence, message = '' }) {
    if (presence) await session.setMyPresence(presence, message);
    // Read back after the change, so a bare /status reports the current state. While offline, the
    // status message is left out.
    const now = session.myPresence();
    const said = now === 'offline' ? '' : session.myStatusMsg();
    session.sayAs('NickServ', roomId, `Você está ${PRESENCE_TEXT[now]}${said ? `: ${said}` : '.'}`);
  },
} satisfies Partial<Commands>;

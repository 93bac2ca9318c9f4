/*
 * Passes lines about rooms straight to the session. Where the interface has to move or open
 * something, the command returns `openRoom`, `list` or `watch` instead of doing it itself.
 */
import type { Commands } from './commandTypes';

/** Lines about the room that they are typed in, and the ways into others. */
export const roomCommands = {
  async join(session, _roomId, { channel, key }) {
    return { openRoom: await session.joinChannel(channel, key) };
  },
  async helpChannel(session) {
    return { openRoom: await session.joinHelpChannel() };
  },
  part: (session, roomId) => session.leaveRoom(roomId),
  // An empty topic is a question: it prints the current topic lines and changes nothing.
  topic: (session, roomId, { topic }) =>
    topic ? session.setTopic(roomId, topic) : session.say(roomId, ...session.topicLines(roomId)),
  info: (session, roomId) => session.showInfo(roomId),
  whois: (session, roomId, { who }) => session.whois(roomId, who),
  clear: (session, roomId) => session.clear(roomId),
  nudge: (session, roomId) => session.nudge(roomId),
  list: (_session, _roomId, { pattern }) => ({ list: pattern }),
  watch: (_session, _roomId, { channel }) => ({ watch: `#${channel}` }),
} satisfies Partial<Commands>;

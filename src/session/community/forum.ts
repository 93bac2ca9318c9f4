/*
 * Reads a room's forum out of its community events and sends the events that change it. Reading
 * folds posts, replies and resolutions into topics through `buildForum`; nothing is written to the
 * topics directly, so a change shows once its event is among those read. Posting and replying run
 * their checks before `sendCommunity`, so what is refused never leaves the device.
 */
import { cut } from '../../base/strings';
import {
  buildForum,
  type CommunityEvent,
  FORUM_POST,
  FORUM_REPLY,
  FORUM_RESOLVE,
  type ForumAttachment,
  type ForumTopic,
  TOPIC_TITLE_MAX,
} from '../../community/forum';
import { OPERATOR } from '../../text/levels';
import { refuseLinks } from '../account/restrictions';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { remembered } from '../remembered';
import { type Depth, sendCommunity } from './communityEvents';

const topicsOf = remembered((events: CommunityEvent[], { isStaff }: { isStaff(userId: string): boolean }) =>
  buildForum(events, isStaff),
);

export const forum = members({
  async forum(roomId: string, depth?: Depth): Promise<ForumTopic[]> {
    const events = await this.communityEvents(roomId, [FORUM_POST, FORUM_REPLY, FORUM_RESOLVE], depth);
    // Staff is judged by the power that a user has at the time of reading, not at the time of the
    // event.
    return topicsOf(events, { isStaff: (userId) => this.powerOf(roomId, userId) >= OPERATOR });
  },

  /** Opens a topic, and gives its id. */
  async forumPost(
    roomId: string,
    title: string,
    body: string,
    category?: string,
    attachments: ForumAttachment[] = [],
  ): Promise<string> {
    if (!title.trim()) throw new Error('dê um título ao tópico');
    refuseLinks(this, title, body);
    refuseBeforeRules(this, roomId);
    refuseInSlowMode(this, roomId);
    // Trimming comes before cutting, so outer spaces don't use up the title's length. An empty
    // category or list of files is left out of the event altogether.
    return sendCommunity(this, roomId, FORUM_POST, {
      title: cut(title.trim(), TOPIC_TITLE_MAX),
      body: body.trim(),
      ...(category && { category }),
      ...(attachments.length && { attachments }),
    });
  },

  /** Answers in a topic; `replyTo` is the reply that this one answers. */
  async forumReply(
    roomId: string,
    post: string,
    body: string,
    attachments: ForumAttachment[] = [],
    replyTo?: string,
  ): Promise<void> {
    // A file alone is enough for a reply; blank text without one is not.
    if (!body.trim() && !attachments.length) throw new Error('escreva a resposta');
    refuseLinks(this, body);
    refuseBeforeRules(this, roomId);
    refuseInSlowMode(this, roomId);
    await sendCommunity(this, roomId, FORUM_REPLY, {
      post,
      body: body.trim(),
      ...(replyTo && { reply_to: replyTo }),
      ...(attachments.length && { attachments }),
    });
  },

  /** Marks a topic resolved, by the reply `solution` if one did it, or open again. */
  async forumResolve(roomId: string, post: string, resolved: boolean, solution?: string): Promise<void> {
    // Opening a topic again drops the solution even if one is given.
    await sendCommunity(this, roomId, FORUM_RESOLVE, { post, resolved, ...(resolved && solution && { solution }) });
  },
});

function refuseBeforeRules(session: ChatSession, roomId: string): void {
  if (session.rulesPending(roomId)) throw new Error('aceite primeiro as regras do canal');
}

/**
 * The wait is in seconds; at zero or below, sending goes ahead.
 */
function refuseInSlowMode(session: ChatSession, roomId: string): void {
  const wait = session.slowWait(roomId);
  if (wait > 0) throw new Error(`modo lento: espere ${wait}s`);
}

/*
 * Turns forum posts, replies, polls, planned events, nudges and calls into timeline lines. The
 * rules take the event and what the room knows, and return null where no line is due. Both forum
 * rules build a `ForumNotice` and pass it to `forumLine`, which words it and keeps it on the line.
 */
import { label, record, text } from '../../base/json';
import { preview } from '../../base/strings';
import { type ChannelEvent, parseChannelEvent } from '../../community/events';
import { FORUM_REPLY } from '../../community/forum';
import { POLL_START } from '../../community/polls';
import { nudgeLineBody } from '../../notify/nudge';
import { avisoForumTitulo } from '../../text/forumNotice';
import { richPlain } from '../../text/richText';
import { callAction } from '../eventTypes';
import type { ForumNotice } from '../records';
import type { LineEvent } from './lineEvent';
import { change, clipped, type LineRoom, type LineRule } from './lineRoom';

const beginningOf = (body: unknown): string => clipped(richPlain(text(body)));

const forumLine = (forum: ForumNotice) =>
  change(avisoForumTitulo(forum) + (forum.body ? `: ${beginningOf(forum.body)}` : '.'), { forum });

export const forumPost: LineRule = ({ id, content, redacted }, room) => {
  const title = label(content.title);
  if (redacted || !title || !room.showsForum()) return null;
  const body = preview(text(content.body).trim());
  return forumLine({ kind: 'post', postId: id, title, body });
};

export const forumReply: LineRule = ({ id, content, redacted }, room) => {
  if (redacted || !room.showsForum()) return null;
  const body = preview(text(content.body).trim());
  const postId = text(content.post);
  // The post may be unknown to the room. The reply still gets its line, but without the post's
  // title.
  const post = room.event(postId);
  const title = label(post?.content.title);
  const answered = room.event(text(content.reply_to));
  // When `reply_to` does not lead to a known forum reply, the answer counts as one to the post,
  // and `to` names the post's author.
  const isReply = answered?.type === FORUM_REPLY;
  const to = repliedItem(isReply ? answered : post, isReply, room);
  return forumLine({ kind: 'reply', postId, title, replyId: id, body, ...(to && { to }) });
};

type RepliedItem = Extract<ForumNotice, { kind: 'reply' }>['to'];

/**
 * Quotes the title when the body yields no text, and gives undefined for an unknown event, so that
 * the notice has no `to`.
 */
const repliedItem = (event: LineEvent | undefined, isReply: boolean, room: LineRoom): RepliedItem =>
  event && {
    id: event.sender,
    senderName: room.nick(event.sender, event.senderName),
    body: beginningOf(event.content.body) || label(event.content.title),
    isReply,
  };

export const poll: LineRule = ({ content, redacted }) => {
  if (redacted) return { kind: 'notice', body: 'enquete apagada', removed: true };
  // An edit of a poll arrives as an event of its own and would otherwise add a second line.
  if (record(content['m.relates_to']).rel_type === 'm.replace') return null;
  const question = record(record(content[POLL_START]).question);
  // The extensible text field comes before the plain `body`. A question that is blank after
  // trimming gives no line.
  const body = (text(question['org.matrix.msc1767.text']) || text(question.body)).trim();
  return body ? { kind: 'text', body } : null;
};

export const channelEventOf = (event: LineEvent, room: LineRoom): ChannelEvent | undefined =>
  parseChannelEvent({ ...event, senderName: room.nick(event.sender, event.senderName) });

export const channelEvent: LineRule = (event, room) => {
  const planned = channelEventOf(event, room);
  if (!planned) return null;
  const { title, starts, mode, place } = planned;
  // `online` goes before a place: an online event that also names one shows only ` (online)`.
  const where = mode === 'online' ? ' (online)' : place ? ` em ${place}` : '';
  return change(`marcou o evento “${title}” para ${room.startText(starts)}${where}.`);
};

export const nudge: LineRule = ({ sender, redacted }, room) => {
  if (redacted) return null;
  // Only the user's own nudge names the other person, with `a pessoa` when the room has no partner
  // to name.
  const mine = sender === room.me;
  return change(nudgeLineBody(mine, mine ? room.partner() || 'a pessoa' : ''), { nudge: true });
};

export const call: LineRule = ({ content }) => {
  // Cancelled and declined calls leave no line, while an unknown action counts as a start and
  // does.
  if (callAction(content) !== 'start') return null;
  const video = !!content.video;
  return { kind: 'call', body: `iniciou uma chamada de ${video ? 'vídeo' : 'voz'}`, video };
};

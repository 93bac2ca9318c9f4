import { isRecord, type Json, label, list, number, text } from '../base/json';
import { fold, slugOf } from '../base/strings';
import type { EncryptedFile } from '../session/records';
import { byTime } from './answers';
import { MAX_ANEXOS } from './forumAttachments';

/** The event type that opens a topic. */
export const FORUM_POST = 'net.brevantis.forum.post';
export const FORUM_REPLY = 'net.brevantis.forum.reply';
/** Marks a topic resolved, or open again. */
export const FORUM_RESOLVE = 'net.brevantis.forum.resolve';

export const TOPIC_TITLE_MAX = 200;

/** A room event as the server's history gives it to the forum and the events. */
export interface CommunityEvent {
  id: string;
  type: string;
  sender: string;
  senderName: string;
  ts: number;
  content: Json;
  redacted: boolean;
}

/** The file is at `url`; in encrypted rooms `file` has its address and its key. */
export interface ForumAttachment {
  url?: string;
  file?: EncryptedFile;
  name: string;
  mimetype: string;
  size: number;
  w?: number;
  h?: number;
}

export interface TopicReply {
  id: string;
  sender: string;
  senderName: string;
  ts: number;
  body: string;
  attachments?: ForumAttachment[];
  replyTo?: { id: string; senderName: string; body: string };
}

export interface ForumTopic {
  id: string;
  title: string;
  body: string;
  sender: string;
  senderName: string;
  ts: number;
  category?: string;
  attachments?: ForumAttachment[];
  /** Oldest first. */
  replies: TopicReply[];
  lastActivity: number;
  resolved?: true;
  /** The reply that solved it. */
  solution?: string;
}

/** Checks the fields that the app knows; others stay. */
function attachmentOf(value: unknown): ForumAttachment[] {
  if (!isRecord(value) || typeof value.name !== 'string') return [];
  const url = text(value.url) || undefined;
  const file = isRecord(value.file) && text(value.file.url) ? (value.file as unknown as EncryptedFile) : undefined;
  if (!url && !file) return [];
  const [w, h] = [number(value.w), number(value.h)];
  const isSized = w > 0 && h > 0;
  return [
    {
      ...value,
      url,
      file,
      name: value.name,
      mimetype: text(value.mimetype) || 'application/octet-stream',
      size: number(value.size),
      w: isSized ? w : undefined,
      h: isSized ? h : undefined,
    },
  ];
}

/** The attachments of a post or a reply. */
export function attachmentsOf(content: Json): ForumAttachment[] | undefined {
  const valid = list(content.attachments).flatMap(attachmentOf).slice(0, MAX_ANEXOS);
  return valid.length ? valid : undefined;
}

function topicOf({ id, sender, senderName, ts, content }: CommunityEvent): ForumTopic | undefined {
  const title = label(content.title);
  if (!title) return;
  const category = text(content.category);
  const attachments = attachmentsOf(content);
  return {
    id,
    title,
    body: text(content.body),
    sender,
    senderName,
    ts,
    ...(category && { category }),
    ...(attachments && { attachments }),
    replies: [],
    lastActivity: ts,
  };
}

function replyOf({ id, sender, senderName, ts, content }: CommunityEvent): TopicReply | undefined {
  const body = text(content.body).trim();
  const attachments = attachmentsOf(content);
  return body || attachments ? { id, sender, senderName, ts, body, ...(attachments && { attachments }) } : undefined;
}

/** What a reply says; one without words is known by its first attachment. */
export const replyText = ({ body, attachments = [] }: TopicReply): string => body || (attachments[0]?.name ?? '');

/** Folds a room's forum events into topics, those with the latest activity first. Authors and staff resolve topics. */
export function buildForum(events: CommunityEvent[], isStaff: (userId: string) => boolean = () => false): ForumTopic[] {
  const present = events.filter((event) => !event.redacted);
  const inOrder = present.toSorted(byTime);
  const topics = new Map<string, ForumTopic>();
  const replies = new Map<string, { topic: ForumTopic; reply: TopicReply }>();

  const replyIn = (topic: ForumTopic, id: unknown) => {
    const found = replies.get(text(id));
    return found?.topic === topic ? found.reply : undefined;
  };

  for (const event of present) {
    const topic = event.type === FORUM_POST && topicOf(event);
    if (topic) topics.set(topic.id, topic);
  }
  for (const event of inOrder) {
    const topic = event.type === FORUM_REPLY && topics.get(text(event.content.post));
    const reply = topic && replyOf(event);
    if (!reply) continue;
    const answered = replyIn(topic, event.content.reply_to);
    if (answered) reply.replyTo = { id: answered.id, senderName: answered.senderName, body: replyText(answered) };
    replies.set(reply.id, { topic, reply });
    topic.replies.push(reply);
    topic.lastActivity = Math.max(topic.lastActivity, reply.ts);
  }
  for (const { type, sender, content } of inOrder) {
    const topic = type === FORUM_RESOLVE && topics.get(text(content.post));
    if (!topic || (sender !== topic.sender && !isStaff(sender))) continue;
    delete topic.resolved;
    delete topic.solution;
    if (content.resolved !== true) continue;
    topic.resolved = true;
    const solution = replyIn(topic, content.solution);
    if (solution) topic.solution = solution.id;
  }
  return [...topics.values()].sort((a, b) => b.lastActivity - a.lastActivity);
}

/**
 * Full-text search in title, text, author and replies, ignoring case and accents. The least recently active topic comes
 * first.
 */
export function filterForum(topics: ForumTopic[], query: string, category?: string): ForumTopic[] {
  const searchable = (value: string) => fold(value).replace(/[\0-\x1f]/g, '');
  const words = searchable(query.trim());
  const wordsOf = ({ title, body, senderName, replies }: ForumTopic) =>
    searchable([title, body, senderName, ...replies.map((reply) => reply.body)].join(' '));
  return topics
    .filter((topic) => (!category || topic.category === category) && (!words || wordsOf(topic).includes(words)))
    .sort((a, b) => a.lastActivity - b.lastActivity);
}

/** "resolvidos", "sem-resposta" (open, and nobody but the author wrote in it), or all. */
export const forumView = (topics: ForumTopic[], view: string): ForumTopic[] =>
  topics.filter((topic) => {
    if (view === 'resolvidos') return topic.resolved;
    if (view === 'sem-resposta') return !topic.resolved && topic.replies.every(({ sender }) => sender === topic.sender);
    return true;
  });

/** Whether somebody else has written since the forum or the topic was last seen; false before the first visit. */
export function forumUnread(topic: ForumTopic, forumSeen: number, topicSeen: number, me: string): boolean {
  const seen = Math.max(forumSeen, topicSeen);
  return seen > 0 && topic.lastActivity > seen && (topic.replies.at(-1) ?? topic).sender !== me;
}

/** Dormant, like `forumNewCount`: the screens mark new topics by `forumUnread`. */
export const forumIsNew = (topic: ForumTopic, since: number, me: string): boolean =>
  since > 0 && topic.ts > since && topic.sender !== me;

export const forumNewCount = (topics: ForumTopic[], since: number): number =>
  topics.filter((topic) => topic.lastActivity > since).length;

export const canResolveTopic = (topic: ForumTopic, me: string, isStaff: boolean): boolean =>
  isStaff || topic.sender === me;

/** "Dúvidas gerais" becomes "duvidas-gerais", the next of that name "duvidas-gerais-2". */
export function categoryId(name: string, existing: string[]): string {
  const slug = slugOf(name).slice(0, 24) || 'categoria';
  let id = slug;
  for (let n = 2; existing.includes(id); n++) id = `${slug}-${n}`;
  return id;
}

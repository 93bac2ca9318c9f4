import type { ForumNotice } from '../session/records';

/** What follows the author's nick on a line about the forum. */
export const avisoForumTitulo = (forum: ForumNotice): string => {
  if (forum.kind === 'post') return `abriu o tópico “${forum.title}” no fórum`;
  const { to, title } = forum;
  if (!to) return 'respondeu no fórum';
  return `respondeu ${to.isReply ? `a ${to.senderName} no` : 'ao'} tópico${title && ` “${title}”`}`;
};

/** The screen that opens the topic, at the reply when the notice is about one. */
export const avisoForumDestino = (roomId: string, forum: ForumNotice) => ({
  k: 'topic' as const,
  roomId,
  postId: forum.postId,
  ...(forum.kind === 'reply' && { replyId: forum.replyId }),
});

/** The reply's place in the topic, or -1. */
export const indiceDaResposta = (replies: readonly { id: string }[], replyId = ''): number =>
  replyId ? replies.findIndex(({ id }) => id === replyId) : -1;

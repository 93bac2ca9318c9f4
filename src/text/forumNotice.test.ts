/*
 * Checks the wording of forum notices, the screen they lead to and the search for a reply's place
 * in its topic.
 */
import { expect, it } from 'vitest';
import type { ForumNotice } from '../session/records';
import { avisoForumDestino, avisoForumTitulo, indiceDaResposta } from './forumNotice';

const post: ForumNotice = { kind: 'post', postId: '$p', title: 'Regras', body: '' };
const reply: ForumNotice = { ...post, kind: 'reply', replyId: '$r' };
const to = { id: '$q', senderName: 'lontra', body: '', isReply: true };

// A reply without `to` gets the short text, whatever its title; an empty title drops the quotes
// too.
it.each([
  [post, 'abriu o tópico “Regras” no fórum'],
  [reply, 'respondeu no fórum'],
  [{ ...reply, to }, 'respondeu a lontra no tópico “Regras”'],
  [{ ...reply, to: { ...to, isReply: false } }, 'respondeu ao tópico “Regras”'],
  [{ ...reply, title: '', to: { ...to, isReply: false } }, 'respondeu ao tópico'],
])('tells of %j', (forum, text) => {
  expect(avisoForumTitulo(forum)).toBe(text);
});

it('opens the topic at the reply', () => {
  expect(avisoForumDestino('!a', post)).toEqual({ k: 'topic', roomId: '!a', postId: '$p' });
  expect(avisoForumDestino('!a', reply)).toEqual({ k: 'topic', roomId: '!a', postId: '$p', replyId: '$r' });
  // The entry with an empty id shows that an empty or absent `replyId` gives -1 even where it
  // would match.
  const replies = [{ id: '' }, { id: '$r' }];
  expect(['$r', '$x', '', undefined].map((id) => indiceDaResposta(replies, id))).toEqual([1, -1, -1, -1]);
});

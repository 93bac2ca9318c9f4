/*
 * Follows one room through eviction and back. A message, a forum post and a poll are buried under
 * 210 lines until Ana's session drops them, then change while they are not loaded, and pagination
 * must bring them back with edit, reaction and vote in place.
 */
import { expect, it } from 'vitest';
import type { Depth } from '../community/communityEvents';
import { threadReplyContent } from '../messages/threads';
import { channel, flood, goAway, intercept, numbered, said, say, signInAll, until } from '../testing';

it('drops the old events of a room that nobody looks at, and loads them again as they were', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const id = await say(bia, roomId, 'primeira');
  const post = await bia.forumPost(roomId, 'Dúvida', 'Como faço?');
  const poll = await bia.sendPoll(roomId, {
    question: 'Hoje?',
    answers: ['Sim', 'Não'],
    multiple: false,
    anonymous: false,
  });
  // The message comes first and the poll second, which the indexes below rely on.
  const old = () => ana.timeline(roomId).filter((line) => [id, poll].includes(line.id));
  await until(() => old().length === 2);
  await ana.react(roomId, id, '👍');
  await ana.votePoll(roomId, poll, ['op1']);
  await until(() => old()[1]!.poll?.total === 1);
  const forum = async (depth?: Depth) => (await ana.forum(roomId, depth)).map((topic) => topic.id);
  expect(await forum()).toEqual([post]);

  // A low limit makes the room due for eviction after 60 new events.
  ana.eventsKept = 60;
  const loaded = () => ana.client.getRoom(roomId)!.getLiveTimeline().getEvents().length;
  const words = numbered('linha', 210);
  // Counts as a screen that shows the room, so the first 130 lines must all stay; only after
  // `close` may the next 80 push old ones out.
  const close = ana.keepLoaded(roomId);
  await flood(bia, roomId, words.slice(0, 130), ana);
  expect(loaded()).toBeGreaterThan(130);
  close();
  await flood(bia, roomId, words.slice(130), ana);
  await until(() => loaded() < 130);
  expect(ana.room(roomId)!.unread).toBeGreaterThan(words.length);
  const comeBack = goAway(ana);
  expect(await forum('recent')).toEqual([post]);
  comeBack();
  expect(await forum()).toEqual([post]);
  // The target is no longer loaded here, so the edit has to find it when it returns.
  await bia.editMessage(roomId, id, 'corrigida');
  await say(bia, roomId, 'resposta', threadReplyContent(id, 'resposta'));
  await until(() => said(ana, roomId).at(-1) === 'resposta');

  const slip = bia.timeline(roomId).find(({ body }) => body === words[0])!.id;
  // Holds back the page with the first line until its removal has reached Ana by sync. The page
  // still has the text, so the removal must be applied to an event that arrives after it.
  intercept(ana, async (address, send) => {
    const answer = await send();
    // A response body can be read only once, so the check reads a clone.
    if (address.includes('/messages?') && (await answer.clone().text()).includes(slip)) {
      await bia.removeMessage(roomId, slip);
      await until(() => ana.client.getRoom(roomId)!.getLiveTimeline().getEvents().at(-1)!.isRedaction());
    }
    return answer;
  });
  while (ana.canPaginate(roomId)) await ana.loadOlder(roomId);
  await until(() => old()[0]?.edited && old()[1]?.poll?.total);
  expect(old()).toMatchObject([
    { body: 'corrigida', reactions: [{ key: '👍', count: 1 }] },
    { poll: { mine: ['op1'] } },
  ]);
  // Comparing whole lists also catches a line that was loaded twice; the removed first line must
  // be absent.
  expect(said(ana, roomId).toSorted()).toEqual(['corrigida', 'Hoje?', 'resposta', ...words.slice(1)].toSorted());
}, 60_000);

/*
 * Seeds a forum and events in one channel and polls in another. All of it goes through `send`,
 * which takes an age in milliseconds and subtracts it from one common `now`; a smaller age is thus
 * a later event. Replies, answers and votes name the id of the event they belong to, so that one
 * is sent first. When a channel is filled, its timeline is sorted once to put the backdated events
 * in their places.
 */
import { DAY, dayAt, HOUR, MINUTE } from '../../src/base/calendar';
import { CHANNEL_EVENT_TYPE, EVENT_RSVP } from '../../src/community/events';
import { FORUM_POST, FORUM_REPLY, FORUM_RESOLVE } from '../../src/community/forum';
import {
  POLL_END,
  POLL_RESPONSE,
  POLL_START,
  pollContent,
  pollEndContent,
  pollResponseContent,
} from '../../src/community/polls';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { stateEvent } from '../homeserver/authRules';
import { roomOf, sendEvent } from '../homeserver/events';
import type { Room } from '../homeserver/homeserver';
import { HEIGHT, WIDTH } from './pictures';
import type { Demo } from './rooms';
import { CATEGORIES, TOPICS } from './topics';

/** Sends an event, backdated by `ago` milliseconds, and returns its id. */
type Send = (nick: string, ago: number, type: string, content: object) => string;

/** A forum and events in the channel about cooking, polls in the one about films. */
export function demoCommunity(demo: Demo): void {
  const { hs, product, people } = demo;
  const now = hs.clock.now();
  const fill = (name: string, happen: (send: Send, room: Room) => void) => {
    const room = roomOf(hs, [...product.channels.values()].find((channel) => channel.name === name)!.roomId);
    happen(
      (nick, ago, type, content) =>
        sendEvent(hs, { account: people.get(nick)!, roomId: room.id, type, content: { ...content }, ts: now - ago })
          .event_id,
      room,
    );
    putInOrder(room);
  };
  fill('receitas', (send, room) => {
    // Changes the content of the existing state event in place, so no new event appears in the
    // timeline.
    Object.assign(stateEvent(room, CHANNEL_EVENT)!.content, { forum: { categories: CATEGORIES } });
    forum(send, demo);
    events(send, now);
  });
  fill('cinema', polls);
}

/** Sorts the timeline by time stamp: the backdated events were sent last, but belong between the lines of the talk. */
function putInOrder({ timeline }: Room): void {
  // The positions are kept in their old order and dealt out again after the sorting. If positions
  // 5, 6, 7 belong to events from 10:30, 10:10 and 10:20, the one from 10:10 gets 5, 10:20 gets 6
  // and 10:30 gets 7.
  const positions = timeline.map(({ position }) => position);
  timeline.sort((a, b) => a.origin_server_ts - b.origin_server_ts);
  for (const [place, event] of timeline.entries()) event.position = positions[place]!;
}

function forum(send: Send, { pictures }: Demo): void {
  // What isn't taken out by name here stays in `topic` and becomes the content of the post.
  for (const { by, hours, picture, replies = [], ...topic } of TOPICS) {
    const photo = picture && {
      url: pictures.get(picture),
      name: `${picture}.png`,
      mimetype: 'image/png',
      w: WIDTH,
      h: HEIGHT,
    };
    const post = send(by, hours * HOUR, FORUM_POST, { ...topic, ...(photo && { attachments: [photo] }) });
    let above: string | undefined;
    for (const [place, reply] of replies.entries()) {
      // A line is a nick, an optional mark and the text: `leo!: pronto` gives `leo`, `!` and
      // `pronto`. `!` makes the reply the solution, `^` makes it an answer to the reply before it.
      const [, nick = '', mark, body] = /^(\w+)([!^]?): (.*)$/s.exec(reply)!;
      // Replies follow 17 minutes apart: under a topic 2 hours old they are 103, 86 and 69 minutes
      // old. Seven fit in there; an eighth would lie in the future.
      const ago = hours * HOUR - (place + 1) * 17 * MINUTE;
      // The content is built before `above` is assigned, so `reply_to` still means the previous
      // reply.
      above = send(nick, ago, FORUM_REPLY, { post, body, ...(mark === '^' && { reply_to: above }) });
      // Sent as the topic's author, a minute after the reply that solved it.
      if (mark === '!') send(by, ago - MINUTE, FORUM_RESOLVE, { post, resolved: true, solution: above });
    }
  }
}

function events(send: Send, now: number): void {
  const schedule = (by: string, ago: number, going: string, event: object) => {
    const relation = { rel_type: 'm.reference', event_id: send(by, ago, CHANNEL_EVENT_TYPE, event) };
    // The answers come one minute apart after the announcement, in the order of the names.
    for (const [place, nick] of going.split(' ').entries())
      send(nick, ago - (place + 1) * MINUTE, EVENT_RSVP, { 'm.relates_to': relation, going: true });
  };
  // Rounded down to the full hour, 14:25 becomes 14:00. An event that starts then and lasts three
  // hours is under way whenever the demo is filled, and one that started a day earlier lies in the
  // past.
  const thisHour = now - (now % HOUR);
  schedule('luiza', 46 * HOUR, 'luiza marina caio', {
    title: 'Ida à feira, em bando',
    description: 'Pastel por conta de quem chegar por último.',
    starts: thisHour - DAY,
    mode: 'presencial',
    place: 'Feira da praça, barraca do caldo de cana',
  });
  schedule('duda', 7 * HOUR, 'duda camila rafael yara pedro', {
    title: 'Sova coletiva: pão de fermentação natural',
    description: 'Cada um na sua cozinha, todo mundo na mesma massa.',
    starts: thisHour,
    ends: thisHour + 3 * HOUR,
    mode: 'online',
    link: 'https://vorla.app/cozinha',
  });
  schedule('luiza', 80 * MINUTE, 'luiza duda camila yara', {
    title: 'Noite do nhoque',
    description: 'Leve um molho e um garfo. A batata é por nossa conta.',
    starts: dayAt(now, 3, 19, 30),
    ends: dayAt(now, 3, 22),
    mode: 'presencial',
    place: 'Cozinha comunitária, rua das Acácias, 40',
  });
}

function polls(send: Send): void {
  // `votes` maps each answer to the nicks that chose it, separated by spaces. The order of its
  // keys is the order of the answers.
  const ask = (by: string, ago: number, question: string, votes: Record<string, string>, multiple = false) => {
    const id = send(
      by,
      ago,
      POLL_START,
      pollContent({ question, answers: Object.keys(votes), multiple, anonymous: false }),
    );
    const voters = Object.values(votes).map((nicks) => nicks.split(' '));
    // Whoever chose several answers is listed under each, but sends one response with all of them.
    // In the poll about films, tiago stands under the first and the second answer, so his response
    // holds `op1` and `op2`.
    for (const nick of new Set(voters.flat())) {
      const chosen = voters.flatMap((nicks, place) => (nicks.includes(nick) ? `op${place + 1}` : []));
      send(nick, ago - MINUTE, POLL_RESPONSE, pollResponseContent(id, chosen));
    }
    return id;
  };
  const closed = ask('gabi', 70 * MINUTE, 'Pipoca: doce ou salgada?', {
    Salgada: 'joao rafael tiago leo',
    Doce: 'camila marina',
  });
  // The votes are 69 minutes old and the end is 60, so they were cast while the poll was open.
  send('gabi', 60 * MINUTE, POLL_END, pollEndContent(closed));
  const films = { Faroeste: 'joao tiago', 'Comédia nacional': 'camila bia luiza tiago', Suspense: 'gabi' };
  ask('camila', 50 * MINUTE, 'O que entra na maratona do feriado?', films, true);
}

/*
 * Runs chat bots that sign in to a homeserver, join the rooms they are invited to and reply with
 * canned Portuguese lines. A message travels from the client's events through the filter in hear
 * to answerTo, which picks the reply, and on to writeBack, which acts out reading and typing
 * before it sends. Each bot keeps its own set of handled event ids, whose size also rotates the
 * small talk.
 */
import type { MatrixClient, MatrixEvent } from 'matrix-js-sdk';
import { text } from '../../src/base/json';
import { pause } from '../../src/base/promises';
import type { Credentials } from '../../src/session/records';

/** Matches whole words only; `\b` would take an accented letter for a word boundary. */
const says = (words: string) => new RegExp(`(?<!\\p{L})(?:${words})(?!\\p{L})`, 'iu');

/**
 * The first match wins, so the order is a ranking: "oi, tudo bem?" gets the greeting, and the bare
 * question mark comes last to catch what no other pattern took.
 */
const ANSWERS: [RegExp, string][] = [
  [says('oi+|ol[áa]|e a[ií]|opa|bom dia|boa tarde|boa noite'), 'oii! que bom te ver por aqui 😄'],
  [says('tudo (?:bem|bom|certo)|como vai'), 'tudo ótimo! e com você?'],
  [says('obrigad[oa]|valeu'), 'imagina! 💛'],
  [says('tchau|at[ée] (?:mais|logo|amanhã)'), 'até mais! se cuida'],
  [says('caf[ée]'), 'café? eu topo sempre ☕'],
  [/\?\s*$/, 'boa pergunta... deixa eu pensar e já te digo'],
];

const SMALL_TALK = [
  'sério? me conta mais!',
  'kkkk adorei',
  'faz todo sentido',
  'anotado! depois a gente combina direito',
  'tô no ônibus, mas tô lendo tudo 🚌',
];

/**
 * With no match, the count picks the small talk in rotation: five lines, so a count of 6 gives
 * index 1, "kkkk adorei". The count must be a whole number of zero or more.
 */
export const answerTo = (said: string, count: number): string =>
  ANSWERS.find(([asked]) => asked.test(said))?.[1] ?? SMALL_TALK[count % SMALL_TALK.length]!;

export const THINKING_MS = 900;

async function writeBack(matrix: MatrixClient, event: MatrixEvent, answer: string): Promise<void> {
  const roomId = event.getRoomId()!;
  await matrix.sendReadReceipt(event);
  // The typing notice would last 5 seconds, longer than the pause, so it stays visible until it is
  // switched off below.
  await matrix.sendTyping(roomId, true, 5000);
  await pause(THINKING_MS);
  await matrix.sendTyping(roomId, false, 0);
  await matrix.sendTextMessage(roomId, answer);
}

/** Signs in a bot that accepts every invitation and answers every message in a conversation of two. */
async function friend(credentials: Credentials): Promise<MatrixClient> {
  // Taken before the sign-in, so that messages which arrive while the client starts still count as
  // new, while older history stays unanswered.
  const since = Date.now();
  const { client } = await import('../client');
  const { MatrixEventEvent } = await import('matrix-js-sdk/lib/models/event.js');
  const { RoomEvent } = await import('matrix-js-sdk/lib/models/room.js');
  const { RoomMemberEvent } = await import('matrix-js-sdk/lib/models/room-member.js');
  const matrix = await client(credentials, { encrypted: true });
  const heard = new Set<string>();

  const hear = (event: MatrixEvent) => {
    const said = text(event.getContent().body);
    const [id = '', sender] = [event.getId(), event.getSender()];
    if (event.getType() !== 'm.room.message' || sender === credentials.userId || event.getTs() < since) return;
    // One message can come here twice, from the timeline and again once decrypted. While still
    // encrypted it has another type and returns above without being marked, so the decrypted pass
    // can answer it.
    if (heard.has(id) || matrix.getRoom(event.getRoomId())?.getJoinedMemberCount() !== 2) return;
    heard.add(id);
    writeBack(matrix, event, answerTo(said, heard.size)).catch((error) =>
      console.warn(`${credentials.userId}: ${error.message}`),
    );
  };
  // Events that reached the timelines before the listeners below exist would otherwise go
  // unanswered.
  for (const room of matrix.getRooms()) room.getLiveTimeline().getEvents().forEach(hear);
  matrix.on(RoomEvent.Timeline, hear);
  matrix.on(MatrixEventEvent.Decrypted, hear);
  matrix.on(RoomMemberEvent.Membership, (_event, { userId, membership, roomId }) => {
    if (userId === credentials.userId && membership === 'invite') void matrix.joinRoom(roomId);
  });
  return matrix;
}

/** Lets these people answer whoever writes to them, until the returned function is called. */
export function friendsWriteBack(people: Credentials[]): () => Promise<void> {
  // Sign-in starts at once and is not awaited here; the returned function waits for it, so a
  // client that is still starting gets stopped too.
  const friends = people.map(friend);
  return async () => {
    for (const matrix of await Promise.all(friends)) matrix.stopClient();
  };
}

import { list, number, record, text } from '../base/json';

/** Read markers of a channel's forum: when the user last saw it as a whole, and each topic by id; 0 for never. */
export interface ForumSeenMarks {
  sala: number;
  topicos: Record<string, number>;
}

type Mark = readonly [topic: string, at: number];

const latest = (marks: readonly Mark[]): Record<string, number> => {
  const times = new Map<string, number>();
  for (const [topic, at] of marks) times.set(topic, Math.max(times.get(topic) ?? 0, at));
  return Object.fromEntries(times);
};

/** Parses one room's marks from the product API's reply, where the mark of the whole forum has no topic. */
export const parseForumVisto = (reply: unknown, roomId: string): ForumSeenMarks => {
  const marks = list(record(reply).items)
    .map(record)
    .filter(({ room, at }) => room === roomId && number(at) > 0)
    .map(({ topic, at }): Mark => [text(topic), number(at)]);
  const { '': sala = 0, ...topicos } = latest(marks);
  return { sala, topicos };
};

/** Merges two records of marks: the later time of each wins. */
export const mergeForumVisto = (a: ForumSeenMarks, b: ForumSeenMarks): ForumSeenMarks => ({
  sala: Math.max(a.sala, b.sala),
  topicos: latest([...Object.entries(a.topicos), ...Object.entries(b.topicos)]),
});

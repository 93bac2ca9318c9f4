import type { ZembarooConfig } from '../../../../src/api/apps';
import type { CardChoice } from '../../../../src/community/gameCards';
import { localpart } from '../../../../src/text/nick';
import { saved } from '../../../saved';
import type { Channel } from '../../product';
import { DEFAULT_CONFIG } from './config';
import type { Question } from './questions';

/** Points by user id. */
export type Points = Map<string, number>;

export interface Round {
  id: string;
  question: Question;
  /** Empty where the answer has to be written out. */
  choices: CardChoice[];
  /** The id of the right choice. */
  answer?: string;
  startsAt: number;
  /** Becomes earlier when the round is cut short. */
  endsAt: number;
  /** By user id, in the order in which they came. */
  answers: Map<string, { value: string; correct: boolean; points: number }>;
}

export interface Game {
  /** A snapshot of the settings at the start. */
  config: ZembarooConfig;
  questions: Question[];
  asked: number;
  /** None during a pause. */
  round?: Round;
  pauseEndsAt: number;
  points: Points;
}

export interface Quiz {
  config: ZembarooConfig;
  ranking: Points;
  game?: Game;
  /** The rounds that are over, by id, for the cards that still show them. */
  past: Map<string, Round>;
  /** When the room is polled next, and the cursor: the last event that was read. */
  readAt: number;
  lastRead?: string;
}

export const quizOf = saved(
  'quiz',
  (_: Channel): Quiz => ({ config: DEFAULT_CONFIG, ranking: new Map(), past: new Map(), readAt: 0 }),
);

/** The best first; equal points share a place. */
export function placesOf(points: Points): { rank: number; user: string; name: string; points: number }[] {
  const sorted = [...points].sort(([, a], [, b]) => b - a);
  let rank = 0;
  return sorted.map(([user, own], index) => {
    if (own !== sorted[index - 1]?.[1]) rank = index + 1;
    return { rank, user, name: localpart(user), points: own };
  });
}

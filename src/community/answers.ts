interface Answer {
  sender: string;
  ts: number;
}

export const byTime = (a: { ts: number }, b: { ts: number }): number => a.ts - b.ts;

/** Only the latest answer of each person counts; who answers again moves to the end. */
export function latestAnswers<T extends Answer>(answers: T[]): T[] {
  const latest = new Map<string, T>();
  for (const answer of answers.toSorted(byTime)) {
    latest.delete(answer.sender);
    latest.set(answer.sender, answer);
  }
  return [...latest.values()];
}

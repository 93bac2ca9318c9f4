import { useState } from 'react';
import type { Scrap } from '../../api/people';
import type { AppContext } from '../../app/context';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';

interface Props {
  app: AppContext;
  owner: string;
  /** The wall is reloaded each time it comes into sight. */
  isShown: boolean;
  pending: Scrap[];
  reloadPending(): Promise<unknown>;
  /** Another value after each change between the user and the owner: the wall may be open or closed then. */
  round: string;
}

export type Wall = ReturnType<typeof useWall>;

/** The wall of a profile: what people left on it, those that wait first, and one change at a time. */
export function useWall({ app: { api }, owner, isShown, pending, reloadPending, round }: Props) {
  const { value, error, load } = useAnswer(() => api.userScraps(owner), isShown && `${owner} ${round}`);
  const action = useAction();
  /** The scrap that the last change was about. */
  const [touched, setTouched] = useState<string>();
  const [outcome, setOutcome] = useState<{ text: string; scrap?: Scrap; place: number }>();
  /** The scrap whose report asks for a reason. */
  const [reporting, setReporting] = useState<string>();

  const waits = new Set(pending.map(({ id }) => id));
  // Deduplicated: what was approved just now may be in both answers.
  const approved = value?.scraps.filter(({ id }) => !waits.has(id)) ?? [];
  const scraps = [...pending, ...approved];
  const gone = outcome?.scrap;

  return {
    value,
    error,
    scraps: gone ? scraps.filter(({ id }) => id !== gone.id).toSpliced(outcome.place, 0, gone) : scraps,
    busy: action.busy,
    /** Makes a change, to a scrap or to the whole wall. */
    act: (work: () => Promise<unknown>, scrap?: Scrap) =>
      action.run(async () => {
        setOutcome(undefined);
        setTouched(scrap?.id);
        await work().finally(() => Promise.all([load(), reloadPending()]));
      }, 'Não deu certo. Tente de novo.'),
    /** Tells what came of a change; of a scrap that leaves the wall, it is told in its place. */
    tell: (text: string, scrap?: Scrap) => setOutcome({ text, scrap, place: scrap ? scraps.indexOf(scrap) : 0 }),
    /** What came of the last change, where that was made: the head of a long wall is out of sight. */
    outcomeAt: (scrap?: Scrap) => ({
      note: scrap?.id === gone?.id ? outcome?.text : undefined,
      error: scrap?.id === touched ? action.error : '',
    }),
    /** Forgets what came of the last change. */
    clear() {
      setOutcome(undefined);
      action.clear();
    },
    reporting,
    setReporting,
  };
}

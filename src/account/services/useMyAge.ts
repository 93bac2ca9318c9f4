import type { AppContext } from '../../app/context';
import { useAnswer } from '../../ui/useAnswer';

/** The account's age, asked for once. */
export const useMyAge = ({ api }: AppContext) => useAnswer(() => api.myAge());

import type { AppContext } from '../../app/context';
import { useAnswer } from '../../ui/useAnswer';
import { canThread, isGone, postThread } from '../postActions';
import { forgetPost } from './feeds';
import { learnMarks } from './postMarks';

/** A post as it is now, with its replies; null when it is gone, or no longer the user's to see. */
export const useThread = ({ api, session }: AppContext, postId: string) =>
  useAnswer(async () => {
    const askedAt = Date.now();
    try {
      const thread = await postThread(api, postId);
      learnMarks(api, [thread.post, ...thread.replies], askedAt);
      return thread;
    } catch (failure) {
      if (!isGone(failure)) throw failure;
      forgetPost(session, postId);
      return null;
    }
  }, canThread(api) && postId);

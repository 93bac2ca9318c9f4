import type { ProductApi } from '../../api/ProductApi';
import { useBriefly } from '../../ui/useBriefly';
import { SAVE_ERROR } from '../postActions';
import type { SocialPost } from '../posts';
import { useMarks } from './useMarks';

/** How long a rolled back tap is told. */
export const ERROR_MS = 3500;

/** The bookmark of a post, toggled optimistically; `erro` tells for a moment that it was rolled back. */
export function useSaved(api: ProductApi, post: SocialPost): { saved: boolean; toggle(): void; erro: string } {
  const [{ saved }, marks] = useMarks(api, post);
  const [failedId, setFailedId] = useBriefly<string>(ERROR_MS);
  const toggle = () => {
    setFailedId();
    marks.save().catch(() => setFailedId(post.id));
  };
  return { saved: !!saved, toggle, erro: failedId === post.id ? SAVE_ERROR : '' };
}

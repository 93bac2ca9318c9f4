import { PRODUCT_API } from '../../api/endpoints';
import { ProductApi } from '../../api/ProductApi';
import type { LegalDocId } from '../../api/safety';
import { useAnswer } from '../../ui/useAnswer';
import { fetchLegal } from '../legal';

/** Needs no token: the legal texts are public, and can be read before signing in. */
const anonymous = new ProductApi(PRODUCT_API, () => null);

/** The document as the server has it now; null while it loads and when that fails. */
export function useLegalMarkdown(doc: LegalDocId): string | null {
  const { value } = useAnswer(async () => ({ doc, reply: await fetchLegal(anonymous, doc) }), doc);
  return (value?.doc === doc && value.reply?.markdown) || null;
}

import { ProductApi } from '../../api/ProductApi';
import type { LegalDocId } from '../../api/safety';
import { PRODUCT_API } from '../../app/endpoints';
import { useAnswer } from '../../ui/useAnswer';
import { fetchLegal } from '../legal';

/** The legal texts are public. */
const anonymous = new ProductApi(PRODUCT_API, () => null);

/** The document as the server has it now; null until it answers, and when it does not. */
export function useLegalMarkdown(doc: LegalDocId): string | null {
  const { value } = useAnswer(async () => ({ doc, reply: await fetchLegal(anonymous, doc) }), doc);
  return (value?.doc === doc && value.reply?.markdown) || null;
}

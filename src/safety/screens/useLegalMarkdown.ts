import { useEffect, useState } from 'react';
import { ProductApi } from '../../api/ProductApi';
import type { LegalDocId } from '../../api/safety';
import { PRODUCT_API } from '../../app/endpoints';
import { fetchLegal } from '../legal';

/** The document as the server has it now; null until it answers, and when it does not. */
export function useLegalMarkdown(doc: LegalDocId): string | null {
  const [fetched, setFetched] = useState<{ doc: LegalDocId; markdown: string }>();
  useEffect(() => {
    let gone = false;
    fetchLegal(new ProductApi(PRODUCT_API, () => null), doc).then((reply) => {
      if (reply?.markdown && !gone) setFetched({ doc, markdown: reply.markdown });
    });
    return () => {
      gone = true;
    };
  }, [doc]);
  return fetched?.doc === doc ? fetched.markdown : null;
}

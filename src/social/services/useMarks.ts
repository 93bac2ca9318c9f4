import { useLayoutEffect } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { useCell } from '../../ui/useCell';
import type { SocialPost } from '../posts';
import { type Marks, marksOf, type PostMarks } from './postMarks';

/** A post's likes, reposts, bookmark and poll as they stand, and what changes them. */
export function useMarks(api: ProductApi, post: SocialPost): [Marks, PostMarks] {
  const marks = marksOf(api, post);
  useLayoutEffect(() => marks.meet(post), [marks, post]);
  return [useCell(marks.shown), marks];
}

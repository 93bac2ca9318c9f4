/*
 * Turns typed text into a list of results for whichever `find` and row renderer the caller gives.
 * The field keeps the raw text, contentSearchQuery derives the query from it, and useSearch gets
 * that query with the delay and `find`. Without a query, a text stands in the list's place.
 */
import { FlatList, type FlatListProps } from 'react-native';
import { Answered } from '../../../ui/Answered';
import { EmptyList } from '../../../ui/EmptyList';
import { useLift } from '../../../ui/lift';
import { useVisitState } from '../../../ui/useKept';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { CONTENT_SEARCH_DEBOUNCE_MS, CONTENT_SEARCH_MAX, contentSearchQuery } from '../../search';
import { useSearch } from '../../services/useSearch';
import { Campo } from './Campo';

interface Props<T> extends Pick<FlatListProps<T>, 'renderItem' | 'keyExtractor' | 'initialNumToRender'> {
  label: string;
  /** Stands under the empty field. */
  hint: string;
  /** Stands before the query when nothing was found. */
  nothing: string;
  find(query: string, isCurrent: () => boolean): Promise<T[]>;
}

/** A search by text in what public channels hold. */
export function ContentSearch<T>({ label, hint, nothing, find, ...list }: Props<T>) {
  const lift = useLift();
  const [typed, setTyped] = useVisitState('typed', '');
  // Null for too little text: "#a" gives null and the request for 2 letters, while a blank field
  // gives the hint.
  const query = contentSearchQuery(typed);
  const answer = useSearch(query, CONTENT_SEARCH_DEBOUNCE_MS, find);
  // Goes by the cleaned query, so "pão" and "#pão " share one place.
  const place = useScrollPlace<T>(query ?? '');
  return (
    <>
      <Campo value={typed} onChange={setTyped} placeholder={label} maxLength={CONTENT_SEARCH_MAX} />
      {query ? (
        <Answered answer={answer} empty={`${nothing}"${query}".`}>
          {(found) => (
            <FlatList
              {...list}
              {...place}
              data={found}
              windowSize={5}
              keyboardShouldPersistTaps="handled"
              contentContainerStyle={{ paddingTop: 6, paddingBottom: lift }}
            />
          )}
        </Answered>
      ) : (
        <EmptyList text={typed.trim() ? 'Digite pelo menos 2 letras.' : hint} />
      )}
    </>
  );
}

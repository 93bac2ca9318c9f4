import { type ReactElement, useEffect, useMemo, useRef } from 'react';
import { FlatList } from 'react-native';

export interface TimelineProps<T extends { id: string }> {
  /** What a screen reader calls the list. */
  label: string;
  /** The oldest first. */
  items: readonly T[];
  /** A row is drawn again when its item or this function is another one. */
  draw(item: T): ReactElement;
  above?: ReactElement;
  below?: ReactElement;
  /** The reader comes near the oldest item. */
  onOldest?(): void;
  /** Another value brings the newest item into view. */
  follow?: string;
  /** Few items stand at the top, not at the foot. */
  fromTop?: boolean;
}

/**
 * A list that opens at its newest item and stays there. Whoever reads further up sees nothing move, whatever comes
 * before or after.
 */
export function Timeline<T extends { id: string }>(props: TimelineProps<T>) {
  const { label, items, draw, above, below, onOldest, follow, fromTop } = props;
  const list = useRef<FlatList<T>>(null);
  const newestFirst = useMemo(() => [...items].reverse(), [items]);
  useEffect(() => {
    if (follow) list.current?.scrollToOffset({ offset: 0, animated: false });
  }, [follow]);
  return (
    <FlatList
      ref={list}
      inverted
      aria-label={label}
      data={newestFirst}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => draw(item)}
      ListHeaderComponent={below}
      ListFooterComponent={above}
      onEndReached={onOldest}
      onEndReachedThreshold={0.4}
      // The first child is what stands below the newest item.
      maintainVisibleContentPosition={{ minIndexForVisible: 1, autoscrollToTopThreshold: 40 }}
      initialNumToRender={20}
      maxToRenderPerBatch={20}
      windowSize={9}
      removeClippedSubviews
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={fromTop && { flexGrow: 1, justifyContent: 'flex-end' }}
    />
  );
}

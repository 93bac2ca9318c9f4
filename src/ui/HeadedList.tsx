import type { ReactElement, Ref } from 'react';
import { FlatList, type FlatListProps } from 'react-native';

interface Props<Row> extends Omit<FlatListProps<Row | undefined>, 'data' | 'keyExtractor' | 'renderItem'> {
  ref: Ref<FlatList>;
  head: ReactElement;
  data?: readonly Row[];
  keyExtractor(row: Row): string;
  renderItem(row: { item: Row }): ReactElement;
}

/**
 * A virtualized list whose first row is its head, which may be some screens tall: below a `ListHeaderComponent` of that
 * height, a `FlatList` finds no row near the screen, and draws them all.
 */
export const HeadedList = <Row,>({ head, data = [], keyExtractor, renderItem, ...list }: Props<Row>) => (
  <FlatList
    {...list}
    data={[undefined, ...data]}
    keyExtractor={(item) => (item ? keyExtractor(item) : 'head')}
    renderItem={({ item }) => (item ? renderItem({ item }) : head)}
  />
);

import { Text } from 'react-native';
import type { AppContext } from '../../../app/context';
import { ContentSearch } from './ContentSearch';

export const PublicacoesBusca = ({ app }: { app: AppContext }) => (
  <ContentSearch
    label="Texto da publicação"
    hint="Procure publicações de canais públicos pelo texto."
    nothing="Nenhuma publicação de canal público com "
    find={(query) => app.api.searchPosts(query)}
    keyExtractor={({ id }) => String(id)}
    initialNumToRender={6}
    renderItem={({ item }) => <Text>{item.body}</Text>}
  />
);

/*
 * Lists the channels from the session and narrows them as the user types. The typed text lives
 * here because the search field in the list's head, the filtering, the text for an empty list and
 * the wider search all use it. Status strip and live data get the unfiltered channels, so typing
 * changes neither of them.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { AppContext } from '../../app/context';
import { finds } from '../../base/strings';
import { EmptyList } from '../../ui/EmptyList';
import { SearchField } from '../../ui/SearchField';
import { TabHead } from '../../ui/TabHead';
import { HeadBtn } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import { useLiveChannels } from '../services/useLiveChannels';
import { RoomList } from './RoomList';
import { StatusStrip } from './StatusStrip';

/** The channels that the user is in. */
export default function Canais({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const [typed, setTyped] = useState('');
  const channels = useSession(app.session, (of) => of.rooms()).filter(({ kind }) => kind === 'channel');
  // Channels that the user has left stay in the list but are not asked for live data; the empty
  // array makes `flatMap` drop them.
  const live = useLiveChannels(
    app,
    channels.flatMap(({ id, left }) => (left ? [] : id)),
  );
  // A channel can match by its topic as well as by its name.
  const found = channels.filter(({ name, topic }) => finds(typed, name, topic));

  // When nothing is found, the text quotes the trimmed input, while the button carries it over to
  // the search screen as typed.
  return (
    <View style={s.page}>
      <TabHead title="Canais">
        <HeadBtn n="compass" label="Descobrir canais" onPress={() => app.nav.push({ k: 'discover' })} />
        <HeadBtn n="plus" label="Criar canal" onPress={() => app.nav.push({ k: 'createChannel' })} />
      </TabHead>
      <RoomList
        app={app}
        rooms={found}
        filter={typed}
        title="Seus canais"
        live={live}
        first={14}
        head={
          <>
            <StatusStrip app={app} channels={channels} />
            <View style={s.search}>
              <SearchField value={typed} onChange={setTyped} placeholder="Ir para canal" label="Buscar canal" />
            </View>
          </>
        }
        empty={
          <EmptyList
            text={typed.trim() ? `Nenhum canal seu com "${typed.trim()}".` : 'Você ainda não está em nenhum canal.'}
            action={{ label: 'Buscar canais', onPress: () => app.nav.push({ k: 'search', typed }) }}
          />
        }
      />
    </View>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.card },
  search: { paddingHorizontal: 16, paddingTop: 4, paddingBottom: 10 },
}));

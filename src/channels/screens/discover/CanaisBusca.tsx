/*
 * Searches public channels by text and chips, lists the results and lets the user join one or ask
 * to be let in. The search hook turns the text and chips into channels, their details and the set
 * already joined, while a second hook holds the join requests and the one current attempt. Each
 * row gets its own share of these, so a password prompt or an error appears on the channel it
 * belongs to. A successful join leads to the room; a request stays on the list and updates its
 * row.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { FlatList, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { ignore } from '../../../base/ignore';
import { Campo } from '../../../people/screens/search/Campo';
import { Chip, ChipRow } from '../../../ui/Chip';
import { EmptyList } from '../../../ui/EmptyList';
import { Failed } from '../../../ui/Failed';
import { fontOf } from '../../../ui/font';
import { useLift } from '../../../ui/lift';
import { styles, useStyles } from '../../../ui/theme';
import { useRefusal } from '../../../ui/useAction';
import { useIsShown } from '../../../ui/useIsShown';
import { useVisitState } from '../../../ui/useKept';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { Waiting } from '../../../ui/Waiting';
import {
  CHANNEL_CHIPS,
  type ChannelChips,
  type ChannelSearchEntry,
  foundChannelsText,
  noChannelsText,
} from '../../channelSearch';
import { keyRefusal, needsChannelKey } from '../../channelTexts';
import { botaoPedir, type JoinRequest } from '../../joinRequests';
import { useChannelSearch } from '../../services/useChannelSearch';
import { ChannelSearchRow, type Way } from './ChannelSearchRow';
import { useRegrasAoEntrar } from './useRegrasAoEntrar';

/**
 * `Object.entries` types its keys as plain strings; the cast gives them back their type, so that a
 * chip can index the state.
 */
const CHIPS = Object.entries(CHANNEL_CHIPS) as [keyof ChannelChips, string][];

/** Finds public channels, and leads into them. */
export function CanaisBusca({ app, typed: given = '' }: { app: AppContext; typed?: string }) {
  const s = useStyles(makeStyles);
  const lift = useLift();
  const [typed, setTyped] = useVisitState('typed', given);
  const [chips, setChips] = useVisitState<ChannelChips>('chips', { byMembers: true });
  const { channels, allSuit, meta, joined, error, load } = useChannelSearch(app, typed, chips);
  const { requests, attempt, join, dialog } = useJoining(app);
  const place = useScrollPlace<ChannelSearchEntry>();
  // Another text or chip makes another list, so it starts from the top. The jump is not animated,
  // since the rows it would pass are about to be replaced.
  const toTop = () => place.ref.current?.scrollToOffset({ offset: 0, animated: false });
  const search = (text: string) => {
    setTyped(text);
    toTop();
  };
  const toggle = (chip: keyof ChannelChips) => {
    setChips({ ...chips, [chip]: !chips[chip] });
    toTop();
  };

  return (
    <>
      <Campo value={typed} onChange={search} placeholder="Nome, tema ou idioma" label="Buscar canais" />
      <ChipRow toggles border={false}>
        {CHIPS.map(([chip, label]) => (
          <Chip key={chip} toggle label={label} on={!!chips[chip]} onPress={() => toggle(chip)} />
        ))}
      </ChipRow>
      <Text accessibilityLiveRegion="polite" style={s.status}>
        {!error && (channels ? foundChannelsText(channels.length, chips.mine, allSuit) : 'Buscando…')}
      </Text>
      {error ? (
        <View>
          <Failed text={error} onRetry={load} />
        </View>
      ) : (
        <FlatList
          {...place}
          data={channels}
          keyExtractor={({ roomId }) => roomId}
          renderItem={({ item }) => (
            <ChannelSearchRow
              app={app}
              c={item}
              meta={meta[item.roomId] ?? null}
              joined={joined.has(item.roomId)}
              onJoin={join}
              {...botaoPedir(requests, item.roomId, app.session.serverNow())}
              {...(attempt?.roomId === item.roomId && attempt)}
            />
          )}
          ListEmptyComponent={channels ? <EmptyList text={noChannelsText(typed, chips)} /> : <Waiting />}
          initialNumToRender={12}
          windowSize={7}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={{ paddingBottom: lift }}
        />
      )}
      {dialog}
    </>
  );
}

/** The state of the last attempt to join a channel. */
interface Attempt {
  /**
   * The attempt is spread only into the row with this id. A new attempt on another channel
   * therefore also clears the message on the earlier one.
   */
  roomId: string;
  busy?: boolean;
  error?: string;
  /**
   * Keeps the password field open on the row.
   */
  asksKey?: boolean;
}

/** Joins a channel, or asks to. A lock lets only one attempt run at a time. */
function useJoining({ session, api, nav }: AppContext) {
  // `ask` gives the join its way of putting the rules to the user through `dialog`, so whoever
  // uses this hook must render the dialog.
  const { ask, dialog } = useRegrasAoEntrar();
  const [requests, setRequests] = useState<JoinRequest[]>([]);
  // Merges by id, with the newer requests first. With 1 and 2 known, learning a new 2 and a 3
  // gives 2, 3, 1, where 2 is the new one. It reads the latest state, so the first load and a
  // request just made do not overwrite each other.
  const learn = useCallback((newer: JoinRequest[]) => {
    setRequests((before) => [...newer, ...before.filter(({ id }) => !newer.some((one) => one.id === id))]);
  }, []);
  useEffect(() => ignore(api.meusPedidosEntrada().then(learn)), [api, learn]);
  const [attempt, setAttempt] = useState<Attempt>();
  const refusal = useRefusal();
  // A ref and not state, because a second press can come before the next render and would still
  // see the old state. `attempt.busy` only serves the display.
  const isBusy = useRef(false);
  const isShown = useIsShown();

  const join = useCallback(
    async ({ roomId, name }: ChannelSearchEntry, way: Way, key: string) => {
      if (isBusy.current) return;
      // The first press on a channel with a password only opens the field. It returns before the
      // lock is taken, as nothing is sent and the `finally` below would not run to release it.
      if (way === 'senha' && !key) return setAttempt({ roomId, asksKey: true, error: keyRefusal(key) });
      isBusy.current = true;
      // A typed password keeps its field open during the attempt, so the row does not lose it
      // while waiting.
      setAttempt({ roomId, busy: true, asksKey: !!key });
      try {
        if (way === 'pedir') {
          const made = await api.pedirEntrada(roomId);
          if (made) learn([made]);
        } else {
          // The room opened is the one that the join returns, not the id from the search. If the
          // user has left by then, the channel stays joined but no screen changes.
          const joined = await session.joinWithRules(roomId, ask(name), key);
          if (isShown()) nav.openRoom(joined);
        }
        setAttempt(undefined);
      } catch (failure) {
        const error = refusal(failure);
        // A channel may turn out to need a password only when the join fails. The row then asks
        // for one, with a text that depends on whether a password was given. After any other
        // failure the field stays open only if one had been typed, so it can be corrected.
        const lacksKey = needsChannelKey(error);
        setAttempt({ roomId, asksKey: lacksKey || !!key, error: lacksKey ? keyRefusal(key) : error });
      } finally {
        // Runs after success and failure alike; without it, one failed join would block all later
        // ones until the screen is mounted again.
        isBusy.current = false;
      }
    },
    [session, api, nav, ask, learn, refusal, isShown],
  );
  return { requests, attempt, join, dialog };
}

const makeStyles = styles((t, look) => ({
  status: fontOf(t, look)(12.5, { paddingHorizontal: 16, paddingBottom: 8, color: t.mf }),
}));

/*
 * Searches for people as the user types and offers a friendship button on each result. The typed
 * text becomes `wanted` once it is long or complete enough, `useSearch` turns that into hits, and
 * `Hit` draws them. A press on the button runs `befriend`, which calls the server, updates the hit
 * in place and then refreshes the session's friends. Those friends flow back through `current`, so
 * a hit can change its state without a new search.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { localpart } from '../../text/nick';
import { ActionButton } from '../../ui/ActionButton';
import { Avatar } from '../../ui/Avatar';
import { compact } from '../../ui/compact';
import { EmptyList } from '../../ui/EmptyList';
import { Failed } from '../../ui/Failed';
import { useLift } from '../../ui/lift';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { Waiting } from '../../ui/Waiting';
import {
  canSearchPeople,
  nextFriendState,
  type PersonHit,
  personButton,
  SEARCH_DEBOUNCE_MS,
  SEARCH_EMPTY,
  SEARCH_MAX_QUERY,
  SEARCH_PLACEHOLDER,
  searchErrorText,
  searchKindLabel,
  withState,
} from '../search';
import { useSearch } from '../services/useSearch';
import { Campo } from './search/Campo';

/** Finds people by nick, e-mail or phone. */
export function PessoasBusca({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const lift = useLift();
  const [query, setQuery] = useVisitState('typed', '');
  const { api, session, nav } = app;
  // Null stands for a text that is not worth searching yet; the page then shows a hint instead of
  // results, a failure or the waiting sign.
  const wanted = canSearchPeople(query) ? query : null;
  const { value: hits, error, load, change } = useSearch(wanted, SEARCH_DEBOUNCE_MS, (text) => api.searchPeople(text));
  // One action is shared by all the hits, so there is a single error, shown above the list.
  const action = useAction();
  const friends = useSession(session, (of) => of.friends());
  // A result goes stale when the other person accepts while the search stays open.
  const current = (hit: PersonHit): PersonHit =>
    hit.state === 'outgoing' && friends.includes(hit.user) ? { ...hit, state: 'friends' } : hit;

  const search = (text: string) => {
    setQuery(text);
    // A failed request belongs to the old results, so its error goes as soon as the text changes.
    action.clear();
  };
  const befriend = async ({ user, state }: PersonHit) => {
    // Answers a request the other person has made, or else sends a new one. Hits whose button has
    // the action `none` are disabled and do not lead here.
    const asked = personButton(state).action === 'accept' ? api.acceptFriend(user) : api.requestFriend(user);
    // Swaps the raw failure for a text meant for the user. Since it throws again, the lines below
    // are skipped and the hit keeps its state.
    await asked.catch((failure) => {
      throw new Error(searchErrorText(failure));
    });
    // Changes the one hit in the results already loaded, which saves another search and keeps the
    // list in its order.
    change((found) => withState(found, user, nextFriendState(state)));
    // Not awaited, and a failure here is dropped: the request itself has gone through, so the
    // button must not report an error.
    ignore(session.refreshFriends(api));
  };
  // The order of the cases matters. Hits come before the error, so a failure takes the page only
  // when there are no results to show. An empty array is truthy and draws no rows, which is why
  // the text for no results stands apart below. The bottom padding grows with `lift`, so that the
  // last hit can be scrolled clear.
  return (
    <>
      <Campo value={query} onChange={search} placeholder={SEARCH_PLACEHOLDER} maxLength={SEARCH_MAX_QUERY} />
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={[s.results, { paddingBottom: 32 + lift }]}>
        <Outcome error={action.error} />
        {!wanted ? (
          <EmptyList text={query.trim() ? TOO_SHORT : INVITATION} />
        ) : hits ? (
          hits.map((hit) => (
            <Hit
              key={hit.user}
              hit={current(hit)}
              action={action}
              befriend={() => befriend(hit)}
              onOpen={() => nav.push({ k: 'profile', userId: hit.user })}
            />
          ))
        ) : error ? (
          <Failed text={error} onRetry={load} />
        ) : (
          <Waiting />
        )}
        {hits?.length === 0 && <EmptyList text={SEARCH_EMPTY} />}
      </ScrollView>
    </>
  );
}

/**
 * Shown while the field is empty or holds just blanks; `TOO_SHORT` takes over once something is
 * typed that cannot be searched yet.
 */
const INVITATION = 'Procure alguém pelo apelido, e-mail ou telefone para pedir amizade.';
const TOO_SHORT = 'Digite pelo menos 3 letras do apelido, um e-mail ou um telefone completo.';

interface HitProps {
  hit: PersonHit;
  action: ReturnType<typeof useAction>;
  befriend(): Promise<void>;
  onOpen(): void;
}

/**
 * The row has two separate targets: the person opens the profile, the button at the end acts on
 * the friendship.
 */
function Hit({ hit: { user, kind, state }, action, befriend, onOpen }: HitProps) {
  const s = useStyles(makeStyles);
  const name = localpart(user);
  const button = personButton(state);
  // Both targets carry the person's name in their accessible label, since a list of equal button
  // labels would not tell a screen reader's user whom each one concerns. The avatar takes its size
  // from the style sheet, so it scales with the look.
  return (
    <View style={s.hit}>
      <Pressable
        role="button"
        aria-label={`Abrir perfil de ${name}`}
        onPress={onOpen}
        style={({ pressed }) => [s.person, pressed && s.pressed]}
      >
        <Avatar id={user} name={name} size={s.avatar.width} />
        <View style={s.about}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          <Text style={s.found}>achado {searchKindLabel(kind)}</Text>
        </View>
      </Pressable>
      <ActionButton
        small
        label={button.label}
        name={`${button.label}: ${name}`}
        primary={button.primary}
        disabled={button.action === 'none'}
        action={action}
        change={befriend}
      />
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const { k, ff = t.font } = compact(look === 'compact');
  return {
    results: { flexGrow: 1, paddingHorizontal: 16, paddingTop: 6 },
    hit: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 4 * k },
    person: {
      flex: 1,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      marginLeft: -8,
      paddingLeft: 8,
      paddingVertical: 6 * k,
      borderRadius: t.radiusSm,
    },
    pressed: { backgroundColor: t.sec },
    avatar: { width: Math.round(42 * k) },
    about: { flex: 1, gap: 1 },
    name: { fontFamily: ff, fontSize: 15.5 * k, fontWeight: '700', color: t.fg },
    found: { fontFamily: ff, fontSize: 13 * k, color: t.mf },
  };
});

/*
 * Lets the user pick contacts for a new group, creates it and then opens its room. The picks live
 * in one reducer: a row of the list and a chip of the strip both send it the person pressed, and
 * it adds or removes that person. The strip shows all picks, while the list shows only the
 * contacts that match the search, so a picked person who is filtered out can still be removed. One
 * error line serves both a refused pick and a failed creation.
 */
import { memo, useMemo, useReducer, useState } from 'react';
import { FlatList, Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { dotted, finds } from '../../base/strings';
import { useContacts } from '../../people/services/useContacts';
import type { Contact } from '../../session/people/contacts';
import type { PresenceState } from '../../session/records';
import { groupError, MAX_GROUP } from '../../text/chatTexts';
import { namesakes } from '../../text/namesakes';
import { localpart } from '../../text/nick';
import { Avatar } from '../../ui/Avatar';
import { Botao } from '../../ui/Botao';
import { compact } from '../../ui/compact';
import { EmptyList } from '../../ui/EmptyList';
import { Icon } from '../../ui/Icon';
import { Outcome } from '../../ui/Outcome';
import { SearchField } from '../../ui/SearchField';
import { Tick } from '../../ui/Tick';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useIsShown } from '../../ui/useIsShown';

const PEOPLE = 500;

/**
 * State of the reducer. Each press makes a new object, even a refused one, and the screen relies
 * on that identity to tell whether anything was pressed since the last try at creating.
 */
interface Picks {
  people: Contact[];
  /** Why the last person could not be added. */
  error: string;
}

/**
 * Adds the person, or removes them if they are already picked. People are compared by id, because
 * the same contact may come back as another object when the contact list is refreshed.
 */
const toggle = ({ people }: Picks, person: Contact): Picks => {
  const others = people.filter(({ id }) => id !== person.id);
  // A shorter list means that the person was in it. This test comes before the one for the limit,
  // so someone can still be removed when the group is full.
  if (others.length < people.length) return { people: others, error: '' };
  // The error is asked for the size that the group would have had: with MAX_GROUP people picked,
  // for MAX_GROUP + 1. The people stay as they were and only the error changes.
  if (people.length >= MAX_GROUP) return { people, error: groupError(people.length + 1) ?? '' };
  return { people: [...people, person], error: '' };
};

/** Picks the people of a new group. */
export default function NovoGrupo({ app: { session, nav } }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const contacts = useContacts(session, PEOPLE);
  // Looked up by contact id for the second line of a row. A contact without an entry gets
  // undefined, and the row then shows its presence alone.
  const accounts = useMemo(() => namesakes(contacts, session.userId), [contacts, session]);
  const [query, setQuery] = useState('');
  const [picks, pick] = useReducer(toggle, { people: [], error: '' });
  // The picks as they were when "Avançar" was last pressed. While they are still the current
  // object, the screen shows the error of the creation; after any later press on a person it shows
  // the error of the picks, so an old failure does not linger over a changed group.
  const [tried, setTried] = useState(picks);
  const { busy, error, run } = useAction();
  const isShown = useIsShown();

  // The group is created even if the user leaves meanwhile, but then nothing navigates, so they
  // are not pulled away from where they went. Otherwise this screen is closed before the room
  // opens, so that going back from the room does not lead to the finished form.
  const create = async () => {
    const roomId = await session.createGroup(picks.people.map(({ id }) => id));
    if (!isShown()) return;
    nav.back();
    nav.openRoom(roomId);
  };
  // Built once for each render, so that a row finds out whether it is ticked without searching the
  // picks.
  const ids = new Set(picks.people.map(({ id }) => id));
  return (
    <View style={s.page}>
      <TopBar
        title="Novo grupo"
        sub={`${picks.people.length} de até ${MAX_GROUP} pessoas`}
        onBack={nav.back}
        right={
          <Botao
            primary
            small
            label="Avançar"
            busy={busy}
            disabled={!picks.people.length}
            onPress={() => {
              // Must hold the picks being sent, or a failure of this try would be hidden behind
              // the error of the picks.
              setTried(picks);
              run(create, 'Não deu para criar o grupo.');
            }}
          />
        }
      />
      {picks.people.length > 0 && (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} style={s.strip} contentContainerStyle={s.picks}>
          {picks.people.map((person) => (
            <Picked key={person.id} person={person} onPress={pick} />
          ))}
        </ScrollView>
      )}
      <View style={s.intro}>
        <SearchField value={query} onChange={setQuery} placeholder="Buscar amigos" />
        <Text style={s.note}>
          Grupo é uma conversa entre amigos: sem /list, sem tópico, sem cargos. Para algo aberto, crie um canal.
        </Text>
        <Outcome error={tried === picks ? error : picks.error} />
      </View>
      <FlatList
        data={contacts.filter(({ id, name }) => finds(query, name, localpart(id)))}
        extraData={picks}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <Person person={item} account={accounts.get(item.id)} on={ids.has(item.id)} onPress={pick} />
        )}
        ListEmptyComponent={
          <EmptyList
            text={
              query.trim()
                ? `Ninguém com "${query.trim()}" entre as pessoas que você conhece.`
                : 'Ainda não tem ninguém por aqui. Entre num canal para conhecer gente.'
            }
          />
        }
        initialNumToRender={14}
        windowSize={7}
        keyboardShouldPersistTaps="handled"
      />
    </View>
  );
}

interface PersonProps {
  person: Contact;
  onPress(person: Contact): void;
}

/**
 * A chip in the strip. It sends its person through the same reducer as the list, and since that
 * person is already picked, the press removes them.
 */
function Picked({ person, onPress }: PersonProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable role="button" aria-label={`Tirar ${person.name}`} onPress={() => onPress(person)} style={s.pick}>
      <Avatar id={person.id} name={person.name} size={48} />
      <View style={s.remove}>
        <Icon n="x" s={12} c={t.card} />
      </View>
      <Text numberOfLines={1} style={s.pickName}>
        {person.name}
      </Text>
    </Pressable>
  );
}

/**
 * Typed over the whole of PresenceState, so a new state does not compile until it has a label
 * here.
 */
const PRESENCE_LABEL: Record<PresenceState, string> = {
  online: 'online',
  unavailable: 'ausente',
  busy: 'não perturbe',
  offline: 'offline',
};

/**
 * Memoized because each pick renders the screen again. The dispatch function passed as `onPress`
 * keeps its identity, so a press renders again only the row whose `on` changed, as long as the
 * contacts themselves are the same objects.
 */
const Person = memo(function Person({ person, account, on, onPress }: PersonProps & { account?: string; on: boolean }) {
  const s = useStyles(makeStyles);
  const { id, name, presence } = person;
  const about = dotted(account, PRESENCE_LABEL[presence]);
  return (
    <Pressable
      role="checkbox"
      aria-checked={on}
      aria-label={`${name}, ${about}`}
      onPress={() => onPress(person)}
      style={({ pressed }) => [s.person, pressed && s.pressed]}
    >
      <Avatar id={id} name={name} presence={presence} size={s.avatar.width} />
      <View style={s.about}>
        <Text numberOfLines={1} style={s.name}>
          {name}
        </Text>
        <Text numberOfLines={1} style={s.presence}>
          {about}
        </Text>
      </View>
      <Tick round on={on} />
    </Pressable>
  );
});

/**
 * Text sizes and some spacing are multiplied by `k`, and the theme's font is used when `compact`
 * gives none. The avatar's width is also read by the row as a plain number, hence the rounding: a
 * `k` of 0.9 would make 44 into 39.6, and so 40.
 */
const makeStyles = styles((t, look) => {
  const { k, ff = t.font } = compact(look === 'compact');
  return {
    page: { flex: 1, backgroundColor: t.card },
    strip: { flexGrow: 0, flexShrink: 0 },
    picks: { gap: 12, paddingHorizontal: 16, paddingTop: 12 },
    pick: { alignItems: 'center', gap: 4, width: 60, borderRadius: t.radiusSm },
    remove: {
      position: 'absolute',
      top: -2,
      right: 2,
      padding: 3,
      borderWidth: 2,
      borderColor: t.card,
      borderRadius: 99,
      backgroundColor: t.fg,
    },
    pickName: { maxWidth: 60, fontFamily: ff, fontSize: 12 * k, color: t.fg },
    intro: { gap: 10, paddingHorizontal: 16, paddingTop: 12, paddingBottom: 8 },
    note: { fontFamily: ff, fontSize: 13 * k, lineHeight: 19 * k, color: t.mf },
    person: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: Math.round(8 * t.space * k),
    },
    pressed: { backgroundColor: t.sec },
    avatar: { width: Math.round(44 * k) },
    about: { flex: 1, gap: 1 },
    name: { fontFamily: ff, fontSize: 15.5 * k, fontWeight: '700', color: t.fg },
    presence: { fontFamily: ff, fontSize: 13 * k, color: t.mf },
  };
});

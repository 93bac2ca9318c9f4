/*
 * Edits the extras of the user's own profile as one draft that is saved in one go. The record
 * editor loads the draft and passes it with `edit` to five sections, which keep no copy of their
 * own: each draws from the draft and reports changes through `edit`. Saving first joins an
 * interest still standing in its field to the list, then checks the record, and only then hands it
 * to the service. Friends' names and the list of friends come from the session, not from the
 * draft.
 */
import { memo, type ReactNode, useCallback } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { accepted } from '../../../base/checked';
import { letters } from '../../../base/strings';
import type { ChatSession } from '../../../session/ChatSession';
import { useName } from '../../../social/services/useName';
import { Avatar } from '../../../ui/Avatar';
import { fontOf } from '../../../ui/font';
import { Field } from '../../../ui/form/controls';
import { Note } from '../../../ui/form/rows';
import { Labelled } from '../../../ui/Labelled';
import { Pill, Pills } from '../../../ui/Pill';
import { pressedState } from '../../../ui/pressed';
import { styles, useStyles } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import {
  addInterests,
  checkExtras,
  coverLabel,
  INTERESTS_MAX,
  MOOD_EMOJIS,
  MOOD_TEXT_MAX,
  moveTopFriend,
  PROFILE_COVERS,
  type ProfileExtras,
  type ProfileTab,
  profileTabLabel,
  TOP_FRIENDS_MAX,
  toggleTopFriend,
} from '../../extras';
import { editTabs, hiddenTabs, type TabEdit } from '../../profileTabs';
import { EXTRAS, useOwn } from '../../services/useProfile';
import { Gradient, ProfileCover } from './ProfileCover';
import { type Editing, RecordEditor } from './RecordEditor';

/** With the interests that still stand in their field; they are saved too. */
type Draft = ProfileExtras & { typed?: string };

/** The cover, mood, featured friends, tabs and interests of the user's profile. */
export default function PerfilExtrasEditar({ app }: { app: AppContext }) {
  const own = useOwn(EXTRAS, app);
  // Takes `typed` out of the draft, since it belongs to the form and not to the stored extras, and
  // adds it to the interests. So a user who types an interest and presses 'Salvar' without
  // submitting the field does not lose it. The check runs on the joined list, not on the one
  // shown. `before` is passed on untouched.
  const save = async ({ typed = '', ...extras }: Draft, before: Draft) =>
    own.save(accepted(checkExtras({ ...extras, interests: addInterests(extras.interests, typed) })), before);
  return (
    <RecordEditor<Draft>
      title="Personalizar perfil"
      onBack={app.nav.back}
      load={own.load}
      save={save}
      button={{ label: 'Salvar', name: 'Salvar personalização' }}
    >
      {(editing) => (
        <>
          <Cover {...editing} />
          <Mood {...editing} />
          <Friends {...editing} session={app.session} />
          <Tabs {...editing} />
          <Interests {...editing} />
        </>
      )}
    </RecordEditor>
  );
}

/**
 * The preview draws from the draft, so a cover or mood shows there as soon as it is chosen, before
 * anything is saved.
 */
function Cover({ draft, edit }: Editing<Draft>) {
  const s = useStyles(makeStyles);
  return (
    <>
      <View style={s.preview}>
        <ProfileCover extras={draft} />
      </View>
      <Labelled label="Capa">
        <Pills>
          {PROFILE_COVERS.map(({ id }) => (
            <Choice
              key={id}
              name={`Capa ${coverLabel(id)}`}
              on={id === draft.cover}
              onPress={() => edit({ cover: id })}
            >
              <View style={s.swatch}>
                <Gradient cover={id} h={40} />
              </View>
            </Choice>
          ))}
        </Pills>
      </Labelled>
    </>
  );
}

function Mood({ draft: { mood }, edit }: Editing<Draft>) {
  const s = useStyles(makeStyles);
  // Pressing the emoji that is already chosen takes it away, as there is no separate button for
  // that. The rest of the mood is copied along, so the phrase survives a change of emoji, and the
  // field below does the same the other way round.
  const choose = (emoji: string) => edit({ mood: { ...mood, emoji: emoji === mood.emoji ? '' : emoji } });
  return (
    <Labelled label="Humor">
      <Pills>
        {MOOD_EMOJIS.map((emoji) => (
          <Choice key={emoji} name={`Humor ${emoji}`} on={emoji === mood.emoji} onPress={() => choose(emoji)}>
            <View style={s.face}>
              <Text style={s.emoji}>{emoji}</Text>
            </View>
          </Choice>
        ))}
      </Pills>
      <Field
        label="Frase do humor"
        placeholder="Como você está hoje?"
        autoCapitalize="sentences"
        maxLength={MOOD_TEXT_MAX}
        value={mood.text}
        onChangeText={(text) => edit({ mood: { ...mood, text } })}
      />
      <Note>{`${letters(mood.text)}/${MOOD_TEXT_MAX}`}</Note>
    </Labelled>
  );
}

function Friends({ draft: { top_friends: featured }, edit, session }: Editing<Draft> & { session: ChatSession }) {
  const friends = useSession(session, (of) => of.friends());
  // Nobody is offered once the list is full, so adding stops at TOP_FRIENDS_MAX: one place short
  // of it the pills still show, and the next press makes them all go. Removing somebody brings
  // them back. The featured rows come from the draft and not from `friends`, so somebody who is no
  // longer a friend still has a row and can be taken out.
  const offered = featured.length < TOP_FRIENDS_MAX ? friends.filter((id) => !featured.includes(id)) : [];
  // Given a function, `edit` works on the draft of that moment, so this callback need not depend
  // on `featured` and stays the same while `edit` does. Otherwise each change would render all the
  // memoized pills again. The `includes` check is needed because the toggle would take out
  // somebody already chosen, as on a second press before the pill has gone; the empty change
  // leaves the draft as it is.
  const add = useCallback(
    (id: string) =>
      edit(({ top_friends: chosen }) => (chosen.includes(id) ? {} : { top_friends: toggleTopFriend(chosen, id) })),
    [edit],
  );
  // A delta of -1 moves towards the front and 1 towards the end. The rows offer only moves that
  // stay inside the list: of three friends, place 0 has no 'Subir' and place 2 no 'Descer'.
  const move = (id: string, delta: number) => edit({ top_friends: moveTopFriend(featured, id, delta) });
  return (
    <Labelled label={`Amigos em destaque (${featured.length}/${TOP_FRIENDS_MAX})`}>
      {featured.map((id, place) => (
        <Featured key={id} session={session} id={id}>
          {place > 0 && <Pill label="Subir" onPress={() => move(id, -1)} />}
          {place < featured.length - 1 && <Pill label="Descer" onPress={() => move(id, 1)} />}
          <Pill label="Tirar" onPress={() => edit({ top_friends: toggleTopFriend(featured, id) })} />
        </Featured>
      ))}
      {offered.length > 0 && (
        <Pills>
          {offered.map((id) => (
            <Offered key={id} session={session} id={id} onAdd={add} />
          ))}
        </Pills>
      )}
      {!friends.length && <Note>Você ainda não tem amigos para destacar.</Note>}
    </Labelled>
  );
}

/**
 * A component for each friend, so that useName is called once per row. The group carries the
 * person's name, because the buttons inside say only 'Subir', 'Descer' or 'Tirar' and would sound
 * alike in every row.
 */
function Featured({ session, id, children }: { session: ChatSession; id: string; children: ReactNode }) {
  const s = useStyles(makeStyles);
  const name = useName(session, id);
  return (
    <View role="group" aria-label={name} style={s.row}>
      <Avatar id={id} name={name} size={32} />
      <Text numberOfLines={1} style={s.name}>
        {name}
      </Text>
      <Pills>{children}</Pills>
    </View>
  );
}

/** Memoized, since there may be hundreds of friends. */
const Offered = memo(({ session, id, onAdd }: { session: ChatSession; id: string; onAdd(id: string): void }) => (
  <Pill label={`+ ${useName(session, id)}`} onPress={() => onAdd(id)} />
));

function Tabs({ draft, edit }: Editing<Draft>) {
  const s = useStyles(makeStyles);
  const { tabs, default_tab } = draft;
  const hidden = hiddenTabs(tabs);
  // The whole draft goes to editTabs, as the order, the hidden tabs and the initial tab hang
  // together. The spoken name adds the tab to the label, since 'Subir' alone would occur in
  // several rows. The same 'toggle' hides a tab from its row here and brings it back from the
  // pills of hidden ones below.
  const chip = (label: string, op: TabEdit['op'], id: ProfileTab) => (
    <Pill label={label} name={`${label} ${profileTabLabel(id)}`} onPress={() => edit(editTabs(draft, { op, id }))} />
  );
  return (
    <Labelled label="Abas do perfil">
      {tabs.map((id, place) => (
        <View key={id} style={[s.row, s.wrapping]}>
          <Text style={s.tab}>
            {profileTabLabel(id)}
            {id === default_tab && <Text style={s.initial}>{'  (inicial)'}</Text>}
          </Text>
          <Pills>
            {place > 0 && chip('Subir', 'up', id)}
            {place < tabs.length - 1 && chip('Descer', 'down', id)}
            {id !== default_tab && chip('Inicial', 'default', id)}
            {id !== 'publicacoes' && chip('Ocultar', 'toggle', id)}
          </Pills>
        </View>
      ))}
      {hidden.length > 0 && (
        <Pills>
          {hidden.map((id) => (
            <Pill
              key={id}
              label={`+ ${profileTabLabel(id)}`}
              onPress={() => edit(editTabs(draft, { op: 'toggle', id }))}
            />
          ))}
        </Pills>
      )}
      <Note>Publicações fica sempre ligada. Aba oculta só some da tela, os dados continuam.</Note>
    </Labelled>
  );
}

/**
 * The unfinished text lives in the draft rather than in a state of this component, because saving
 * has to reach it. Submitting the field adds the text to the interests and empties the field in
 * one edit. The field keeps its focus then, so several interests can be entered in a row.
 */
function Interests({ draft: { interests, typed = '' }, edit }: Editing<Draft>) {
  const remove = (interest: string) => edit({ interests: interests.filter((other) => other !== interest) });
  return (
    <Labelled label={`Interesses (${interests.length}/${INTERESTS_MAX})`}>
      {interests.length > 0 && (
        <Pills>
          {interests.map((interest) => (
            <Pill on key={interest} label={`#${interest}  ×`} onPress={() => remove(interest)} />
          ))}
        </Pills>
      )}
      <Field
        label="Novo interesse"
        placeholder="Ex.: música, café, corrida"
        blurOnSubmit={false}
        value={typed}
        onChangeText={(text) => edit({ typed: text })}
        onSubmitEditing={() => edit({ interests: addInterests(interests, typed), typed: '' })}
      />
    </Labelled>
  );
}

/** A picture to choose; the chosen one is framed. */
function Choice({ name, on, onPress, children }: { name: string; on: boolean; onPress(): void; children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="button"
      aria-label={name}
      {...pressedState(on)}
      onPress={onPress}
      style={[s.choice, on && s.chosen]}
    >
      {children}
    </Pressable>
  );
}

/**
 * The frame of a choice has its width from the start and is merely transparent until chosen. Were
 * it added on choosing, the picture would shift and the pills around it would move.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    preview: { borderRadius: t.radius, overflow: 'hidden' },
    choice: { padding: 2, borderWidth: 2, borderColor: 'transparent', borderRadius: 14 },
    chosen: { borderColor: t.fg },
    swatch: { width: 64, height: 40, borderRadius: 10, overflow: 'hidden' },
    face: {
      alignItems: 'center',
      justifyContent: 'center',
      minWidth: 40,
      minHeight: 40,
      borderRadius: 10,
      backgroundColor: t.sec,
    },
    emoji: { fontSize: 22, color: t.fg },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 36 },
    wrapping: { flexWrap: 'wrap' },
    name: f(14.5, { flex: 1, fontWeight: '600' }),
    tab: f(14.5, { flexGrow: 1, fontWeight: '600' }),
    initial: { fontWeight: '400', color: t.mf },
  };
});

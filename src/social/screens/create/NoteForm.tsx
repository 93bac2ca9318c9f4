/*
 * Writes a short status with an optional activity and a time after which it disappears. The new
 * one lives in the draft and is published from outside this form. The current one is looked up
 * separately and can be deleted here, which takes effect at once and leaves the draft as it is.
 */
import { StyleSheet, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { letters } from '../../../base/strings';
import { FAINT, GROUND, Redondo, Trouble, Words } from '../../../media/screens/Darkroom';
import { useAction } from '../../../ui/useAction';
import { storyLeft } from '../../feed';
import type { SocialPost } from '../../posts';
import { removePost } from '../../services/postMenuItems';
import { setNoteLocal, useNotes } from '../../services/useNotes';
import { NOTE_ACTIVITIES, NOTE_EXPIRY, NOTE_MAX, noteText } from '../../stories';
import { type FormProps, Hint, Input, Option, Options, Section } from './controls';

/**
 * For the placeholder and the counter, which stand on the white bubble and not on the dark ground.
 */
const MUTED = '#62646c';

/** A status: the few words over somebody's picture. */
export function NoteForm({ app, draft, making }: FormProps & { app: AppContext }) {
  const { session, api } = app;
  const { userId } = session;
  // Pressing the chosen activity again sends undefined and clears it. An expiry can only be
  // exchanged for another one.
  const { change } = making;
  // The status in force, if there is one. Its remaining time is counted from the session's
  // `serverNow()`, not from the device's clock.
  const current = useNotes(api, [userId])(userId);
  // Belongs to the deletion alone, so its failure appears in this form and not among the errors of
  // publishing.
  const { error, run } = useAction();
  // The order matters: the local copy is cleared only after the removal has gone through. If that
  // throws, the status stays on show with its button, and the user can try again.
  const remove = async (note: SocialPost) => {
    await removePost(app, note);
    setNoteLocal(api, userId, null);
  };
  return (
    <>
      {current && (
        <View style={s.current}>
          <Words numberOfLines={2} style={s.currentText}>
            {'Seu status agora: '}
            <Words style={s.strong}>{noteText(current)}</Words>
            {!!current.expires && ` · some em ${storyLeft(current.expires, session.serverNow())}`}
          </Words>
          <Redondo n="trash" size={38} label="Apagar meu status" onPress={() => run(() => remove(current))} />
        </View>
      )}
      <Trouble text={error} />
      <View style={s.bubble}>
        <Input
          label="Texto do status"
          placeholder="O que você está fazendo?"
          placeholderTextColor={MUTED}
          autoFocus
          maxLength={NOTE_MAX}
          value={draft.text}
          onChangeText={(text) => change({ text })}
          style={s.text}
        />
        <Words style={s.counter}>{`${letters(draft.text)}/${NOTE_MAX}`}</Words>
      </View>
      <Section title="ATIVIDADE">
        <Options role="radiogroup" aria-label="Atividade">
          {NOTE_ACTIVITIES.map(({ id, emoji, label }) => (
            <Option
              key={id}
              role="radio"
              text={`${emoji} ${label}`}
              label={label}
              on={id === draft.activity}
              onPress={() => change({ activity: id === draft.activity ? undefined : id })}
            />
          ))}
        </Options>
      </Section>
      <Section title="SOME EM">
        <Options role="radiogroup" aria-label="Some em">
          {NOTE_EXPIRY.map(({ hours, label }) => (
            <Option
              key={hours}
              role="radio"
              text={label}
              on={hours === draft.hours}
              onPress={() => change({ hours })}
            />
          ))}
        </Options>
      </Section>
      <Hint>Aparece sobre a sua foto no Início e no perfil. Só no seu perfil, sem foto.</Hint>
    </>
  );
}

/**
 * The small lower left corner turns the box into a speech bubble. Its background is a fixed white,
 * which is why the text takes the dark `GROUND` as its colour.
 */
const s = StyleSheet.create({
  current: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 8,
    paddingLeft: 14,
    borderRadius: 14,
    backgroundColor: FAINT,
  },
  currentText: { flex: 1, lineHeight: 19 },
  strong: { fontWeight: '700' },
  bubble: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 360,
    marginVertical: 12,
    padding: 12,
    borderRadius: 24,
    borderBottomLeftRadius: 6,
    backgroundColor: '#fff',
  },
  text: { fontSize: 18, fontWeight: '700', color: GROUND, textAlign: 'center' },
  counter: { marginTop: 4, fontSize: 12, color: MUTED, textAlign: 'center' },
});

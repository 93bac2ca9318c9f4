/*
 * Draws the bottom bar of a story and runs the story's clock. A typed reply and a quick reaction
 * go through the same function, which sends the text as a private reply and hands the confirmation
 * to the parent, where it can outlive the story it belongs to. The author gets a delete button in
 * place of the reply field, and a channel button takes the place of the reactions. Typed text, a
 * reply in flight and a running action each stop the clock.
 */
import { Keyboard, Pressable, StyleSheet, TextInput, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { FAINT, Pill, Redondo, SHADE, Trouble, Words } from '../../../media/screens/Darkroom';
import { useAction } from '../../../ui/useAction';
import { useSteady } from '../../../ui/useSteady';
import { canSave, REPLY_ERROR } from '../../postActions';
import type { SocialPost } from '../../posts';
import { removePost } from '../../services/postMenuItems';
import { replyInPrivate } from '../../services/replyInPrivate';
import { usePostDraft } from '../../services/usePostDraft';
import { useSaved } from '../../services/useSaved';
import { type StoryPlayer, useStoryClock } from '../../services/useStoryPlayer';
import { QUICK_REACTIONS } from '../../storyPlay';
import { SaveButton } from '../SaveButton';

interface Props {
  app: AppContext;
  player: StoryPlayer;
  post: SocialPost;
  /** The author's name. */
  name: string;
  /** False while something else pauses the story. */
  plays: boolean;
  /** The last reply that was sent, as it is told. */
  notice?: string;
  /**
   * Takes the whole sentence to show, which comes back in through `notice`.
   */
  onNotice(notice: string): void;
  /** For the story of a channel that the user is in. */
  onChannel?(): void;
}

/** The actions for a story. It pauses while a reply is typed, and while a request is in flight. */
export function StoryFoot({ app, player, post, name, plays, notice, onNotice, onChannel }: Props) {
  const { session, api } = app;
  const isMine = post.author === session.userId;
  const saving = useSaved(api, post);
  const reply = usePostDraft(session, post.id);
  const { busy, error, run } = useAction();
  // Any one of these stops the clock: typing "oi" does so through reply.text, and emptying the
  // field lets it run again if `plays` still holds and nothing is in flight.
  useStoryClock(player, plays && !reply.text && !reply.busy && !busy);
  // While this is false the whole bar ignores touches, through the `still` style on the root view.
  const isSteady = useSteady(post.id, '');

  // Resolves to whether the reply went out, so that reply.send can tell a sent text from an unsent
  // one.
  const answer = async (text: string) => {
    // At once: by the time it is sent, the next reply may be in the making.
    Keyboard.dismiss();
    const isSent = await replyInPrivate(app, post, 'story', text);
    if (isSent) onNotice(`Enviado para ${name}`);
    return isSent;
  };
  // Shared by the keyboard's send key and the round button, so both send the same draft.
  const send = () => reply.send(answer, REPLY_ERROR);
  // A rejection from removePost skips the replace below: the story then stays in the player and
  // `run` receives the failure.
  const remove = async () => {
    await removePost(app, post);
    player.replace(post.id, null);
  };

  // A save error hides the reply's confirmation while both are set; an empty error falls through
  // to the notice.
  const told = saving.erro || notice;
  return (
    // Android would build a collapsable view anew when it begins to take taps.
    <View collapsable={false} style={!isSteady && s.still}>
      <View style={s.notices}>
        <View role="status" aria-live="polite" collapsable={false}>
          {!!told && <Words style={s.notice}>{told}</Words>}
        </View>
        <Trouble text={reply.error || error} />
      </View>
      <View style={s.foot}>
        {canSave(api) && (
          <View style={s.save}>
            <SaveButton saved={saving.saved} onPress={saving.toggle} color="#fff" on="#fff" size={24} />
          </View>
        )}
        {isMine ? (
          <Pill icon="trash" text="Apagar" busy={busy} onPress={() => run(remove)} style={s.remove} />
        ) : (
          <TextInput
            aria-label={`Responder para ${name}`}
            placeholder={`Responder para ${name}`}
            placeholderTextColor="#d5d6db"
            enterKeyHint="send"
            value={reply.text}
            onChangeText={reply.type}
            onSubmitEditing={send}
            style={s.field}
          />
        )}
        {onChannel ? (
          <Pill icon="hash" text="Abrir canal" onPress={onChannel} style={s.channel} />
        ) : isMine ? null : reply.text ? (
          <Redondo n="send" label="Enviar" disabled={reply.busy} onPress={send} />
        ) : (
          QUICK_REACTIONS.map((emoji) => (
            <Pressable
              key={emoji}
              role="button"
              aria-label={`Reagir com ${emoji}`}
              onPress={() => run(() => answer(emoji), REPLY_ERROR)}
              style={s.reaction}
            >
              <Words style={s.emoji}>{emoji}</Words>
            </Pressable>
          ))
        )}
      </View>
    </View>
  );
}

/**
 * The notices hang above the bar with `bottom: '100%'`, so a message that comes or goes does not
 * change the bar's height.
 */
const s = StyleSheet.create({
  still: { pointerEvents: 'none' },
  notices: {
    position: 'absolute',
    right: 16,
    bottom: '100%',
    left: 16,
    alignItems: 'center',
    gap: 6,
    paddingBottom: 8,
    pointerEvents: 'none',
  },
  notice: {
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderRadius: 18,
    backgroundColor: '#fff',
    fontWeight: '600',
    color: '#111',
  },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 4, padding: 10, backgroundColor: SHADE },
  save: { padding: 8 },
  remove: { marginLeft: 'auto' },
  channel: { gap: 4, paddingHorizontal: 12 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: 22,
    backgroundColor: FAINT,
    fontSize: 15,
    color: '#fff',
  },
  reaction: { alignItems: 'center', justifyContent: 'center', minWidth: 36, minHeight: 44, borderRadius: 18 },
  emoji: { fontSize: 22 },
});

/*
 * Frames whichever form is open, with the header above, the form scrolling between and the dock
 * below. The draft decides what is shown: its mode picks the publish button, the backdrop and the
 * choice of channel, and its contents decide whether publishing is possible. Progress and errors
 * are read from a cell in `making`, and changes go back through `making.change`. Publishing itself
 * is the parent's work; both buttons call the same `onPublish`.
 */
import type { ReactNode } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { ACCENT, FAINT, GROUND, Pill, Redondo, SHADE, Title, Trouble, Words } from '../../../media/screens/Darkroom';
import { MediaPreview } from '../../../platform/photos/MediaPreview';
import type { ChatSession } from '../../../session/ChatSession';
import { ChanBadge } from '../../../ui/ChanBadge';
import { Icon } from '../../../ui/Icon';
import { useCell } from '../../../ui/useCell';
import { useSession } from '../../../ui/useSession';
import { canPostFromChannel } from '../../channelSocial';
import { tituloDoModo } from '../../createModes';
import { excessOf, isFilm, nothingToPublish } from '../../draft';
import { bgColor } from '../../stories';
import { type FormProps, Head, Option } from './controls';

interface Props extends FormProps {
  session: ChatSession;
  /** Who will see it, in words. */
  audience: string;
  /** Absent while a channel's settings decide. */
  onAudience?(): void;
  /**
   * Called by the button in the header, or for a live by the large one in the dock. Neither can be
   * pressed while the draft is unfit.
   */
  onPublish(): void;
  onClose(): void;
  /**
   * Stands last in the dock, under the channels and the live button.
   */
  seletor: ReactNode;
  children: ReactNode;
}

/** What stands around every form: who sees it, where it goes, and the button that publishes it. */
export function ComposeStage(props: Props) {
  const { draft, making, session, audience, onAudience, onPublish } = props;
  // Read from the cell here, so progress reaches this frame without passing through the draft.
  const { busy, error } = useCell(making.progress);
  // Also the key of the form's scroll view: a change of mode mounts a new one, which starts at the
  // top and drops any state the old form kept. A live has no button in the header, and a note
  // offers no channel.
  const { modo } = draft;
  const isStory = modo === 'story';
  // Words for what is over a limit, or something falsy. They come before `error` in the dock,
  // since they tell what keeps the button disabled now.
  const excess = excessOf(draft);
  // Too little and too much both disable publishing, but only too much is explained in words.
  const isUnfit = nothingToPublish(draft) || !!excess;
  // A story shows its first item behind the whole column. It is positioned absolutely and drawn
  // first, so the header, the form and the dock lie over it, the first and last with a shade to
  // stay readable.
  const backdrop = isStory ? draft.media[0] : undefined;
  return (
    <View style={[s.column, isStory && { backgroundColor: bgColor(draft.bg) }]}>
      {backdrop && (
        <View style={s.backdrop}>
          <MediaPreview uri={backdrop.uri} video={isFilm(backdrop)} />
        </View>
      )}
      <View style={[s.header, isStory && s.shaded]}>
        <Redondo n="x" size={40} label="Fechar" onPress={props.onClose} />
        <View style={s.titled}>
          <Title numberOfLines={1}>{tituloDoModo(modo)}</Title>
          {!!audience && (
            <Pressable
              role="button"
              aria-label={`Quem vê: ${audience}`}
              accessibilityHint={onAudience ? 'Escolher quem vê' : 'Definido nas configurações do canal'}
              disabled={!onAudience}
              hitSlop={8}
              onPress={onAudience}
              style={s.audience}
            >
              <Icon n="users" s={14} />
              <Words numberOfLines={1} style={s.audienceText}>
                {audience}
              </Words>
              {onAudience && <Icon n="chevD" s={14} />}
            </Pressable>
          )}
        </View>
        {modo !== 'live' && (
          <Pill
            text={isStory ? 'Compartilhar' : 'Publicar'}
            fill={ACCENT}
            busy={busy}
            disabled={isUnfit}
            onPress={onPublish}
          />
        )}
      </View>
      <ScrollView key={modo} keyboardShouldPersistTaps="handled" contentContainerStyle={[s.form, isStory && s.close]}>
        {props.children}
      </ScrollView>
      <View style={[s.dock, isStory && s.shaded]}>
        <Trouble text={excess || error} />
        {modo !== 'note' && (
          <Channels session={session} chosen={draft.channel} onChoose={(channel) => making.change({ channel })} />
        )}
        {modo === 'live' && (
          <LiveButton
            text={draft.scheduled ? 'Agendar live' : 'Começar live'}
            busy={busy}
            disabled={isUnfit}
            onPress={onPublish}
          />
        )}
        {props.seletor}
      </View>
    </View>
  );
}

/**
 * A choice between the user's own profile and the channels where they may post. No channel id
 * means the profile, so that option is on whenever `chosen` is empty, and pressing it hands over
 * undefined.
 */
function Channels({
  session,
  chosen,
  onChoose,
}: {
  session: ChatSession;
  chosen?: string;
  onChoose(id?: string): void;
}) {
  // The result isn't used. The call ties this component to the session, whose rooms, powers and
  // channel settings are read directly below.
  useSession(session);
  // Weighs the user's own power in the channel against the roles its settings allow to post.
  // Nothing is stored, so a changed role counts from the next render.
  const mayPost = (id: string) =>
    canPostFromChannel(session.powerOf(id, session.userId), session.channelSocial(id).postRoles);
  const channels = session.rooms().filter(({ id, kind }) => kind === 'channel' && mayPost(id));
  return (
    <View>
      <Head>PUBLICAR EM</Head>
      <ScrollView
        horizontal
        role="radiogroup"
        aria-label="Publicar em"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.channels}
      >
        <Option role="radio" icon="user" text="No meu perfil" on={!chosen} onPress={() => onChoose(undefined)} />
        {channels.map(({ id, name, avatar }) => (
          <Option
            key={id}
            mono
            role="radio"
            lead={<ChanBadge name={name} avatar={avatar} session={session} size={20} />}
            text={`#${name}`}
            label={`Publicar em #${name}`}
            on={id === chosen}
            onPress={() => onChoose(id)}
          />
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * Both `busy` and `disabled` stop presses, but only `disabled` dims the button: during the start
 * it keeps its full colour and shows a spinner in place of the icon.
 */
function LiveButton({
  text,
  busy,
  disabled,
  onPress,
}: {
  text: string;
  busy?: boolean;
  disabled: boolean;
  onPress(): void;
}) {
  return (
    <Pressable
      role="button"
      aria-label={text}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={onPress}
      style={[s.live, disabled && s.dim]}
    >
      {busy ? <ActivityIndicator aria-hidden color="#fff" /> : <Icon n="tv" s={20} />}
      <Words style={s.liveText}>{text}</Words>
    </Pressable>
  );
}

/**
 * `as const` keeps the two values as literal types. As plain strings they wouldn't fit the style
 * types once spread below.
 */
const ROW = { flexDirection: 'row', alignItems: 'center' } as const;

/**
 * Made once for the module, as these colours don't follow the theme. `close` must come after
 * `form` in the list of styles, because it overrides its gap and padding for a story.
 */
const s = StyleSheet.create({
  column: { flex: 1, alignSelf: 'center', width: '100%', maxWidth: 560 },
  backdrop: { position: 'absolute', inset: 0, backgroundColor: GROUND },
  shaded: { backgroundColor: SHADE },
  header: { ...ROW, gap: 8, padding: 8, paddingRight: 12 },
  titled: { flex: 1, alignItems: 'flex-start', gap: 3 },
  audience: {
    ...ROW,
    gap: 5,
    minHeight: 26,
    maxWidth: '100%',
    paddingHorizontal: 9,
    borderRadius: 13,
    backgroundColor: FAINT,
  },
  audienceText: { flexShrink: 1, maxWidth: 150, fontSize: 12.5, fontWeight: '600' },
  form: { flexGrow: 1, gap: 18, padding: 16 },
  close: { gap: 12, padding: 8 },
  dock: { gap: 8, padding: 12 },
  channels: { gap: 8, paddingVertical: 8, paddingHorizontal: 3 },
  live: { ...ROW, justifyContent: 'center', gap: 8, minHeight: 50, borderRadius: 25, backgroundColor: '#d1343a' },
  liveText: { fontSize: 16, fontWeight: '700' },
  dim: { opacity: 0.5 },
});

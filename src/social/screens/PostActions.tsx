/*
 * Draws the row of buttons under a post and decides which of them the post, the API and the viewer
 * allow. The marks and counts come from `useMarks` and the saved state from `useSaved`. A like or
 * repost returns a promise, and when it rejects, the reason appears in the `Outcome` below the
 * row. Replying and sharing are left to the parent's callbacks.
 */
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { shortCount } from '../../base/numbers';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { Outcome } from '../../ui/Outcome';
import { pressedState } from '../../ui/pressed';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useBriefly } from '../../ui/useBriefly';
import { canLike, canSave, canThread } from '../postActions';
import type { SocialPost } from '../posts';
import { nameOf } from '../postView';
import { useMarks } from '../services/useMarks';
import { ERROR_MS, useSaved } from '../services/useSaved';
import { SaveButton } from './SaveButton';

interface Props {
  app: AppContext;
  post: SocialPost;
  onReply(): void;
  /** Whether the replies are open, where `onReply` opens them. */
  showsReplies?: boolean;
  /**
   * Without it there is no share button, as on the replies under a post.
   */
  onShare?(): void;
  size?: 'card' | 'big';
}

/** Like, reply, repost, share and save. */
export function PostActions({ app: { api, session }, post, onReply, showsReplies, onShare, size = 'card' }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [{ liked, likes, reposted, reposts, replies }, marks] = useMarks(api, post);
  const { saved, toggle, erro } = useSaved(api, post);
  const [error, setError] = useBriefly<string>(ERROR_MS);
  /** Tells why a tap was rolled back. */
  const told = (change: Promise<void>, otherwise: string) => {
    // Clears the text of an earlier failure, so that it doesn't stand there during a new attempt.
    setError();
    // The rejection must be handled here, since the `onPress` callers drop the promise.
    // `otherwise` is the wording for the tapped button.
    change.catch((failure) => setError(refusalOf(failure, otherwise)));
  };
  // A story gets no like, repost or share button, whatever the API offers. Reply and save don't
  // look at this flag.
  const isStory = post.kind === 'story';
  // With threads, the author can reply too. Without them, the button leads to a private
  // conversation, so it is left out on the user's own post. Reposting needs threads as well, and
  // is not offered for a reply, which has a `parent_id`.
  const hasThread = canThread(api);
  return (
    <View>
      <View style={[s.row, size === 'big' && s.big]}>
        {canLike(api) && !isStory && (
          <Action
            n="heart"
            label={liked ? 'Descurtir' : 'Curtir'}
            count={likes}
            on={!!liked}
            onColor={t.de}
            onPress={() => told(marks.like(), 'Não deu para curtir.')}
          />
        )}
        {(hasThread || post.author !== session.userId) && (
          <Action
            n="msg"
            label={hasThread ? 'Responder' : `Responder a ${nameOf(session, post.author)} na conversa`}
            count={replies}
            expanded={hasThread ? showsReplies : undefined}
            onPress={onReply}
          />
        )}
        {hasThread && !isStory && !post.parent_id && (
          <Action
            n="repeat"
            label={reposted ? 'Desfazer repost' : 'Repostar'}
            count={reposts}
            on={!!reposted}
            onColor={t.ok}
            onPress={() => told(marks.repost(), 'Não deu para repostar.')}
          />
        )}
        {onShare && !isStory && <Action n="send" label="Compartilhar" onPress={onShare} />}
        {canSave(api) && (
          <View style={s.end}>
            <SaveButton saved={saved} onPress={toggle} color={t.mf} on={t.fg} />
          </View>
        )}
      </View>
      <Outcome note={erro || error} color={t.de} />
    </View>
  );
}

interface ActionProps {
  n: IconName;
  label: string;
  onPress(): void;
  count?: number;
  expanded?: boolean;
  /**
   * Undefined means that the button is no toggle, and no pressed state is announced. The callers
   * pass `!!liked` and `!!reposted`, because a missing mark must count as a toggle that is off.
   */
  on?: boolean;
  onColor?: string;
}

function Action({ n, label, onPress, count, expanded, on, onColor }: ActionProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // `onColor` counts only while the button is on; otherwise icon and count are muted. The fill is
  // for the heart alone.
  const color = on ? (onColor ?? t.fg) : t.mf;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={expanded}
      {...(on !== undefined && pressedState(on))}
      hitSlop={8}
      onPress={() => onPress()}
      style={({ pressed }) => [s.action, pressed && s.pressed]}
    >
      <Icon n={n} s={19} c={color} fill={on && n === 'heart' ? color : 'none'} />
      {!!count && <Text style={[s.count, { color }]}>{shortCount(count)}</Text>}
    </Pressable>
  );
}

/**
 * In `action`, the margin of -8 cancels the padding of 8, so the pressable area grows without
 * moving the icons apart. The automatic margin of `end` pushes the save button to the far side of
 * the row.
 */
const makeStyles = styles((t, look) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 22, minHeight: 36 },
  big: { gap: 26 },
  end: { marginLeft: 'auto' },
  action: { flexDirection: 'row', alignItems: 'center', gap: 5, margin: -8, padding: 8, borderRadius: 8 },
  pressed: { opacity: 0.6 },
  count: fontOf(t, look)(13, { fontWeight: '600' }),
}));

import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { UserSocial } from '../../../api/people';
import type { AppContext } from '../../../app/context';
import { shortCount } from '../../../base/numbers';
import { postAlive, type SocialPost, storyGroups } from '../../../social/posts';
import { StoryRing } from '../../../social/screens/StoryRing';
import { VerifiedBadge } from '../../../social/screens/VerifiedBadge';
import { useNotes } from '../../../social/services/useNotes';
import { noteText } from '../../../social/stories';
import { localpart } from '../../../text/nick';
import { readableOn } from '../../../themes/contrast';
import { Avatar, PRESENCE_COLOR } from '../../../ui/Avatar';
import { fontOf } from '../../../ui/font';
import { styles, useStyles } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import type { ProfileExtras } from '../../extras';
import { commonChannelsText, type ProfileBio } from '../../profile';
import { BioView } from './BioView';
import { ExtrasBlocks } from './ExtrasBlocks';
import { ProfileCover } from './ProfileCover';

interface Person {
  app: AppContext;
  userId: string;
  name: string;
}

interface Props extends Person {
  social?: UserSocial;
  bio?: ProfileBio;
  extras?: ProfileExtras;
  /** The channels that the person shares with the user. */
  common?: string[];
  posts?: SocialPost[];
  now: number;
  /** The buttons. */
  children: ReactNode;
}

/** All that a profile tells of a person above its tabs. */
export function ProfileHead({ app, userId, name, social, bio, extras, common = [], posts = [], now, children }: Props) {
  const { session } = app;
  const s = useStyles(makeStyles);
  const presence = useSession(session, (of) => of.presenceOf(userId));
  const status = useSession(session, (of) => of.statusMsgOf(userId));
  const isMine = userId === session.userId;
  return (
    <>
      <ProfileCover extras={extras} inset={52} />
      <View style={s.head}>
        <View style={s.top}>
          <Portrait app={app} userId={userId} name={name} posts={posts} now={now} />
          <Counter count={social?.followers} label={social?.followers === 1 ? 'seguidor' : 'seguidores'} />
          <Counter count={social?.follows} label="seguindo" />
        </View>
        <View style={s.line}>
          <Text role="heading" aria-level={1} style={s.name}>
            {name}
            <Text style={s.handle}>{`  @${localpart(userId)}`}</Text>
          </Text>
          {social?.verified && <VerifiedBadge s={18} />}
        </View>
        {!!status && (
          <View style={s.line}>
            <View style={[s.dot, { backgroundColor: PRESENCE_COLOR[presence] }]} />
            <Text style={s.muted}>{status}</Text>
          </View>
        )}
        <CurrentNote app={app} userId={userId} />
        <BioView bio={bio} />
        {!isMine && social?.follows_you && <Text style={s.muted}>Segue você</Text>}
        {!isMine && common.length > 0 && (
          <Text numberOfLines={2} style={s.muted}>
            {commonChannelsText(common)}
          </Text>
        )}
        <ExtrasBlocks app={app} extras={extras} />
        {children}
      </View>
    </>
  );
}

/** Leads to the person's live, else to their stories. */
function Portrait({ app: { session, nav }, userId, name, posts, now }: Person & { posts: SocialPost[]; now: number }) {
  const s = useStyles(makeStyles);
  const live = posts.find((post) => post.kind === 'live' && post.live && postAlive(post, now));
  const stories = posts.filter(({ kind, room_id }) => kind === 'story' && !room_id);
  const [group] = storyGroups(stories, session.userId, now);
  const open = () => {
    if (live) return nav.push({ k: 'live', post: live });
    if (!group) return;
    nav.push({ k: 'story', groups: [group], start: 0 });
  };
  const picture = (
    <StoryRing on={!!(live || group)} size={92}>
      <Avatar id={userId} name={name} size={80} />
    </StoryRing>
  );
  return live || group ? (
    <Pressable
      role="button"
      aria-label={live ? `${name} está ao vivo, assistir` : `Ver story de ${name}`}
      onPress={open}
      style={s.portrait}
    >
      {picture}
      {live && <Text style={s.live}>AO VIVO</Text>}
    </Pressable>
  ) : (
    <View role="img" accessible aria-label={name} style={s.portrait}>
      {picture}
    </View>
  );
}

function Counter({ count, label }: { count?: number; label: string }) {
  const s = useStyles(makeStyles);
  return (
    <View role="group" accessible aria-label={`${count ?? 0} ${label}`} style={s.counter}>
      <Text style={s.count}>{count === undefined ? '–' : shortCount(count)}</Text>
      <Text style={s.muted}>{label}</Text>
    </View>
  );
}

function CurrentNote({ app: { session, api, nav }, userId }: Omit<Person, 'name'>) {
  const s = useStyles(makeStyles);
  const note = useNotes(api, [userId])(userId);
  const isBlocked = useSession(session, (of) => of.hasBlocked(userId));
  if (!note || isBlocked) return null;
  const pill = { 'aria-label': `Status: ${noteText(note)}`, style: s.note };
  const text = <Text style={s.noteText}>{noteText(note)}</Text>;
  return userId === session.userId ? (
    <Pressable role="button" {...pill} onPress={() => nav.push({ k: 'create', mode: 'note' })}>
      {text}
    </Pressable>
  ) : (
    <View role="group" accessible {...pill}>
      {text}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    head: { gap: 8, paddingHorizontal: 16, paddingBottom: 10 },
    top: { flexDirection: 'row', alignItems: 'flex-end', gap: 24, marginTop: -38 },
    portrait: { alignItems: 'center', padding: 3, marginLeft: -3, borderRadius: 49, backgroundColor: t.card },
    live: f(10.5, {
      position: 'absolute',
      bottom: -4,
      paddingHorizontal: 7,
      paddingVertical: 2,
      borderRadius: 6,
      backgroundColor: t.de,
      fontWeight: '800',
      color: readableOn(t.de),
    }),
    counter: { paddingBottom: 8 },
    count: f(18, { fontWeight: '700' }),
    line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: f(22, { flexShrink: 1, minWidth: 0, fontFamily: t.display, fontWeight: '700' }),
    handle: f(14, { fontWeight: '400', color: t.mf }),
    dot: { width: 8, height: 8, borderRadius: 4 },
    muted: f(13, { flexShrink: 1, minWidth: 0, color: t.mf }),
    note: {
      alignSelf: 'flex-start',
      maxWidth: '100%',
      paddingHorizontal: 12,
      paddingVertical: 6,
      borderRadius: 16,
      backgroundColor: t.sec,
    },
    noteText: f(13.5),
  };
});

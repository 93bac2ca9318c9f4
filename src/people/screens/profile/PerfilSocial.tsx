/*
 * Draws a whole profile as one list: the head, the tabs and the wall's panel scroll as its header,
 * and the rows are posts, tiles or scraps by the tab shown. Several answers are loaded side by
 * side and each part appears as its answer comes. They are renewed through a shared `round` value,
 * except the summary of how the two people stand, which `reload` fetches and waits for first. The
 * user's own profile takes the same path, with other buttons and another menu.
 */
import { use, useMemo, useReducer, useState } from 'react';
import { Pressable, View } from 'react-native';
import type { Scrap } from '../../../api/people';
import type { AppContext } from '../../../app/context';
import { menuOf } from '../../../chat/menuItem';
import { MenuSheet } from '../../../chat/screens/MenuSheet';
import { standingItems, talkItem } from '../../../chat/services/personItems';
import { useMenuFollow } from '../../../chat/services/useMenuFollow';
import type { SocialPost } from '../../../social/posts';
import { PostCard } from '../../../social/screens/PostCard';
import { Tile } from '../../../social/screens/Tile';
import { usePostSheets } from '../../../social/screens/usePostSheets';
import { learnMarks } from '../../../social/services/postMarks';
import { useName } from '../../../social/services/useName';
import { EmptyList } from '../../../ui/EmptyList';
import { Failed } from '../../../ui/Failed';
import { HeadedList } from '../../../ui/HeadedList';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { useLift } from '../../../ui/lift';
import { styles, useStyles } from '../../../ui/theme';
import { useVisitState, Visit } from '../../../ui/useKept';
import { useLastAnswer } from '../../../ui/useLastAnswer';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { useSession } from '../../../ui/useSession';
import { Waiting } from '../../../ui/Waiting';
import type { ProfileTab } from '../../extras';
import { activeTab, tabRows, visibleTabs } from '../../profileTabs';
import { loadSocial } from '../../services/socialCache';
import { useBio, useExtras, usePendingScraps } from '../../services/useProfile';
import { useWall } from '../../services/useWall';
import { OwnActions, ProfileActions } from './ProfileActions';
import { ProfileHead } from './ProfileHead';
import { ProfileTabs } from './ProfileTabs';
import { ScrapRow, ScrapsPanel, WallFoot } from './ScrapsPanel';

/**
 * There is no entry for the wall: the footer deals with that tab before it looks here.
 */
const NOTHING_YET = {
  publicacoes: 'Nenhuma publicação ainda.',
  fotos: 'Nenhuma foto publicada.',
  lives: 'Nenhuma live ainda.',
};

interface Props {
  app: AppContext;
  userId: string;
  /** Shown as a tab, so without a back button. */
  root?: boolean;
}

export const OwnProfile = ({ app }: { app: AppContext }) => <PerfilSocial app={app} userId={app.session.userId} root />;

/** A person: who they are, how they and the user stand, and what they published. */
export default function PerfilSocial({ app, userId, root }: Props) {
  const { session, api, nav } = app;
  const s = useStyles(makeStyles);
  const lift = useLift();
  const isMine = userId === session.userId;
  // Undefined until the user presses a tab. Until then the tab shown follows from the extras, so
  // it can still change when they arrive.
  const [chosen, choose] = useVisitState<ProfileTab | undefined>('tab', undefined);
  const [showsMenu, setShowsMenu] = useState(false);
  const [changes, nextRound] = useReducer((count: number) => count + 1, 0);

  const knownName = useName(session, userId);
  const isSynced = useSession(session, (of) => of.prepared);
  // Whether the session is prepared is the value that renews this answer, so the profile is asked
  // for again once that changes.
  const profile = useLastAnswer(api, `profile ${userId}`, () => session.profile(userId), isSynced).value;
  const friendship = useSession(session, (of) => of.friendState(userId));
  // Another value reloads everything: after a failure, and after a change of friendship or following, on which what
  // shows depends. The other person may have accepted meanwhile.
  const round = `${changes} ${friendship === 'friends'}`;
  // Renewed by any change of the friendship state, while `round` notes only whether the two are
  // friends. A request sent or withdrawn thus refreshes the summary without loading posts and bio
  // again.
  const social = useLastAnswer(api, `social ${userId}`, () => loadSocial(api, userId), friendship);
  const published = useLastAnswer(use(Visit), 'posts', () => loadPosts(app, userId), round);
  const bio = useBio(api, userId, round);
  const extras = useExtras(api, userId, round);
  const [pending, reloadPending] = usePendingScraps(api, isMine, round);
  const { sheets, ...handlers } = usePostSheets(app, published.load);
  const place = useScrollPlace();

  // For somebody else the name in the loaded profile comes first, and the known one fills in while
  // it is missing or empty. The user's own name is taken from useName alone.
  const name = (!isMine && profile?.name) || knownName;
  const { posts, now = 0 } = published.value ?? {};
  const tab = activeTab(chosen, extras);
  // Until the owner's first tab is known, no pictures are fetched for another.
  const isSettled = !!(chosen ?? extras);
  // Memoized so that the list gets the same array back on renders that change neither posts nor
  // tab. Until the tab is settled it is empty even if the posts have come.
  const rows = useMemo(() => tabRows((isSettled && posts) || [], tab), [isSettled, posts, tab]);

  // Waits for the summary before anything else, because the action buttons stay busy until this
  // resolves and should then show the new state. Raising the count turns a round of '0 false' into
  // '1 false', which renews posts, bio, extras and pending scraps; those are not waited for.
  const reload = async () => {
    await social.load();
    nextRound();
  };
  const isWall = tab === 'scraps';
  const wall = useWall({ app, owner: userId, isShown: isWall, pending, reloadPending, round });
  const chooseTab = (next: ProfileTab) => {
    wall.clear();
    choose(next);
  };
  const openMenu = () => (isMine ? nav.push({ k: 'voceMenu' }) : setShowsMenu(true));
  // Reloads on each closing, whether or not something was chosen, since the menu can change how
  // the two people stand.
  const closeMenu = () => {
    setShowsMenu(false);
    reload();
  };

  const person = { app, userId, name, social: social.value };
  const head = (
    <>
      <ProfileHead {...person} bio={bio} extras={extras} common={profile?.common} posts={posts} now={now}>
        {isMine ? <OwnActions app={app} /> : <ProfileActions {...person} onChanged={reload} onMenu={openMenu} />}
      </ProfileHead>
      <ProfileTabs tabs={visibleTabs(extras)} shown={tab} pending={pending.length} onChoose={chooseTab} />
      {isWall && <ScrapsPanel app={app} owner={userId} pending={pending} wall={wall} />}
    </>
  );
  // Under 'publicacoes' a row holds a single post, hence `item[0]`; under the other tabs it holds
  // the tiles that stand side by side. Rows are arrays and scraps are objects with an `id`, which
  // is how the list below tells them apart. Its keys include the tab, so a post's row is not taken
  // for the same one in another tab.
  const row = (item: SocialPost[]) =>
    tab === 'publicacoes' ? (
      <PostCard app={app} post={item[0]!} now={now} {...handlers} />
    ) : (
      <View style={s.tiles}>
        {item.map((post) => (
          <Tile key={post.id} app={app} post={post} onPress={() => handlers.onOpen(post)} />
        ))}
      </View>
    );
  // The order of the cases matters. The wall has its own footer, and rows already shown are not
  // followed by an error even if a later reload fails. With no rows, a failure comes before the
  // empty text, and that text needs both posts that have come and a settled tab; otherwise it
  // would claim there is nothing while still loading.
  const foot = () => {
    if (isWall) return <WallFoot wall={wall} isMine={isMine} onRetry={reload} />;
    if (rows.length) return;
    // Without a summary there may be no such person.
    const error = published.error || (!social.value && social.error);
    if (error) return <Failed text={error} onRetry={reload} />;
    return posts && isSettled ? <EmptyList text={NOTHING_YET[tab]} /> : <Waiting />;
  };

  return (
    <View style={s.screen}>
      {!root && <Floating icon="back" label="Voltar" side="left" onPress={nav.back} />}
      <Floating icon={isMine ? 'menu' : 'dots'} label="Menu" side="right" onPress={openMenu} />
      <HeadedList<SocialPost[] | Scrap>
        {...place}
        head={head}
        data={isWall ? wall.scraps : rows}
        keyExtractor={(item) => ('id' in item ? item.id : `${tab} ${item[0]!.id}`)}
        renderItem={({ item }) =>
          'id' in item ? <ScrapRow app={app} scrap={item} pending={pending} wall={wall} /> : row(item)
        }
        ListFooterComponent={foot()}
        initialNumToRender={tab === 'publicacoes' ? 13 : 5}
        windowSize={7}
        removeClippedSubviews
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ paddingBottom: lift + 24 }}
      />
      {showsMenu && <Menu app={app} userId={userId} name={name} onClose={closeMenu} />}
      {sheets}
    </View>
  );
}

/** The person's posts, with the server's time by which their ages are counted. */
async function loadPosts({ api, session }: AppContext, userId: string) {
  // Taken before the request goes out, so it is no later than the moment at which the server read
  // the marks in these posts.
  const askedAt = Date.now();
  const posts = await api.userPosts(userId);
  learnMarks(api, posts, askedAt);
  return { posts, now: session.serverNow() };
}

/**
 * Mounted only while the menu is open, so its hook runs only for that time. The items are built
 * anew on each render.
 */
function Menu({ app, userId, name, onClose }: Props & { name: string; onClose(): void }) {
  useMenuFollow(app);
  const items = menuOf(talkItem(app, userId, name, app.nav.openRoom), standingItems(app, undefined, userId, name));
  return <MenuSheet open title={name} items={items} onClose={onClose} />;
}

interface FloatingProps {
  icon: IconName;
  label: string;
  side: 'left' | 'right';
  onPress(): void;
}

/**
 * `side` becomes the name of the style property, so 'left' gives `{ left: 12 }`. The colours are
 * fixed instead of themed, because the button lies over a cover of any colour.
 */
function Floating({ icon, label, side, onPress }: FloatingProps) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={6}
      onPress={onPress}
      style={({ pressed }) => [s.floating, { [side]: 12 }, pressed && s.pressed]}
    >
      <Icon n={icon} s={21} c="#fff" />
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  screen: { flex: 1, backgroundColor: t.card },
  tiles: { flexDirection: 'row' },
  floating: {
    position: 'absolute',
    top: 6,
    zIndex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    width: 38,
    height: 38,
    borderRadius: 19,
    backgroundColor: '#00000073',
  },
  pressed: { opacity: 0.7 },
}));

/*
 * Draws the scrolling row of people and channels with stories or a live, and the note bubbles over
 * their pictures. The groups from the parent are split into the user's own, drawn first, and the
 * others, each of which looks up its own name and picture. Notes are requested for the row as a
 * whole and handed down one by one. A tap gives the group back to the parent, which does the
 * navigating.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { onHold } from '../../../platform/views/TapGuard';
import { readableOn } from '../../../themes/contrast';
import { Avatar } from '../../../ui/Avatar';
import { ChanBadge } from '../../../ui/ChanBadge';
import { fontOf } from '../../../ui/font';
import { styles, useStyles } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import type { SocialPost, StoryGroup } from '../../posts';
import { isStoryNew } from '../../services/storySeen';
import { useName } from '../../services/useName';
import { useNotes } from '../../services/useNotes';
import { usePostChannel } from '../../services/usePostChannel';
import { noteText } from '../../stories';
import { StoryRing } from '../StoryRing';

interface Props {
  app: AppContext;
  groups: StoryGroup[];
  /**
   * Gets one of the very objects in `groups`: the home screen looks up the starting place by
   * identity, so a copy would not be found.
   */
  onOpen(group: StoryGroup): void;
  /**
   * Reached by a long press on the user's own picture, since a tap there plays the stories.
   */
  onCreate(): void;
}

/** Who has stories or a live, the user first. */
export function Stories({ app, groups, onOpen, onCreate }: Props) {
  const { session, api } = app;
  const s = useStyles(makeStyles);
  const myName = useSession(session, (of) => of.myName());
  // The first own group is the one drawn, and the filter below keeps any own group out of the
  // rest.
  const own = groups.find(({ mine }) => mine);
  const others = groups.filter(({ mine }) => !mine);
  // Channels have no notes here: their empty array vanishes in `flatMap`. With person A and one
  // channel, the ids are the user's and A's.
  const noteOf = useNotes(api, [session.userId, ...others.flatMap(({ roomId, author }) => (roomId ? [] : author))]);
  // Stands after the hooks, so that their order holds when the groups go from none to some.
  if (!groups.length) return null;
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} style={s.row} contentContainerStyle={s.items}>
      {own && (
        <Pressable
          role="button"
          aria-label="Ver seu story (toque longo: novo story)"
          onPress={() => onOpen(own)}
          {...onHold(onCreate)}
          style={s.item}
        >
          <StoryRing on={isStoryNew(session, own)} size={66}>
            <Avatar id={session.userId} name={myName} size={56} />
          </StoryRing>
          <Text numberOfLines={1} style={s.name}>
            Seu story
          </Text>
        </Pressable>
      )}
      {others.map((group) => (
        <Item
          key={group.key}
          app={app}
          group={group}
          note={group.roomId ? undefined : noteOf(group.author)}
          onOpen={onOpen}
        />
      ))}
    </ScrollView>
  );
}

interface ItemProps extends Pick<Props, 'app' | 'onOpen'> {
  group: StoryGroup;
  /**
   * Absent for a channel, and for a person for whom no note was found.
   */
  note?: SocialPost;
}

function Item({ app: { session }, group, note, onOpen }: ItemProps) {
  const s = useStyles(makeStyles);
  const { roomId, live, author } = group;
  // Both lookups run for every group, because hooks may not depend on a condition; `roomId` then
  // decides which name counts. A channel that is not found goes by a general word.
  const channel = usePostChannel(session, roomId);
  const person = useName(session, author);
  const name = roomId ? (channel?.name ?? 'canal') : person;
  // A live keeps its ring on even when it has been seen, but only something new gets the stronger
  // name.
  const isNew = isStoryNew(session, group);
  // The bubble is a sibling of the button and not its child. Inside, a screen reader would take it
  // as part of the button, and the note could not be reached by itself.
  return (
    <View>
      <Pressable
        role="button"
        aria-label={`${roomId ? '#' : ''}${name}${live ? ', ao vivo' : ''}${isNew ? ', novo' : ''}`}
        onPress={() => onOpen(group)}
        style={s.item}
      >
        <StoryRing on={isNew || live} size={66} round={!roomId}>
          {roomId ? (
            <ChanBadge name={name} avatar={channel?.avatar} session={session} size={56} />
          ) : (
            <Avatar id={author} name={name} size={56} />
          )}
        </StoryRing>
        {live && <Text style={s.live}>AO VIVO</Text>}
        <Text numberOfLines={1} style={[s.name, isNew && s.fresh, !!roomId && s.mono]}>
          {name}
        </Text>
      </Pressable>
      {note && <NoteBubble text={noteText(note)} label={`Status de ${name}: ${noteText(note)}`} />}
    </View>
  );
}

interface BubbleProps {
  text: string;
  label: string;
  muted?: boolean;
  /**
   * When given, the bubble becomes a button; without it, it is a plain note that can still be read
   * out.
   */
  onPress?(): void;
}

/** Somebody's note, over the top edge of their picture. */
export function NoteBubble({ text, label, muted, onPress }: BubbleProps) {
  const s = useStyles(makeStyles);
  // The text is cut to one line, so what a screen reader should hear in full belongs in `label`.
  const words = (
    <Text numberOfLines={1} style={[s.note, muted && s.muted]}>
      {text}
    </Text>
  );
  return (
    <View style={s.above}>
      {onPress ? (
        <Pressable role="button" aria-label={label} hitSlop={4} onPress={onPress} style={s.bubble}>
          {words}
        </Pressable>
      ) : (
        <View role="note" accessible aria-label={label} style={s.bubble}>
          {words}
        </View>
      )}
    </View>
  );
}

/**
 * The sizes depend on each other. `above` reaches 12 over the picture, within the 18 of padding at
 * the top of `items`; going higher than that would be clipped by the scroll view. Its 6 on either
 * side widen an item of 72 to 84, the most a bubble may take. With `box-none` the strip itself
 * catches no touches, so the picture beneath stays tappable beside the bubble. `live` starts at 55
 * to lie over the lower edge of a ring of 66.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    row: { borderBottomWidth: 1, borderBottomColor: t.bd },
    items: { gap: 12, paddingHorizontal: 14, paddingTop: 18, paddingBottom: 10 },
    item: { alignItems: 'center', gap: 5, width: 72, borderRadius: t.radiusSm },
    name: f(12, { maxWidth: 72, color: t.mf }),
    fresh: { fontWeight: '600', color: t.fg },
    mono: { fontFamily: t.mono, fontSize: 11.5 },
    live: f(9, {
      position: 'absolute',
      top: 55,
      paddingHorizontal: 5,
      borderWidth: 2,
      borderColor: t.card,
      borderRadius: 6,
      overflow: 'hidden',
      fontWeight: '700',
      color: readableOn(t.de),
      backgroundColor: t.de,
    }),
    above: { position: 'absolute', top: -12, right: -6, left: -6, alignItems: 'center', pointerEvents: 'box-none' },
    bubble: {
      justifyContent: 'center',
      maxWidth: 84,
      minHeight: 20,
      paddingHorizontal: 7,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: 10,
      backgroundColor: t.card,
      boxShadow: '0 1px 3px #0000001f',
    },
    note: f(10.5, { fontWeight: '600' }),
    muted: { color: t.mf },
  };
});

/*
 * Draws one topic in a forum's list: its title, the beginning of its text, its state and category,
 * the author, the number of replies and the age. The whole row is a single button that passes the
 * topic's ID to the parent. What a screen reader says is put together separately from what is
 * shown, since icons, bare numbers and the dot say nothing when read aloud.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import { preview, squeeze } from '../../../base/strings';
import { answersText } from '../../../chat/timelineRows';
import { richPlain } from '../../../text/richText';
import { Avatar } from '../../../ui/Avatar';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { ForumTopic } from '../../forum';

interface Props {
  topic: ForumTopic;
  /** The name of the topic's category, unless the forum no longer has it. */
  category?: string;
  ago: string;
  /**
   * Shown as a dot at the end of the row and spoken as "com novidade", so it doesn't rest on
   * colour alone.
   */
  unread: boolean;
  /**
   * Takes the ID, so the parent can give one and the same function to all rows, and `memo` can
   * skip those whose props didn't change.
   */
  onOpen(postId: string): void;
}

export const TopicRow = memo(function TopicRow({ topic, category, ago, unread, onOpen }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { id, title, body, sender, senderName, replies, resolved } = topic;
  // Conditions that don't hold leave false or undefined here, and `filter(Boolean)` below removes
  // them. An open topic without news is read as title, author, replies and age, with no empty
  // places between the commas.
  const said = [
    title,
    resolved && 'resolvido',
    `de ${senderName}`,
    answersText(replies.length),
    ago,
    unread && 'com novidade',
  ];
  // The formatting goes first, then `squeeze`, and `preview` comes last, so that marks and spacing
  // don't use up the room for words. If nothing is left, the row shows no line for the text.
  const plain = preview(squeeze(richPlain(body)));
  // The style is a function because `Pressable` passes in whether it is being pressed, and the
  // darker background then follows the finger without any state here.
  return (
    <Pressable
      role="button"
      aria-label={said.filter(Boolean).join(', ')}
      onPress={() => onOpen(id)}
      style={({ pressed }) => [s.row, pressed && s.pressed]}
    >
      <Avatar id={sender} name={senderName} size={36} />
      <View style={s.words}>
        <Text numberOfLines={3} style={s.title}>
          {title}
        </Text>
        {!!plain && (
          <Text numberOfLines={2} style={s.body}>
            {plain}
          </Text>
        )}
        <View style={s.facts}>
          {resolved && <Tag label="Resolvido" icon="check" tone="ok" />}
          {!!category && <Tag label={category} />}
          <Text numberOfLines={1} style={s.fact}>
            {senderName}
          </Text>
          <Icon n="msg" s={13} c={t.mf} />
          <Text style={s.fact}>{`${replies.length} · ${ago}`}</Text>
        </View>
      </View>
      {unread && <View style={s.dot} />}
    </Pressable>
  );
});

/**
 * The negative `outlineOffset` draws the focus outline inside the row, where neighbouring rows and
 * the edge of the list can't cover it. The dot's radius of 5 is half its size of 10, which makes
 * it round.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    row: {
      flexDirection: 'row',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 12,
      borderTopWidth: 1,
      borderTopColor: t.bd,
      backgroundColor: t.card,
      outlineOffset: -2,
    },
    pressed: { backgroundColor: t.sec },
    words: { flex: 1, gap: 4 },
    title: f(15.5, { fontWeight: '700' }),
    body: f(13.5, { lineHeight: 19, color: t.mf }),
    facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, marginTop: 2 },
    fact: f(12.5, { color: t.mf }),
    dot: { width: 10, height: 10, marginTop: 5, borderRadius: 5, backgroundColor: t.pr },
  };
});

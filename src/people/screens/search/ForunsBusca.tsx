/*
 * Searches the topics of public forums: ContentSearch owns the field and the list, lerForuns
 * fetches the hits, and a Hit row draws each one. `isCurrent` is handed on so that lerForuns stops
 * starting new batches once it returns false. Pressing a row pushes the topic's screen with the
 * ids of the room and the thread.
 */
import { memo } from 'react';
import { Pressable, Text } from 'react-native';
import type { AppContext } from '../../../app/context';
import { dotted, preview, squeeze } from '../../../base/strings';
import { answersText } from '../../../chat/timelineRows';
import { agoText } from '../../../community/forumTexts';
import { richPlain } from '../../../text/richText';
import { fontOf } from '../../../ui/font';
import { styles, useStyles } from '../../../ui/theme';
import type { ForumHit } from '../../search';
import { lerForuns } from '../../services/lerForuns';
import { ContentSearch } from './ContentSearch';

export const ForunsBusca = ({ app }: { app: AppContext }) => (
  <ContentSearch
    label="Título ou texto do tópico"
    hint="Procure tópicos de fóruns de canais públicos."
    nothing="Nenhum tópico de fórum público com "
    find={(query, isCurrent) => lerForuns(app, query, isCurrent)}
    keyExtractor={({ roomId, thread }) => `${roomId}:${thread.id}`}
    initialNumToRender={10}
    renderItem={({ item }) => <Hit app={app} hit={item} />}
  />
);

/**
 * memo skips a row while `app` and `hit` stay the same objects. forumHits builds new hit objects
 * for each search, so a new answer draws its rows anew. The time since the last activity is worked
 * out only when a row is drawn.
 */
const Hit = memo(function Hit({ app, hit: { roomId, roomName, thread } }: { app: AppContext; hit: ForumHit }) {
  const s = useStyles(makeStyles);
  const { id, title, body, senderName, replies, lastActivity } = thread;
  // A body that leaves no plain text gives an empty string, and the row then has no body line.
  const plain = preview(squeeze(richPlain(body)));
  return (
    <Pressable
      role="button"
      aria-label={`Abrir tópico ${title} em #${roomName}`}
      onPress={() => app.nav.push({ k: 'topic', roomId, postId: id })}
      style={({ pressed }) => [s.row, pressed && s.pressed]}
    >
      <Text numberOfLines={1} style={s.title}>
        {title}
      </Text>
      {!!plain && (
        <Text numberOfLines={2} style={s.body}>
          {plain}
        </Text>
      )}
      <Text style={s.facts}>
        {dotted(
          `#${roomName}`,
          senderName,
          answersText(replies.length),
          agoText(lastActivity, app.session.serverNow()),
        )}
      </Text>
    </Pressable>
  );
});

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    row: { gap: 4, paddingHorizontal: 16, paddingVertical: 12, borderTopWidth: 1, borderTopColor: t.bd },
    pressed: { backgroundColor: t.sec },
    title: f(15.5, { fontWeight: '700' }),
    body: f(13.5, { lineHeight: 19 }),
    facts: f(12.5, { color: t.mf }),
  };
});

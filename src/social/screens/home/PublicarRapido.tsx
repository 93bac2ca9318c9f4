/*
 * Shows one of two faces over the same draft: a pill that invites to write, or a small composer.
 * The composer appears once opened or while the draft holds text. Publishing sends the trimmed
 * text with the audience from the privacy settings and then tells the parent to reload, while the
 * tool icons lead to other screens, photo and GIF taking the text along. Both publishing and
 * discarding record a time through `quickPostEnd`.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { tooLong, units } from '../../../base/strings';
import { Avatar } from '../../../ui/Avatar';
import { closing } from '../../../ui/ask';
import { Botao } from '../../../ui/Botao';
import { fontOf } from '../../../ui/font';
import { IconBtn } from '../../../ui/IconBtn';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAnswer } from '../../../ui/useAnswer';
import { useSession } from '../../../ui/useSession';
import { PUBLISH_ERROR } from '../../postActions';
import { POST_AUDIENCES } from '../../posts';
import { QUICK_POST, quickPostEnd, usePostDraft } from '../../services/usePostDraft';
import { GrowingField } from '../GrowingField';

/**
 * Handed to `tooLong` with `units` as the measure, so the limit is not necessarily a count of
 * visible characters.
 */
const TEXT_MAX = 500;
const LABEL = 'Escrever uma publicação';

/** Publishes plain text without leaving the feed, and leads to the publish screen for everything else. */
export function PublicarRapido({ app: { session, api, nav }, onPosted }: { app: AppContext; onPosted(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const name = useSession(session, (of) => of.myName());
  const { text, busy, error, canSend, type, send, drop } = usePostDraft(session, QUICK_POST, (written) =>
    tooLong(written, TEXT_MAX, units),
  );
  // Needed besides the text: an empty draft shows the composer only after a tap, while a draft
  // that already holds text shows it without one.
  const [isOpen, setIsOpen] = useState(false);
  const privacy = useAnswer(() => api.privacy());
  // Until the privacy settings have loaded, the narrowest default: a post must not reach more people than its author
  // chose.
  const audience = privacy.value?.status ?? 'friends';
  const avatar = <Avatar id={session.userId} name={name} size={36} />;

  // This return comes after the hooks, which React needs in the same order on every render.
  if (!isOpen && !text) {
    const open = () => {
      setIsOpen(true);
      // Opening tries a failed load again, so that the author's own audience can still replace the
      // fallback.
      if (privacy.error) privacy.load();
    };
    return (
      <Pressable role="button" aria-label={LABEL} onPress={open} style={[s.box, s.row]}>
        {avatar}
        <View style={s.pill}>
          <Text style={s.invitation}>O que está pensando?</Text>
        </View>
      </Pressable>
    );
  }

  // Text of blanks alone becomes empty here, while `text` keeps the composer open. Closing then
  // has no question to ask.
  const body = text.trim();
  // Typing also marks the composer open. Otherwise, one that shows only because of its draft would
  // fold into the pill when the last character is deleted, in the middle of writing.
  const write = (typed: string) => {
    setIsOpen(true);
    type(typed);
  };
  // The draft has to go along with the open flag, since any text left would keep the composer on
  // screen.
  const close = closing(!!body && 'Descartar o que você escreveu?', () => {
    setIsOpen(false);
    drop();
    quickPostEnd(session).set(Date.now());
  });
  // The time is taken before the request, so it marks when the author sent the post and not when
  // the answer came. If sending fails, the composer stays open and no reload is asked for.
  const publish = async () => {
    const sentAt = Date.now();
    if (!(await send(() => api.createPost({ kind: 'status', body, audience }), PUBLISH_ERROR))) return;
    quickPostEnd(session).set(sentAt);
    setIsOpen(false);
    onPosted();
  };
  // Spreading an empty string adds no key, so the route has a `body` only when something was
  // written: "oi" gives `body: 'oi'`, blanks give none.
  const goOnWith = (then: 'photo' | 'gif') => nav.push({ k: 'create', mode: 'status', then, ...(body && { body }) });
  const chip = { size: 34, color: t.mf };
  return (
    <View style={s.box}>
      <View style={[s.row, s.top]}>
        {avatar}
        <GrowingField
          autoFocus={isOpen}
          aria-label={LABEL}
          placeholder="O que está pensando? Use # para entrar num assunto"
          value={text}
          onChangeText={write}
          from={72}
          to={144}
          style={s.field}
        />
      </View>
      <Text style={s.audience}>{`Quem vê: ${POST_AUDIENCES.find(({ id }) => id === audience)?.label}`}</Text>
      <Outcome error={error} />
      <View style={s.tools}>
        <IconBtn {...chip} n="image" label="Foto" onPress={() => goOnWith('photo')} />
        <IconBtn {...chip} n="smile" label="GIF" onPress={() => goOnWith('gif')} />
        <IconBtn {...chip} n="sparkles" label="Story" onPress={() => nav.push({ k: 'create', mode: 'story' })} />
        <IconBtn {...chip} n="msg" label="Status" onPress={() => nav.push({ k: 'create', mode: 'note' })} />
        <IconBtn {...chip} n="video" label="Ao vivo" onPress={() => nav.push({ k: 'create', mode: 'live' })} />
        <IconBtn {...chip} n="x" label="Fechar" onPress={close} />
        <View style={s.end}>
          <Botao primary small label="Publicar" busy={busy} disabled={!canSend} onPress={publish} />
        </View>
      </View>
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    box: { gap: 8, paddingHorizontal: 16, paddingVertical: 10, borderBottomWidth: 1, borderBottomColor: t.bd },
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    top: { alignItems: 'flex-start' },
    pill: { flex: 1, paddingHorizontal: 16, paddingVertical: 10, borderRadius: 99, backgroundColor: t.sec },
    invitation: f(14.5, { color: t.mf }),
    field: f(15, {
      lineHeight: 21,
      paddingHorizontal: 12,
      paddingVertical: 8,
      borderRadius: 14,
      backgroundColor: t.sec,
    }),
    audience: f(12.5, { marginLeft: 46, color: t.mf }),
    tools: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 2 },
    end: { marginLeft: 'auto' },
  };
});

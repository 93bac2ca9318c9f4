/*
 * Draws the publish flow from the draft of one Composition and sends the user's choices back to
 * it. `stage` and `modo` together pick what is shown: 'compor' gives the form, 'captura' gives the
 * gallery for modes that use it, and the rest falls to the camera. The children call methods of
 * the composition, its cells change, and the screen renders again. Publishing takes the same path:
 * submit starts here, and its result comes back as `published` in the progress cell, where an
 * effect leaves the screen.
 */
import { use, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { keptWith } from '../../../base/keptWith';
import { MenuSheet } from '../../../chat/screens/MenuSheet';
import { PHOTO_MAX_SIDE, STORY_PHOTO_MAX_SIDE } from '../../../media/photoEdit';
import { CriarCamera } from '../../../media/screens/CriarCamera';
import { CriarGaleria } from '../../../media/screens/CriarGaleria';
import { Darkroom, Trouble } from '../../../media/screens/Darkroom';
import { FotoEditor } from '../../../media/screens/FotoEditor';
import { GifSheet } from '../../../media/screens/GifSheet';
import { DISCARD, isSure } from '../../../ui/ask';
import { useRefusal } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { useBack } from '../../../ui/useBack';
import { useCell } from '../../../ui/useCell';
import { useKept, useVisitState, Visit } from '../../../ui/useKept';
import { useSession } from '../../../ui/useSession';
import { type CriarModo, modoUsaGaleria } from '../../createModes';
import { audienceLabel, audienceOf, channelOf, isBlank, isFilm, type Opening, withEdit, withModo } from '../../draft';
import { PUBLISH_ERROR } from '../../postActions';
import { POST_AUDIENCES } from '../../posts';
import { Composition } from '../../services/Composition';
import { ComposeStage } from './ComposeStage';
import { LiveForm } from './LiveForm';
import { NoteForm } from './NoteForm';
import { PostForm } from './PostForm';
import { SeletorModos } from './SeletorModos';
import { StoryForm } from './StoryForm';

/**
 * Completes two sentences, so the article has to agree with the noun: a note gives "Descartar este
 * status?" and "Quem vê este status".
 */
const WHAT = {
  post: 'esta publicação',
  video: 'esta publicação',
  story: 'este story',
  note: 'este status',
  live: 'esta live',
};

/**
 * Looked up by the ids of POST_AUDIENCES with no fallback, so a new audience needs its icon here
 * too.
 */
const AUDIENCE_ICONS = {
  public: 'compass',
  friends_followers: 'users',
  friends: 'user',
  close_friends: 'star',
} as const;

/** State that survives the unmount while another screen lies over this one. */
const stayOf = keptWith((_visit: object): { making?: Composition; hasBegun?: boolean } => ({}));

/** Where a post, a video, a story, a status or a live is made: first the gallery or the camera, then its form. */
export default function Publicar({ app, ...opening }: Opening & { app: AppContext }) {
  const { session, api, nav } = app;
  const stay = stayOf(use(Visit));
  // Opened once per visit. A remount finds the same composition, so the draft is still there and
  // `opening` is not applied to it again.
  stay.making ??= Composition.open(app, opening);
  const { making } = stay;
  const draft = useCell(making.draft);
  const { busy, error, published } = useCell(making.progress);
  const { modo, stage, media } = draft;
  // Taken off the instance, as `making.addMidia` and others are when passed as props, so these
  // methods must work without a receiver.
  const { change } = making;
  // One state for both sheets, so they can't be open together.
  const [sheet, setSheet] = useState<'gif' | 'audience'>();
  // Stays undefined until the live camera reports a side; the live screen gets it after
  // publishing.
  const [front, setFront] = useVisitState<boolean | undefined>('front', undefined);
  const refusal = useRefusal();

  const audience = audienceOf(draft, useAnswer(() => api.privacy()).value);
  const channel = channelOf(draft);
  const label = useSession(session, () =>
    audienceLabel(modo, audience, channel ? session.channelSocial(channel) : undefined),
  );

  // Asks only when something would be lost: a blank draft closes at once, and so does a busy one.
  // The draft is read from the cell at the press, not from the last render. A refusal leaves
  // everything as it was.
  const close = async () => {
    const question = { title: `Descartar ${WHAT[modo]}?`, text: 'O que você fez até aqui se perde.', ...DISCARD };
    if (!busy && !isBlank(making.draft.get()) && !(await isSure(question))) return;
    making.close();
    nav.back();
  };
  // Unlike `close`, this asks nothing and calls the composition's own `leave`.
  const leave = () => {
    making.leave();
    nav.back();
  };
  // Tries the mode on the draft first and counts what would remain. With three photos and a mode
  // that keeps one, 1 < 3 brings up the question; if the count doesn't drop, the mode changes at
  // once.
  const chooseModo = async (next: CriarModo) => {
    const isLosing = withModo(making.draft.get(), next).media.length < media.length;
    if (!isLosing || (await isSure({ title: 'Descartar as fotos?', ...DISCARD }))) making.escolheModo(next);
  };
  const toGallery = () => change({ stage: 'captura' });
  const toForm = () => change({ stage: 'compor' });
  // Handles failure only. Success arrives through `published`, so nothing may navigate here as
  // well.
  const publish = () => making.submit(audience).catch((failure) => refusal(failure, PUBLISH_ERROR));
  // A draft for a channel offers no choice of audience, hence no handler.
  const chooseAudience = channel ? undefined : () => setSheet('audience');
  const chooseGif = () => setSheet('gif');
  // Back from the 'camera' stage returns to the gallery. While busy, or in another stage, it
  // leaves the screen.
  useBack(stage === 'camera' && !busy ? toGallery : leave, true, { isScreen: true });

  // The mark lives in `stay`, so coming back from a covering screen doesn't open the GIF sheet or
  // the photo picker a second time.
  const begin = useEffectEvent(() => {
    if (stay.hasBegun) return;
    stay.hasBegun = true;
    if (opening.then === 'gif') chooseGif();
    if (opening.then === 'photo') making.addPhoto();
  });
  useEffect(() => begin(), []);
  const [, setPublished] = useKept(session, 'published', '');
  // Goes back before pushing, so the live takes this screen's place and its back button doesn't
  // lead to a finished form. A scheduled live only goes back, as there is nothing to watch yet.
  useEffect(() => {
    if (!published) return;
    setPublished(published.id);
    nav.back();
    if (published.kind === 'live' && !making.draft.get().scheduled) nav.push({ k: 'live', post: published, front });
  }, [published, setPublished, nav, making, front]);

  const seletor = <SeletorModos atual={modo} onEscolhe={chooseModo} />;
  const form = { draft, making };
  // Undefined when nothing is being edited or the id is no longer among the media; either way the
  // editor stays closed. Its key is this id, so each photo starts with fresh editor state.
  const edited = media.find(({ id }) => id === draft.editing);
  // The camera's thumbnail: the cover for a live, else the first item. A film shows none.
  const picture = modo === 'live' ? draft.cover : media[0];
  return (
    <Darkroom>
      {stage === 'compor' ? (
        <ComposeStage
          {...form}
          session={session}
          audience={label}
          seletor={seletor}
          onAudience={chooseAudience}
          onPublish={publish}
          onClose={close}
        >
          {modoUsaGaleria(modo) && <PostForm {...form} onGif={chooseGif} />}
          {modo === 'story' && <StoryForm {...form} app={app} audience={audience} onGif={chooseGif} />}
          {modo === 'note' && <NoteForm {...form} app={app} />}
          {modo === 'live' && <LiveForm {...form} />}
        </ComposeStage>
      ) : stage === 'captura' && modoUsaGaleria(modo) ? (
        <>
          <CriarGaleria
            modo={modo}
            onFechar={close}
            onCamera={() => change({ stage: 'camera' })}
            onAvancar={making.addMidia}
          />
          <View style={s.bar}>
            <Trouble text={error} />
            {seletor}
          </View>
        </>
      ) : (
        <CriarCamera
          {...(modo === 'live'
            ? { modo, onVirar: setFront, onGaleria: making.pickCover }
            : { modo: 'story', onGaleria: stage === 'camera' ? toGallery : making.pickInstead })}
          onFechar={stage === 'camera' ? toGallery : close}
          onCapturar={making.capturou}
          onAjustes={toForm}
          onTexto={toForm}
          compartilhar={label || 'Todos'}
          onCompartilhar={chooseAudience}
          titulo={draft.text}
          onTitulo={(text) => change({ text })}
          ocupado={busy}
          onIniciar={() => (draft.text.trim() ? publish() : making.tell('Dê um título à live para começar.'))}
          miniatura={picture && !isFilm(picture) ? picture.uri : undefined}
          erro={error}
          seletor={seletor}
        />
      )}
      <GifSheet api={api} open={sheet === 'gif'} onClose={() => setSheet(undefined)} onPick={making.addGif} />
      <FotoEditor
        key={edited?.id}
        open={!!edited}
        source={edited?.orig}
        initial={edited?.edit}
        maxSide={modo === 'story' ? STORY_PHOTO_MAX_SIDE : PHOTO_MAX_SIDE}
        onCancel={() => change({ editing: undefined })}
        onDone={(result, edit) => change((now) => withEdit(now, result, edit))}
      />
      <MenuSheet
        open={sheet === 'audience'}
        title={`Quem vê ${WHAT[modo]}`}
        items={POST_AUDIENCES.map(({ id, label, hint }) => ({
          label,
          text: hint,
          icon: AUDIENCE_ICONS[id],
          checked: id === audience,
          // Written to the draft rather than to local state, so the choice lasts as long as the
          // composition and `audienceOf` sees it on the next render.
          onPress: () => making.change({ audience: id }),
        }))}
        onClose={() => setSheet(undefined)}
      />
    </Darkroom>
  );
}

const s = StyleSheet.create({ bar: { gap: 8, padding: 12 } });

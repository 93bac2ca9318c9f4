/*
 * Draws a story's interactive stickers, takes the answers and votes of viewers and shows the
 * results to the author. The parent component picks a component by sticker type, loads the results
 * and shares them out: answers go to a list behind a pill, slider results to the slider with the
 * same id. An open list and a focused answer field both pause the story through `useHold`. What a
 * viewer has sent or voted is kept in visit state under the post's id.
 */
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, TextInput, View } from 'react-native';
import type { ProductApi } from '../../../api/ProductApi';
import type { SliderResult } from '../../../api/posts';
import { HOUR } from '../../../base/calendar';
import { counted, withTurnsClosed } from '../../../base/strings';
import { Pill, SHADE, Trouble, Words } from '../../../media/screens/Darkroom';
import type { ChatSession } from '../../../session/ChatSession';
import { displayNameOr } from '../../../text/conversation';
import { IconBtn } from '../../../ui/IconBtn';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { useEvery } from '../../../ui/useEvery';
import { useVisitState } from '../../../ui/useKept';
import type { SocialPost, StoryOverlay } from '../../posts';
import { usePostDraft } from '../../services/usePostDraft';
import { countdownLabel, STORY_ANSWER_MAX, storyAnswerError } from '../../stories';
import { SLIDER_CHOICES, stickersOf } from '../../storyPlay';

/**
 * Limits the rows only: with 35 answers the pill says 35 and the list shows the first 20.
 */
const ANSWERS_SHOWN = 20;
const INK = '#111';
const MUTED = '#5b5d66';
const BAND = '#4f5bd5';

interface Props {
  session: ChatSession;
  api: ProductApi;
  post: SocialPost;
  mine: boolean;
  /** Pauses the story while `on`. */
  onFocus(on: boolean): void;
}

/**
 * `mine` is the viewer's own value. Its presence tells a cast vote from a bare result.
 */
type Vote = SliderResult & { mine?: number };
type StickerProps = Props & { o: StoryOverlay };

/** The interactive stickers of a story: countdown, question and slider. Its author sees the results. */
export function StoryFigurinhas(props: Props) {
  const { session, api, post, mine, onFocus } = props;
  const { interactive } = stickersOf(post);
  // A countdown collects nothing, so a story with countdowns alone gets no pill, even for its
  // author.
  const hasResults = mine && interactive.some(({ type }) => type !== 'countdown');
  const { value, error, load } = useAnswer(() => api.storyResults(post.id), hasResults);
  // Until the results arrive both lists are empty: the pill counts 0 and the sliders get no
  // result.
  const { answers = [], sliders = [] } = value ?? {};
  const [expanded, setExpanded] = useState(false);
  // Only the author can open the list and only others get an answer field, so these two holds do
  // not end each other.
  useHold(onFocus, expanded);
  // After a failed load, pressing the pill also asks again, which makes it the retry button.
  const toggle = () => {
    setExpanded(!expanded);
    if (error) load();
  };
  // Whatever is neither a countdown nor a question is drawn as a slider. The line saying that
  // nobody answered waits for `value`, so it is not claimed while the results are still on their
  // way.
  return (
    <>
      {interactive.map((o) =>
        o.type === 'countdown' ? (
          <Contagem key={o.id} o={o} session={session} />
        ) : o.type === 'question' ? (
          <Pergunta key={o.id} o={o} {...props} />
        ) : (
          <Controle key={o.id} o={o} {...props} result={sliders.find(({ overlay }) => overlay === o.id)} />
        ),
      )}
      {hasResults && (
        <Pill text={`Respostas (${answers.length})`} expanded={expanded} onPress={toggle} style={s.shaded} />
      )}
      {expanded && (
        <View style={[s.card, s.shaded]}>
          {answers.slice(0, ANSWERS_SHOWN).map(({ user, text }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: answers have no ids, and a row has no state
            <Words key={place}>
              <Words style={s.strong}>
                {withTurnsClosed(displayNameOr(user, session.client.getUser(user)?.rawDisplayName))}
              </Words>
              {` ${text}`}
            </Words>
          ))}
          {value && !answers.length && <Words>Ninguém respondeu ainda.</Words>}
          <Trouble text={error} />
        </View>
      )}
    </>
  );
}

/** Pauses the story while `on`, at most until the unmount: a focused field that is unmounted fires no blur event. */
function useHold(onFocus: Props['onFocus'], on: boolean): void {
  // `onFocus` should keep its identity between renders: a new function runs the cleanup and the
  // effect again, which reports false and then true to the story.
  useEffect(() => {
    // Nothing to report here: when `on` turns false, the cleanup of the run before has already
    // done so.
    if (!on) return;
    onFocus(true);
    return () => onFocus(false);
  }, [onFocus, on]);
}

/**
 * A missing `at` counts as 0, long past, so such a countdown does not tick.
 */
function Contagem({ o: { text, at = 0 }, session }: { o: StoryOverlay; session: ChatSession }) {
  const [now, setNow] = useState(() => session.serverNow());
  // With 90 minutes left it updates every 30 seconds, with 59 minutes left every second, when the
  // seconds start to matter. The last argument stops the ticking once the moment has come. Both
  // readings of the time come from `serverNow`, so they stay on one clock.
  useEvery(at - now < HOUR ? 1000 : 30_000, () => setNow(session.serverNow()), at > now);
  const left = countdownLabel(at, now);
  return (
    <View
      accessible
      role="timer"
      aria-label={`${text}: ${at > now ? 'faltam ' : ''}${left}`}
      style={[s.card, s.countdown]}
    >
      <Words style={s.occasion}>{text.toUpperCase()}</Words>
      <Words style={s.left}>{left}</Words>
    </View>
  );
}

function Pergunta({ o, session, api, post, mine, onFocus }: StickerProps) {
  const key = `answer:${post.id}`;
  const [invalid, setInvalid] = useState('');
  const { text, busy, error, ...draft } = usePostDraft(session, key);
  const [focused, setFocused] = useState(false);
  const [sent, setSent] = useVisitState(key, false);
  // Sending replaces the field, which may then fire no blur and leave `focused` true. `!sent` ends
  // the pause all the same.
  useHold(onFocus, !sent && focused);
  // A failed request throws before the mark is set, so the field stays and the viewer can try
  // again.
  const answer = async (typed: string) => {
    await api.answerStory(post.id, o.id, typed);
    setSent(true);
  };
  // The keyboard's send key gets here without passing the disabled button, so the text is checked
  // again. The result is stored even when empty, which clears an earlier refusal.
  const send = () => {
    const refusal = storyAnswerError(text);
    setInvalid(refusal);
    if (!refusal) draft.send(answer, 'Não deu para enviar.');
  };
  // Only one message shows at a time, and a refusal of the text comes before the error of an
  // earlier request.
  return (
    <>
      <View style={[s.card, s.question]}>
        <Words style={s.band}>{o.text}</Words>
        {mine || sent ? (
          <Words role="status" accessibilityLiveRegion="polite" style={[s.small, s.padded]}>
            {mine ? 'As respostas aparecem abaixo.' : 'Resposta enviada ✓'}
          </Words>
        ) : (
          <View style={[s.row, s.padded]}>
            <TextInput
              aria-label={`Responder: ${o.text}`}
              placeholder="Sua resposta"
              placeholderTextColor={MUTED}
              enterKeyHint="send"
              maxLength={STORY_ANSWER_MAX}
              value={text}
              onChangeText={draft.type}
              onFocus={() => setFocused(true)}
              onBlur={() => setFocused(false)}
              onSubmitEditing={send}
              style={s.field}
            />
            <IconBtn
              n="send"
              label="Enviar resposta"
              size={40}
              color="#fff"
              bg={BAND}
              disabled={busy || !text.trim()}
              onPress={send}
            />
          </View>
        )}
      </View>
      <Trouble text={invalid || error} />
    </>
  );
}

function Controle({ o, api, post, mine, result }: StickerProps & { result?: SliderResult }) {
  const [vote, setVote] = useVisitState<Vote | undefined>(`vote:${post.id}`, undefined);
  const { error, run } = useAction();
  // Checks the type and not the truth of the value, because a vote of 0 is a vote too.
  const isSettled = mine || typeof vote?.mine === 'number';
  // A viewer sees no average before voting. Afterwards the answer to the vote is used, while the
  // author, who has none, sees the loaded result.
  const shown = isSettled ? (vote ?? result) : undefined;
  // The vote is stored only once the server has answered, so after a failure the choices stay on
  // screen.
  const choose = (value: number) =>
    run(async () => setVote(await api.voteStorySlider(post.id, o.id, value)), 'Não deu para votar.');
  // Without votes, or before the viewer has voted, the knob rests in the middle. An average of
  // 72.4 places it at 72.4%, while the text below rounds to 72%.
  const position = `${shown?.count ? shown.avg : 50}%` as const;
  // The radios are never checked: a press sends the value at once, and a settled vote takes the
  // whole group away. The track is hidden from screen readers, which get the average from the
  // status text.
  return (
    <>
      <View style={s.card}>
        {!!o.text && <Words style={s.asked}>{o.text}</Words>}
        <View aria-hidden style={s.track}>
          <View style={[s.filled, { width: position }]} />
          <Words style={[s.knob, { left: position }]}>{o.emoji}</Words>
        </View>
        {!isSettled && (
          <View role="radiogroup" aria-label={`${o.text || 'Controle'}: escolha um valor`} style={s.row}>
            {SLIDER_CHOICES.map((value) => (
              <Pressable key={value} role="radio" aria-checked={false} onPress={() => choose(value)} style={s.choice}>
                <Words style={s.choiceText}>{`${value}%`}</Words>
              </Pressable>
            ))}
          </View>
        )}
        {shown && (
          <Words
            role="status"
            accessibilityLiveRegion="polite"
            style={s.small}
          >{`média ${Math.round(shown.avg)}% · ${counted(shown.count, 'voto')}`}</Words>
        )}
      </View>
      <Trouble text={error} />
    </>
  );
}

/**
 * `knob` is 80 wide and pulled back by 40, so its middle sits on `left`; change both together. The
 * track's side margin of 16 leaves room for half an emoji of size 28 at 0% and 100%. `countdown`
 * takes no touches, so a tap on it reaches the story beneath.
 */
const s = StyleSheet.create({
  card: { width: 280, maxWidth: '100%', gap: 8, padding: 12, borderRadius: 16, backgroundColor: '#fff' },
  shaded: { backgroundColor: SHADE },
  strong: { fontWeight: '700' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  small: { fontSize: 13, color: MUTED, textAlign: 'center' },
  countdown: { gap: 0, backgroundColor: '#ce1750', pointerEvents: 'none' },
  occasion: { fontSize: 12, fontWeight: '700', letterSpacing: 0.8, textAlign: 'center' },
  left: { fontSize: 30, fontWeight: '700', textAlign: 'center' },
  question: { gap: 0, padding: 0, overflow: 'hidden' },
  band: { padding: 12, backgroundColor: BAND, fontSize: 16, fontWeight: '700', textAlign: 'center' },
  padded: { padding: 10 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 40,
    paddingHorizontal: 12,
    borderRadius: 12,
    backgroundColor: '#eeeef2',
    fontSize: 15,
    color: INK,
  },
  asked: { fontSize: 16, fontWeight: '700', color: INK, textAlign: 'center' },
  track: {
    justifyContent: 'center',
    height: 8,
    marginHorizontal: 16,
    marginVertical: 14,
    borderRadius: 4,
    backgroundColor: '#e2e2e8',
  },
  filled: { height: 8, borderRadius: 4, backgroundColor: '#ff7a59' },
  knob: { position: 'absolute', width: 80, marginLeft: -40, fontSize: 28, textAlign: 'center', color: INK },
  choice: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 38,
    borderRadius: 10,
    backgroundColor: '#eeeef2',
  },
  choiceText: { fontSize: 13, fontWeight: '600', color: INK },
});

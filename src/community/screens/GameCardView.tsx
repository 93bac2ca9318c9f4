/*
 * Shows an app's question and, if it is a round, carries it from the countdown to the result. The
 * clock decides when the round is over, `useRoundResult` is told so, and what it returns colours
 * the choices and feeds the footer. A press on a choice goes one of three ways: it opens Zembaroo,
 * sends an answer through the session, or only makes the footer stand out when the card can't be
 * used here. Problems from a press and from fetching the result share the error line of the frame.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { isSent } from '../../chat/lineActions';
import type { LineCardProps } from '../../chat/screens/rows/lineCards';
import { Botao } from '../../ui/Botao';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { type ChoiceState, choiceState, quizViewOf, roundFooter } from '../cardViews';
import { choiceLetter, secondsLeft } from '../gameCards';
import { useCountdown } from '../services/useCountdown';
import { useRoundResult } from '../services/useRound';
import { openZembaroo, zembarooBlock } from '../services/zembaroo';
import type { ZembarooView } from '../zembaroo';
import { CardFrame } from './CardFrame';

/**
 * From this many seconds down, 5 included, both the bar and the time tag change to their urgent
 * colours.
 */
const HURRY_SECONDS = 5;

/** An app's question with lettered choices. As a round it counts down, takes the answer and shows how it went. */
export function GameCardView({ app, roomId, l }: LineCardProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { session } = app;
  const card = l.gameCard!;
  const { ends, round } = card;
  const now = useCountdown(session, ends);
  // A card without `ends` is never over; otherwise the round is over from the very moment of
  // `ends`.
  const over = ends !== undefined && now >= ends;
  const { result, failed } = useRoundResult(app, roomId, card, over);
  const [error, setError] = useState('');
  // Set by a press on a card that is no round and has no quiz view. It stays set, so the footer
  // remains emphasized while the card is mounted.
  const [insisting, setInsisting] = useState(false);

  const unsent = !isSent(l);
  const host = !!round && l.sender === session.userId;
  // An unsent card is locked whatever its sort. The other reasons hold for rounds only: time is
  // up, the viewer sent the card, or an answer is already there. Other cards stay pressable so
  // that a press can open the quiz or stress the footer.
  const locked = unsent || (!!round && (over || host || !!l.cardChoice));
  // The value recorded in the result wins over the choice noted on the line.
  const chosen = result?.mine?.value ?? l.cardChoice;
  const quizView = quizViewOf(card);
  // The fallback of 0 never shows, as the tag and the bar are drawn only when `ends` is defined.
  const seconds = secondsLeft(ends ?? 0, now);
  const footer = roundFooter({ host, over, answered: !!l.cardChoice, result, failed });

  // A text from `zembarooBlock` is shown as the error and stops there. Otherwise the view is
  // opened, and success sets an empty string, which also clears an older message.
  const openQuiz = (view: ZembarooView) =>
    setError(
      zembarooBlock(app, roomId) ||
        (openZembaroo(roomId, view) ? '' : 'Abra o Zembaroo com /zembaroo no campo de mensagem.'),
    );
  // The quiz view is checked first, so a card that has one never sends an answer, even if it is
  // also a round.
  const choose = (id: string) => {
    if (quizView) return openQuiz(quizView);
    if (!round) return setInsisting(true);
    setError('');
    session.answerCard(roomId, l.id, id).catch((failure) => {
      // The message appears at once. The lookup after it can only withdraw it, and does so only if
      // the saved value is the id just pressed; a different saved answer leaves it standing.
      setError(refusalOf(failure, 'Não deu para responder agora.'));
      // The answer may be saved all the same: one from before a reload, or this one, if only the reply got lost.
      ignore(session.cardRound(roomId, l.id).then((state) => state?.mine?.value === id && setError('')));
    });
  };

  // A failure to get the result outranks an error from a press, and a result that has arrived
  // hides the latter. The bar shows the share of time left: for a card sent at 0 that ends at
  // 20,000, a clock of 15,000 gives 25%. `Math.max` prevents a division by zero when the end is
  // not after the sending, and `Math.min` stops the bar at full width if the clock is behind the
  // sending time.
  return (
    <CardFrame
      label={`${card.app_name}: ${card.title}`}
      icon="grid"
      kind={card.app_name.toUpperCase()}
      tag={ends !== undefined && <TimeTag seconds={seconds} />}
      error={failed ? 'Não deu para ver o resultado agora.' : result ? '' : error}
    >
      {ends !== undefined && !over && (
        <View style={s.track}>
          <View
            style={[
              s.bar,
              seconds <= HURRY_SECONDS && s.hurried,
              { width: `${Math.min(1, (ends - now) / Math.max(1, ends - l.ts)) * 100}%` },
            ]}
          />
        </View>
      )}
      <Text role="heading" aria-level={2} style={s.title}>
        {card.title}
      </Text>
      {!!card.body && <Text style={s.body}>{card.body}</Text>}
      {card.choices && (
        <View role="radiogroup" aria-label="Opções" style={s.choices}>
          {card.choices.map(({ id, label }, index) => (
            <Choice
              key={id}
              letter={choiceLetter(index)}
              label={label}
              state={choiceState(id, chosen, result?.answer)}
              chosen={id === chosen}
              locked={locked}
              onPress={() => choose(id)}
            />
          ))}
        </View>
      )}
      {quizView ? (
        <Botao small {...QUIZ_BUTTONS[quizView]} disabled={unsent} onPress={() => openQuiz(quizView)} />
      ) : (
        <Text aria-live="polite" style={[s.footer, insisting && s.insisting]}>
          {footer.tone && <Text style={[s.insisting, { color: ink(t[footer.tone], t) }]}>{footer.verdict}</Text>}
          {round ? footer.text : 'Abra no computador para usar este app.'}
        </Text>
      )}
    </CardFrame>
  );
}

/**
 * Spread into `Botao` by quiz view, so each view that `quizViewOf` can return needs an entry here.
 */
const QUIZ_BUTTONS = {
  placar: { icon: 'star', label: 'Ver o ranking', name: 'Abrir o ranking do Zembaroo' },
  jogo: { icon: 'zap', label: 'Abrir Zembaroo' },
} as const;

/**
 * Zero seconds reads “acabou” and takes the colours of a finished round instead of the urgent
 * ones.
 */
function TimeTag({ seconds }: { seconds: number }) {
  const s = useStyles(makeStyles);
  const left = seconds === 1 ? 'Falta 1 segundo' : `Faltam ${seconds} segundos`;
  return (
    <Text
      role="timer"
      numberOfLines={1}
      aria-label={seconds ? left : 'Acabou'}
      style={[s.tag, !seconds ? s.tagOver : seconds <= HURRY_SECONDS && s.tagHurried]}
    >
      {seconds ? `${seconds} s` : 'acabou'}
    </Text>
  );
}

/**
 * Endings for the accessible name, which is why they begin with a comma. The viewer's own right
 * choice gets two: “B: Lua, resposta certa, a sua escolha”.
 */
const SAID: Record<ChoiceState, string> = {
  right: ', resposta certa',
  wrong: ', a sua, errada',
  chosen: ', a sua escolha',
  plain: '',
};

interface ChoiceProps {
  letter: string;
  label: string;
  state: ChoiceState;
  /**
   * Kept apart from `state`, because `right` doesn't tell whether the viewer picked that choice.
   */
  chosen: boolean;
  locked: boolean;
  onPress(): void;
}

function Choice({ letter, label, state, chosen, locked, onPress }: ChoiceProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The tint below appends `1a`, an opacity of about 10%, so these theme colours must be six-digit
  // hex. A plain choice has no colour and is dimmed when locked; marked ones keep full strength.
  const color = { right: t.ok, wrong: t.de, chosen: t.pr, plain: undefined }[state];
  return (
    <Pressable
      role="radio"
      aria-label={`${letter}: ${label}${SAID[state]}${chosen && state === 'right' ? SAID.chosen : ''}`}
      aria-checked={chosen}
      disabled={locked}
      onPress={onPress}
      style={({ pressed }) => [
        s.choice,
        color ? [s.marked, { borderColor: color, backgroundColor: `${color}1a` }] : locked && s.dimmed,
        pressed && s.pressed,
      ]}
    >
      <View style={[s.circle, !!color && { backgroundColor: color }]}>
        {state === 'right' || state === 'wrong' ? (
          <Icon n={state === 'right' ? 'check' : 'x'} s={14} w={3} />
        ) : (
          <Text style={[s.letter, state === 'chosen' && s.letterChosen]}>{letter}</Text>
        )}
      </View>
      <Text style={[s.label, (state === 'right' || state === 'chosen') && s.bold]}>{label}</Text>
    </Pressable>
  );
}

/**
 * `marked` thickens the border by 0.5 and takes the same off the padding, so 1 + 10 and 1.5 + 9.5
 * both make 11 and the text doesn't move when a choice gets its colour. Change `choice` and
 * `marked` together.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  const compact = look === 'compact';
  return {
    tag: f(12, {
      flexShrink: 0,
      maxWidth: '40%',
      paddingHorizontal: 8,
      paddingVertical: 2,
      borderRadius: compact ? 4 : 99,
      fontWeight: '700',
      fontVariant: ['tabular-nums'],
      color: t.prt,
      backgroundColor: `${t.pr}14`,
    }),
    tagHurried: { color: t.card, backgroundColor: ink(t.de, t) },
    tagOver: { color: t.fg, backgroundColor: t.sec },
    track: { height: 3, borderRadius: 2, backgroundColor: t.sec },
    bar: { height: 3, borderRadius: 2, backgroundColor: t.pr },
    hurried: { backgroundColor: t.de },
    title: f(16, { fontWeight: '700' }),
    body: f(13.5),
    choices: { gap: 6 },
    choice: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      minHeight: 44,
      paddingHorizontal: 10,
      paddingVertical: 6,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: compact ? 4 : t.radiusSm,
    },
    marked: { borderWidth: 1.5, paddingHorizontal: 9.5, paddingVertical: 5.5 },
    dimmed: { opacity: 0.6 },
    pressed: { backgroundColor: t.sec },
    circle: {
      alignItems: 'center',
      justifyContent: 'center',
      minWidth: 26,
      minHeight: 26,
      borderRadius: 99,
      backgroundColor: t.sec,
    },
    letter: f(12.5, { fontWeight: '700' }),
    letterChosen: { color: t.onPr },
    label: f(14.5, { flex: 1, minWidth: 0 }),
    bold: { fontWeight: '700' },
    footer: f(12.5, { color: t.mf }),
    insisting: { fontWeight: '600', color: t.fg },
  };
});

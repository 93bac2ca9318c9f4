/*
 * Shows a channel's ranking and, to those who can edit, a button that wipes it. The `reset` state
 * drives both the button and the note: the first tap arms it, the second sends the request, and
 * success marks it done and loads the ranking again. `Places` lays out the loaded answer, and adds
 * a line for the user when the list leaves them out.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { ZembarooPlace, ZembarooRanking } from '../../../api/apps';
import { Answered } from '../../../ui/Answered';
import { Botao } from '../../../ui/Botao';
import { EmptyList } from '../../../ui/EmptyList';
import { Note } from '../../../ui/form/rows';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { pointsText } from '../../zembaroo';
import { QuizPage, type QuizViewProps } from './QuizPage';

/**
 * The keys are also the type of the `reset` state, so a new state needs its note here.
 */
const RESET_NOTES = {
  idle: '',
  armed: 'Toque de novo para confirmar: o ranking zera para todo mundo do canal.',
  done: 'Ranking zerado.',
};

/** The points of all games of the channel; who runs it can wipe them, with two taps. */
export function Ranking({ api, roomId, canEdit, onSwitch, ...page }: QuizViewProps) {
  const answer = useAnswer(() => api.zembaroo(roomId, 'ranking'), true, 'Não deu para ver o ranking agora.');
  const [reset, setReset] = useState<keyof typeof RESET_NOTES>('idle');
  const { busy, error, run } = useAction();

  // The order matters: a failed request skips the two steps after it, so `reset` stays 'armed',
  // the old list stays, and the next tap tries again. `QuizPage` then shows the error in place of
  // the note.
  const wipe = () =>
    run(async () => {
      await api.zembaroo(roomId, 'resetRanking');
      setReset('done');
      answer.load();
    }, 'Não deu para zerar o ranking.');

  // There is no timer on 'armed': it lasts until the wipe succeeds or the view is left. After
  // 'done', a tap arms the button again, so another wipe also takes two taps.
  const buttons = (
    <>
      {canEdit && (
        <Botao
          flex
          danger
          label={reset === 'armed' ? 'Zerar para todos?' : 'Zerar ranking'}
          busy={busy}
          onPress={reset === 'armed' ? wipe : () => setReset('armed')}
        />
      )}
      <Botao flex label="Configuração" onPress={onSwitch} />
    </>
  );
  return (
    <QuizPage {...page} title="Ranking do canal" note={RESET_NOTES[reset]} error={error} buttons={buttons}>
      <Answered answer={answer}>{(ranking) => <Places {...ranking} />}</Answered>
      <Note>Pontos de todos os jogos do canal, desde a última vez que alguém zerou o ranking.</Note>
    </QuizPage>
  );
}

/**
 * A missing `ranking` counts as an empty one. The extra line is for a user outside the list: if
 * the list ends at 10 and they are 14th, it begins with "Você: 14º".
 */
function Places({ ranking, me }: ZembarooRanking) {
  const places = ranking ?? [];
  return (
    <>
      {places.length ? (
        <View role="list">
          {places.map((place) => (
            <Place key={place.user} {...place} own={place.user === me?.user} />
          ))}
        </View>
      ) : (
        <EmptyList text="Ninguém pontuou ainda. Inicie um jogo." />
      )}
      {me && !places.some(({ user }) => user === me.user) && (
        <Paragraph>{`Você: ${me.rank}º, ${pointsText(me.points)} pontos.`}</Paragraph>
      )}
    </>
  );
}

/**
 * Read out as one item, with the label in place of the separate texts. Without a `name` the user's
 * id stands in for it.
 */
function Place({ rank, user, name = user, points, own }: ZembarooPlace & { own: boolean }) {
  const s = useStyles(makeStyles);
  return (
    <View
      accessible
      role="listitem"
      aria-label={`${rank}º lugar, ${name}${own ? ', você' : ''}, ${pointsText(points)} pontos`}
      style={[s.place, own && s.own]}
    >
      <Text style={[s.rank, rank <= 3 && s.podium]}>{`${rank}º`}</Text>
      <Text numberOfLines={1} style={[s.name, own && s.bold]}>
        {own ? `${name} (você)` : name}
      </Text>
      <Text style={s.points}>{pointsText(points)}</Text>
    </View>
  );
}

/**
 * The "14" after `t.pr` is a hexadecimal alpha, about 8% opacity, which needs `t.pr` to be a
 * six-digit hex colour.
 */
const makeStyles = styles((t) => ({
  place: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingHorizontal: 12,
    borderRadius: t.radiusSm,
  },
  own: { backgroundColor: `${t.pr}14` },
  rank: { minWidth: 30, fontFamily: t.display, fontSize: 16, fontWeight: '700', color: t.mf },
  podium: { color: t.prt },
  name: { flex: 1, fontFamily: t.font, fontSize: t.textSize + 1, color: t.fg },
  bold: { fontWeight: '700' },
  points: { fontFamily: t.font, fontSize: t.textSize, fontWeight: '600', fontVariant: ['tabular-nums'], color: t.fg },
}));

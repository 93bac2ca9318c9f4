import type { RoundResult } from '../api/apps';
import { record } from '../base/json';
import { counted } from '../base/strings';
import { type BotCard, cardButtonState } from './botCards';
import type { GameCard } from './gameCards';
import { ZEMBAROO_APP_ID, type ZembarooView } from './zembaroo';

/** The view of the quiz sheet that a card opens; none for a question, which is answered on the card. */
export function quizViewOf({ app, round, data }: GameCard): ZembarooView | undefined {
  if (app === ZEMBAROO_APP_ID && !round) return record(data).kind === 'podium' ? 'placar' : 'jogo';
}

export type ChoiceState = 'right' | 'wrong' | 'chosen' | 'plain';

export function choiceState(id: string, chosen?: string, answer?: string): ChoiceState {
  if (id === answer) return 'right';
  if (id !== chosen) return 'plain';
  return answer ? 'wrong' : 'chosen';
}

export interface RoundView {
  /** The viewer sent the card. */
  host: boolean;
  over: boolean;
  answered: boolean;
  result?: RoundResult;
  failed: boolean;
}

/** The line under a round's choices; its `verdict` comes first, in the colour of its `tone`. */
export function roundFooter({ host, over, answered, result, failed }: RoundView): {
  verdict?: string;
  tone?: 'ok' | 'de';
  text: string;
} {
  if (host) {
    const answers = result ? ` · ${counted(result.answered ?? 0, 'respondeu', 'responderam')}` : '';
    return { text: `Você conduz esta rodada${answers}.` };
  }
  if (!over)
    return { text: answered ? 'Resposta enviada. O resultado sai no fim.' : 'Toque numa opção para responder.' };
  if (!result) return { text: failed ? '' : 'Vendo o resultado…' };
  const { mine, results = [] } = result;
  const text = ` · ${counted(results.filter(({ correct }) => correct).length, 'acertou', 'acertaram')}`;
  if (!mine) return { text: `Você não respondeu${text}` };
  return mine.correct
    ? { verdict: `Você acertou: +${mine.points ?? 0} pontos`, tone: 'ok', text }
    : { verdict: 'Não foi dessa vez: 0 pontos', tone: 'de', text };
}

/** What stands under a bot's buttons: its result, or how many pressed. */
export function pressSummary({ closes, state }: BotCard): string {
  const total = Object.values(state.counts).reduce((sum, count) => sum + count, 0);
  return state.result ?? (total && !closes ? counted(total, 'resposta') : '');
}

/** Tells somebody of that level why a button is not theirs. */
export function roleNote(card: BotCard, power: number): string {
  const reason = card.buttons.map((button) => cardButtonState(card, button, power).reason).find(Boolean);
  return reason && !card.state.closed ? `${reason} respondem aqui.` : '';
}

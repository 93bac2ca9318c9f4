/*
 * Shows the settings of the channel's quiz and the buttons that save them, start a game and stop
 * it. The loaded answer doubles as the form's state: edits replace the config in it, and saving
 * sends that config and takes over what the server stored. All three buttons share one action, so
 * only one request runs at a time, and its outcome appears as the page's note or error.
 */
import { useState } from 'react';
import type { ZembarooConfig } from '../../../api/apps';
import { counted, dotted, shorten } from '../../../base/strings';
import { Answered } from '../../../ui/Answered';
import { Botao } from '../../../ui/Botao';
import { Note } from '../../../ui/form/rows';
import { Paragraph } from '../../../ui/Paragraph';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { ZEMBAROO_THEME_MAX, zembarooThemeLabel } from '../../zembaroo';
import { ConfigFields } from './ConfigFields';
import { QuizPage, type QuizViewProps } from './QuizPage';

/**
 * Shown only after the step has succeeded. The keys also define `Step`, so a new step can't be
 * added without its message.
 */
const DONE = {
  save: 'Configuração salva.',
  stop: 'Jogo encerrado.',
  start: 'Jogo iniciado: acompanhe no canal.',
};

type Step = keyof typeof DONE;

/** The settings of the channel's games, with their start and stop. The server decides who may do those. */
export function Config({ api, roomId, canEdit, onSwitch, ...page }: QuizViewProps) {
  const answer = useAnswer(
    async () => (await api.zembaroo(roomId, 'config')).config!,
    true,
    'Não deu para abrir a configuração agora.',
  );
  const config = answer.value;
  // Empty means that the summary of the settings is shown in its place.
  const [note, setNote] = useState('');
  // Keeps its value after the step has ended, so it has a meaning only together with `busy`.
  const [running, setRunning] = useState<Step>();
  const { busy, error, run } = useAction();

  // All hooks stand above this return, since React needs them to run in the same order on each
  // render.
  if (!config) {
    return (
      <QuizPage {...page} title="Zembaroo">
        <Answered answer={answer}>{() => null}</Answered>
      </QuizPage>
    );
  }

  const theme = config.tema.trim();
  // Makes a new object instead of changing the old one, which `save` relies on to notice edits.
  // The note is cleared too, so "Configuração salva." doesn't stand beside unsaved changes.
  const edit = (fields: Partial<ZembarooConfig>) => {
    answer.change(() => ({ ...config, ...fields }));
    setNote('');
  };
  // `config` is the object that was sent. If it is no longer the one shown, something was edited:
  // with 20 seconds sent and 30 typed meanwhile, 30 stays on the screen, still unsaved.
  const save = async () => {
    const stored = (await api.zembaroo(roomId, 'setConfig', config)).config!;
    // Edits made during the request are not overwritten by its answer.
    answer.change((shown) => (shown && shown !== config ? shown : stored));
  };
  // Saves first, so that the game starts with what the screen shows. If saving fails, the start
  // isn't sent. Those who can't edit skip it and start with the stored settings.
  const start = async () => {
    if (canEdit) await save();
    await api.zembaroo(roomId, 'start', { theme });
  };
  // While one step runs, its own button shows the progress and the others are disabled. An empty
  // theme blocks saving and starting but not stopping, so a running game can still be ended.
  const button = (step: Step, work: () => Promise<unknown>) => ({
    busy: busy && running === step,
    disabled: (busy && running !== step) || (!theme && step !== 'stop'),
    onPress: () =>
      run(async () => {
        setRunning(step);
        setNote('');
        // If this throws, the success note below is skipped, and `run` reports the error instead.
        await work();
        setNote(DONE[step]);
      }, 'Não deu para concluir agora.'),
  });

  const buttons = (
    <>
      <Botao icon="star" label="Ranking" onPress={onSwitch} />
      {canEdit && <Botao label="Salvar" {...button('save', save)} />}
      <Botao danger label="Parar" {...button('stop', () => api.zembaroo(roomId, 'stop'))} />
      <Botao flex primary icon="play" label="Iniciar" {...button('start', start)} />
    </>
  );
  // The theme goes through its label and is then shortened, so a long one doesn't crowd out the
  // numbers before it.
  const summary = dotted(
    counted(config.perguntas, 'pergunta'),
    `${config.segundos} s cada`,
    shorten(zembarooThemeLabel(theme), ZEMBAROO_THEME_MAX),
  );
  return (
    <QuizPage {...page} title="Zembaroo" note={note || summary} error={error} buttons={buttons}>
      {!canEdit && (
        <Paragraph>Só quem cuida do canal (op ou mais) muda a configuração. O jogo roda sozinho no servidor.</Paragraph>
      )}
      <ConfigFields config={config} disabled={!canEdit} onChange={edit} />
      <Note>
        O Zembaroo conduz sozinho, rodada a rodada, e publica no canal com a conta dele. Não precisa deixar esta tela
        aberta.
      </Note>
    </QuizPage>
  );
}

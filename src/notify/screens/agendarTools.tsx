import type { ComposerContext, LocalCommand, SendEntry } from '../../chat/services/composerContext';
import { agendarCommand } from '../agenda';
import { AgendarSheet } from './AgendarSheet';

/** Schedules a message that begins as `initial`. Afterwards the composer is cleared, if it still holds `typed`. */
function schedule(c: ComposerContext, initial: string, typed = initial): void {
  const { app, roomId, reply, setReply, setText, open } = c;
  const onDone = () => {
    setText((text) => (text === typed ? '' : text));
    setReply?.(null);
  };
  open((onClose) => (
    <AgendarSheet app={app} roomId={roomId} initial={initial} replyTo={reply?.id} onClose={onClose} onDone={onDone} />
  ));
}

export const agendarLine: LocalCommand = (c) => {
  const command = !c.threadOf && agendarCommand(c.text);
  return !!command && { open: () => schedule(c, command.text, c.text) };
};

export const agendarEntry: SendEntry = (c) => ({
  label: 'Agendar mensagem',
  icon: 'clock',
  text: 'Sai sozinha na hora escolhida',
  onPress: () => schedule(c, c.text.startsWith('/') ? '' : c.text),
});

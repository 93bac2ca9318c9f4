/*
 * Opens the scheduling sheet from the composer, either by a typed command or by an entry among the
 * ways to send. Both go through `schedule`, which passes on the draft and the reply.
 */
import type { ComposerContext, LocalCommand, SendEntry } from '../../chat/services/composerContext';
import { agendarCommand } from '../agenda';
import { AgendarSheet } from './AgendarSheet';

function schedule(c: ComposerContext, initial: string): void {
  const { app, roomId, reply, onClearReply, text: typed, setText, open } = c;
  const onDone = () => {
    // Empties the composer only if it still holds the scheduled sheet's initial text; any other
    // draft stays.
    setText((text) => (text === initial ? '' : text));
    onClearReply?.();
  };
  open((onClose) => <AgendarSheet {...{ app, roomId, initial, typed, onClose, onDone }} replyTo={reply?.id} />);
}

export const agendarLine: LocalCommand = (c) => {
  const command = !c.threadOf && agendarCommand(c.text);
  return command && (() => schedule(c, command.text));
};

export const agendarEntry: SendEntry = (c) => ({
  label: 'Agendar mensagem',
  icon: 'clock',
  text: 'Sai sozinha na hora escolhida',
  // A draft that starts with a slash isn't carried over as the message.
  onPress: () => schedule(c, c.text.startsWith('/') ? '' : c.text),
});

import type { ComposerContext, LocalCommand, SendEntry } from '../../chat/services/composerContext';
import { agendarCommand } from '../agenda';
import { AgendarSheet } from './AgendarSheet';

function schedule({ app, roomId, reply, onClearReply, setText, open }: ComposerContext, initial: string): void {
  const onDone = () => {
    setText((text) => (text === initial ? '' : text));
    onClearReply?.();
  };
  open((onClose) => (
    <AgendarSheet app={app} roomId={roomId} initial={initial} replyTo={reply?.id} onClose={onClose} onDone={onDone} />
  ));
}

export const agendarLine: LocalCommand = (c) => {
  const command = !c.threadOf && agendarCommand(c.text);
  return command && (() => schedule(c, command.text));
};

export const agendarEntry: SendEntry = (c) => ({
  label: 'Agendar mensagem',
  icon: 'clock',
  text: 'Sai sozinha na hora escolhida',
  onPress: () => schedule(c, c.text.startsWith('/') ? '' : c.text),
});

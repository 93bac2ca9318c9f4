/*
 * Offers the switches for calls and for recorded voice messages in a channel. The second is a
 * plain mode toggle, while the first has noCallsChanges work out the mode changes from the current
 * flags.
 */
import { Group, Head, Toggle } from '../../../ui/form/rows';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { noCallsChanges } from '../../settings';
import { ModeToggle, type SectionProps } from './parts';

export function Midia({ app, room }: SectionProps) {
  const run = useRun();
  const flags = app.session.modeFlags(room.id);
  // Chosen from the state before the press: with N set, pressing lifts the ban, so the text says
  // it is off.
  const okText = flags.N ? 'Sem chamadas desligado' : 'Chamadas desligadas no canal';
  return (
    <>
      <Head>Chamadas e voz</Head>
      <Group>
        <Toggle
          title="Não permitir chamadas"
          hint="Ninguém faz chamada de áudio ou de vídeo no canal, nem abre sessão de voz. (+N)"
          on={flags.N}
          onChange={() => run(() => app.session.setModes(room.id, noCallsChanges(flags)), okText)}
        />
        <ModeToggle
          app={app}
          room={room}
          mode="M"
          title="Sem mensagens de voz"
          hint="Ninguém manda áudio gravado no canal (operadores podem). (+M)"
        />
      </Group>
    </>
  );
}

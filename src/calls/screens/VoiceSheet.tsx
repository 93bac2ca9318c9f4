/*
 * Shows the settings for voice and video as a sheet. The outer component mounts `OpenSheet` only
 * while the sheet is open, so a closed one doesn't subscribe to the call's state. Once open, it
 * reads the preferences from the controller's state and writes each change back through
 * `updatePrefs`.
 */
import type { SheetProps } from '../../app/context';
import { Framed } from '../../ui/Framed';
import { Toggle } from '../../ui/form/rows';
import { Labelled } from '../../ui/Labelled';
import { SheetPage } from '../../ui/SheetPage';
import { phoneOf } from '../services/Phone';
import { useCall } from '../services/useCall';
import { VoiceMoreFields } from './VoiceMoreFields';

/** How the user's calls begin, sound and look. */
export const VoiceSheet = ({ open, ...props }: SheetProps) => open && <OpenSheet {...props} />;

/**
 * `useCall` renders this again when the call's state changes, which is how a switch gets its new
 * position.
 */
function OpenSheet({ app, onClose }: Omit<SheetProps, 'open'>) {
  const { call } = phoneOf(app);
  const state = useCall(call);
  const { prefs } = state;
  const isPtt = prefs.inputMode === 'ptt';
  // The props of a switch for one yes-or-no preference: `flag('mic')` gives its value and a
  // handler that writes the opposite.
  const flag = (key: 'mic' | 'cam' | 'echo' | 'noise' | 'gain') => ({
    on: prefs[key],
    // The brackets make the value of `key` the property name, so only that one preference is
    // passed on.
    onChange: () => call.updatePrefs({ [key]: !prefs[key] }),
  });
  return (
    <SheetPage open onClose={onClose} title="Voz e vídeo">
      <Labelled label="Ao entrar numa chamada">
        <Framed>
          <Toggle title="Microfone ligado" {...flag('mic')} />
          <Toggle title="Câmera ligada" {...flag('cam')} />
        </Framed>
      </Labelled>
      <Labelled label="Microfone">
        <Framed>
          <Toggle
            title="Apertar para falar"
            hint="Na chamada, os outros só ouvem você enquanto segura o botão."
            on={isPtt}
            onChange={() => call.updatePrefs({ inputMode: isPtt ? 'voice' : 'ptt' })}
          />
          <Toggle title="Cancelar eco" {...flag('echo')} />
          <Toggle title="Reduzir ruído" hint="Tira barulho de fundo, como teclado e ventilador." {...flag('noise')} />
          <Toggle title="Volume automático" {...flag('gain')} />
        </Framed>
      </Labelled>
      <VoiceMoreFields call={call} state={state} />
    </SheetPage>
  );
}

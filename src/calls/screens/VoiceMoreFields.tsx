/*
 * Shows the call preferences that follow the microphone's: sound off, mirroring, video quality and
 * volumes. The controls hold no values of their own. They show `state.prefs` and report each
 * change to `call`, and the new value appears when the state comes back through the props.
 * `DeafRow` and `SpeakersVolume` are exported, so they can also be used apart from the whole set.
 */
import { nickOf } from '../../text/nick';
import { Avatar } from '../../ui/Avatar';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Note, Row, Toggle } from '../../ui/form/rows';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { Labelled } from '../../ui/Labelled';
import { Paragraph } from '../../ui/Paragraph';
import { RadioRows } from '../../ui/RadioRows';
import { useTheme } from '../../ui/theme';
import { volumeText } from '../devices';
import { VIDEO_QUALITY, type VideoQuality } from '../prefs';
import type { CallProps } from './callProps';
import { VolumeStepper } from './VolumeStepper';

/**
 * Built once when the module loads. `Object.entries` types its keys as plain strings, hence the
 * cast back to `VideoQuality`. A quality added to `VIDEO_QUALITY` appears here by itself.
 */
const QUALITIES = Object.entries(VIDEO_QUALITY).map(([value, label]) => ({ value: value as VideoQuality, label }));

/** The preferences of calls beyond the microphone's. */
export function VoiceMoreFields({ call, state }: CallProps) {
  const { mirror, video, peopleVolume } = state.prefs;
  // Pairs of a person's id and their volume. When there are none, a hint tells where such a volume
  // is set. The button in a row sets the volume to 1, which is 100%.
  const people = Object.entries(peopleVolume);
  return (
    <>
      <Framed>
        <DeafRow call={call} state={state} />
        <Toggle
          title="Espelhar minha câmera"
          hint="Só na sua tela; os outros veem normal."
          on={mirror}
          onChange={() => call.updatePrefs({ mirror: !mirror })}
        />
      </Framed>
      <Labelled label="Vídeo que você envia">
        <RadioRows
          label="Qualidade do vídeo"
          value={video}
          options={QUALITIES}
          onChange={(quality) => call.updatePrefs({ video: quality })}
        />
        <Note>Usa sua conexão de envio. Vale na próxima chamada.</Note>
      </Labelled>
      <SpeakersVolume call={call} state={state} />
      <Labelled label="Volume por pessoa">
        {people.length ? (
          <Framed>
            {people.map(([id, volume]) => (
              <Row key={id} lead={<Avatar id={id} name={nickOf(id)} size={28} />} title={nickOf(id)}>
                <Note>{volumeText(volume)}</Note>
                <IconBtn n="x" label={`Volume de ${nickOf(id)} em 100%`} onPress={() => call.setPersonVolume(id, 1)} />
              </Row>
            ))}
          </Framed>
        ) : (
          <Paragraph>Na chamada, toque no quadro de uma pessoa para mudar o volume dela (até 200%).</Paragraph>
        )}
      </Labelled>
      <Botao label="Restaurar padrão" onPress={() => call.resetPrefs()} />
    </>
  );
}

/**
 * Goes through `toggleDeaf` rather than `updatePrefs`, unlike the mirror switch. The icon and its
 * colour change along with the switch, so the state shows twice.
 */
export function DeafRow({ call, state: { prefs } }: CallProps) {
  const t = useTheme();
  return (
    <Toggle
      lead={<Icon n={prefs.deaf ? 'headphonesOff' : 'headphones'} s={20} c={prefs.deaf ? t.de : t.fg} />}
      title="Áudio desligado"
      hint="Não ouve ninguém e fecha o microfone, até ligar de novo."
      on={prefs.deaf}
      onChange={() => call.toggleDeaf()}
    />
  );
}

/**
 * Here the volume ends at 1, that is 100%. Without `max` the stepper would go up to the limit for
 * a single person, and its presets above 100% would appear.
 */
export const SpeakersVolume = ({ call, state }: CallProps) => (
  <Labelled label="Volume de quem fala">
    <VolumeStepper
      label="Volume de quem fala"
      max={1}
      value={state.prefs.volume}
      onChange={(to) => call.setVolume(to)}
    />
  </Labelled>
);

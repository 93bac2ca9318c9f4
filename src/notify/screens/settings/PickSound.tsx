/*
 * Page to choose the sound of one event from the built-in and the uploaded sounds, or to upload
 * another. Both lists get the same current sound, so the mark shows in whichever contains it.
 * Saving, playing and uploading are left to the caller through the callbacks.
 */
import { Botao } from '../../../ui/Botao';
import { Icon } from '../../../ui/Icon';
import { Label } from '../../../ui/Label';
import { RadioRows } from '../../../ui/RadioRows';
import { SheetPage } from '../../../ui/SheetPage';
import { useTheme } from '../../../ui/theme';
import { soundSize } from '../../settings';
import type { SoundPrefs } from '../../sounds';
import { BUILTIN_SOUNDS, type SoundEventRow } from '../../soundTables';

interface Props {
  prefs: SoundPrefs;
  event: SoundEventRow;
  /** An upload is in progress. */
  busy: boolean;
  onClose(): void;
  onPick(sound: string): void;
  onUpload(): void;
}

/** Stays open, so that one sound after another can be tried. */
export function PickSound({ prefs, event, busy, onClose, onPick, onUpload }: Props) {
  const t = useTheme();
  // Taken from `prefs` and not copied into a state, so the mark moves when the caller passes the
  // changed preferences.
  const { sound } = prefs.events[event.k];
  const sign = (id: string) => <Icon n={id === 'none' ? 'mute' : 'volume'} s={18} c={t.mf} />;
  // `as string` widens the built-in ids, since the same `onPick` also takes the addresses of
  // uploaded sounds.
  const builtin = BUILTIN_SOUNDS.map(({ id, label }) => ({ value: id as string, label, lead: sign(id) }));
  // Identified by `mxc`, because two uploads may have the same name.
  const custom = prefs.custom.map((own) => ({
    value: own.mxc,
    label: own.name,
    hint: soundSize(own),
    lead: sign(own.mxc),
  }));
  return (
    <SheetPage
      open
      onClose={onClose}
      title={`Som de ${event.label.toLowerCase()}`}
      text="Toque para escolher e ouvir."
      height="78%"
    >
      <Label>Pacote Vorla</Label>
      <RadioRows label="Pacote Vorla" value={sound} options={builtin} onChange={onPick} />
      <Label>Seus sons</Label>
      {custom.length > 0 && <RadioRows label="Seus sons" value={sound} options={custom} onChange={onPick} />}
      <Botao icon="plus" label="Enviar um som" disabled={busy} onPress={onUpload} />
    </SheetPage>
  );
}

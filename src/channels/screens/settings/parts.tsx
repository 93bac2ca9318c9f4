import type { AppContext } from '../../../app/context';
import type { RoomEntry } from '../../../session/records';
import type { ModeChange } from '../../../text/modeTable';
import { Toggle } from '../../../ui/form/rows';
import { useRun } from '../../../ui/settings/SettingsScreen';

/** What `ConfigCanal` hands to each of its pages, which it renders again at every change of the session. */
export interface SectionProps {
  app: AppContext;
  room: RoomEntry;
}

/** Changes one mode through the page's action runner, which shows the result. */
export function useMode({ app, room }: SectionProps) {
  const run = useRun();
  return (sign: ModeChange['sign'], mode: string, okText: string, arg?: string) =>
    run(() => app.session.setModes(room.id, [{ sign, mode, arg }]), okText);
}

/** "Moderado ligado", after a switch that was off; `state` agrees with the name. */
export const flipped = (name: string, wasOn: boolean, state = 'ligado'): string =>
  `${name} ${wasOn ? 'des' : ''}${state}`;

interface ModeToggleProps extends SectionProps {
  mode: 'm' | 't' | 'i' | 'c' | 'M';
  title: string;
  hint: string;
}

export function ModeToggle({ mode, title, hint, ...section }: ModeToggleProps) {
  const change = useMode(section);
  const on = section.app.session.modeFlags(section.room.id)[mode];
  return <Toggle title={title} hint={hint} on={on} onChange={() => change(on ? '-' : '+', mode, flipped(title, on))} />;
}

import { cell } from '../../base/cell';
import { useCell } from '../../ui/useCell';
import { type CallPrefs, personVolume } from '../prefs';

export type CallSheet = { k: 'person'; id: string; name: string } | { k: 'devices' };

/** The sheet over the call's screen, and the preferences that its tiles show. Both are empty without that screen. */
export const openSheet = cell<CallSheet | null>(null);
export const shownPrefs = cell<Partial<CallPrefs>>({});

export const openPersonVolume = (id: string, name: string): void => openSheet.set({ k: 'person', id, name });

export const openDevices = (): void => openSheet.set({ k: 'devices' });

export const useTileVolume = (id: string): number => personVolume(useCell(shownPrefs), id);

/*
 * Subscribes a component to a cell, so that it renders again when the value changes.
 */
import { useSyncExternalStore } from 'react';
import type { Cell } from '../base/cell';

export const useCell = <T>({ subscribe, get }: Cell<T>): T => useSyncExternalStore(subscribe, get);

import { useSyncExternalStore } from 'react';
import type { CallState } from '../callState';
import type { CallController } from './CallController';

/** Subscribes to the call: to every change, or, with `read`, only to those that change its result by identity. */
export function useCall(call: CallController): CallState;
export function useCall<T>(call: CallController, read: (state: CallState) => T): T;
export function useCall<T>(call: CallController, read?: (state: CallState) => T): T | CallState {
  return useSyncExternalStore(call.subscribe, () => (read ? read(call.getState()) : call.getState()));
}

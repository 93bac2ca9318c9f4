import { useSyncExternalStore } from 'react';
import type { CallState } from '../callState';
import type { CallController } from './CallController';

/** Follows the call: every change, or, with `read`, only those after which it returns another value by identity. */
export function useCall(call: CallController): CallState;
export function useCall<T>(call: CallController, read: (state: CallState) => T): T;
export function useCall<T>(call: CallController, read?: (state: CallState) => T): T | CallState {
  return useSyncExternalStore(call.subscribe, () => (read ? read(call.getState()) : call.getState()));
}

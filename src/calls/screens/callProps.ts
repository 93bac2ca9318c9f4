import type { CallState } from '../callState';
import type { CallController } from '../services/CallController';

/** Props of a component that shows a call's state and hands every action to its controller. */
export interface CallProps {
  call: CallController;
  state: CallState;
}

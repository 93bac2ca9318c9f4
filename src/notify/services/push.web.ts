// A browser gets no pushes and shows no system notifications, so all of this does nothing.
import type * as native from './push';

const nothing = () => {};
const done = async () => {};

/**
 * Each export takes its type from its counterpart in `push`, so a signature that changes there
 * stops compiling here.
 */
export const PUSH_SUPPORTED: typeof native.PUSH_SUPPORTED = false;
/**
 * `askPermission` is this same function, so asking shows no prompt and also resolves to
 * 'unsupported'.
 */
export const notifPermission: typeof native.notifPermission = async () => 'unsupported';
export const askPermission: typeof native.askPermission = notifPermission;
export const openSystemSettings: typeof native.openSystemSettings = nothing;
/**
 * Resolves to a function, as on the phone, so a caller can stop it without a check.
 */
export const enablePush: typeof native.enablePush = async () => nothing;
export const disablePush: typeof native.disablePush = done;
export const mirrorSession: typeof native.mirrorSession = nothing;
export const setActiveRoom: typeof native.setActiveRoom = nothing;
export const notifyInbox: typeof native.notifyInbox = done;
export const scheduleEvents: typeof native.scheduleEvents = done;
export const onPushOpen: typeof native.onPushOpen = () => nothing;
export const showCallNotice: typeof native.showCallNotice = done;
export const closeCallNotice: typeof native.closeCallNotice = nothing;

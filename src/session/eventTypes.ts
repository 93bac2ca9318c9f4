import type { Json } from '../base/json';

export const CALL_EVENT = 'net.brevantis.call';
/** The action of a call event. An unknown one starts a call. */
export const callAction = ({ action }: Json): 'start' | 'cancel' | 'decline' =>
  action === 'cancel' || action === 'decline' ? action : 'start';
/** Channel settings, in the room's state. */
export const CHANNEL_EVENT = 'net.brevantis.channel';
/** Announces a new channel post in the timeline: `post_id`. */
export const CHANNEL_POST_EVENT = 'net.brevantis.channel_post';
/** What the network staff set for a channel; only the server writes it. */
export const GLOBAL_EVENT = 'net.brevantis.global';

/** Room account data: the end of a notification mute. */
export const MUTE_UNTIL_EVENT = 'net.brevantis.mute_until';
/** Room account data: up to when the user cleared the room. */
export const CLEARED_EVENT = 'net.brevantis.cleared';
/** Room account data: the user came in by a plain invitation, so this is no direct conversation. */
export const GROUP_EVENT = 'app.vorla.group';
/** In the creation of a group: the id of the request, by which a retry finds the group. */
export const GROUP_REQUEST = 'app.vorla.request';
/** Account data and room account data: whether to hide what came while offline. */
export const HISTORY_EVENT = 'net.brevantis.history';
/** Account data: when the account was online. */
export const ONLINE_EVENT = 'net.brevantis.online';

// Account data, too: the user's own settings and lists. Those of one area stand with its rules.
export const REJOIN_EVENT = 'net.brevantis.rejoin';
export const ALIASES_EVENT = 'net.brevantis.aliases';
export const LAYOUT_EVENT = 'net.brevantis.layout';
export const DM_POLICY_EVENT = 'net.brevantis.dm_policy';
export const FRIENDS_EVENT = 'net.brevantis.friends';

/** The field of a message that was forwarded. */
export const FORWARDED = 'net.brevantis.forwarded';
/** The field of a message that shares a person. */
export const CONTACT_FIELD = 'net.brevantis.contact';

/*
 * Refuses a drafted topic or event when the channel's record switches that feature off or keeps it
 * from the sender's role. The table ties an event type to the feature's name in the community
 * settings and to its two refusals. Types outside the table, such as forum replies, and rooms
 * without a channel record pass unchecked.
 */
import { CHANNEL_EVENT_TYPE } from '../../src/community/events';
import { communitySettings, roleAllowed } from '../../src/community/features';
import { FORUM_POST } from '../../src/community/forum';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { type Draft, forbidden, powers, stateEvent } from './authRules';
import type { Room } from './homeserver';

const FEATURES = [
  {
    type: FORUM_POST,
    name: 'forum',
    off: 'O fórum está desligado neste canal.',
    denied: 'Você não pode abrir tópicos neste canal.',
  },
  {
    type: CHANNEL_EVENT_TYPE,
    name: 'events',
    off: 'Os eventos estão desligados neste canal.',
    denied: 'Você não pode marcar eventos neste canal.',
  },
] as const;

/** Who may open a topic or schedule an event, as the channel's record says. Throws the refusal. */
export function enforceFeatures(room: Room, { type, sender }: Draft): void {
  const feature = FEATURES.find((one) => one.type === type);
  const channel = feature && stateEvent(room, CHANNEL_EVENT)?.content;
  if (!channel) return;
  // Only an explicit false counts as unregistered; a record without the field is treated as
  // registered.
  const { on, roles } = communitySettings(channel, channel.registered !== false)[feature.name];
  if (!on) throw forbidden(feature.off);
  if (!roleAllowed(powers(room).of(sender), roles)) throw forbidden(feature.denied);
}

// Turns a push into a notification. The app may be closed: there is no session, only the credentials and the mirror.

import { loadCreds } from '../../account/services/credentials';
import { path } from '../../api/operation';
import { isRecord, type Json, own, record, text, texts } from '../../base/json';
import { within } from '../../base/promises';
import { idExterno, nomeExibicao } from '../../irc/channelLinks';
import { PRIVATE_TO } from '../../session/lines/privateReplies';
import { bridgedAuthor } from '../../session/people/accounts';
import type { Credentials } from '../../session/records';
import { messageBody, stripReplyFallback } from '../../text/conversation';
import { stripFormat } from '../../text/format';
import { nickOf } from '../../text/nick';
import { notifyText } from '../notifications';
import { notifyPrefs, shouldNotify } from '../prefs';
import { classifyPush, mentionsMe, PUSH_PRODUCT_TYPES, type PushData, parsePushData, pushInboxKey } from '../push';
import { present, situation } from './localNotifications';
import { hasSignedOut, markShown, mirrorWritten, readMirror } from './mirrorFile';

/** Timeout of a request. The system gives a background task half a minute, which must do for two of them. */
const REQUEST_MS = 10_000;

/**
 * Ends without a notification if the payload holds no push data, no credentials are stored or the
 * account has signed out.
 */
export async function handlePush(payload: unknown): Promise<void> {
  const { data, notification } = record(payload);
  // The data sits at a different depth depending on how the push was delivered. The places are
  // tried in this order, and the first that parses wins.
  const places = [data, payload, record(record(record(notification).request).content).data, record(data).data];
  const push = places.map(parsePushData).find(Boolean);
  const creds = push && (await loadCreds());
  // Asked again after the requests below, since the user may sign out while one is running.
  if (!creds || hasSignedOut(creds)) return;
  // Anything without a known product type, also a push with no type, is treated as coming from the
  // homeserver.
  if (Object.values(PUSH_PRODUCT_TYPES).includes(push.type ?? '')) await fromProduct(push, creds);
  else await fromHomeserver(push, creds);
  // Awaited, because the system may end the process with the task.
  await mirrorWritten();
}

/**
 * The words come with the push, so there is no event to fetch. Only a 401 stops it here: after a
 * timeout `ask` gives undefined, and the push is still shown.
 */
async function fromProduct(push: PushData, creds: Credentials): Promise<void> {
  // Signing out elsewhere ends the homeserver's pusher, but the product API doesn't learn of it: check the token first.
  if ((await ask(creds, '/account/whoami'))?.status === 401 || hasSignedOut(creds)) return;
  const kind = push.type === PUSH_PRODUCT_TYPES.friend ? 'friend' : 'app';
  const prefs = notifyPrefs(readMirror().prefs);
  const key = pushInboxKey(kind, push);
  // `markShown` has to come last: a push that the preferences hold back must not be marked as
  // shown.
  if (!shouldNotify({ ...situation(), kind, prefs }) || !markShown(key)) return;
  const { name, title, body, room_id, event_id } = record(push.content);
  const who = text(name) || push.senderName;
  const words = notifyText({ kind, who, title: text(title), body: text(body), preview: prefs.preview });
  const about = { roomId: text(room_id) || push.roomId, eventId: text(event_id) || undefined };
  await present(key, words, { kind, ...about }, prefs);
}

/**
 * Reads the event, sorts it by kind, applies the reader's rules and only then words it. If the
 * event can't be read but the room is in the mirror, it goes on with empty fields, so a timeout
 * alone doesn't lose the notification.
 */
async function fromHomeserver({ roomId = '', eventId = '' }: PushData, creds: Credentials): Promise<void> {
  const event = await read(creds, path`/rooms/${roomId}/event/${eventId}`);
  if (hasSignedOut(creds)) return;
  // Read after the request, not before, so that the rules work on the later state.
  const mirror = readMirror();
  const roomName = own(mirror.rooms, roomId);
  if (!event && roomName === undefined) return fromUnknownRoom(roomId, eventId);

  const me = creds.userId;
  const reader = { me, myNames: mirror.names };
  const prefs = notifyPrefs(mirror.prefs);
  const dm = mirror.dm.includes(roomId);
  const [type, sender, content] = [text(event?.type), text(event?.sender), record(event?.content)];
  const pushed = { type, sender, content, state_key: text(event?.state_key) };
  // Stands in for the kind when there is no event to classify.
  const unread = dm ? 'dm' : 'mention';
  const kind = event ? classifyPush(pushed, { ...reader, dm }) : unread;
  // Only a list restricts the readers. Without one, the message is for everybody in the room.
  const isForOthers = Array.isArray(content[PRIVATE_TO]) && !texts(content[PRIVATE_TO]).includes(me);
  // A bridged author isn't the Matrix sender, so the block list is searched for the author's own
  // id.
  const bridged = bridgedAuthor(sender, content, me);
  if (!kind || isForOthers || (bridged && mirror.blocked.includes(idExterno(bridged)))) return;
  const key = pushInboxKey(kind, { eventId, roomId, sender, content });
  const level = own(mirror.levels, roomId);
  // Kept apart from `kind`, because a message of another kind can mention the reader too.
  const mention = kind === 'mention' || mentionsMe(content, reader);
  if (!shouldNotify({ ...situation(), kind, mention, prefs, level, roomId }) || !markShown(key)) return;

  // The name costs a second request, so it is asked for only if it can be shown: not with the
  // preview at 'none', and not for a bridged author, whose name is known already.
  const isNamed = sender && !bridged && prefs.preview !== 'none';
  const member = isNamed ? await read(creds, path`/rooms/${roomId}/state/m.room.member/${sender}`) : undefined;
  const words = notifyText({
    kind,
    who: bridged ? nomeExibicao(bridged) : nickOf(sender, text(member?.displayname)),
    roomName,
    body: stripFormat(stripReplyFallback(messageBody(content))),
    encrypted: type === 'm.room.encrypted' || mirror.encrypted.includes(roomId),
    preview: prefs.preview,
  });
  // Spreading `false` adds nothing, so only a mention carries its `eventId`.
  const about = { kind, roomId, ...(kind === 'mention' && { eventId }) };
  if (!hasSignedOut(creds)) await present(key, words, about, prefs);
}

/** An invitation or a contact request, whose event only members may read. An app in front words it better itself. */
async function fromUnknownRoom(roomId: string, eventId: string): Promise<void> {
  const prefs = notifyPrefs(readMirror().prefs);
  const kinds = ['invite', 'contact'] as const;
  // The event can't tell the two kinds apart here, so the first that the preferences allow is
  // taken: with invitations turned off, it may still pass as a contact request.
  const kind = kinds.find((one) => shouldNotify({ ...situation(), kind: one, prefs }));
  const key = pushInboxKey('mention', { eventId });
  if (!kind || situation().focused || !markShown(key)) return;
  // Marks the room under both kinds, so that it counts as shown whichever of them it turns out to
  // be.
  markShown(...kinds.map((one) => pushInboxKey(one, { roomId })));
  await present(key, notifyText({ kind, preview: 'none' }), { kind }, prefs);
}

/** Undefined after a timeout or a network error. */
function ask({ baseUrl, accessToken }: Credentials, what: string) {
  // A base URL may end in a slash, which would double the one before `_matrix`. After a refusal
  // `body` is `false` but `status` is kept, as `fromProduct` needs the 401.
  const asking = fetch(`${baseUrl.replace(/\/$/, '')}/_matrix/client/v3${what}`, {
    headers: { Authorization: `Bearer ${accessToken}` },
  }).then(async (answer) => ({ status: answer.status, body: (answer.ok && (await answer.json())) as unknown }));
  // The time limit covers reading the body too, and an answer that isn't valid JSON also ends as
  // undefined.
  return within(REQUEST_MS, asking).catch(() => undefined);
}

/** Undefined also when the homeserver refuses. */
async function read(creds: Credentials, what: string): Promise<Json | undefined> {
  const body = (await ask(creds, what))?.body;
  return isRecord(body) ? body : undefined;
}

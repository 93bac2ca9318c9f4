/*
 * Turns changes of a room's state into the lines that announce them. Apart from `topic`, the rules
 * weigh the earlier content against the new one, and null means that there is nothing to tell.
 * Mode changes from several event types meet in `modes`, and power levels that change no mode may
 * still end in `settingsLine`.
 */
import { type Json, text, texts } from '../../base/json';
import { sameJson } from '../../base/share';
import { gradeChangeText } from '../../calls/programme';
import { radioChangeText } from '../../calls/radio';
import { tvChangeText } from '../../calls/tv';
import { MUTED_UNTIL_KEY } from '../../channels/timedMutes';
import { topicText } from '../../text/chatTexts';
import { isUserId, modesDiff, powerDiff } from '../../text/modesState';
import type { ModeChange } from '../../text/modeTable';
import { groupModesText } from '../../text/modeTexts';
import { isServiceAccount } from '../people/accounts';
import { withoutVersions } from '../rooms/roomState';
import { byPeopleInChannel, change, isEmpty, type LineRule } from './lineRoom';
import { serverLine } from './serverLines';

/** What is set while a channel is being made is not announced. */
const MAKING_MS = 60_000;

const modes = (changes: ModeChange[]) =>
  changes.length ? change(groupModesText(changes), { modeChanges: changes }) : null;

export const settingsLine: LineRule = (event, room) => {
  // Only first settings count as part of the making: with nothing before them they are silent at
  // 59,999 ms and announced at 60,000. A change to existing settings is announced even within that
  // minute.
  const isNew = isEmpty(event.before) && event.ts - room.createdAt() < MAKING_MS;
  if (!byPeopleInChannel(event, room) || isNew || sameJson(event.before, event.content)) return null;
  return change(`alterou as configurações do ${room.channel()}.`, { settings: true });
};

export const powerLevels: LineRule = (event, room) => {
  const { before, content } = event;
  if (isEmpty(before)) return null;
  const changed = modes(powerDiff(before, content, room.nick));
  // A change in `users` that yields no mode ends here with null, so that it is not announced as a
  // change of settings.
  if (changed || !sameJson(before.users ?? {}, content.users ?? {})) return changed;
  return settingsLine({ ...event, before: withoutMutes(before), content: withoutMutes(content) }, room);
};

/** A mute is announced to nobody, nor is a new end of it. */
const withoutMutes = ({ [MUTED_UNTIL_KEY]: _, ...levels }: Json): Json => withoutVersions(levels);

export const channelModes: LineRule = ({ before, content }, room) =>
  modes(
    modesDiff(before, content).map((one) => (one.arg && isUserId(one.arg) ? { ...one, arg: room.nick(one.arg) } : one)),
  );

export const joinRules: LineRule = ({ before, content }) => {
  const [was, is] = [before.join_rule === 'invite', content.join_rule === 'invite'];
  // `public` to `invite` gives `+i` and the reverse `-i`. A first join rule, or a change between
  // two others, gives no line.
  return text(before.join_rule) && was !== is ? modes([{ sign: is ? '+' : '-', mode: 'i' }]) : null;
};

export const topic: LineRule = ({ id, ts, sender, content }, room) => {
  const words = text(content.topic);
  if (room.hasBlocked(sender)) return null;
  if (!isServiceAccount(sender, room.me)) return { kind: 'topic', body: topicText(words) };
  return words.trim() ? serverLine(id, `Tópico definido: ${words.trim()}`, ts) : null;
};

export const pins: LineRule = ({ before, content }) => {
  const was = new Set(texts(before.pinned));
  const is = new Set(texts(content.pinned));
  const added = [...is].filter((id) => !was.has(id)).length;
  // Additions win: from `[a, b]` to `[b, c]` the line tells of one pinned message and not of the
  // lost one. From `[a, b]` to `[]` it tells of two unpinned.
  const count = added || [...was].filter((id) => !is.has(id)).length;
  if (!count) return null;
  return change(`${added ? 'fixou' : 'desafixou'} ${count === 1 ? 'uma mensagem' : `${count} mensagens`}.`);
};

/**
 * Makes a rule out of a function that words the change; an empty wording gives no line.
 */
const told =
  (tell: (before: unknown, after: unknown) => string | null): LineRule =>
  (event, room) => {
    const body = byPeopleInChannel(event, room) && tell(event.before, event.content);
    return body ? change(body) : null;
  };

export const tv = told(tvChangeText);
export const radio = told(radioChangeText);
export const programme = told(gradeChangeText);

/*
 * Follows channels through the whole search: one merged list, built once from a directory and a
 * listing, is then filtered and sorted under different chips. The texts for empty results are
 * checked apart from it.
 */
import { expect, it } from 'vitest';
import type { ChannelListing } from '../api/channels';
import { type ChannelChips, merge, noChannelsText, shownChannels } from './channelSearch';
import type { ChannelMeta } from './discovery';

const inDirectory = (name: string, members: number) => ({ roomId: `!${name}`, alias: '', name, topic: '', members });

const listing = (name: string, fields: Partial<ChannelListing> = {}): ChannelListing => ({
  room_id: `!${name}`,
  alias: `#${name}:vorla.example`,
  topic: '',
  entry_mode: 'invite',
  min_age: 16,
  listed: true,
  status: 'ready',
  ...fields,
});

/**
 * "samba" is matched by room id, and "jazz" only by name as its listing has no id. Of the listings
 * outside the directory only "clube" qualifies: "aberto" is open, "oculto" unlisted and "novo" not
 * ready.
 */
const found = merge(
  [inDirectory('rock', 3), inDirectory('jazz', 3), inDirectory('samba', 9)],
  [
    listing('samba', { entry_mode: 'open', min_age: 18 }),
    listing('jazz', { room_id: '' }),
    listing('clube'),
    listing('aberto', { entry_mode: 'open' }),
    listing('oculto', { listed: false }),
    listing('novo', { status: 'creating' }),
  ],
);

it('adds to the directory what the listing knows, by room or by name, and its channels by invitation', () => {
  expect(found.map(({ name, members, minAge, invite }) => [name, members, minAge, invite])).toEqual([
    ['rock', 3, undefined, false],
    ['jazz', 3, 16, true],
    ['samba', 9, 18, false],
    ['clube', -1, 16, true],
  ]);
});

// Rock and jazz tie at 3 members and keep their merged order, while clube's -1 puts it last. An
// undefined age leaves the age chip without effect; at 16, samba with its minimum of 18 goes.
it.each<[ChannelChips, number | undefined, string]>([
  [{ byMembers: true }, 14, 'samba rock jazz clube'],
  [{}, 14, 'clube jazz rock samba'],
  [{ mine: true }, 14, 'clube rock'],
  [{ voiceNow: true }, 14, 'jazz'],
  [{ portuguese: true }, 14, 'samba'],
  [{ myAge: true }, undefined, 'clube jazz rock samba'],
  [{ myAge: true, byMembers: true }, 16, 'rock jazz'],
])('shows with %j at the age of %s: %s', (chips, ageLimit, names) => {
  const meta = {
    '!jazz': { inVoice: 2, minAge: 16, language: 'en' } as ChannelMeta,
    '!samba': { language: 'pt', minAge: 18 } as ChannelMeta,
  };
  // All cases share `found`, so `shownChannels` must not reorder the array it gets.
  const shown = shownChannels(found, chips, { meta, ageLimit, joined: new Set(['!rock', '!clube']) });
  expect(shown.map(({ name }) => name).join(' ')).toBe(names);
});

// `byMembers` is never named, since it sorts and can't empty a list. The typed text is quoted
// trimmed.
it.each<[string, ChannelChips, string]>([
  ['', { byMembers: true }, 'Nenhum canal público ainda.'],
  ['', { mine: true }, 'Você não está em nenhum canal público.'],
  ['', { voiceNow: true }, 'Nenhum canal público no filtro “Com voz agora”.'],
  [' rock ', { mine: true, myAge: true }, 'Nenhum canal público com "rock" nos filtros “Minhas” e “Minha idade”.'],
])('tells what found nothing: "%s" with %j', (typed, chips, text) => {
  expect(noChannelsText(typed, chips)).toBe(text);
});

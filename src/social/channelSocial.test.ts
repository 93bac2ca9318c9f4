/*
 * Checks the path from stored channel content to whole settings, the merging of partial patches
 * into that content, and who may post as the channel. The property test joins the first two: it
 * patches damaged content and reads the result back.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import { applyChannelSocialPatch, canPostFromChannel, channelSocialSettings } from './channelSocial';

/**
 * Leaves out `story` and `voice_in_people`, so that their defaults show beside the stored values.
 */
const stored = {
  verified_only: true,
  cover: 'mxc://vorla/a',
  posts: { privacy: { status: 'members', live: 'members_followers' }, roles: ['q', 'o'] },
  display: { activity_bar: false, events_above: true },
  forum: { in_chat: true, label: 'Dúvidas' },
};

it('reads stored settings and their defaults', () => {
  expect(channelSocialSettings(stored)).toMatchObject({
    verifiedOnly: true,
    privacy: { status: 'members', story: 'public', live: 'members_followers' },
    postRoles: ['q', 'o'],
    activityBar: false,
    voiceInPeople: true,
    eventsAbove: true,
  });
  // Values of a wrong type fall back to each flag's default: `activity_bar` is off only for
  // `false`, `events_above` on only for `true`. A custom role needs at least one character after
  // `r:`.
  const odd = { display: { activity_bar: 'no', events_above: 'yes' }, posts: { roles: ['o', 'x', 'r:', 'r:team', 5] } };
  expect(channelSocialSettings(odd)).toMatchObject({
    activityBar: true,
    eventsAbove: false,
    postRoles: ['o', 'r:team'],
  });
  // A missing list gives the default roles, while an empty one is kept as a choice of its own.
  expect([{}, { posts: { roles: [] } }].map((content) => channelSocialSettings(content).postRoles)).toEqual([
    ['q', 'a'],
    [],
  ]);
});

it('changes only what a patch names', () => {
  const patch = { verified_only: false, posts: { privacy: { story: 'members' as const } }, forum_in_chat: false };
  expect(applyChannelSocialPatch(stored, patch)).toEqual({
    ...stored,
    verified_only: false,
    posts: { privacy: { status: 'members', story: 'members', live: 'members_followers' }, roles: ['q', 'o'] },
    forum: { in_chat: false, label: 'Dúvidas' },
  });
  expect(applyChannelSocialPatch(undefined, { posts: { roles: [] } })).toEqual({ posts: { roles: [] } });
});

it('makes whole settings of any content', async () => {
  const whole = channelSocialSettings(stored);
  await fc.assert(
    fc.property(damaged(stored), (content) => {
      const settings = channelSocialSettings(content);
      expect(Object.keys(settings)).toEqual(Object.keys(whole));
      expect(misfit(settings, whole)).toBe('');
      const patched = applyChannelSocialPatch(content, { display: { events_above: true }, posts: { roles: ['v'] } });
      // Only the two patched settings may differ, whatever state the content around them was in.
      expect(channelSocialSettings(patched)).toEqual({ ...settings, eventsAbove: true, postRoles: ['v'] });
    }),
  );
});

// A level counts as the one letter of the highest threshold it reaches: 50 is `o`, 30 is `h`, 5
// has none. Level 100 passes even with an empty list, and a custom role passes at any level.
it.each([
  [100, [], [], true],
  [50, ['q', 'a'], [], false],
  [50, ['q', 'a', 'o'], [], true],
  [30, ['o'], [], false],
  [30, ['h'], [], true],
  [5, ['v'], [], false],
  [5, ['r:team'], ['team'], true],
])('lets level %i post with the roles %j and own roles %j: %j', (level, postRoles, myRoles, may) => {
  expect(canPostFromChannel(level, postRoles, myRoles)).toBe(may);
});

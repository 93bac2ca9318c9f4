/*
 * Pins down how tab edits, the choice of a tab and the rows of posts behave. The edit cases start
 * from one shared `settings`, run a single `editTabs` call and compare the whole result, so the
 * order of the tabs and the default tab are checked together.
 */
import { expect, test } from 'vitest';
import type { SocialPost } from '../social/posts';
import { activeTab, editTabs, hiddenTabs, initialTab, type TabEdit, type TabSettings, tabRows } from './profileTabs';

const settings: TabSettings = { tabs: ['fotos', 'publicacoes', 'scraps'], default_tab: 'fotos' };

// The third column is the expected tab list joined by blanks. Hiding `fotos`, the default, hands
// the default to `publicacoes`, the first tab left; asking for the hidden `lives` as default ends
// at `fotos`, the first tab shown.
test.each<[TabEdit['op'], TabEdit['id'], string, string]>([
  ['toggle', 'fotos', 'publicacoes scraps', 'publicacoes'],
  ['toggle', 'lives', 'fotos publicacoes scraps lives', 'fotos'],
  ['toggle', 'publicacoes', 'fotos publicacoes scraps', 'fotos'],
  ['up', 'scraps', 'fotos scraps publicacoes', 'fotos'],
  ['down', 'fotos', 'publicacoes fotos scraps', 'fotos'],
  ['default', 'scraps', 'fotos publicacoes scraps', 'scraps'],
  ['default', 'lives', 'fotos publicacoes scraps', 'fotos'],
])('%s %s', (op, id, tabs, default_tab) => {
  expect(editTabs(settings, { op, id })).toEqual({ tabs: tabs.split(' '), default_tab });
});

test('a profile shows the chosen tab unless its owner hides it', () => {
  expect([initialTab(), initialTab(settings)]).toEqual(['publicacoes', 'fotos']);
  expect([activeTab('lives'), activeTab('lives', settings), activeTab('scraps', settings)]).toEqual([
    'lives',
    'fotos',
    'scraps',
  ]);
  expect(hiddenTabs(['publicacoes', 'lives'])).toEqual(['fotos', 'scraps']);
});

test.each([
  ['publicacoes', [[5], [4], [1], [0]]],
  ['fotos', [[5, 4, 2], [1]]],
  ['lives', [[3]]],
  ['scraps', []],
] as const)('the rows of %s', (tab, rows) => {
  // The index serves as `created`, and post 0 gets no media. So `fotos` leaves out 0 for lack of
  // media and 3 for being a live, which gives 5, 4, 2 and then 1.
  const posts = ['status', 'status', 'story', 'live', 'status', 'status'].map(
    (kind, created) => ({ kind, created, media: created ? 'mxc://x/y' : undefined }) as SocialPost,
  );
  expect(tabRows(posts, tab).map((row) => row.map(({ created }) => created))).toEqual(rows);
});

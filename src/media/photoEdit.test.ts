/*
 * Covers the life of a photo edit as plain data: bringing a record into range, storing and reading
 * it, telling whether it changes anything, and stepping through its history. The history is tested
 * on two levels. `pushEdit`, `undoEdit` and `redoEdit` work on a bare history, while the functions
 * of `./editing` add a pending edit that is shown before it becomes a step. No canvas or image is
 * needed.
 */
import { expect, it } from 'vitest';
import { newHistory, pushEdit, redoEdit, undoEdit } from './editHistory';
import { type Change, commitEdit, commitPending, redo, shownEdit, startEditing, undo, updatePending } from './editing';
import {
  cleanPhotoEdit,
  defaultPhotoEdit,
  editedFileName,
  isPhotoEdited,
  type PhotoEdit,
  parsePhotoEdit,
  serializePhotoEdit,
} from './photoEdit';

const edit = (fields: object): PhotoEdit => ({ ...defaultPhotoEdit(), ...fields });
const many = (length: number, item: unknown) => Array.from({ length }, () => item);

// Shows what clamping does to odd input: a missing or NaN number falls to its minimum, a rotation
// of '90' is no number and becomes 0, and a crop at 0.9 that is 0.5 wide slides back to 0.5. Lists
// are cut to their limits.
it.each([
  [
    { straighten: undefined, filterAmount: undefined },
    { straighten: -45, filterAmount: 0 },
  ],
  [{ adjust: { exposure: 150, grain: -20, tint: NaN } }, { adjust: { exposure: 100, grain: 0, tint: -100, fade: 0 } }],
  [
    { rotation: '90', filter: 'lomo', flipH: 1 },
    { rotation: 0, filter: 'none', flipH: true },
  ],
  [{ crop: { x: 0.9, y: NaN, w: 0.5, h: 0.01 } }, { crop: { x: 0.5, y: 0, w: 0.5, h: 0.05 } }],
  [
    { layers: many(31, { text: 'a'.repeat(250), x: 2, scale: 9, font: 'neon' }) },
    { layers: many(30, { text: 'a'.repeat(200), x: 1, scale: 4, font: 'neon' }) },
  ],
  [{ strokes: many(201, { w: 1, pts: [] }) }, { strokes: many(200, { w: 0.08 }) }],
  [{ strokes: [{ pts: many(2500, [0, 0]) }] }, { strokes: [{ pts: many(2000, [0, 0]) }] }],
])('brings a record into range (%#)', (fields, clean) => {
  // Compares only the fields named in `clean`; the rest of the record goes unchecked.
  expect(cleanPhotoEdit(edit(fields))).toMatchObject(clean);
});

it('reads what it wrote, and nothing that is no record', () => {
  const made = edit({ rotation: 90, filter: 'noir' });
  expect(parsePhotoEdit(serializePhotoEdit(made))).toEqual(made);
  expect(['', '{', '5', 'null'].map(parsePhotoEdit)).toEqual(many(4, null));
  // An array is an object too, so it yields the defaults. The null layer is filtered out, and a 7
  // in place of strokes becomes an empty list.
  expect(['{}', '[]', '{"layers":[null],"strokes":7}'].map(parsePhotoEdit)).toEqual(many(3, defaultPhotoEdit()));
});

it('counts a filter as an edit, but not its strength', () => {
  // A filter counts by its name even at strength 0, and a crop counts however little it takes off.
  const cases = [
    {},
    { filterAmount: 0.5 },
    { filter: 'vivid', filterAmount: 0 },
    { crop: { x: 0, y: 0, w: 0.999, h: 1 } },
  ];
  expect(cases.map(edit).map(isPhotoEdited)).toEqual([false, false, true, true]);
});

// A name that is all extension falls back to "foto", and the dot in a folder's name is not taken
// for an extension.
it.each([
  ['.jpg', 'foto-editada.jpg'],
  ['praia.png', 'praia-editada.jpg'],
  ['praia-editada.jpg', 'praia-editada.jpg'],
  ['a.b/c', 'a.b/c-editada.jpg'],
])('names the edited %s %s', (name, edited) => expect(editedFileName(name)).toBe(edited));

it('goes back 60 steps, and forgets what was undone at the next', () => {
  let history = newHistory();
  // With the untouched edit, 61 pushes put straightenings 0 to 60 in the past. That is one too
  // many, so the 0 drops out and 1 comes first.
  for (let step = 1; step <= 61; step++) history = pushEdit(history, edit({ straighten: step }));
  expect(history.past[0]!.straighten).toBe(1);
  // With nothing to redo, the very same object comes back.
  expect(redoEdit(history)).toBe(history);
  expect(redoEdit(undoEdit(history))).toEqual(history);
  expect(pushEdit(undoEdit(history), edit({})).future).toEqual([]);
});

it('keeps typed text through whatever comes next, and drops what a drag left', () => {
  const set =
    (fields: Partial<PhotoEdit>): Change =>
    (before) => ({ ...before, ...fields });
  // The `true` marks the pending edit as one to keep; the drags below leave it out.
  const typed = updatePending(startEditing(), set({ filter: 'noir' }), true);
  // The typed filter becomes a step of its own, while the dragged 3 leaves none: the past holds
  // the start and 'noir', and the 5 is current.
  const slid = commitEdit(updatePending(typed, set({ straighten: 3 })), set({ straighten: 5 }));
  expect(slid.history.past.map(({ filter }) => filter)).toEqual(['none', 'noir']);
  for (const next of [slid, commitEdit(typed, set({})), commitPending(typed), redo(undo(typed))]) {
    expect(shownEdit(next).filter).toBe('noir');
  }
  // An unkept drag is dropped by the next commit, so the straightening is 0 again.
  expect(shownEdit(commitEdit(updatePending(startEditing(), set({ straighten: 3 })), set({}))).straighten).toBe(0);
  // A pending edit equal to the current one adds no step, although it is a new object.
  expect(commitPending(updatePending(startEditing(), set({}))).history.past).toEqual([]);
});

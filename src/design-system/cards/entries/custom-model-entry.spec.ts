/*
 * Calls `customModelEntry` with plain records and checks which answers become the title and the
 * description of a row.
 */
import { customModelEntry } from './custom-model-entry';

const formFields = [
  { name: 'count', type: 'number' },
  { name: 'photo', type: 'photo' },
  { name: 'town', type: 'text' },
];

// prettier-ignore
it.each([
  ['the field that the dataset names', { count: 5, town: 'Lyon' }, { title: ['count'] }, '5'],
  ['its first text, where none is named', { count: 5, town: 'Lyon' }, undefined, 'Lyon'],
  ['its first text, where the named one is gone', { town: 'Lyon', former: 'Old' }, { title: ['former'] }, 'Lyon'],
  ['what else was answered', { count: 5, photo: { _downloadURL: 'a.jpg' } }, undefined, '5'],
  ['its id, when nothing was answered', {}, undefined, 'r1'],
])('a row of a dataset is titled by %s', (_, answers, appearance, heading) => {
  // The id belongs to every case, so it may appear only when no answer can serve as a title.
  expect(customModelEntry({ _id: 'r1', ...answers }, { formFields, appearance }).heading).toBe(heading);
});

it('says in one line what describes a row', () => {
  const appearance = { description: ['town', 'photo', 'count'] };
  // The order is that of `description`, not of the form, and the unanswered photo leaves no
  // separator behind.
  expect(customModelEntry({ town: 'Lyon', count: 5 }, { formFields, appearance }).subheadings).toEqual(['Lyon · 5']);
});

/*
 * Checks that a form can be shown as the user who answered it saw it, whoever reads it now.
 * `slidesFor` settles the conditions about store and user against a session and leaves those about
 * answers in place. `slidesAsAnswered` comes before it and lifts conditions from what has been
 * answered. The tests build small forms by hand and compare which pages, questions and conditions
 * are left.
 */
import type { FormSlide } from '@models/form-definition/definition';
import { slidesAsAnswered, slidesFor } from './answered-form';

it('shows a corrector the pages and questions of the store, whose answers decide about the others', () => {
  // Conditions on tags keep their values under `tags`, those on groups under `group`, hence the
  // computed key.
  const only = (type: string, id: string, operator = 'in') => ({
    _id: id,
    type,
    operator,
    [type === 'tags' ? 'tags' : 'group']: [id],
  });
  const onAnswer = { _id: 'c', type: 'field', operator: 'equals', values: [true], field: { name: 'a' } };
  const page = (title: string, condition: object[], ...names: string[]) => ({
    title,
    condition,
    items: names.map((name) => ({ name, condition: name === 'b' ? [only('groups', 'sellers'), onAnswer] : undefined })),
  });
  const slides = [
    page('Store', [only('tags', 'large')], 'a', 'b'),
    page('Office', [only('groups', 'office')], 'c'),
    page('All', [only('groups', 'office', 'notin')], 'd'),
  ] as FormSlide[];
  const shown = slidesFor(slides, { groups: ['sellers'], selectedLocation: { tags: ['large'] } });
  expect(shown.map(({ title, items }) => [title, items.map(({ name }) => name).join(' ')])).toEqual([
    ['Store', 'a b'],
    ['All', 'd'],
  ]);
  // The seller meets the group condition of 'b', so it is settled and removed. The condition on
  // the answer to 'a' stays, to be decided later.
  expect(shown[0]?.items[1]?.condition).toEqual([onAnswer]);
});

it('shows whoever reads it whole what only some were asked', () => {
  const only = [{ _id: 'c', type: 'groups', operator: 'in', group: ['sellers'] }];
  const items = [{ name: 'visitors' }, { name: 'help', condition: only }];
  const slides = [{ title: 'Store', condition: only, items }] as unknown as FormSlide[];
  const shown = (isWhole: boolean) => {
    // Both questions are answered, but the reader is in 'office' and the page is for 'sellers'.
    // Read whole, the group conditions are lifted and both appear; otherwise the page itself is
    // dropped, along with 'visitors', which has no condition.
    const read = slidesAsAnswered(slides, { visitors: { value: 12 }, help: { value: 'No' } }, isWhole);
    return slidesFor(read, { groups: ['office'] }).flatMap((page) => page.items.map(({ name }) => name));
  };
  expect([shown(true), shown(false)]).toEqual([['visitors', 'help'], []]);
});

it('shows what was answered because of a choice whose words have changed since', () => {
  const because = (...values: string[]) => [{ _id: 'c', type: 'field', operator: 'in', values, field: { name: 'full' } }];
  const items = [
    { name: 'full', type: 'selectbuttons', values: ['Yes', 'No, not yet'] },
    { name: 'why', condition: because('No, not yet') },
    { name: 'when', condition: because('Yes') },
  ];
  const slides = [{ title: 'Shelf', condition: [], items }] as unknown as FormSlide[];
  const conditions = (full: string) => {
    const [page] = slidesAsAnswered(slides, { full: { value: full }, why: { value: 'No room' }, when: { value: null } });
    return page!.items.slice(1).map(({ condition }) => (condition as object[]).length);
  };
  // 'No' is no longer offered, so the answered 'why' loses its condition, while 'when' keeps its
  // own because its answer is null: [0, 1]. 'No, not yet' is still offered, so nothing is lifted:
  // [1, 1].
  expect([conditions('No'), conditions('No, not yet')]).toEqual([
    [0, 1],
    [1, 1],
  ]);
});

/*
 * Drives three form fields, for choice, feedback and rating, in a browser, the way a person would:
 * by clicks and keys on what their shadow roots draw. The shared field contract runs first for the
 * three elements, and the two suites then add what is particular to the choice and the rating. A
 * case mounts a field, sets its properties, waits until it has settled, taps options by their
 * title and compares the details of the events it sent or the value it holds. Listeners have to be
 * attached before the first tap, because earlier events are not collected. Mounted elements are
 * removed after each case of the two suites.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-form-choice';
import type { ZuxFormChoice } from './zux-form-choice';
import './zux-form-feedback';
import './zux-form-star-rating';
import type { ZuxFormStarRating } from './zux-form-star-rating';

const ANSWERS = ['Yes', 'No', 'Partly'];
/**
 * The key goes to whatever has the focus. In an `OptionList` that has just got the focus without a
 * selection, Space chooses the first option, which fits "Yes" as the first of `ANSWERS`.
 */
const press = () => userEvent.keyboard(' ');
holdsFieldContract('zux-form-feedback', { value: 1, enter: press });
holdsFieldContract('zux-form-star-rating', { value: 3, enter: () => userEvent.keyboard('3') });
holdsFieldContract('zux-form-choice', { value: 'Yes', enter: press, props: { values: ANSWERS } });

/**
 * Returns an array that goes on filling: each later event adds its detail, so a test can hold on
 * to it and look again after every step.
 */
const reportsOf = (element: Element, name = 'inputChanged'): unknown[] => {
  const reports: unknown[] = [];
  element.addEventListener(name, (event) => reports.push((event as CustomEvent).detail));
  return reports;
};
/**
 * Finds drawn options only. Of a long list most entries have no element and are missing here.
 */
const optionsOf = (field: Element) => [...field.shadowRoot!.querySelectorAll<HTMLElement>('[role=option]')];
/**
 * Compares the whole trimmed text, so an empty title finds a picture without a caption. A title
 * that is not drawn clicks nothing and raises no error; it shows later, when the expected reports
 * do not come.
 */
const tap = async (field: Element, title: string) => {
  optionsOf(field)
    .find((option) => option.textContent?.trim() === title)
    ?.click();
  await settled(field);
};

describe('the choice field', () => {
  beforeAll(() =>
    registerElements({
      'zux-form-text-area': () => import('@forms/inputs/zux-form-text-area'),
      'zux-chat-message': () => import('@design-system/chat/zux-chat-message'),
      'zux-img': () => import('@design-system/widgets/zux-img'),
    }),
  );
  afterEach(unmountAll);

  const draw = async (props: Partial<ZuxFormChoice>) => {
    const field = await mount<ZuxFormChoice>(html`
      <zux-form-choice .values=${ANSWERS}></zux-form-choice>
    `);
    // Assigned after mounting, so `values` in `props` replace `ANSWERS`, and the field has to
    // settle once more before its options are read.
    Object.assign(field, props);
    await settled(field);
    return field;
  };

  // A row holds the name, the properties, the titles to tap in turn, and one expected report for
  // each change. With `multiple`, tapping No, Yes, No reports ['No'], then ['No', 'Yes'], then
  // ['Yes']: the order is that of choosing, not that of the list, and a second tap takes an answer
  // away. A single answer that is taken away is reported as null, not as an empty list.
  it.each<[string, Partial<ZuxFormChoice>, string[], unknown[]]>([
    ['one, until it is tapped again', {}, ['No', 'Yes', 'Yes'], ['No', 'Yes', null]],
    ['several, in their order', { multiple: true }, ['No', 'Yes', 'No'], [['No'], ['No', 'Yes'], ['Yes']]],
    ['the id of a record', { type: 'buttons', values: [{ _id: 7, title: 'Seven' }] }, ['Seven'], [7]],
    [
      'the title of a card without a value',
      { type: 'card', values: [{ title: 'Two columns', value: false }] },
      ['Two columns'],
      ['Two columns'],
    ],
    ['a picture without a caption by its address', { type: 'image', values: [{ text: '', image: '/t.png' }] }, [''], ['/t.png']],
    ['no more what is not offered', { multiple: true, value: ['Gone', 'No'] }, ['Yes'], [['No', 'Yes']]],
    ['away a former option, which is shown as long as it counts', { value: 'Gone' }, ['Gone'], [null]],
    ['nothing while it is readonly', { readonly: true, type: 'chat' }, ['No'], []],
  ])('takes %s', async (_, props, taps, expected) => {
    const field = await draw(props);
    const reports = reportsOf(field);
    for (const title of taps) await tap(field, title);
    await vi.waitFor(() => expect(reports).toEqual(expected));
  });

  // With `customEvent` the tapped title arrives in `choiceSelected`, while `value` stays "Yes"
  // until the owner sets it.
  it('reports clicks and changes nothing where its owner decides, also readonly', async () => {
    const field = await draw({ customEvent: true, readonly: true, type: 'chat', value: 'Yes' });
    const clicks = reportsOf(field, 'choiceSelected');
    await tap(field, 'No');
    expect([clicks, field.value]).toEqual([['No'], 'Yes']);
  });

  it('takes an answer of one’s own, in the place of the earlier one', async () => {
    const field = await draw({ allowOther: true, value: 'Yes' });
    const reports = reportsOf(field);
    await tap(field, 'OTHER');
    // Choosing the option for an own answer drops "Yes" before anything is typed, hence the null.
    await vi.waitFor(() => expect(reports).toEqual([null]));
    // The textarea lies two shadow roots deep, in an element that is loaded through the registry,
    // so it may not be there right after the tap.
    const box = await vi.waitUntil(() => field.shadowRoot?.querySelector('.other')?.shadowRoot?.querySelector('textarea'));
    await userEvent.type(box, 'No');
    // "No" is an option, too.
    box.blur();
    await settled(field);
    // Typing goes on in the same box: "No" and "t yet" make "Not yet". This works only if the
    // field kept the box on blur, instead of taking "No" for the listed option.
    await userEvent.type(box, 't yet');
    await vi.waitFor(() => expect(reports.at(-1)).toBe('Not yet'));
    await tap(field, 'Partly');
    expect(field.shadowRoot?.querySelector('.other')).toBe(null);
  });

  it('opens with an answer that is not in the list', async () => {
    // The value is part of the template here, not assigned later as in `draw`, so the field has it
    // from its first rendering.
    const field = await mount<ZuxFormChoice>(html`
      <zux-form-choice allowOther .values=${ANSWERS} .value=${'Only the left one'}></zux-form-choice>
    `);
    expect(field.shadowRoot?.querySelector<ZuxFormChoice>('.other')?.value).toBe('Only the left one');
  });

  it.each<[string, Partial<ZuxFormChoice>, string[]]>([
    ['marks', { answer: ['Yes'], value: ['Yes', 'No'] }, ['correct-answer', 'wrong-answer']],
    ['none without correct answers', { value: ['Yes', 'No'] }, ['', '']],
    [
      'colours instead where there are some',
      { answer: ['Yes'], value: 'Yes', valuesColor: [{ key: 'No', value: 'danger' }] },
      [''],
    ],
  ])('shows, readonly, %s', async (_, props, classes) => {
    const field = await draw({ readonly: true, ...props });
    // One paragraph is expected for each chosen answer, in the order of `value`; an empty class
    // name means that it carries no mark.
    expect([...field.shadowRoot!.querySelectorAll('p')].map(({ className }) => className)).toEqual(classes);
  });

  it('shows of a long list a part, what is chosen, and what is searched', async () => {
    const values = Array.from({ length: 500 }, (_, index) => `Store ${index}`);
    const field = await draw({ values, value: 'Store 400' });
    const titles = () => optionsOf(field).map((option) => option.textContent?.trim());
    expect(titles().length).toBeLessThan(50);
    // "Store 400" lies far beyond the part that is drawn, yet has to follow it as the last option,
    // so that the present answer stays visible.
    expect(titles().at(-1)).toBe('Store 400');
    await userEvent.fill(field.shadowRoot!.querySelector('input')!, 'store 49');
    await settled(field);
    // "49" occurs in 49, 149, 249, 349 and 449, and in 490 to 499: 5 + 10 = 15.
    expect(titles()).toHaveLength(15);
    // Filling left the focus in the search field. The search makes the first hit, Store 49,
    // active; one step down leads to Store 149, and Enter takes it.
    await userEvent.keyboard('{ArrowDown}{Enter}');
    await vi.waitFor(() => expect(field.value).toBe('Store 149'));
  });
});

describe('the rating', () => {
  afterEach(unmountAll);

  // A row holds the properties, the number of entries, the index to tap and the value afterwards.
  // Stars count from 1, so index 2 is the present 3 and clears it, while index 1 gives 2. Buttons
  // count from 0, so index 0 is a real answer of 0 that can be cleared, and with `max` 4 index 3
  // gives 3. A `max` of -1 falls back to five entries.
  it.each<[Partial<ZuxFormStarRating>, number, number, number | null]>([
    [{ value: 3 }, 5, 2, null],
    [{ value: 3 }, 5, 1, 2],
    [{ type: 'button', value: 0 }, 5, 0, null],
    [{ type: 'button', value: 0, max: 4 }, 4, 3, 3],
    [{ max: -1, readonly: true, value: 4 }, 5, 0, 4],
  ])('%o of %s entries becomes, at a tap on the one at %s, %s', async (props, count, index, value) => {
    const field = await mount<ZuxFormStarRating>(html`
      <zux-form-star-rating></zux-form-star-rating>
    `);
    Object.assign(field, props);
    await settled(field);
    const entries = field.shadowRoot!.querySelectorAll<HTMLElement>('.entry');
    expect(entries).toHaveLength(count);
    entries[index].click();
    // Read without waiting: the rating has to change its value during the click itself.
    expect(field.value).toBe(value);
  });
});

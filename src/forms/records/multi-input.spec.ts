/*
 * Checks the cell functions on plain data first, then the fields that are built on them in a real
 * page. The cell checks turn a stored value into rows with rowsOf, change the rows and turn them
 * back with valueOf, both times under the same layout. The field checks mount an element, wait
 * until it has settled, act on it by keyboard, click or event, and read its value afterwards.
 * Mounted elements stay in the page until unmountAll runs, so the tests outside the second group
 * call it themselves.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { type Layout, type MultiInputColumn, areComplete, rowsOf, valueOf, withCellBelow, withoutCell } from './multi-cells';
import '@forms/dates/zux-form-date-time';
import './zux-form-entity-value-pairs';
import type { ZuxFormEntityValuePairs } from './zux-form-entity-value-pairs';
import './zux-form-multi-input';
import type { ZuxFormMultiInput } from './zux-form-multi-input';

/**
 * Fills in what a test leaves out. The given parts are spread last, so they win over the empty
 * label and the two flags that are off.
 */
const layout = (columns: Partial<MultiInputColumn>[], more: Partial<Layout> = {}): Layout => ({
  columns: columns.map((column) => ({ label: '', ...column })),
  isSimpleArray: false,
  reverseValueDimensions: false,
  ...more,
});
const simple = (column: Partial<MultiInputColumn> = {}) => layout([column], { isSimpleArray: true });
const two = layout([{}, {}]);
/**
 * Linked columns share their rows, so a removal takes the whole row and not a single cell.
 */
const linked = layout([{ linkedRow: true, required: true }, { linkedRow: true }]);

describe('Cells', () => {
  it.each<[string, Layout, unknown]>([
    ['a list, with 0 in it', simple(), ['a', 0, 'b']],
    ['rows', two, [['a', 'x'], ['b', '']]], // prettier-ignore
    ['columns', layout([{}], { reverseValueDimensions: true }), [['a', 'b', 'c']]],
    ['files', simple({ hasImage: true }), [{ text: 'a', selection: null, file: 'a.jpg' }]],
  ])('keep %s as it is stored', (_, given, value) => {
    // The last argument is true for the files case alone: flattening ['a', 0, 'b'] or the rows
    // gives the text 'a' first, while the files give an object.
    expect(valueOf(rowsOf(value, given), given, typeof [value].flat(2)[0] === 'object')).toEqual(value);
  });

  it('come and go, by column or by row', () => {
    // In columns that are not linked, the cells below move up within their own column. Without 'a'
    // the first column is 'b' and an empty text, and the second stays 'x', 'y'.
    const rows = rowsOf([['a', 'x'], ['b', 'y']], two); // prettier-ignore
    expect(valueOf(withoutCell(rows, two, 0, 0), two, false)).toEqual([['b', 'x'], ['', 'y']]); // prettier-ignore
    const pairs = rowsOf([['a', 'x'], ['b', 'y']], linked); // prettier-ignore
    expect(valueOf(withoutCell(pairs, linked, 0, 0), linked, false)).toEqual([['b', 'y']]);
    // Removing the sole row leaves an empty list, not a row of empty cells.
    expect(valueOf(withoutCell(rowsOf([['a', 'x']], linked), linked, 0, 0), linked, false)).toEqual([]);
    // Two rows are already as many as maxRows allows, so asking for another one changes nothing.
    expect(withCellBelow(rowsOf(['a', 'b'], simple({ maxRows: 2 })), simple({ maxRows: 2 }), 1, 0)).toHaveLength(2);
  });

  it.each<[unknown, boolean, number?]>([
    [['a', ''], true],
    [['a', '', 'b'], false],
    [['a', ''], false, 2],
  ])('%j is complete: %s', (value, isComplete, rows) => {
    // An empty cell at the end is allowed, but a gap before a filled cell is not. With rows set to
    // 2, two cells have to be filled, so ['a', ''] is no longer enough.
    const required = simple({ required: true, rows });
    expect(areComplete(rowsOf(value, required), required)).toBe(isComplete);
  });
});

describe('A repeated field', () => {
  afterEach(unmountAll);

  it('goes on with Enter, and lets nobody lose the cursor', async () => {
    const field = await mount<ZuxFormMultiInput>(html`
      <zux-form-multi-input isSimpleArray .columns=${[{ label: '' }]}></zux-form-multi-input>
    `);
    // Sets each reported answer as the new value, as a form does.
    field.addEventListener('inputChanged', (event) => (field.value = [...(event as CustomEvent<unknown[]>).detail]));
    await settled(field);
    await field.setFocus();
    await userEvent.keyboard('Apples{Enter}');
    // The keyboard types into whatever has the focus, so the second input must exist before
    // 'Pears' is typed. If the focus stayed behind, the text would end up in the first row.
    await vi.waitFor(() => expect(field.shadowRoot!.querySelectorAll('zux-form-input')).toHaveLength(2));
    await userEvent.keyboard('Pears');
    await vi.waitFor(() => expect(field.value).toEqual(['Apples', 'Pears']));
    await userEvent.click(field.shadowRoot!.querySelector('.remove-button')!);
    expect(field.value).toEqual(['Apples']);
  });

  it('says what it holds as the field does that is repeated', async () => {
    const inputComponentProps = { type: FormFieldType.date };
    const columns: MultiInputColumn[] = [{ label: '', inputComponentTag: 'zux-form-date-time', inputComponentProps }];
    const field = await mount<ZuxFormMultiInput>(html`
      <zux-form-multi-input isSimpleArray readonly .columns=${columns} .value=${['2026-12-20']}></zux-form-multi-input>
    `);
    // The repeated element may appear later than its host, so the test waits for it before it
    // reads anything.
    const date = await vi.waitUntil(() => field.renderRoot.querySelector<ZuxFormMultiInput>('zux-form-date-time'));
    await settled(date);
    expect(date.renderRoot.textContent).toContain('20/12/2026');
    // Text content does not reach into nested shadow roots. The line before reads the date field's
    // own text, and this one makes sure that the outer field does not print the stored form beside
    // it.
    expect(field.renderRoot.textContent).not.toContain('2026-12');
  });
});

it('Pairs of values belong to a record, and a last one says that it is enough', async () => {
  // The loader resolves without defining an element, so the test does not depend on the record's
  // card.
  registerElements({ 'zux-entity': () => Promise.resolve() });
  const [lyon, annecy] = ['Lyon', 'Annecy'].map((title) => ({ _id: title, title }));
  const field = await mount<ZuxFormEntityValuePairs>(html`
    <zux-form-entity-value-pairs max="2" .value=${[{ entity: lyon!, values: ['1', null] }]}></zux-form-entity-value-pairs>
  `);
  const picker = field.renderRoot.querySelector('zux-form-autocomplete')!;
  // Lyon has a row already and is ignored, while Annecy becomes the second pair. That reaches the
  // maximum of 2, so the picker is gone afterwards.
  for (const detail of [lyon, annecy]) picker.dispatchEvent(new CustomEvent('inputChanged', { detail }));
  await settled(field);
  expect(field.value?.map(({ entity }) => entity._id)).toEqual(['Lyon', 'Annecy']);
  expect(field.renderRoot.querySelector('zux-form-autocomplete')).toBeNull();
  // There are two inputs to a pair, so index 3 is the second value of the second pair, Annecy. Its
  // first value stays null.
  field.renderRoot.querySelectorAll('zux-form-input')[3]!.dispatchEvent(new CustomEvent('inputChanged', { detail: 'x' }));
  expect(field.value?.[1]?.values).toEqual([null, 'x']);
  unmountAll();
});

it('People who have a row are not offered for another one', async () => {
  const [ana, ben, eva] = ['ana', 'ben', 'eva'].map((_id) => ({ _id }));
  const offered = vi.fn();
  customElements.define('person-picker', class extends HTMLElement {
    /**
     * Both pickers share this one mock, so it records the call whichever of them receives the
     * values.
     */
    updateValues = offered;
  }); // prettier-ignore
  const field = await mount<ZuxFormMultiInput>(html`
    <zux-form-multi-input
      isSimpleArray
      preventAdditionalUsers
      .columns=${[{ label: '', inputComponentTag: 'person-picker' }]}
      .value=${[ana, ben]}
    ></zux-form-multi-input>
  `);
  // The second row asks for values. Its own person, ben, must stay on offer there, whereas ana is
  // left out because she has the other row.
  field.renderRoot.querySelectorAll('person-picker')[1]!.dispatchEvent(new CustomEvent('fetchData', { detail: {} }));
  await field.updateValues([ana, ben, eva], false);
  expect(offered).toHaveBeenCalledWith([ben, eva], false);
  unmountAll();
});

/*
 * Checks the filters for numbers and dates, the captions of conditions, and the range field in a
 * browser. The filter tests play the part of the box and its widgets: they dispatch
 * `inputChanged`, `dayClicked` and `finish` on the inner elements and collect what the field
 * reports. Reports come only after `finish`, and asynchronously, so each test waits before it
 * compares.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { DateFilterOperator } from '@helpers/date-filters';
import { NumberFilterOperator as Operator } from '@helpers/filter-operators';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { type FilterValue, filterCaption } from './filter-captions';
import './zux-form-filter-date';
import type { ZuxFormFilterDateComponent } from './zux-form-filter-date';
import './zux-form-filter-number';
import type { ZuxFormFilterNumberComponent } from './zux-form-filter-number';
import './zux-form-range';
import type { ZuxFormRangeComponent } from './zux-form-range';

holdsFieldContract('zux-form-range', { value: [20, 60], enter: () => userEvent.keyboard('20{Tab}60') });

afterEach(unmountAll);

// The expected captions consist of translation keys, not of translated texts. The 0 in the first
// case must count as a value, while the empty text in the fourth makes the condition incomplete.
it.each<[FilterValue, string]>([
  [{ operator: Operator.equal, value: 0 }, 'EQUAL 0'],
  [{ operator: Operator.between, value: [2, 5] }, 'BETWEEN 2 ZUVEXAAND 5'],
  [{ operator: Operator.between, value: [2, undefined] }, 'BETWEEN 2 ZUVEXAAND …'],
  [{ operator: 'contains', value: '' }, ''],
  [{ operator: DateFilterOperator.relativeWeek, value: 3 }, 'INTHELAST 3 ZUVEXAW'],
])('%j reads "%s"', (filter, caption) => expect(filterCaption(filter)).toBe(caption));

it('remembers what each condition compared to, and reports once, when the box closes', async () => {
  const reports: unknown[] = [];
  const field = await mount<ZuxFormFilterNumberComponent>(html`
    <zux-form-filter-number
      expanded
      .value=${{ operator: Operator.equal, value: 5 }}
      @inputChanged=${({ detail }: CustomEvent) => reports.push(detail)}
    ></zux-form-filter-number>
  `);
  // The field ignores `detail` and goes by its own state, so this chooses an operator that is not
  // chosen and would take back one that is. The index works because the checkboxes are drawn in
  // the order of the operators.
  const toggle = async (index: number): Promise<void> => {
    const boxes = field.renderRoot.querySelectorAll('zux-form-checkbox');
    boxes[index]?.dispatchEvent(new CustomEvent('inputChanged', { detail: true }));
    await settled(field);
  };
  const finish = async (): Promise<void> => {
    field.renderRoot.querySelector('zux-form-filter')?.dispatchEvent(new CustomEvent('finish'));
    // `submit` waits for the inputs before it reports; a timer gives it the time to do so.
    await new Promise((resolve) => setTimeout(resolve));
  };
  const operators = Object.values(Operator);
  // Going to another operator and back must restore the 5 from the remembered operands. The filter
  // then equals the one that was set, so finishing reports nothing.
  await toggle(operators.indexOf(Operator.greaterThan));
  await toggle(operators.indexOf(Operator.equal));
  expect(field.renderRoot.querySelector<ZuxFormInput>('zux-form-input')?.value).toBe(5);
  await finish();
  expect(reports).toEqual([]);
  await toggle(operators.indexOf(Operator.between));
  // Choosing an operator moves the focus to its first input, so the 3 becomes the lower bound and
  // the upper one stays undefined. The second `finish` finds the same filter and must not add a
  // report.
  await userEvent.keyboard('3');
  await finish();
  await finish();
  expect(reports).toEqual([{ operator: Operator.between, value: [3, undefined] }]);
});

it('keeps a day as it stands in the calendar, which is no moment', async () => {
  const reports: unknown[] = [];
  const operator = DateFilterOperator.absoluteOn;
  const field = await mount<ZuxFormFilterDateComponent>(html`
    <zux-form-filter-date
      expanded
      .value=${{ operator, value: '2026-12-23T23:00:00.000Z' }}
      @inputChanged=${({ detail }: CustomEvent) => reports.push(detail)}
    ></zux-form-filter-date>
  `);
  const calendar = field.renderRoot.querySelector('zux-calendar');
  // Months count from 0, so this is midnight on 25 December in local time. As a moment in UTC it
  // would fall on the 24th wherever clocks are ahead of UTC, which is why the report must contain
  // the plain day.
  calendar?.dispatchEvent(new CustomEvent('dayClicked', { detail: new Date(2026, 11, 25) }));
  field.renderRoot.querySelector('zux-form-filter')?.dispatchEvent(new CustomEvent('finish'));
  await vi.waitFor(() => expect(reports).toEqual([{ operator, value: '2026-12-25' }]));
});

// Each case has the value, the result when the field is required, and the result when it is not.
// Only null depends on that: a reversed or half-filled range fails both times.
it.each<[unknown, boolean, boolean]>([
  [[2, 5], true, true],
  [[5, 2], false, false],
  [[2, null], false, false],
  [7, true, true],
  [null, false, true],
])('%j is a good range when it is needed: %s, else: %s', async (value, whenNeeded, else_) => {
  const draw = (required: boolean) =>
    mount<ZuxFormRangeComponent>(html`
      <zux-form-range ?required=${required} .value=${value as number[]}></zux-form-range>
    `);
  expect([await (await draw(true)).check(), await (await draw(false)).check()]).toEqual([whenNeeded, else_]);
});

/*
 * Gives a set of calendars to look at, each as a title with a function that returns its template.
 * Markers, bounds and ranges are counted from today, so they stay near the days that a calendar
 * shows at first.
 */
import { html } from 'lit';
import { addToDate } from '@helpers/dates';
import { examples } from '@design-system/testing/examples';
import './zux-calendar';

const inDays = (days: number) => addToDate(new Date(), 'day', days);
/**
 * Negative numbers are past days. The list is made once on import and shared by the examples that
 * show markers.
 */
const markers = [-9, -3, 0, 1, 2, 6, 7, 12].map(inDays);
const card = 'max-width:21rem;padding:8px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)';
const row = (content: unknown) => html`
  <div style="display:flex;flex-wrap:wrap;gap:24px;align-items:flex-start">${content}</div>
`;

/**
 * Names with a dot set properties, as lists and dates need. Names without one are attributes, and
 * isDatePicker or isRange is on by being present.
 */
export default examples('zux-calendar', {
  'A month beside a day, with its events': () => html`
    <zux-calendar style=${card} size="extra-small" .markers=${markers}></zux-calendar>
  `,
  'To choose a day: any, or within bounds and not on Sundays': () =>
    row(html`
      <zux-calendar style=${card} isDatePicker size="small" .activeDay=${new Date()}></zux-calendar>
      <zux-calendar
        style=${card}
        isDatePicker
        size="small"
        .minDate=${inDays(-3)}
        .maxDate=${inDays(25)}
        .closingDays=${[0]}
      ></zux-calendar>
    `),
  'To choose a range within bounds': () => html`
    <zux-calendar
      style=${card}
      isDatePicker
      isRange
      size="small"
      .minDate=${inDays(-30)}
      .maxDate=${inDays(60)}
      .dateRange=${[inDays(-4), inDays(9)]}
    ></zux-calendar>
  `,
  'A whole page of months': () => html`
    <zux-calendar style=${card} .markers=${markers}></zux-calendar>
  `,
  'A week': () => html`
    <zux-calendar style=${card} displayMode="week" .markers=${markers}></zux-calendar>
  `,
  'A week of large days': () => html`
    <zux-calendar displayMode="week" modernDatePicker .minDate=${new Date()} .markers=${markers}></zux-calendar>
  `,
});

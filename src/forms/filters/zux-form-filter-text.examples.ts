/*
 * Shows the text, number and date filters side by side in a three-column grid, the last two with
 * an operator and value already chosen.
 */
import { html } from 'lit';
import { DateFilterOperator } from '@helpers/date-filters';
import { NumberFilterOperator } from '@helpers/filter-operators';
import { examples } from '@design-system/testing/examples';
import './zux-form-filter-date';
import './zux-form-filter-number';
import './zux-form-filter-text';

/**
 * between takes a pair, here 60 and 90, and relativeWeek a single number. The dot passes them as
 * objects; an attribute would turn them into strings.
 */
export default examples('zux-form-filter-text', {
  'By a text, a number, a date': () => html`
    <div style="display:grid;grid-template-columns:repeat(3,15rem);gap:16px;min-height:28rem;align-items:start">
      <zux-form-filter-text placeholder="Title"></zux-form-filter-text>
      <zux-form-filter-number
        placeholder="Score"
        .value=${{ operator: NumberFilterOperator.between, value: [60, 90] }}
      ></zux-form-filter-number>
      <zux-form-filter-date
        placeholder="Due"
        .value=${{ operator: DateFilterOperator.relativeWeek, value: 3 }}
      ></zux-form-filter-date>
    </div>
  `,
});

/** Filters a list by a date: on, before or after a day, within a range, or within the last days, weeks, months or years. */
import type { Raising } from '@design-system/foundation/zux-element';
import { type TemplateResult, html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { DateFilterOperator as Operator } from '@helpers/date-filters';
import { type DateInput, formatDate } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/calendar/zux-calendar';
import { FILTER_UNITS } from './filter-captions';
import type { FilterValue } from './filter-captions';
import { ZuxFilterField } from './filter-field';

/** Stored as a day, not as a moment, so that it is the same day for colleagues in other time zones. */
const dayOf = (date: Date): string => formatDate(date, 'YYYY-MM-DD');

@customElement('zux-form-filter-date')
export class ZuxFormFilterDateComponent extends ZuxFilterField<Operator> {
  /**
   * The order of the options in the box: first the operators that compare with days of the
   * calendar, then those that count back from today.
   */
  protected readonly operators = [
    ...[Operator.absoluteOn, Operator.absoluteBefore, Operator.absoluteAfter, Operator.absoluteRange],
    ...[Operator.relativeDay, Operator.relativeWeek, Operator.relativeMonth, Operator.relativeQuarter, Operator.relativeYear],
  ];

  protected renderOperand(operator: Operator, value: unknown): TemplateResult {
    // Operators with an entry in `FILTER_UNITS` get a number input; the others get the calendar. A
    // count below 1 is stored as undefined, which leaves the condition incomplete: 3 stays 3, but
    // 0 or an emptied input gives no caption.
    const unit = FILTER_UNITS[operator];
    if (unit) {
      return html`
        <div class="operand">
          <span>${translateKey('INTHELAST')}</span>
          ${this.renderInput(operator, 'number', value, (count) => this.compareTo(operator, Number(count) >= 1 ? count : undefined), 1)}
          <span>${translateKey(unit, { smart_count: Number(value ?? NaN) })}</span>
        </div>
      `;
    }
    // For a range the operand is a list of days, taken from `dateRangeChanged`. Single clicks are
    // ignored then, since `dayClicked` would replace the list with one day. The caption of a range
    // stays empty until the list has two days.
    const isRange = operator === Operator.absoluteRange;
    return html`
      <div class="operand wide">
        <zux-calendar
          size="small"
          isDatePicker
          ?isRange=${isRange}
          .activeDay=${value as DateInput | null}
          .dateRange=${isRange ? (value as DateInput[] | null) : undefined}
          @dayClicked=${({ detail }: CustomEvent<Date>) => isRange || this.compareTo(operator, dayOf(detail))}
          @dateRangeChanged=${({ detail }: CustomEvent<{ date: Date }[]>) =>
            this.compareTo(
              operator,
              detail.map(({ date }) => dayOf(date)),
            )}
        ></zux-calendar>
      </div>
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-filter-date': Raising<
      ZuxFormFilterDateComponent,
      {
        /**
         * Null once the filter has been cleared or its operator was taken back.
         */
        inputChanged: FilterValue<Operator> | null;
      }
    >;
  }
}

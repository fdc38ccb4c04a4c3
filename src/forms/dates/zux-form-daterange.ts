/** A field for a period: the last days, weeks, months or years, or from one day to another. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import '@design-system/foundation/fields/zux-form-checkbox';
import '@design-system/foundation/fields/zux-form-input';
import { runInputValidation } from '@design-system/foundation/fields/form-input-helpers';
import type { DateRangeValue } from '@helpers/date-filters';
import { type DateInput, endOfUnit, formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { choicesOf, localPicker } from '../picking/local-picker';
import './zux-form-date-time';

/**
 * These are the choices in the picker and also the middle of the translation keys in `textOf`, so
 * each needs a text such as LASTDAYS.
 */
const TIMESCALES = ['day', 'week', 'month', 'year'];
/**
 * Stands in for a missing value when drawing, and gives `report` the timescale and amount that a
 * range lacks. Changing it changes what a required field saves when nobody has touched it.
 */
const EMPTY: DateRangeValue = { mode: 'dynamic', timescale: 'month', amount: 1 };

/**
 * The stored value is the source of what is drawn: `range` reads it, the inputs show its parts,
 * and each edit goes through `report`, which sets a whole new range. A half-filled period thus
 * becomes the value too, and is left to the validator to reject.
 */
@customElement('zux-form-daterange')
export class ZuxFormDaterange extends ZuxCompositeField<DateRangeValue> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        display: grid;
        gap: 0.75rem;
        padding: var(--spacing-16);
      }
      .columns {
        display: grid;
        grid-template-columns: 1fr 1fr;
        align-items: end;
        gap: var(--spacing-08);
      }
      label {
        display: grid;
        gap: var(--spacing-04);
        min-width: 0;
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
    `,
  ];

  @property({ reflect: true }) size = 'medium';
  @property({ type: Number }) inputTabIndex?: number;

  /** The value. Older ranges have no `mode`; they are all "dynamic". */
  private get range(): DateRangeValue {
    const { mode, ...range } = (this.localValue as DateRangeValue | null) ?? EMPTY;
    return { ...range, mode: mode ?? 'dynamic' };
  }

  /** When a period is required, the one that is shown counts as the answer, even if nobody has changed it. */
  override async finishInput(): Promise<void> {
    // Reporting no parts writes the defaults down: an empty value becomes dynamic, month, 1. This
    // is awaited before the base class finishes, so that it works with the filled-in value.
    if (this.required && !this.isFixed && isEmptyValue(this.localValue)) await this.report({});
    await super.finishInput();
  }

  protected override componentDidLoad(): void {
    if (this.required && !this.isFixed) void runInputValidation(this, this.localValue);
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    // The inherited validator is held in a constant because the new function takes its place in
    // the same field; reading `this._validator` inside would make it call itself without end. An
    // empty value passes here even when required, without reaching the inherited checks.
    const validator = this._validator;
    if (validator)
      this._validator = (value) =>
        isEmptyValue(value) || chainValidators((range) => isComplete(range as DateRangeValue), validator)(value);
  }

  /**
   * Emptiness is tested on the stored value, as `range` would turn it into the last one month and
   * show a period that nobody chose.
   */
  protected override renderReadonly() {
    return html`
      <p>${isEmptyValue(this.localValue) ? '' : textOf(this.range)}</p>
    `;
  }

  protected override renderEditable() {
    // Changing the mode keeps the other parts: with 3 weeks stored, going to the calendar and back
    // shows 3 weeks again.
    const { mode } = this.range;
    const modes = [
      { _id: 'dynamic', title: translateKey('ZUVEXALAST') },
      { _id: 'calendar', title: asTitle(translateKey('BETWEEN')) },
    ];
    return inputGroup(
      this,
      html`
        ${localPicker({
          label: translateKey('DATES'),
          values: modes,
          value: mode,
          size: this.innerSize,
          disabled: this.disabled,
          choose: (next: DateRangeValue['mode']) => this.report({ mode: next }),
        })}
        ${mode === 'calendar' ? this.renderCalendarMode() : this.renderDynamicMode()}
      `,
      translateKey('DATES'),
    );
  }

  private get innerSize(): string {
    return isWebHost(this) ? 'medium' : 'large';
  }

  private renderDynamicMode() {
    // Clearing the number reports `amount` as undefined, which replaces the old number because the
    // reported parts are spread last; `isComplete` then reads it as 0 and rejects the range.
    const { amount, timescale, notsliding } = this.range;
    return html`
      <div class="columns">
        <label>
          ${translateKey('HOWMANY')}
          <zux-form-input
            type="number"
            min="1"
            size=${this.innerSize}
            aria-label=${translateKey('HOWMANY')}
            .hasIconPrefix=${false}
            .clearable=${false}
            .value=${amount ?? null}
            ?disabled=${this.disabled}
            @inputChanged=${({ detail }: CustomEvent<number | null>) => this.report({ amount: detail ?? undefined })}
          ></zux-form-input>
        </label>
        ${this.renderTimeScaleAutocomplete(timescale)}
      </div>
      <zux-form-checkbox
        size="medium"
        header="WHOLEPERIODS"
        .value=${notsliding ?? false}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<boolean>) => this.report({ notsliding: detail })}
      ></zux-form-checkbox>
    `;
  }

  private renderTimeScaleAutocomplete(timescale: string | undefined) {
    return localPicker({
      label: translateKey('TIMESCALE'),
      values: choicesOf(...TIMESCALES),
      value: timescale,
      icon: 'calendar',
      size: this.innerSize,
      disabled: this.disabled,
      choose: (next: string) => this.report({ timescale: next }),
    });
  }

  private renderCalendarMode() {
    const { startDate, endDate } = this.range;
    const days = [startDate, endDate].filter((day) => !isEmptyValue(day)) as DateInput[];
    return html`
      <zux-form-date-time
        isRange
        size=${this.innerSize}
        placeholder="DATES"
        .value=${days.length === 1 ? days[0] : days}
        .inputTabIndex=${(this.inputTabIndex ?? 0) + 1}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<DateInput | DateInput[] | null>) => this.takeDays(detail)}
      ></zux-form-date-time>
    `;
  }

  /** The period includes the whole last day. */
  private takeDays(days: DateInput | DateInput[] | null): void {
    // Null, one day and a list all become a list. Null gives an empty one, so both ends are
    // cleared; one day gives a start and a null end, which `isComplete` refuses until there is a
    // second day.
    const [startDate, last] = [days ?? []].flat();
    void this.report({ startDate: startDate ?? null, endDate: last ? (endOfUnit(last, 'day')?.toISOString() ?? null) : null });
  }

  private report(parts: Partial<DateRangeValue>): Promise<void> {
    // Later spreads win: the defaults, then the current range, then the change. A calendar range
    // without an amount that is switched to dynamic thus starts at 1 month, whereas one that still
    // holds 3 weeks keeps them.
    const { timescale, amount } = EMPTY;
    return this.setValue({ timescale, amount, ...this.range, ...parts });
  }
}

const isComplete = ({ mode, amount = 0, timescale, startDate, endDate }: DateRangeValue): boolean =>
  mode === 'calendar' ? Boolean(startDate && endDate) : amount > 0 && Boolean(timescale);

/** The text is written in lower case, as it is part of a sentence elsewhere. */
const asTitle = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/**
 * For 3 months the key is LASTMONTHS with 3 as `smart_count`. The empty default keeps
 * `toUpperCase` from failing on a range without a timescale.
 */
function textOf({ mode, amount, timescale = '', startDate, endDate }: DateRangeValue): string {
  if (mode === 'calendar') return [startDate, endDate].map((day) => formatDate(day, 'L')).join(' – ');
  return translateKey(`LAST${timescale.toUpperCase()}S`, { smart_count: amount });
}

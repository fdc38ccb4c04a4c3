/** A field for a range of numbers, with a lower and an upper bound. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatNumber } from '@helpers/format';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators, fieldValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import { numberInstructions } from '@design-system/foundation/fields/field-titles';
import '@design-system/foundation/fields/zux-form-input';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/**
 * Null stands for a bound that has not been entered.
 */
type Bound = number | null;

/** The two inputs are not marked separately, as they are only valid or invalid together. */
const UNMARKED = { valid: false, invalid: false };

@customElement('zux-form-range')
export class ZuxFormRangeComponent extends ZuxCompositeField<Bound[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        min-height: 0;
        padding: 0;
        border: 0;
        background: none;
        box-shadow: none !important;
      }
      zux-form-input {
        flex: 1;
        max-width: 45%;
      }
      p {
        padding: var(--spacing-04) 0;
      }
      .history {
        padding: 0;
      }
    `,
  ];

  @property({ type: Number }) min?: number;
  @property({ type: Number }) max?: number;
  @property({ type: Number }) step?: number;
  @property({ reflect: true }) size = 'large';

  /**
   * The base call has to come first: whatever validator it leaves in _validator is chained with
   * isGood below. With limits 0 and 200, the pair 20 and 60 passes, 60 and 20 fails on the order,
   * and 20 and 300 fails on the upper limit.
   */
  protected override prepareValidation(): void {
    super.prepareValidation();
    const isWithin = fieldValidators['number']?.({ min: this.min, max: this.max }) ?? (() => true);
    const isGood = (value: unknown): boolean => {
      const bounds = boundsOf(value);
      // An empty range is decided here, before the numbers are compared, because Number(null) is 0
      // and would pass as a real bound.
      if (bounds.every(isEmptyValue)) return !this.required;
      // Equal bounds are allowed. The strict comparison with true means that any other result of
      // the number validator counts as a failure.
      return (
        !bounds.some(isEmptyValue) && Number(bounds[0]) <= Number(bounds[1]) && bounds.every((bound) => isWithin(bound) === true)
      );
    };
    this._validator = chainValidators(isGood, this._validator ?? (() => true));
  }

  /**
   * The order of the cases matters. A missing bound has to be caught before the comparison: with
   * 20 and null, 20 would be greater than Number(null), which is 0, and the text would blame the
   * order.
   */
  protected override invalidText(): string {
    const bounds = boundsOf(this.localValue);
    if (this.invalidMessage || bounds.every(isEmptyValue)) return super.invalidText();
    if (bounds.some(isEmptyValue)) return translateKey('BOTHNEEDED');
    return Number(bounds[0]) > Number(bounds[1]) ? translateKey('WRONGORDER') : numberInstructions(this.min, this.max);
  }

  protected override renderReadonly() {
    // Empty bounds are left out and the Set below merges equal ones, so 5 and 5 is shown as one
    // number and half a range as the bound it has.
    const bounds = boundsOf(this.localValue).filter((bound) => !isEmptyValue(bound));
    return html`
      <p class=${this.isHistory ? 'history' : nothing}>
        ${[...new Set(bounds)].map((bound) => (typeof bound === 'number' ? formatNumber(bound) : bound)).join(' – ')}
      </p>
    `;
  }

  protected override renderEditable() {
    // There are two entries even when the value is null, so both inputs are drawn for an empty
    // field.
    const bounds = boundsOf(this.localValue);
    return inputGroup(
      this,
      bounds.map((bound, index) => this.renderBound(bound, index)),
    );
  }

  private renderBound(bound: Bound, index: number) {
    const label = index ? 'RANGETO' : 'RANGEFROM';
    return html`
      <zux-form-input
        type="number"
        size=${this.size}
        placeholder=${label}
        aria-label=${[this.ariaLabel, translateKey(label)].filter(Boolean).join(': ')}
        aria-description=${this.ariaDescription || nothing}
        .clearable=${false}
        .hasIconPrefix=${false}
        .min=${this.min}
        .max=${this.max}
        .step=${this.step}
        .uiValidation=${UNMARKED}
        .value=${bound}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<Bound>) => this.takeBound(index, detail)}
      ></zux-form-input>
    `;
  }

  private takeBound(index: number, bound: Bound): void {
    // with() returns a copy, so the current value is not changed in place. Entering 10 as the
    // first bound of an empty field gives 10 and null, which is stored although it is not valid
    // yet.
    const bounds = boundsOf(this.localValue).with(index, bound);
    // Clearing both inputs stores null, not a pair of nulls, so the field counts as unanswered
    // again.
    void this.setValue(bounds.every(isEmptyValue) ? null : bounds);
  }
}

/** The two bounds of a value. Older answers are a single number, which counts as both. */
const boundsOf = (value: unknown): Bound[] =>
  Array.isArray(value)
    ? [(value[0] as Bound) ?? null, (value[1] as Bound) ?? null]
    : [value as Bound, value as Bound].map((one) => one ?? null);

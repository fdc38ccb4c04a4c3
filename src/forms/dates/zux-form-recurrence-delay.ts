/** A field for a delay in hours or days, which is stored in hours. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import '@design-system/foundation/fields/zux-form-input';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { choicesOf, localPicker } from '../picking/local-picker';

/**
 * The keys are at once the unit, the choice in the picker and the translation key; the numbers
 * turn a quantity into hours.
 */
const HOURS_OF = { HOURS: 1, DAYS: 24 };
type Unit = keyof typeof HOURS_OF;

@customElement('zux-form-recurrence-delay')
export class ZuxFormRecurrenceDelay extends ZuxCompositeField<number> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        display: grid;
        grid-template-columns: 1fr 1fr;
        padding: 0;
        border: 0;
        background: none;
        box-shadow: none !important;
      }
    `,
  ];

  @property({ reflect: true }) size = 'medium';
  @state() private unit: Unit = 'HOURS';
  /** Whether the user is typing: then 48 hours are not changed into 2 days. */
  private isOwn = false;

  protected override componentWillLoad(): void | Promise<void> {
    this.updateInputs();
    return super.componentWillLoad();
  }

  /**
   * A value from outside picks its own unit, but one that the user has just entered keeps his. The
   * flag holds for one value and is then lowered.
   */
  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    if (!this.isOwn) this.updateInputs();
    this.isOwn = false;
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    // The check is on the stored hours, so half a day passes as 12, while half an hour fails. A
    // required field needs at least 1; another may be empty or 0.
    const isGood = (value: unknown): boolean =>
      isEmptyValue(value) ? !this.required : Number.isInteger(value) && Number(value) >= (this.required ? 1 : 0);
    if (this._validator) this._validator = chainValidators(isGood, this._validator);
  }

  private get quantifier(): number | null {
    // Null is kept apart, as dividing it would show an empty field as 0.
    return isEmptyValue(this.localValue) ? null : (this.localValue as number) / HOURS_OF[this.unit];
  }

  protected override renderReadonly() {
    const { quantifier } = this;
    return html`
      <p>${quantifier === null ? '' : `${quantifier} ${translateKey(this.unit)}`}</p>
    `;
  }

  protected override renderEditable() {
    return inputGroup(
      this,
      html`
        <zux-form-input
          type="number"
          min="1"
          size=${this.size}
          aria-label=${translateKey('DELAY')}
          .hasIconPrefix=${false}
          .uiValidation=${{ valid: false, invalid: false }}
          .value=${this.quantifier}
          ?disabled=${this.disabled}
          @inputChanged=${({ detail }: CustomEvent<number | null>) => this.updateValue(detail, this.unit)}
        ></zux-form-input>
        ${localPicker({
          label: translateKey('TIMESCALE'),
          values: choicesOf('HOURS', 'DAYS'),
          value: this.unit,
          size: this.size,
          disabled: this.disabled,
          choose: (unit: Unit) => this.updateValue(this.quantifier, unit),
        })}
      `,
      translateKey('DELAY'),
    );
  }

  private updateInputs(): void {
    const { value } = this;
    // Whole days are shown as days: 72 gives DAYS and 36 gives HOURS. Without the test for
    // emptiness, null would count as 0 and give DAYS, as a real 0 does.
    this.unit = !isEmptyValue(value) && Number(value) % HOURS_OF.DAYS === 0 ? 'DAYS' : 'HOURS';
  }

  private async updateValue(quantifier: number | null, unit: Unit): Promise<void> {
    // Changing the unit keeps the number and so changes the delay: 2 hours become 2 days, stored
    // as 48.
    const value = quantifier === null ? null : quantifier * HOURS_OF[unit];
    // Raised before `setValue`, so that `onValueSet` finds it, and only for a value that differs:
    // if it stayed up without a new value, the next one from outside would keep a unit that may
    // not fit.
    this.isOwn = value !== this.value;
    this.unit = unit;
    await this.setValue(value);
  }
}

/** A field for a number, which is changed with minus and plus, or chosen from a list. */
import type { Raising } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { runInputValidation } from '@design-system/foundation/fields/form-input-helpers';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { isWebHost } from '@helpers/device';
import { roundTo } from '@helpers/format';
import { isEmptyValue } from '@helpers/objects';
import { type TextParams, translateKey } from '@helpers/texts';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { numberPickerStyles } from './zux-form-number-picker.styles';

/** How many numbers are offered where the author has given only one bound, or none. */
const MOST_STEPS = 999;
/**
 * As a type guard it also tells the compiler that the bound is a number, so the comparisons behind
 * it need no cast.
 */
const isSet = (bound: number | null | undefined): bound is number => !isEmptyValue(bound);
/** Adding up decimal steps gives numbers that are only nearly whole. */
const isWhole = (number: number): boolean => Math.abs(number - Math.round(number)) < 1e-6;

/** All numbers between the bounds that can be chosen. */
const stepsBetween = (first: number, last: number, step: number): number[] =>
  Array.from({ length: Math.max(0, Math.floor((last - first) / step + 1e-6) + 1) }, (_, index) =>
    roundTo(first + index * step, 6),
  );

/**
 * Draws one of three editable forms: a stepper, a typed field with a list button, or a single
 * button that opens the list. Typing, clearing and choosing from the list go through take, while
 * plus and minus go through stepBy. Both end in setValue, so a new way to change the number should
 * do so too.
 */
@customElement('zux-form-number-picker')
export class ZuxFormNumberPicker extends ZuxCompositeField<number> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, numberPickerStyles];

  @property({ type: Number }) min?: number | null;
  @property({ type: Number }) max?: number | null;
  @property({ type: Number }) stepAmount?: number | null;
  /**
   * This property, size and type are reflected because the stylesheet selects on the host
   * attributes. Without reflection, setting them from script would leave the look unchanged.
   */
  @property({ type: Boolean, attribute: 'use-buttons', reflect: true }) useButtons = false;
  @property({ reflect: true }) size = 'large';
  @property({ reflect: true }) type: 'primary' | 'secondary' = 'secondary';
  @property({ type: Boolean, reflect: true }) override readonly = false;
  /**
   * No attribute is offered, as a boolean attribute that is merely absent could not turn off a
   * default of true.
   */
  @property({ attribute: false }) clearable = true;
  @property() placeholder?: string;
  protected override markedAs = 'number';
  /** The last press on plus or minus would have gone beyond a bound. */
  @state() private isAtBound = false;

  /**
   * The base class has to prepare first, because this wraps the validator that is in place
   * afterwards. Where there is none, nothing is chained and fits is not called from here.
   */
  protected override prepareValidation(): void {
    super.prepareValidation();
    if (this._validator) this._validator = chainValidators((value) => this.fits(value), this._validator);
  }

  /**
   * A press beyond a bound shows the error even though the number itself is still valid. The small
   * stepper shows none in either case.
   */
  protected override get showsError(): boolean {
    return (super.showsError || this.isAtBound) && !(this.useButtons && this.size === 'small');
  }

  /**
   * The stepper goes before the check of the host, so use-buttons gives the same form on the web
   * and on a phone.
   */
  protected override renderEditable() {
    if (this.useButtons) return this.renderStepper();
    return isWebHost(this) ? this.renderTyped() : this.renderTapped();
  }

  protected override renderReadonly() {
    return html`
      <p>${this.localValue}</p>
    `;
  }

  /**
   * Takes the step from the getter, so a message can name 1 where no stepAmount was given.
   */
  protected override messageParams(): TextParams {
    return { min: this.min, max: this.max, step: this.step };
  }

  /**
   * Picks the most specific text. With min 5, max 8 and the number 9, the result is INVALIDENTRY,
   * MINVALUE 5 and MAXVALUE 8, with the keys translated and joined by spaces.
   */
  protected override invalidText(): string {
    const { min, max } = this;
    // A message from the author goes first. An empty field also gets the text of the base class,
    // unless a press has just met a bound, as then the bounds are what matters.
    if (this.invalidMessage || (isEmptyValue(this.localValue) && !this.isAtBound)) return super.invalidText();
    if (!isSet(min) && !isSet(max)) return translateKey('INCORRECTFORMAT');
    const value = Number(this.localValue);
    const isBetween = !(isSet(min) && value < min) && !(isSet(max) && value > max);
    // A number within its bounds can only be wrong by its step: 7 with min 0 and step 6 gets this
    // text. After a press beyond a bound the number is within them too, hence the second
    // condition.
    if (isBetween && !this.isAtBound) return translateKey('ONLYINSTEPS', { step: this.step, min: min ?? 0 });
    const bounds = [
      ...(isSet(min) ? [translateKey('MINVALUE'), min] : []),
      ...(isSet(max) ? [translateKey('MAXVALUE'), max] : []),
    ];
    return [translateKey('INVALIDENTRY'), ...bounds].join(' ');
  }

  /**
   * A step of 0 also becomes 1, because fits and the list both divide by it.
   */
  private get step(): number {
    return this.stepAmount || 1;
  }

  /**
   * An empty value fits, so this check does not make the field required. Text that is no number
   * becomes NaN, which passes both comparisons but fails as a whole number of steps.
   */
  private fits(value: unknown): boolean {
    if (isEmptyValue(value)) return true;
    const number = Number(value);
    const { min, max } = this;
    const isBetween = !(isSet(min) && number < min) && !(isSet(max) && number > max);
    // Steps are counted from min, or from 0 without one. With min 1 and step 0.1, the number 1.3
    // gives a quotient that is only nearly 3, which isWhole accepts.
    return isBetween && isWhole((number - (min ?? 0)) / this.step);
  }

  /**
   * Both buttons share one template, and the direction of -1 or 1 is all that stepBy needs to tell
   * them apart.
   */
  private renderStepper() {
    const button = (icon: string, label: string, direction: -1 | 1) => html`
      <button type="button" aria-label=${translateKey(label)} ?disabled=${this.disabled} @click=${() => this.stepBy(direction)}>
        <zux-icon name=${icon} size="small"></zux-icon>
      </button>
    `;
    return html`
      <div class="input-container">${button('minus', 'FEWER', -1)} ${this.renderInput()} ${button('plus', 'MORENUMBER', 1)}</div>
    `;
  }

  /**
   * The number can be typed or picked from the list here, and both ways arrive at take.
   */
  private renderTyped() {
    return html`
      <div class="input-container">
        ${this.renderInput()} ${this.renderClear()}
        ${iconButton({ icon: 'list', label: translateKey('PICKANUMBER'), disabled: this.disabled, action: () => this.showContainerDialog() })}
      </div>
    `;
  }

  /** A button that opens the list, which phones show instead of the keyboard. */
  private renderTapped() {
    // Undefined stands for empty, so that ?? below falls back to the placeholder and the filter
    // drops it from the label. With the label Visitors and 128, the button is called "Visitors:
    // 128".
    const value = isEmptyValue(this.localValue) ? undefined : this.localValue;
    return html`
      <div class="input-container">
        <button
          type="button"
          class="tapped"
          aria-haspopup="dialog"
          aria-label=${[this.ariaLabel, value].filter((text) => text !== undefined && text !== null).join(': ') || nothing}
          aria-description=${this.ariaDescription || nothing}
          ?disabled=${this.disabled}
          @click=${this.showContainerDialog}
        >
          ${
            value ??
            html`
              <span class="placeholder">${translateKey(this.placeholder ?? 'PICKANUMBER')}</span>
            `
          }
        </button>
        ${this.renderClear()}
        <zux-icon name="arrow-down" size="small"></zux-icon>
      </div>
    `;
  }

  /**
   * Nothing is drawn when there is no number to remove, so the button comes and goes with the
   * value.
   */
  private renderClear() {
    if (!this.clearable || this.disabled || isEmptyValue(this.localValue)) return nothing;
    return iconButton({ icon: 'cross', label: translateKey('CLEAR'), action: () => this.take(null) });
  }

  /**
   * Shared by the stepper and the typed field. The inner input has its own clearing and validation
   * display set to false, as this component draws both itself. The bounds and the step are handed
   * on because stepBy lets the input do the stepping.
   */
  private renderInput() {
    return html`
      <zux-form-input
        type="number"
        size="none"
        .hasIconPrefix=${false}
        .clearable=${false}
        .uiValidation=${{ valid: false, invalid: false }}
        .value=${this.localValue as number}
        forceValueUpdate
        min=${this.min ?? nothing}
        max=${this.max ?? nothing}
        step=${this.step}
        placeholder=${this.placeholder ?? nothing}
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<number | null>) => this.take(detail)}
      ></zux-form-input>
    `;
  }

  /**
   * The base class has to finish before the comparison, as localValue may have changed in the
   * meantime. If the outcome was invalid and another number is there now, validation runs again
   * for that number, so a verdict on the replaced one does not remain.
   */
  protected override async setValue(value: number | null): Promise<void> {
    await super.setValue(value);
    // Whoever hears of it may put another number there at once: then that one counts.
    if (this.validity === false && this.localValue !== value) await runInputValidation(this, this.localValue);
  }

  /**
   * Resets the mark of a bound first, so a message from an earlier press does not stay beside a
   * number that was typed, chosen or cleared.
   */
  private take(value: number | null): Promise<void> {
    this.isAtBound = false;
    return this.setValue(value);
  }

  /**
   * Works out whether the press leaves the bounds, lets the input do the step, stores a changed
   * number and then records the outcome. It needs the rendered input, so it does nothing where
   * there is none.
   */
  private async stepBy(direction: -1 | 1): Promise<void> {
    const input = this.renderRoot.querySelector<ZuxFormInput>('zux-form-input');
    if (!input) return;
    const { min, max } = this;
    // In an empty field, plus and minus both begin with the lowest number.
    if (isEmptyValue(this.localValue) && isSet(min)) return this.take(min);
    // Worked out before the input steps, because localValue may be different afterwards. With max
    // 10, step 6 and the number 6, plus gives 12 and isOut is true. An empty field without a min
    // counts from 0.
    const next = Number(this.localValue ?? 0) + direction * this.step;
    const isOut = direction < 0 ? isSet(min) && next < min : isSet(max) && next > max;
    const value = await (direction < 0 ? input.stepDown() : input.stepUp());
    // An unchanged number is not stored again, so a press that moves nothing does not run through
    // setValue.
    if (value !== this.localValue) await this.setValue(value as number | null);
    // Also written when false, so a press back inside the bounds removes the message of the press
    // before it.
    this.isAtBound = isOut;
  }

  /**
   * Builds the numbers on offer, waits for a choice and stores it through take.
   */
  private async showContainerDialog(): Promise<void> {
    if (this.disabled) return;
    const { min, max, step } = this;
    // The reach grows with steps above 1: step 5 gives 999 * 5 = 4995. Smaller steps keep 999, so
    // step 0.5 from 0 makes a list of 1999 numbers.
    const reach = MOST_STEPS * Math.max(1, step);
    // Without a smallest number, the steps are counted from 0.
    const from = isSet(min) ? min : isSet(max) && max < 0 ? Math.ceil((max - reach) / step) * step : 0;
    // Without a max, the list runs at least up to the reach. With step 1, a min of 5 ends at 1004,
    // and a min of -2000 ends at 999 rather than at -1001.
    const to = isSet(max) ? max : Math.max(reach, from + reach);
    const isWeb = isWebHost(this);
    // The dialog is loaded when it is asked for, and awaited so that its element is defined before
    // one is created.
    await import('./zux-form-number-picker-dialog');
    // Both ends are included: from 5 to 8 with step 1 gives floor(3) + 1 = 4 numbers. If the last
    // bound is below the first, the list is empty instead of failing.
    const dialog = Object.assign(document.createElement('zux-form-number-picker-dialog'), {
      values: stepsBetween(from, to, step),
      value: this.localValue,
    });
    const outcome = await this.askInDialog(() =>
      presentModal<number>(
        dialog,
        { half: !isWeb, height: 'medium', width: isWeb ? 320 : undefined },
        null,
        isWeb ? 'fadeEnterAnimation' : 'slideYEnterAnimation',
        isWeb ? 'fadeLeaveAnimation' : 'slideYLeaveAnimation',
        true,
        false,
      ),
    );
    // Testing the type rather than the truth of the outcome lets 0 be chosen. An outcome without a
    // number leaves the field as it was.
    if (typeof outcome?.data === 'number') await this.take(outcome.data);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-number-picker': Raising<
      ZuxFormNumberPicker,
      {
        /**
         * Null is part of the type because clearing the field passes null to setValue.
         */
        inputChanged: number | null;
      }
    >;
  }
}

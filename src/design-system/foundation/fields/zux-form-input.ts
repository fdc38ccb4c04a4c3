/** One line to type into: texts, e-mail addresses, numbers and passwords, for forms, searches and filters. */
import type { Watchers } from '@design-system/foundation/zux-element';
import type { Raising } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, eventOptions, property, state } from 'lit/decorators.js';
import { guard } from 'lit/directives/guard.js';
import type { ColumnDefinition } from '@models/form-field';
import { loadElement } from '../../element-registry';
import '../components/zux-icon';
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { isIOSDevice, isWebHost } from '@helpers/device';
import { enableKeyboardResize, isInForm } from '@helpers/keyboard';
import { isEmptyValue } from '@helpers/objects';
import { observeResize } from '@helpers/observers';
import { type TextParams, translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../theme/base-styles';
import { countDown } from './count-down';
import { DelayedTask } from './delayed-task';
import { numberInstructions } from './field-titles';
import { fieldStyles } from './field.styles';
import { handleInputBlur } from './focus-marks';
import { normalizeInputValue, numberStepStart, runInputValidation, setInputValue } from './form-input-helpers';
import { iconButton, iconButtonStyles } from './icon-button';
import { renderReadonlyValue } from './readonly-value';
import { isParted, keyboardHints, mustUndo, readCopiedNumber, readingOf, refusesCharacter, typesDecimalComma } from './typing';
import { ZuxField } from './zux-field';
import { inputStyles } from './zux-form-input.styles';

/**
 * Bounds, steps and values may come as text or as numbers, since an attribute without a converter
 * arrives as text.
 */
type InputValue = string | number;
/**
 * The text and the state of the tick box. While `value` is true, `textOf` answers an empty text,
 * so the input stays blank whatever value the field holds.
 */
export interface CheckboxParams {
  header: string;
  value?: boolean;
}

/**
 * Icons that belong to a type and win over `iconPrefix`. Types that are missing here fall through
 * to it in `finalIconPrefix`.
 */
const ICONS: Record<string, string> = { email: 'email', password: 'password' };

/**
 * `localValue` holds what was typed at once, while the report to the outside waits in `pending`
 * for `debounce`. The other way round, a value set from outside goes through `onValueSet` to
 * `showValue`, which alone brings it into the native input after the first render. Code that
 * changes the native text must also call `count`, or the clear button, the reading and the
 * remaining characters no longer fit the text.
 */
@customElement('zux-form-input')
export class ZuxFormInput extends ZuxField<InputValue> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, inputStyles];
  static override watchers: Watchers<ZuxFormInput> = {
    ...ZuxField.watchers,
    initialCheckboxParams: (input) => input.onCheckboxParamsSet(),
  };

  /** Each setting counts, also with the same value: see `forceValueUpdate`. */
  @property({ hasChanged: () => true }) override value?: InputValue | null;
  @property() type: 'text' | 'email' | 'number' | 'password' = 'text';
  @property() placeholder?: string;
  /**
   * Set as a property, `.clearable=${false}`: a boolean attribute is true by being there, so it
   * could not switch off something that is on by default.
   */
  @property({ attribute: false }) clearable = true;
  @property({ attribute: false }) hasIconPrefix = true;
  @property({ attribute: 'icon-prefix' }) iconPrefix?: string;
  @property() iconSuffix?: string;
  @property() textSuffix?: string;
  @property({ attribute: false }) showPasswordToggle = true;
  @property({ type: Boolean }) focusOnRendered = false;
  @property({ reflect: true }) size = 'large';
  @property({ type: Number }) maxCharacters?: number;
  @property() min?: InputValue;
  @property() max?: InputValue;
  @property() step?: InputValue;
  /** Every typed character must match this pattern. */
  @property({ attribute: false }) regex?: string | RegExp;
  /** Milliseconds without typing after which a change is reported. */
  @property({ type: Number }) debounce = 0;
  @property({ type: Number }) factor?: number;
  @property({ type: Boolean }) useTranslate = false;
  @property({ attribute: false }) columnDefinition?: ColumnDefinition;
  /** Offers a tick box that says that the question does not apply. */
  @property({ attribute: false }) initialCheckboxParams: CheckboxParams | null = null;
  @property() tooltip?: string;
  @property() animation?: string;
  /** Shows `value` each time that it is set, also when it is the same as before. */
  @property({ type: Boolean }) forceValueUpdate = false;
  /** Only for the frame around the input, which shows the mark of required fields; the input itself shows none. */
  @property({ type: Boolean }) hideOptional = false;
  /** What browsers and password managers may fill in, such as "username". */
  @property() autocomplete?: string;
  @property() override autocapitalize = '';
  @property({ attribute: 'inputmode' }) override inputMode = '';
  @property({ attribute: 'enterkeyhint' }) override enterKeyHint = '';

  /**
   * A copy of its own, so that ticking the box does not change the object that the parent passed
   * in.
   */
  @state() private checkboxParams: CheckboxParams | null = null;
  @state() private isPasswordShown = false;
  /**
   * Kept by `count`. It decides about the clear button and tells `onBeforeInput` whether text
   * already stands there.
   */
  @state() private inputHasValue = false;
  @state() private remainingCharacters?: number;
  /**
   * A step of the running countdown; while it is set, it takes the place of the placeholder.
   */
  @state() private countedNumber?: number;
  /** How the field reads a number that may be meant otherwise. */
  @state() private reading = '';

  /**
   * The width at the last resize, so that a change of the height alone does not start the
   * countdown again.
   */
  private hostWidth = 0;
  /** The decimal point was typed as a comma, which is another sign in the user's language. */
  private mayPartThousands = false;
  /**
   * The point or comma typed last. The same sign twice in one number parts thousands; a different
   * one starts the decimals.
   */
  private lastSign = '';
  private wasPreviousKeyPressMinus = false;
  /** The report of what was typed since the last one. */
  private readonly pending = new DelayedTask();
  private resizing?: ResizeObserver;

  override get inputElement(): HTMLInputElement | null {
    return this.renderRoot?.querySelector('input') ?? null;
  }

  /** Steps the number up and resolves with the new one. */
  stepUp(): Promise<InputValue | null> {
    return this.stepBy('up');
  }

  stepDown(): Promise<InputValue | null> {
    return this.stepBy('down');
  }

  /**
   * The waiting report runs first, so that the base class finishes with the last typed text
   * already handed on.
   */
  override async finishInput(): Promise<void> {
    await this.pending.finish();
    await super.finishInput();
  }

  override clear(): void {
    super.clear();
    // Dropped, not finished: a report still waiting holds the old text and would bring it back
    // after the clearing.
    this.pending.drop();
    this.showValue();
  }

  override disconnectedCallback(): void {
    // Finished, not dropped, so that what was typed just before the removal is still reported.
    // Nothing waits for the result, as this callback can't hold up the removal.
    void this.pending.finish();
    super.disconnectedCallback();
    this.resizing?.disconnect();
    this.resizing = undefined;
  }

  protected override hostClasses() {
    return {
      'swiper-no-swiping': true,
      disabled: this.disabled,
      'has-invalid-format': this.type !== 'text',
      checked: this.checkboxParams?.value,
      'has-checkbox': this.checkboxParams ?? this.tooltip,
      'no-animation': animationsDisabled(),
    };
  }

  protected override componentWillLoad(): void | Promise<void> {
    super.componentWillLoad();
    // The copy must exist before the next line counts, because a ticked box makes `textOf` answer
    // an empty text.
    this.onCheckboxParamsSet();
    this.count(this.textOf(this.value));
  }

  protected override componentDidLoad(): void {
    if (!isEmptyValue(this.value) && this.externalValidators.length) void runInputValidation(this, this.value);
    if (isIOSDevice() && !isInForm(this)) enableKeyboardResize();
    if (this.focusOnRendered) void this.setFocus();
    this.animateNumber();
  }

  protected override updated(): void {
    // One observer is enough, though this runs after each update. An update can also end after the
    // removal from the page; without the check of `isConnected` it would start an observer that no
    // `disconnectedCallback` stops.
    if (this.animation && !this.resizing && this.isConnected) {
      this.resizing = observeResize(this, (_, width) => this.onResized(width));
    }
  }

  protected override onValueSet(value: unknown, old?: unknown): void {
    // Since `hasChanged` answers true for `value`, setting the same value gets here, too. Without
    // `forceValueUpdate` it ends here, and text that the user is typing stays untouched.
    if (value === old && !this.forceValueUpdate) return;
    super.onValueSet(value);
    this.showValue();
  }

  protected onCheckboxParamsSet(): void {
    this.checkboxParams = this.initialCheckboxParams && { ...this.initialCheckboxParams };
  }

  protected override renderReadonly() {
    return renderReadonlyValue(this.localValue, this);
  }

  protected override renderEditable() {
    const hints = keyboardHints(this);
    const { isNumber } = this;
    const prefix = this.hasIconPrefix && this.finalIconPrefix;
    // Either half may be empty; trimming then leaves the other one or an empty text, for which no
    // unit is drawn.
    const unit = `${this.reading} ${this.textSuffix ?? ''}`.trim();
    // The `guard` with an empty list writes the value only at the first render. Later renders,
    // which each typed character can cause, leave the native text alone, so "1.0" is not turned
    // into "1" under the user's hands; `showValue` does the later writing. The placeholder goes
    // while the box is ticked, and during a countdown it shows the counted number.
    return html`
      <div class="outer-container">
        <div class="input-container">
          ${
            prefix
              ? html`
                  <zux-icon class="prefix" name=${prefix} size="small"></zux-icon>
                `
              : nothing
          }
          <input
            type=${this.isPasswordShown ? 'text' : this.type}
            name=${this.name ?? nothing}
            placeholder=${this.checkboxParams?.value ? nothing : (this.countedNumber ?? translateKey(this.placeholder ?? ''))}
            ?disabled=${this.disabled}
            min=${(isNumber && this.min) ?? nothing}
            max=${(isNumber && this.max) ?? nothing}
            step=${(isNumber && this.step) || nothing}
            maxlength=${this.maxCharacters ?? nothing}
            .value=${guard([], () => this.textOf(this.localValue))}
            autocomplete=${this.autocomplete ?? nothing}
            autocapitalize=${hints.autocapitalize ?? nothing}
            autocorrect=${hints.autocorrect ?? nothing}
            spellcheck=${hints.spellcheck ?? nothing}
            inputmode=${hints.inputmode ?? nothing}
            enterkeyhint=${this.enterKeyHint || nothing}
            aria-label=${this.ariaLabel ?? (translateKey(this.placeholder ?? '') || nothing)}
            aria-description=${this.ariaDescription || nothing}
            aria-required=${this.required}
            aria-invalid=${this.showsError}
            aria-describedby="error"
            @beforeinput=${this.onBeforeInput}
            @input=${this.onInput}
            @keydown=${this.onKeyDown}
            @focus=${this.onFocus}
            @blur=${this.onBlur}
            @wheel=${isNumber ? this.onWheel : null}
          />
          ${
            unit
              ? html`
                  <span class="unit">${unit}</span>
                `
              : nothing
          }
          <span class="icon-suffix-focus">${this.renderSuffix()}</span>
          <zux-icon class="valid-icon" name="check" size="small"></zux-icon>
        </div>
        ${this.renderTooltip()} ${this.renderCheckbox()}
      </div>
    `;
  }

  private get finalIconPrefix(): string | undefined {
    // Numbers may choose their own icon, with "ranking" as the default. For e-mail addresses and
    // passwords the icon of the type wins instead.
    if (this.isNumber) return this.iconPrefix || 'ranking';
    return ICONS[this.type] ?? (this.iconPrefix === 'shorttext' ? 'align-left' : this.iconPrefix);
  }

  private renderSuffix() {
    const { isPasswordShown, disabled, remainingCharacters } = this;
    const clear = iconButton({
      icon: 'cross',
      label: translateKey('CLEAR'),
      cssClass: 'clear',
      skipped: true,
      action: () => this.onClear(),
    });
    const toggle = iconButton({
      icon: isPasswordShown ? 'hide' : 'show',
      label: translateKey('SHOWPASSWORD'),
      pressed: isPasswordShown,
      disabled,
      action: () => (this.isPasswordShown = !isPasswordShown),
    });
    // The clear button needs text to remove and an enabled field. Without a limit
    // `remainingCharacters` is undefined, which lit draws as nothing.
    return html`
      ${this.clearable && this.inputHasValue && !disabled ? clear : nothing}
      <span class="remaining">${remainingCharacters}</span>
      ${this.type === 'password' && this.showPasswordToggle ? toggle : nothing}
    `;
  }

  private renderTooltip() {
    if (!this.tooltip) return nothing;
    // The code of tooltips loads here, as few inputs have one.
    void loadElement('zux-tooltip');
    const text = translateKey(this.tooltip);
    return html`
      <zux-tooltip content=${text} placement="top-end" hoverable clickable>
        ${iconButton({ icon: 'help', label: text })}
      </zux-tooltip>
    `;
  }

  private renderCheckbox() {
    if (!this.checkboxParams) return nothing;
    const { header, value = false } = this.checkboxParams;
    // Ticking the box disables the whole field, so a ticked box must stay usable, or nobody could
    // untick it. In a field that was disabled otherwise, an unticked box is disabled as well.
    return html`
      <label class="not-applicable">
        <input type="checkbox" .checked=${value} ?disabled=${this.disabled && !value} @change=${this.onCheckboxToggled} />
        ${translateKey(header)}
      </label>
    `;
  }

  private get isNumber(): boolean {
    return this.type === 'number';
  }

  /** Refuses characters that the field does not take. Some keyboards can't be stopped here: see `onInput`. */
  private onBeforeInput(event: InputEvent): void {
    const { data } = event;
    // Keyboards of phones offer what was copied, and type it at once.
    const isWhole = event.inputType === 'insertFromPaste' || (event.cancelable && !/^-?\d*\.?\d*$/.test(data ?? ''));
    // Only for numbers. When `readCopiedNumber` gives a text, that text is inserted in place of
    // the copied one; otherwise the browser goes on as usual.
    const copied = this.isNumber && isWhole && readCopiedNumber(data ?? '');
    if (copied) {
      event.preventDefault();
      this.mayPartThousands = false;
      document.execCommand('insertText', false, copied);
    }
    if (copied || event.inputType !== 'insertText' || !data) return;
    // The typed character replaces the selected text. For inputs for numbers, only `getSelection` tells that text.
    const selected = String(getSelection() ?? '');
    // Browsers ignore `maxlength` on number inputs, so the limit is kept here. A selection makes
    // room, as the new character replaces it.
    const isFull = this.isNumber && this.remainingCharacters === 0 && !selected;
    // Tells whether other text will remain beside the new character: with "123" and "12" selected,
    // the "3" stays. A number input answers an empty `value` while it holds only a minus, so that
    // case is remembered from the last input event.
    const hasText = selected
      ? selected.length < (event.target as HTMLInputElement).value.length
      : this.inputHasValue || this.wasPreviousKeyPressMinus;
    if (isFull || refusesCharacter(this, data, hasText)) event.preventDefault();
    else if (this.isNumber && /[.,]/.test(data)) {
      const input = event.target as HTMLInputElement;
      // A second sign shows that the first one parted thousands. When "1.250" counts as parted and
      // a comma follows, the point is removed and a new one inserted: "1250.", ready for decimals.
      const wasParted = !selected && isParted(input.value);
      if (wasParted) input.value = input.value.replace('.', '');
      if (wasParted || data === ',') {
        event.preventDefault();
        document.execCommand('insertText', false, '.');
      }
      // Set after `execCommand`, whose input event runs `onInput` at once and would clear this
      // mark because of the inserted point. If "1.250.000" is typed, the second point equals
      // `lastSign`, so the mark is set, and `onInput` joins "1250.000" into "1250000" at the third
      // zero.
      this.mayPartThousands = wasParted ? data === this.lastSign : data === ',' && !typesDecimalComma();
      this.lastSign = data;
    }
  }

  private onInput(event: InputEvent): void {
    const input = event.target as HTMLInputElement;
    this.beginUse();
    this.wasPreviousKeyPressMinus = event.data === '-';
    // A point that the user typed as such is a decimal point, so the guess about thousands ends
    // with it.
    this.mayPartThousands &&= event.data !== '.';
    // In English, "99,90" and "0,125" are still meant as 99.90 and 0.125, but "1,250" as 1250.
    if (this.mayPartThousands && /[1-9]\d*\.\d{3}$/.test(input.value)) input.value = input.value.replace('.', '');
    // Undoes characters that `onBeforeInput` could not refuse.
    if (mustUndo(this, event)) input.value = this.textOf(this.localValue);
    // While only a minus stands there, it is no number yet.
    else if (this.isNumber && !input.value && (event.data === '-' || input.validity.badInput)) return;
    // The browser cuts only texts by itself, once their words are complete.
    if (this.isNumber && input.value.length > (this.maxCharacters || Infinity))
      input.value = input.value.slice(0, this.maxCharacters);
    // Comes before the return below, because the text can change while the value stays the same,
    // as from "1" to "1.0".
    this.count(input.value);
    const value = normalizeInputValue(input.value, this.type) as InputValue | null;
    const last = this.localValue;
    // Different forms of empty, such as null and an empty text, count as the same and are not
    // reported.
    if (value === last || (isEmptyValue(value) && isEmptyValue(last))) return;
    // From null to "a", or from "a" to an empty text, counts as written; from 5 to null does not,
    // and `report` then gets `keepProperty` as true.
    const isWritten =
      last === null || last === undefined ? Boolean(value) : Boolean(last) && (!isEmptyValue(value) || value === '');
    this.report(value, !isWritten);
  }

  private count(text: string): void {
    this.inputHasValue = text !== '';
    this.reading = this.isNumber ? readingOf(text) : '';
    // With a limit of 10 and 4 characters, 6 remain. A text that was set longer than the limit
    // gives 0, not a negative number. A limit of 0 counts as none.
    this.remainingCharacters = this.maxCharacters ? Math.max(0, this.maxCharacters - text.length) : undefined;
  }

  private report(value: InputValue | null, keepProperty = false): void {
    // Set before the delay, so that the next input event compares with the latest text, not with
    // the last reported one.
    this.localValue = value;
    this.pending.put(async () => {
      this.hasNews = false;
      // `validityChanged` waits for this, so that listeners read the validity that belongs to the
      // new value.
      await setInputValue(value, this, false, true, keepProperty);
      this.emit('validityChanged', this.validity);
    }, this.debounce);
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Enter') {
      // Where Enter closes a dialog, the focus goes back to a button, which the same key press would then click.
      event.preventDefault();
      const enter = (): void => {
        this.endUse();
        this.emit('enterPressed', true);
      };
      // The value is reported before the event, so that listeners find it as it was typed.
      if (this.pending.isWaiting) void this.pending.finish().then(enter);
      else enter();
    }
    // Only told, not prevented: the browser still moves the focus on.
    if (event.key === 'Tab') this.emit('tabPressed', true);
  }

  protected override onBlur(event: FocusEvent): void {
    // Leaving the field ends the wait of `debounce`, so listeners need not wait for the rest of
    // it.
    void this.pending.finish();
    this.endUse();
    // Removes a text that is no number, so that the field shows the value that it has.
    if (this.inputElement?.validity.badInput) this.showValue(true);
    handleInputBlur(event, this, undefined, this.type, this.uiValidation);
  }

  /**
   * Browsers may step a focused number input when the wheel turns over it. Giving up the focus
   * keeps the number while the page scrolls. The listener prevents nothing, so it is passive and
   * does not hold up scrolling.
   */
  @eventOptions({ passive: true })
  private onWheel(): void {
    if (isWebHost(this)) this.inputElement?.blur();
  }

  private onClear(): void {
    // Listeners can prevent this event; then the text stays and nothing is reported.
    if (this.emit('iconClicked').defaultPrevented) return;
    const value = normalizeInputValue('', this.type) as InputValue | null;
    // Must come before `report`, as `clear` drops the waiting report and would take the new one
    // with it.
    this.clear();
    this.report(value);
    this.inputElement?.focus();
    this.beginUse();
  }

  private onCheckboxToggled(event: Event): void {
    // The change of the box is not a change of the text; listeners get `checkboxClicked` instead.
    event.stopPropagation();
    const { checked } = event.target as HTMLInputElement;
    this.disabled = checked;
    // A new object, as lit would not notice a change inside the old one. It also has to be set
    // before the clearing and reporting, which read it through `textOf`.
    this.checkboxParams = { header: '', ...this.checkboxParams, value: checked };
    this.clear();
    this.emit('checkboxClicked', checked);
    // The marker becomes the value, yet the input stays blank while the box is ticked. Unticking
    // reports null and does not bring back the earlier text.
    this.report(checked ? NOT_APPLICABLE : null);
  }

  private async stepBy(direction: 'up' | 'down'): Promise<InputValue | null> {
    // Waits until `min`, `max` and `step` have reached the native input, because its own stepping
    // follows those attributes.
    await this.updateComplete;
    const input = this.inputElement;
    if (!input || !this.isNumber) return this.value ?? null;
    if (input.value) input[direction === 'up' ? 'stepUp' : 'stepDown']();
    else {
      // The bounds may be texts: "3" becomes 3, and an empty bound becomes undefined, not 0. An
      // empty input has nothing to step from, so `numberStepStart` chooses its first number.
      const [min, max] = [this.min, this.max].map((bound) => (isEmptyValue(bound) ? undefined : Number(bound)));
      input.value = String(numberStepStart(min, max, direction));
    }
    this.count(input.value);
    // Goes past `report` and its delay: the caller gets the new number from the promise.
    this.value = this.localValue = normalizeInputValue(input.value, this.type) as InputValue | null;
    return this.value;
  }

  private textOf(value: unknown): string {
    return isEmptyValue(value) || this.checkboxParams?.value ? '' : String(value);
  }

  /** Writes the value into the native input, unless it says the same in another form, such as "1.0". */
  private showValue(always = false): void {
    const text = this.textOf(this.localValue);
    this.count(text);
    const input = this.inputElement;
    if (!input) return;
    // "1.0" and "1" are the same number, so the typed form stays and the user can go on to "1.05".
    // `always` is for text that is no number: the native `value` is then empty and would look
    // equal to an empty field, leaving the wrong text in sight.
    const stands = this.isNumber && input.value && text ? Number(input.value) === Number(text) : input.value === text;
    if (always || !stands) input.value = text;
  }

  private onResized(width: number): void {
    if (width === this.hostWidth) return;
    this.hostWidth = width;
    this.animateNumber();
  }

  /** Runs the number in the placeholder down to its final value. */
  private animateNumber(): void {
    // Takes the number at the start: "12 answers" counts down to 12. A placeholder that starts
    // with a word gives NaN and stays as it is.
    const end = parseInt(translateKey(this.placeholder ?? ''));
    if (this.animation === 'placeholderCountdown' && !Number.isNaN(end))
      countDown(end, (number) => (this.countedNumber = number));
  }

  protected override messageParams(): TextParams {
    return { min: this.min, max: this.max, step: this.step };
  }

  protected override invalidText(): string {
    // A message set from outside wins, and an empty field needs the general text, as hints about
    // range or format would not tell that an answer is missing.
    if (this.invalidMessage || isEmptyValue(this.localValue)) return super.invalidText();
    if (this.isNumber) return numberInstructions(this.min, this.max);
    return this.type === 'email' ? translateKey('EMAILFORMAT') : super.invalidText();
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-input': Raising<
      ZuxFormInput,
      {
        inputChanged: InputValue | null;
      }
    >;
  }
}

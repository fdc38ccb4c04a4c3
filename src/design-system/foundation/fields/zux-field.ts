/**
 * The base of every form field: its value and rules, the events `inputChanged`, `validityChanged`, `inputFocused` and
 * `inputBlurred`, and the line that says what is wrong. A field draws itself in `renderEditable` and `renderReadonly`.
 */
import { html, nothing } from 'lit';
import { property, query, state } from 'lit/decorators.js';
import '../components/zux-icon';
import { isEmptyValue } from '@helpers/objects';
import { type TextParams, translateKey } from '@helpers/texts';
import { ZuxElement, type Watchers } from '../zux-element';
import type { FieldComponent, UiValidation } from './field-component';
import type { ExternalValidator, Validator, ValidatorDescriptor } from './field-validators';
import { untilAnswered } from '../overlays/leaving';
import { clearGoodMark, handleInputBlur, handleInputFocus } from './focus-marks';
import { isReporting, lastReportOf, runInputValidation, setInputValue, setValidator } from './form-input-helpers';

/** What a field reports about itself. From whatever stands inside it, such as a player, these events do not leave it. */
const OWN_EVENTS = [
  'inputChanged',
  'inputFocused',
  'inputBlurred',
  'validityChanged',
  'enterPressed',
  'tabPressed',
  'iconClicked',
  'checkboxClicked',
];

export abstract class ZuxField<Value = unknown> extends ZuxElement implements FieldComponent {
  static override shadowRootOptions = { ...ZuxElement.shadowRootOptions, delegatesFocus: true };
  static override watchers: Watchers<ZuxField> = {
    value: (field, value, old) => {
      field.hasNews = field.isInUse && !field.isFixed && value !== field.localValue;
      if (!field.hasNews) field.onValueSet(value, old);
    },
    validators: (field) => field.prepareValidation(),
    externalValidators: (field) => field.prepareValidation(),
    required: (field) => field.prepareValidation(),
    validity: (field) => field.onValidityChanged(),
  };

  @property() value?: Value | null;
  /** The name by which other fields of the form find this one. */
  @property() name?: string;
  @property({ type: Boolean }) readonly = false;
  @property({ type: Boolean }) required = false;
  @property({ type: Boolean, reflect: true }) disabled = false;
  @property({ attribute: false }) validators: ValidatorDescriptor[] = [];
  @property({ attribute: false }) externalValidators: ExternalValidator[] = [];
  @property({ attribute: false }) uiValidation: UiValidation = { valid: true, invalid: true };
  /** The field shows an earlier answer. */
  @property({ type: Boolean }) isHistory = false;
  /** Shows at once that the value is wrong, as after an attempt to go on; a right value ends it. */
  @property({ type: Boolean, reflect: true }) invalid = false;
  /** The text key of the message for a wrong value, in place of the usual one. */
  @property() invalidMessage?: string;
  @property({ attribute: 'aria-label' }) override ariaLabel: string | null = null;
  @property({ attribute: 'aria-description' }) override ariaDescription: string | null = null;
  @state() validity?: boolean | null;

  /** A field marked as "text" gets no mark for a right or wrong value when the user leaves it. */
  protected markedAs = 'text';
  protected isAsking = false;
  /** Somebody is typing. Until he has finished, the field takes nothing from its owner. */
  private isInUse = false;
  /** The owner has set another value meanwhile, and nothing was typed since. */
  protected hasNews = false;
  _validator?: Validator;
  localValue?: unknown = undefined;
  @query('.input-container') inputContainer?: HTMLElement | null;

  /** The element that takes the focus. */
  get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector<HTMLElement>('input, textarea, [contenteditable], button') ?? null;
  }

  async setFocus(): Promise<void> {
    await this.updateComplete;
    this.inputElement?.focus();
  }

  /**
   * Resolves when everything that the user has entered is reported: also what waits for a pause in typing or for a check,
   * and what he chose in a dialog that is just closing.
   */
  async finishInput(): Promise<void> {
    if (this.isAsking) await untilAnswered();
    await lastReportOf(this);
  }

  /** Empties the field without reporting it, also while somebody types. */
  clear(): void {
    this.isInUse = this.hasNews = false;
    this.value = null;
    this.localValue = null;
  }

  /** Checks the current value and shows what is wrong. */
  async check(): Promise<boolean> {
    await this.updateComplete;
    const valid = (await runInputValidation(this, this.localValue, true)) !== false;
    this.invalid = !valid;
    return valid;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.endUse();
  }

  /** Called with each change that the user types. */
  protected beginUse(): void {
    this.isInUse = this.matches(':focus-within');
    this.hasNews = false;
  }

  protected endUse(): void {
    const { hasNews } = this;
    this.isInUse = this.hasNews = false;
    if (hasNews) this.onValueSet(this.value, this.localValue);
  }

  protected override createRenderRoot(): HTMLElement | DocumentFragment {
    const root = super.createRenderRoot();
    for (const name of OWN_EVENTS) root.addEventListener(name, (event) => event.stopPropagation());
    return root;
  }

  protected override componentWillLoad(): void | Promise<void> {
    this.localValue = this.value;
    this.prepareValidation();
  }

  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    if (changed.has('name')) this.toggleName();
  }

  protected prepareValidation(): void {
    setValidator(this);
    // An empty field that is not required any more is not wrong any more.
    if (this.validity === false && !this.required && isEmptyValue(this.localValue))
      void runInputValidation(this, this.localValue);
  }

  protected onValueSet(value: unknown, _old?: unknown): void {
    const isNews = value !== this.localValue && !isReporting(this);
    this.localValue = value;
    // The application has set another value, which may be right.
    if (isNews && this.validity === false) void runInputValidation(this, value);
    if (isEmptyValue(value)) clearGoodMark(this);
  }

  protected onValidityChanged(): void {
    if (this.validity) this.invalid = false;
  }

  /** Takes what the user entered. */
  protected setValue(value: Value | null): Promise<void> {
    return setInputValue(value, this);
  }

  protected onFocus(): void {
    if (this.isAsking) return;
    this.emit('inputFocused');
    handleInputFocus(this);
  }

  protected onBlur(event: Event): void {
    if (this.isAsking) return;
    this.endUse();
    handleInputBlur(event, this, undefined, this.markedAs, this.uiValidation);
  }

  /** Lets the user answer in a dialog of the field, which takes the focus but does not end the work on the field. */
  protected async askInDialog<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    this.isAsking = true;
    try {
      return await ask();
    } finally {
      this.isAsking = false;
      if (!this.matches(':focus-within')) this.onBlur(new Event('blur'));
    }
  }

  protected get isFixed(): boolean {
    return this.readonly || this.isHistory;
  }

  protected get showsError(): boolean {
    return this.invalid || (this.validity === false && Boolean(this.inputContainer?.classList.contains('invalid')));
  }

  protected override render(): unknown {
    return this.isFixed ? this.renderReadonly() : [this.renderEditable(), this.renderInvalidMessage()];
  }

  protected abstract renderEditable(): unknown;
  protected abstract renderReadonly(): unknown;

  protected renderInvalidMessage() {
    const text = this.showsError ? this.invalidText() : '';
    return html`
      <div id="error" class="invalid-message" role="alert" ?hidden=${!text}>
        ${
          text
            ? html`
                <zux-icon name="error" size="small"></zux-icon>
                ${text}
              `
            : nothing
        }
      </div>
    `;
  }

  protected invalidText(): string {
    if (this.invalidMessage) return translateKey(this.invalidMessage, this.messageParams());
    return translateKey(isEmptyValue(this.localValue) ? 'FIELDNEEDED' : 'INCORRECTFORMAT');
  }

  /** Values that messages about wrong input may contain. */
  protected messageParams(): TextParams {
    return {};
  }

  private toggleName(): void {
    if (this.name) this.setAttribute('attr-name', `f-${this.name}`);
    else this.removeAttribute('attr-name');
  }
}

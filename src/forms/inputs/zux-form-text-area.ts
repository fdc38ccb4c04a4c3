/** Several lines to type into: long answers, comments, remarks. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { guard } from 'lit/directives/guard.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { setInputValue } from '@design-system/foundation/fields/form-input-helpers';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isIOSDevice } from '@design-system/foundation/helpers/device';
import { hostBridge } from '@design-system/foundation/helpers/host-bridge';
import { disableKeyboardResize, enableKeyboardResize, isInForm } from '@design-system/foundation/helpers/keyboard';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

@customElement('zux-form-text-area')
export class ZuxFormTextArea extends ZuxField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      textarea.input-container {
        display: block;
        width: 100%;
        max-width: 100%;
        padding-block: calc((var(--field-height) - 1.5em) / 2 - var(--border-width-01));
        font: inherit;
        color: inherit;
        caret-color: var(--app-color);
        outline: none;
      }
      textarea::placeholder {
        color: var(--ink-soft);
        opacity: 1;
      }
      p {
        white-space: pre-wrap;
      }
    `,
  ];

  @property() placeholder?: string;
  @property({ attribute: false }) validateInput = true;
  @property({ type: Number }) initialRows = 2;
  /** Fits the rows to the text that is there at the start. */
  @property({ type: Boolean }) autoInitialRows = false;
  @property() resizable = 'both';
  @property({ type: Boolean }) disableEnter = false;
  @property({ type: Boolean }) disableTab = false;
  @property({ type: Boolean }) focusOnRendered = false;
  @property({ type: Boolean }) scrollIntoViewOnFocus = false;
  @property({ type: Number }) inputTabIndex?: number;
  @property({ type: Number }) maxCharacters?: number;
  @property({ reflect: true }) size = 'large';

  private wasResizeOff = false;

  override get inputElement(): HTMLTextAreaElement | null {
    return this.renderRoot?.querySelector('textarea') ?? null;
  }

  async setBlur(): Promise<void> {
    this.inputElement?.blur();
  }

  async resetValue(): Promise<void> {
    this.clear();
    if (this.inputElement) this.inputElement.rows = this.initialRows;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    if (this.wasResizeOff) disableKeyboardResize();
  }

  protected override componentDidLoad(): void {
    if (isIOSDevice() && !isInForm(this)) {
      this.wasResizeOff = hostBridge().isKeyboardResizeModeInactive?.() ?? false;
      enableKeyboardResize();
    }
    if (this.autoInitialRows) this.fitRows();
    if (this.focusOnRendered) void this.setFocus();
  }

  private fitRows(): void {
    const box = this.inputElement;
    if (!box) return;
    box.rows = 1;
    const { lineHeight, paddingTop, paddingBottom } = getComputedStyle(box);
    const height = box.scrollHeight - parseFloat(paddingTop) - parseFloat(paddingBottom);
    box.rows = Math.max(1, Math.round(height / parseFloat(lineHeight)));
  }

  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    const box = this.inputElement;
    if (box && box.value !== (this.localValue ?? '')) box.value = String(this.localValue ?? '');
  }

  protected override renderReadonly() {
    return html`
      <p>${this.localValue ?? ''}</p>
    `;
  }

  protected override renderEditable() {
    return html`
      <textarea
        class="input-container"
        name=${this.name ?? nothing}
        rows=${this.initialRows}
        .value=${guard([], () => String(this.localValue ?? ''))}
        placeholder=${translateKey(this.placeholder ?? '')}
        maxlength=${this.maxCharacters ?? nothing}
        tabindex=${this.inputTabIndex ?? nothing}
        style=${this.resizable === 'both' ? nothing : `resize:${this.resizable}`}
        ?disabled=${this.disabled}
        aria-label=${this.ariaLabel ?? (translateKey(this.placeholder ?? '') || nothing)}
        aria-required=${this.required}
        aria-invalid=${this.showsError}
        aria-describedby="error"
        @input=${this.onInput}
        @keydown=${this.onKeyDown}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      ></textarea>
    `;
  }

  protected override onFocus(): void {
    super.onFocus();
    if (this.scrollIntoViewOnFocus) this.scrollIntoView({ block: 'nearest' });
  }

  private onInput(): void {
    void setInputValue(this.inputElement?.value ?? '', this, false, this.validateInput);
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.isComposing) return;
    if (event.key === 'Enter') {
      if (this.disableEnter) event.preventDefault();
      this.emit('enterPressed', true);
    }
    if (event.key === 'Tab') {
      if (this.disableTab) event.preventDefault();
      this.emit('tabPressed', true);
    }
  }
}

/** Several lines to type into: long answers, comments, remarks. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { guard } from 'lit/directives/guard.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-icon';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { setInputValue } from '@design-system/foundation/fields/form-input-helpers';
import { iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isIOSDevice } from '@design-system/foundation/helpers/device';
import { closestElement } from '@design-system/foundation/helpers/dom';
import { hostBridge, sendHostRequest } from '@design-system/foundation/helpers/host-bridge';
import { disableKeyboardResize, enableKeyboardResize, isInForm } from '@design-system/foundation/helpers/keyboard';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

interface InlineAction {
  text: string;
  icon: string;
  iconColor?: string;
  handler?: (event: Event) => unknown;
}

const COUNT_PAUSE = 2000;

@customElement('zux-form-text-area')
export class ZuxFormTextArea extends ZuxField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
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
      .box {
        position: relative;
      }
      .box:has(.actions) textarea {
        padding-inline-end: 3rem;
      }
      .actions {
        position: absolute;
        top: 0;
        inset-inline-end: var(--spacing-16);
        display: grid;
        gap: var(--spacing-16);
        padding-block: calc((var(--field-height) - 1rem) / 2);
      }
      .segments {
        margin-top: var(--spacing-04);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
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

  /** Icons at the end of the box that do something with the text. */
  @property({ attribute: false }) inlineActions?: InlineAction[];
  /** Tells how many text messages the text takes. */
  @property({ type: Boolean }) displaySegmentsCount = false;
  @state() private segmentsCount?: number;

  private readonly counting = new DelayedTask();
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
    this.counting.drop();
    if (this.wasResizeOff) disableKeyboardResize();
  }

  protected override componentDidLoad(): void {
    void this.countSegments();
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

  protected override hostClasses() {
    return { 'swiper-no-swiping': true, 'inline-actions': Boolean(this.inlineActions?.length) };
  }

  protected override renderEditable() {
    return html`
      <div class="box">${this.renderBox()} ${this.inlineActions?.length ? this.renderActions(this.inlineActions) : nothing}</div>
      ${
        this.displaySegmentsCount && this.segmentsCount !== undefined
          ? html`
              <div class="segments">
                ${translateKey('SEGMENTSCOUNT', { smart_count: this.segmentsCount, n: this.segmentsCount })}
              </div>
            `
          : nothing
      }
    `;
  }

  private renderActions(actions: InlineAction[]) {
    // Few boxes have some.
    void loadElement('zux-tooltip');
    return html`
      <div class="actions">
        ${actions.map(
          ({ text, icon, iconColor, handler }) => html`
            <zux-tooltip content=${translateKey(text)} placement="top" hoverable>
              <button type="button" aria-label=${translateKey(text)} ?disabled=${this.disabled} @click=${handler}>
                <zux-icon name=${icon} size="small" color=${iconColor ?? nothing}></zux-icon>
              </button>
            </zux-tooltip>
          `,
        )}
      </div>
    `;
  }

  /** The application counts; what it needs of the form around the box goes along. */
  private async countSegments(): Promise<void> {
    const form = closestElement<HTMLElement & { getData?(): Promise<object> }>(this, 'zux-form-dynamic');
    if (!this.displaySegmentsCount || !form?.getData) return;
    const params = { value: this.localValue, data: await form.getData() };
    const count = await sendHostRequest<number>({ type: 'sms-segments-count', params }).catch(() => undefined);
    if (typeof count === 'number') this.segmentsCount = count;
  }

  private renderBox() {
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
    if (this.displaySegmentsCount) this.counting.put(() => this.countSegments(), COUNT_PAUSE);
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

/** Yes, no, or not answered yet: a question of a form, and the mark of a chosen row or card. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { loadElement } from '../../element-registry';
import '../components/zux-icon';
import { isWebHost } from '@helpers/device';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../theme/base-styles';
import { css } from '../theme/css';
import { fieldStyles } from './field.styles';
import { setInputValue } from './form-input-helpers';
import { iconButton, iconButtonStyles } from './icon-button';
import { markStyles } from './mark.styles';
import { switchStyles } from './switch.styles';
import { ZuxField } from './zux-field';

@customElement('zux-form-checkbox')
export class ZuxFormCheckbox extends ZuxField<boolean> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    markStyles,
    switchStyles,
    css`
      :host([size='small']) .mark {
        width: 1rem;
        height: 1rem;
      }
      .bounce {
        animation: bounce calc(var(--motion) * 0.3s) var(--ease-out-back);
      }
      @keyframes bounce {
        from {
          transform: scale(0.6);
        }
      }
      /* For marks on pictures, which may have any colour. */
      .mark.form-choice {
        box-shadow: 0 0 0 2px var(--surface);
      }
      .no {
        padding: var(--spacing-04) var(--spacing-12-deprecated);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-24);
        background: var(--surface);
        font-size: var(--font-size-14);
      }
      .no[aria-pressed='true'] {
        border-color: var(--chosen, var(--app-color));
        background: color-mix(in srgb, var(--chosen, var(--app-color)) var(--tint), var(--surface));
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
      .unanswered {
        opacity: 0.5;
      }
      [aria-required='true']:has(+ .no) .header::after {
        content: ' *' / '';
        color: var(--danger);
      }
    `,
  ];

  /** Setting the same value again counts as a change: this is how the page refuses what the user has ticked. */
  @property({ hasChanged: () => true }) override value?: boolean | null;
  @property() type: 'normal' | 'line' = 'normal';
  @property({ reflect: true }) size = 'large';
  @property({ attribute: false }) animated = true;
  /** The text beside the box: a text key, or what users wrote. */
  @property({ reflect: true }) header?: string;
  @property() help?: string;
  /** In a question, an empty box is no answer yet, so a button beside it says "No". */
  @property({ type: Boolean }) offersNo = false;
  /** The box stands within a tile of a choice. */
  @property({ type: Boolean }) isFormChoice = false;
  /** The Tab key passes the box by, since keys tick the row around it. */
  @property({ type: Boolean }) skipped = false;

  /** Changes yes to no or no to yes, and reports it. */
  async toggleValue(): Promise<void> {
    await this.answer(!this.localValue);
  }

  async setUnchecked(): Promise<void> {
    if (this.localValue !== false) await this.answer(false);
  }

  /** Resolves with false when the box was ticked before. */
  async setChecked(): Promise<boolean> {
    if (this.localValue === true) return false;
    await this.answer(true);
    return true;
  }

  protected override hostClasses() {
    return { checked: this.localValue === true, line: this.type === 'line' };
  }

  protected override renderEditable() {
    const isOn = this.localValue === true;
    const mark = ['mark', isOn && 'on', isOn && this.animated && 'bounce', this.isFormChoice && 'form-choice'];
    return html`
      <div class="input-container">
        <button
          type="button"
          class="control"
          role="checkbox"
          tabindex=${this.skipped ? -1 : nothing}
          aria-checked=${isOn}
          aria-label=${this.header ? nothing : (this.ariaLabel ?? nothing)}
          aria-description=${this.ariaDescription || nothing}
          aria-required=${this.required}
          aria-invalid=${this.showsError}
          aria-describedby="error"
          ?disabled=${this.disabled}
          @click=${this.toggleValue}
          @focus=${this.onFocus}
          @blur=${this.onBlur}
        >
          <span class=${mark.filter(Boolean).join(' ')}></span>
          ${this.renderHeader()}
        </button>
        ${this.offersNo ? this.renderNo() : nothing} ${this.renderHelp()}
      </div>
    `;
  }

  private renderNo() {
    return html`
      <button
        type="button"
        class="no"
        aria-pressed=${this.localValue === false}
        ?disabled=${this.disabled}
        @click=${this.setUnchecked}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      >
        ${translateKey('ZUVEXANO')}
      </button>
    `;
  }

  protected override renderReadonly() {
    const [icon, color, text] =
      this.localValue === true
        ? ['check', 'app-color', 'ZUVEXAYES']
        : this.localValue === false
          ? ['cross', 'danger', 'ZUVEXANO']
          : ['circle', 'stable', 'NOTANSWERED'];
    return html`
      <div class="input-container">
        <zux-icon
          class=${this.localValue === undefined || this.localValue === null ? 'disabled unanswered' : ''}
          name=${icon}
          color=${color}
          size=${this.size === 'large' ? 'medium' : 'small'}
          role="img"
          aria-label=${translateKey(text)}
        ></zux-icon>
        ${this.renderHeader()}
      </div>
    `;
  }

  private renderHeader() {
    if (!this.header) return nothing;
    return html`
      <span class="header">${translateStoredText(translateKey(this.header))}</span>
    `;
  }

  private renderHelp() {
    if (!this.help || this.type !== 'line') return nothing;
    // The code of tooltips loads here, as few boxes have one.
    void loadElement('zux-tooltip');
    const text = translateKey(this.help);
    return html`
      <zux-tooltip content=${text} placement="top-end" hoverable clickable>
        ${iconButton({ icon: 'help', label: text, size: isWebHost(this) ? 'small' : 'medium' })}
      </zux-tooltip>
    `;
  }

  private async answer(value: boolean): Promise<void> {
    const report = setInputValue(value, this, false, true, true);
    this.requestUpdate();
    await report;
  }
}

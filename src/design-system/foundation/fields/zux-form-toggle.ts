/** A switch that takes effect at once. */
import type { Raising } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../theme/base-styles';
import { css } from '../theme/css';
import { fieldStyles } from './field.styles';
import { switchStyles } from './switch.styles';
import { ZuxField } from './zux-field';

/**
 * The stored value and the look of the switch are two things: `isOn` derives the look from
 * `localValue` and `isReversed`, and both ways of rendering use it. A click changes the value,
 * from which the look follows.
 */
@customElement('zux-form-toggle')
export class ZuxFormToggle extends ZuxField<boolean> {
  /**
   * The thumb is the `::before` of the track and moves by its margin: 100% is the inner width of
   * the track, less the room for the thumb. The smaller sizes change the track, so they need a
   * distance of their own. `margin-inline-start` also fits languages written from right to left.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    switchStyles,
    css`
      .track {
        flex: none;
        width: 2.5rem;
        height: 1.5rem;
        padding: var(--spacing-02);
        border-radius: 1rem;
        background: var(--stable);
        /* High contrast draws all lines, but no backgrounds. */
        outline: 1px solid transparent;
        outline-offset: -1px;
        transition: background calc(var(--motion) * 0.15s);
      }
      .track::before {
        content: '';
        display: block;
        height: 100%;
        aspect-ratio: 1;
        border: 0.5rem solid var(--light);
        border-radius: 50%;
        background: var(--light);
        transition: margin calc(var(--motion) * 0.15s);
      }
      .on > .track {
        background: var(--app-color);
      }
      .on > .track::before {
        margin-inline-start: calc(100% - 1.25rem);
      }
      :host(:is([size='medium'], [size='small'])) .track {
        width: 2rem;
        height: 1.25rem;
      }
      :host(:is([size='medium'], [size='small'])) .on > .track::before {
        margin-inline-start: calc(100% - 1rem);
      }
      /* The switch stands at the end of the line, where the thumb is. */
      :host([header]) .control {
        flex-direction: row-reverse;
        justify-content: space-between;
      }
    `,
  ];

  /**
   * Reflected like `header`, because the styles select the host by both attributes.
   */
  @property({ reflect: true }) size = 'large';
  /** The text beside the switch: a text key, or what users wrote. */
  @property({ reflect: true }) header?: string;
  /** For values that forbid something: the switch is on while the value is false. */
  @property({ type: Boolean }) isReversed = false;

  private get isOn(): boolean {
    // Only true itself counts as true, so null is like false: off normally, on when reversed. With
    // `isReversed`, false gives on and true gives off.
    return (this.localValue === true) !== this.isReversed;
  }

  protected override renderEditable() {
    const { isOn } = this;
    // A click flips the stored value, not the look, so it needs no case for `isReversed`: a
    // reversed switch with false is on, and a click stores true, which turns it off. A missing
    // value becomes true at the first click. With a header the `aria-label` is left out, as it
    // would replace the visible text as the name of the button.
    return html`
      <div class="input-container">
        <button
          type="button"
          class="control ${isOn ? 'on' : ''}"
          role="switch"
          aria-checked=${isOn}
          aria-label=${this.header ? nothing : (this.ariaLabel ?? nothing)}
          aria-description=${this.ariaDescription || nothing}
          aria-describedby="error"
          ?disabled=${this.disabled}
          @click=${() => this.setValue(this.localValue !== true)}
          @focus=${this.onFocus}
          @blur=${this.onBlur}
        >
          ${this.renderContent()}
        </button>
      </div>
    `;
  }

  protected override renderReadonly() {
    const { isOn } = this;
    // A span in place of the button, so that it takes neither focus nor clicks, while the classes
    // keep the look the same.
    return html`
      <div class="input-container">
        <span class="control ${isOn ? 'on' : ''}" role="switch" aria-checked=${isOn} aria-readonly="true">
          ${this.renderContent()}
        </span>
      </div>
    `;
  }

  private renderContent() {
    // The header may be a key or a text that users wrote, so it passes through both translations.
    // Without one, only the track is drawn.
    const header = this.header && translateStoredText(translateKey(this.header));
    return [
      html`
        <span class="track"></span>
      `,
      header
        ? html`
            <span class="header">${header}</span>
          `
        : nothing,
    ];
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-toggle': Raising<
      ZuxFormToggle,
      {
        inputChanged: boolean;
      }
    >;
  }
}

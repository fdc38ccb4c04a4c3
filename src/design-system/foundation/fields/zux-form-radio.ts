/** A few options of which one is chosen. Their labels are children in the slots "0", "1", …, or the texts of the options. */
import type { Given, Raising } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { isEmptyValue } from '@helpers/objects';
import { baseStyles } from '../theme/base-styles';
import { colorValue } from '../theme/color-value';
import { css } from '../theme/css';
import { storedValueOf, titleOfChoice } from './choices';
import { ZuxCompositeField } from './composite-field';
import { fieldStyles } from './field.styles';
import { markStyles } from './mark.styles';

/**
 * What is chosen is kept as the stored value of an option, not as its position. Each render looks
 * the position up again with `chosenIndex`, so the options may change their order without changing
 * the answer.
 */
@customElement('zux-form-radio')
export class ZuxFormRadio extends ZuxCompositeField {
  /**
   * The native inputs are invisible but not removed, so they still take focus and arrow keys. The
   * mark behind each one draws the choice and the focus ring, which is why it must directly follow
   * its input.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    markStyles,
    css`
      .input-container {
        flex-wrap: wrap;
        gap: 0 var(--spacing-24);
        min-height: 0;
        padding: 0;
        border: 0;
        background: none !important;
        box-shadow: none !important;
      }
      :host([flow='column']) .input-container {
        flex-direction: column;
        align-items: stretch;
      }
      label {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: 2.5rem;
        min-width: 0;
        cursor: pointer;
        -webkit-tap-highlight-color: transparent;
      }
      :host(:is([size='medium'], [size='small']).web) label {
        min-height: var(--spacing-32);
      }
      :host([disabled]) label {
        cursor: default;
        opacity: 0.5;
      }
      input {
        position: absolute;
        opacity: 0;
      }
      input:focus-visible + .mark {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
      .tag {
        display: inline-block;
        padding: var(--spacing-02) var(--spacing-08);
        border-radius: var(--border-radius-04);
        background: var(--sunken);
      }
    `,
  ];

  @property({ attribute: false }) options: readonly unknown[] = [];
  @property() color = 'app-color';
  @property({ reflect: true }) size = 'medium';
  /**
   * Reflected, because the styles for a column select the host by this attribute.
   */
  @property({ reflect: true }) flow: 'row' | 'column' = 'row';
  @property({ type: Boolean }) useTranslate = false;

  protected override componentWillLoad(): void {
    // A value that is none of the options can't be shown. The stored answer stays until the user gives another one.
    if (this.chosenIndex(this.value) < 0) this.value = null;
    // Runs after the check above, so that the base class starts from the corrected value.
    super.componentWillLoad();
  }

  protected override renderEditable() {
    const chosen = this.chosenIndex(this.localValue);
    const color = colorValue(this.color);
    // The shared `name` makes the browser treat the inputs as one group. Groups end at the shadow
    // root, so two fields that both fall back to "options" don't disturb each other.
    return html`
      <div
        class="input-container"
        role="radiogroup"
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
        aria-required=${this.required}
        aria-invalid=${this.showsError}
        aria-describedby="error"
      >
        ${this.options.map(
          (option, index) => html`
            <label>
              <input
                type="radio"
                name=${this.name || 'options'}
                value=${String(storedValueOf(option))}
                .checked=${index === chosen}
                ?disabled=${this.disabled}
                ?required=${this.required}
                @change=${() => this.setValue(storedValueOf(option))}
              />
              <span class="mark round ${index === chosen ? 'on' : ''}" style=${color ? `--chosen:${color}` : nothing}></span>
              ${this.renderLabel(index)}
            </label>
          `,
        )}
      </div>
    `;
  }

  protected override renderReadonly() {
    const chosen = this.chosenIndex(this.localValue);
    // Without a choice nothing is drawn, not even an empty tag.
    return chosen < 0
      ? nothing
      : html`
          <span class="tag">${this.renderLabel(chosen)}</span>
        `;
  }

  private renderLabel(index: number) {
    // The title is only the fallback of the slot: a child with `slot="0"` replaces the text of the
    // first option. In readonly fields just the chosen slot exists, so the labels of the other
    // options stay hidden.
    return html`
      <slot name=${index}>${titleOfChoice(this.options[index], this.useTranslate)}</slot>
    `;
  }

  private chosenIndex(value: unknown): number {
    // Compares strictly: the text "1" does not find an option stored as the number 1. Of options
    // with equal stored values the first one counts, and an empty value chooses none.
    return isEmptyValue(value) ? -1 : this.options.findIndex((option) => storedValueOf(option) === value);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-radio': Raising<
      ZuxFormRadio,
      {
        inputChanged: Given;
      }
    >;
  }
}

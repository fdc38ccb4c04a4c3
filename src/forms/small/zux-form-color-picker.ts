/** A round button in the chosen colour, which opens the device's own colour picker. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { tabStop } from '@design-system/foundation/fields/tab-stop';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';

const WHITE = '#ffffff';
/** The only form of a colour that the device's colour picker accepts. */
const WHOLE = /^#[\da-f]{6}$/i;

/**
 * A fully transparent colour input lies over the round span, so clicks and keys reach the
 * browser's control while the user sees the circle. A colour from outside and one picked by the
 * user both go through `take`, so `currentColor` is either white or a # with six hex digits. A
 * pick does not change `color`; it leaves through the event.
 */
@customElement('zux-form-color-picker')
export class ZuxFormColorPicker extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: inline-block;
        position: relative;
        width: 1.3rem;
        height: 1.3rem;
      }
      :host(.large) {
        width: 1.7rem;
        height: 1.7rem;
      }
      span {
        position: absolute;
        inset: 0;
        border: var(--border-width-01) solid var(--line);
        border-radius: 50%;
      }
      input {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
        padding: 0;
        opacity: 0;
        cursor: pointer;
      }
      input:focus-visible + span {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
    `,
  ];
  static override watchers: Watchers<ZuxFormColorPicker> = { color: (picker, value) => picker.take(value) };

  @property() color = WHITE;
  @property({ type: Number }) inputTabIndex?: number;
  @state() private currentColor = WHITE;

  override connectedCallback(): void {
    super.connectedCallback();
    // This runs at each connection, so an element that is moved in the document goes back to
    // `color`, and a pick that was not written to `color` is dropped.
    this.take(this.color);
  }

  protected take(color: string): void {
    // '#1A2b3C' passes unchanged, while '#fff', 'red' and an empty string become white.
    this.currentColor = WHOLE.test(color) ? color : WHITE;
  }

  protected override render() {
    // The input has to stay directly before the span: the focus ring is drawn on the span through
    // `input:focus-visible + span`, as the input itself is invisible.
    return html`
      <input
        type="color"
        name="color"
        aria-label=${translateKey('COLOR')}
        tabindex=${tabStop(this.inputTabIndex, 0)}
        .value=${this.currentColor.toLowerCase()}
        @input=${this.onInput}
        @change=${this.onInput}
      />
      <span style=${`background:${this.currentColor}`}></span>
    `;
  }

  private onInput(event: Event): void {
    this.take((event.target as HTMLInputElement).value);
    // Both input and change events end here, so listeners can hear the same colour more than once
    // for one pick.
    this.emit('colorSelected', this.currentColor);
  }
}

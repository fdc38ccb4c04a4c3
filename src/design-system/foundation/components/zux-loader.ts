/** The spinner: within a line of text, over a block or over the whole page. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../theme/base-styles';
import { colorValue } from '../theme/color-value';
import { css } from '../theme/css';
import { ZuxElement } from '../zux-element';

/**
 * Where the spinner stands is decided by classes that the user of the element sets, such as
 * `absolute`, `fixed` and `backdrop`; without them it flows with the text.
 */
@customElement('zux-loader')
export class ZuxLoader extends ZuxElement {
  /**
   * The circle has a radius of 35 and so a circumference of about 220. A dash of 165 draws three
   * quarters of it, and the gap makes the turning visible. The order of the rules matters:
   * `.fixed` must follow the shared rule to replace its `position`, and `.backdrop` must follow it
   * to raise the `z-index` from 9 to 20500.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        --size: 2rem;
        display: inline-flex;
        flex-direction: column;
        align-items: center;
        justify-content: center;
        gap: var(--spacing-08);
        font-size: var(--font-size-14);
        color: var(--ink-soft);
      }
      :host([size='small']) {
        --size: 1.5rem;
        font-size: var(--font-size-12);
      }
      :host([size='large']) {
        --size: 3rem;
        font-size: var(--font-size-16);
      }
      :host(.absolute),
      :host(.fixed) {
        position: absolute;
        inset: 0;
        z-index: 9;
      }
      :host(.fixed) {
        position: fixed;
      }
      :host(.backdrop) {
        background: color-mix(in srgb, var(--surface) 60%, transparent);
        z-index: 20500;
      }
      :host(.backdrop-dark) {
        background: var(--dark-40);
        color: var(--light);
      }
      :host(.backdrop-light) {
        background: var(--light-60);
      }
      :host(.backdrop-transparent) {
        background: transparent;
      }
      svg {
        width: var(--size);
        height: var(--size);
        fill: none;
        stroke-width: 6;
        stroke-dasharray: 165;
      }
      :host([animated]) svg {
        animation: turn 0.7s linear infinite;
      }
      p {
        margin: 0;
        text-align: center;
      }
      @keyframes turn {
        to {
          transform: rotate(1turn);
        }
      }
    `,
  ];

  /**
   * Reflected because the stylesheet turns the picture only while the attribute is there. As the
   * default is true, leaving the attribute out of the markup doesn't stop it; the property has to
   * be set to false.
   */
  @property({ type: Boolean, reflect: true }) animated = true;
  @property() color = 'app-color';
  /**
   * Reflected for the `:host([size=…])` rules; `medium` has none and uses the default of 2rem.
   */
  @property({ reflect: true }) size = 'medium';
  /** A text key. */
  @property() text?: string;

  protected override render() {
    // A text of nothing but spaces counts as no text.
    const key = this.text?.trim();
    const text = key ? translateKey(key) : '';
    // Screen readers get one message, not two: the paragraph speaks when there is a text, and the
    // picture carries the `LOADING` label only when there is none. A colour that colorValue()
    // doesn't resolve falls back to the host's text colour.
    return html`
      <svg viewBox="0 0 100 100" preserveAspectRatio="xMidYMid" role="img" aria-label=${text ? nothing : translateKey('LOADING')}>
        <circle cx="50" cy="50" r="35" style="stroke:${colorValue(this.color) ?? 'currentColor'}"></circle>
      </svg>
      ${
        text
          ? html`
              <p role="status">${text}…</p>
            `
          : nothing
      }
    `;
  }
}

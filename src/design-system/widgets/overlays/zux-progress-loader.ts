/** Covers the screen while the app updates itself, with the logo and the progress. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Has no timer and emits nothing: whoever places it sets progress and takes it away again. Each
 * new value renders a new width, and the CSS transition makes the steps between them smooth.
 */
@customElement('zux-progress-loader')
export class ZuxProgressLoader extends ZuxElement {
  /**
   * The filled part is painted in currentColor. The inline style on the bar therefore only has to
   * set color to change it, and that style wins over the app colour given here.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: fixed;
        inset: 0;
        z-index: 60000;
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-32);
        padding: var(--spacing-24);
        background: var(--surface);
        color: var(--ink-soft);
        text-align: center;
      }
      img {
        max-width: 12rem;
        max-height: 8rem;
      }
      .bar {
        width: min(16rem, 100%);
        height: var(--spacing-04);
        overflow: hidden;
        border-radius: var(--border-radius-02);
        background: var(--sunken);
        color: var(--app-color);
      }
      .bar > div {
        height: 100%;
        background: currentColor;
        transition: width calc(var(--motion) * 0.3s);
      }
    `,
  ];

  /**
   * Without an address no image is rendered, which avoids a broken picture.
   */
  @property() logo?: string;
  /** The colour of the bar. */
  @property() progressBarClass = 'app-color';
  /** From 0 to 100. */
  @property({ type: Number }) progress = 0;

  protected override render() {
    // A missing value or NaN counts as 0, 130 becomes 100 and 59.6 becomes 60. The width and the
    // value for screen readers use this same number, so they cannot differ.
    const progress = Math.round(Math.min(Math.max(this.progress || 0, 0), 100));
    return html`
      ${
        this.logo
          ? html`
              <img src=${this.logo} alt="" />
            `
          : nothing
      }
      <div
        class="bar"
        style="color:var(--${this.progressBarClass})"
        role="progressbar"
        aria-valuenow=${progress}
        aria-label=${translateKey('UPDATINGAPP')}
      >
        <div style="width:${progress}%"></div>
      </div>
      <div role="status">${translateKey('UPDATINGAPP')}</div>
    `;
  }
}

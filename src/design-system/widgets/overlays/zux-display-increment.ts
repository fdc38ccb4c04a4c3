/** By how much a figure has changed, and in which direction. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { roundTo } from '@helpers/format';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * The sign of `changeValue` chooses the arrow and the colour, and its size becomes the number. The
 * host floats to the right and is as wide as its content.
 */
@customElement('zux-display-increment')
export class ZuxDisplayIncrement extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        float: right;
        width: max-content;
      }
      div {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        font-weight: var(--font-weight-700);
      }
      .success {
        color: var(--success-ink);
      }
      .danger {
        color: var(--danger-ink);
      }
    `,
  ];
  static override follows = [];

  @property({ type: Number }) changeValue = 0;

  protected override render() {
    const isUp = this.changeValue > 0;
    const color = isUp ? 'success' : 'danger';
    // The number is shown without its sign, as the arrow tells the direction: 12.5 gives an upward
    // arrow and 12.5 in the success colour, -3 a downward arrow and 3 in the danger colour. At 0
    // the class and the number are left out.
    return html`
      <div class=${this.changeValue ? color : ''}>
        <zux-icon name=${isUp ? 'big-arrow-up' : 'big-arrow-down'} size="small" color=${color}></zux-icon>
        ${this.changeValue ? roundTo(Math.abs(this.changeValue), 2) : nothing}
      </div>
    `;
  }
}

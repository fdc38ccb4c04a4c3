/** The box with options below a compact control. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Placed below its nearest positioned ancestor, so the control around it needs a position of its
 * own. Custom properties can change the position, width and greatest height from outside. Content
 * beyond that height is cut off, so a long list must bring its own scrolling.
 */
@customElement('zux-context-dialog')
export class ZuxContextDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: var(--dialog-position, absolute);
        z-index: 10;
        top: calc(100% + var(--spacing-08));
        inset-inline-start: 0;
        display: flex;
        flex-direction: column;
        width: var(--dialog-width, 100%);
        max-height: var(--dialog-max-height, 25.5rem);
        overflow: hidden;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: var(--ink);
        box-shadow: 0 0.25rem 1.5rem rgb(26 26 46 / 0.18);
      }
    `,
  ];
  static override follows = [];

  protected override render() {
    return html`
      <slot></slot>
    `;
  }
}

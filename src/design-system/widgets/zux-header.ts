/** The head of a page or dialog, below the status bar of a phone. It holds one bar or more. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

@customElement('zux-header')
export class ZuxHeader extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        flex: none;
        position: relative;
        z-index: 10;
        width: 100%;
        padding-top: var(--safe-area-inset-top);
        background: var(--surface);
        border-bottom: var(--border-width-01) solid var(--line);
      }
      :host(.transparent) {
        background: transparent;
        border-color: transparent;
      }
      :host(.no-border) {
        border-bottom: none;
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

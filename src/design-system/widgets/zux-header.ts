/** The top of a page or dialog, below the status bar of a phone. It contains one or more bars. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

@customElement('zux-header')
export class ZuxHeader extends ZuxElement {
  /**
   * The padding for the safe area belongs to the header, so its background also fills the space
   * behind the status bar. `transparent` keeps the width of the line and hides only its colour,
   * while `no-border` removes the line and its height. The negative margin moves tabs down over
   * the line; it reaches only tabs that are direct children.
   */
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
      /* Tabs begin like the content below, and share the header's line. */
      ::slotted(zux-tabs) {
        margin: 0 var(--spacing-16) calc(var(--border-width-01) * -1);
      }
      :host(.web) ::slotted(zux-tabs) {
        margin-inline: var(--spacing-24);
      }
    `,
  ];
  /**
   * Empty, as the header draws nothing but its slot.
   */
  static override follows = [];

  protected override render() {
    return html`
      <slot></slot>
    `;
  }
}

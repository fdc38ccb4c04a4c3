/** The bar at the bottom of a page or dialog. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-ion-footer')
export class ZuxIonFooter extends ZuxElement {
  /**
   * In a flex column, order 1 puts the bar behind siblings with the default order 0, wherever it
   * stands in the markup, and flex none keeps it from shrinking. The class iphone-x adds space
   * below, unless the host also has tabbar.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        order: 1;
        flex: none;
        width: 100%;
        border-top: var(--border-width-01) solid var(--line);
        background: var(--surface);
      }
      :host(.no-border) {
        border-top: 0;
      }
      :host(.iphone-x:not(.tabbar)) {
        padding-bottom: 1.25rem;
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

/**
 * The buttons of a row. On a phone they lie beside the row, until it is pushed aside; on the desktop they stand on it.
 *
 * @fires ionSwipe
 */
import { html, render } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-ion-item-options')
export class ZuxIonItemOptions extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        position: absolute;
        inset-block: 0;
        inset-inline-end: 0;
        justify-content: flex-end;
        align-items: stretch;
        width: 0;
        overflow: hidden;
        transition: width calc(var(--motion) * 500ms) cubic-bezier(0.36, 0.66, 0.04, 1);
      }
      :host(.item-options-start) {
        inset-inline: 0 auto;
        justify-content: flex-start;
      }
      :host(.web) {
        inset-inline: 0;
        align-items: center;
        gap: var(--spacing-08);
        width: auto;
        padding-inline: var(--spacing-16);
        overflow: visible;
        pointer-events: none;
      }
      :host(.web) ::slotted(*) {
        pointer-events: auto;
      }

      /* When the row is pushed further than its buttons reach, they grow along. */
      :host(:not(.web)) ::slotted(*) {
        display: inline-flex;
        flex: 1 0 auto;
        flex-direction: column;
        align-items: center;
        justify-content: center;
        gap: var(--spacing-02);
        min-width: 4.5rem;
        padding: 0 var(--spacing-16);
        border: 0;
        color: var(--light);
        background: var(--app-color);
        font: inherit;
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      :host(:not(.web)) ::slotted(.bg-danger) {
        background: var(--danger);
      }
      :host(:not(.web)) ::slotted([expandable]) {
        transition: padding calc(var(--motion) * 0.6s) cubic-bezier(0.36, 0.66, 0.04, 1);
      }
      :host(.expanded) ::slotted([expandable]) {
        padding-inline-start: 90%;
      }
    `,
  ];
  static override follows = [];

  @property() side: 'start' | 'end' = 'end';
  /** The row has been pushed so far that its last button will be pressed. */
  @property({ attribute: false }) expanded = false;
  /**
   * Draws the buttons only once the row is pushed aside, which happens to few rows of a list. Without it, the buttons are
   * children of this element.
   */
  @property({ attribute: false }) buttons?: () => unknown;
  private isUncovered = false;

  fireSwipeEvent(): void {
    this.emit('ionSwipe', { side: this.side });
  }

  /** Draws the buttons, as the row is about to uncover them, and returns their total width. */
  measure(): number {
    this.isUncovered = true;
    this.drawButtons();
    return Array.from(this.children, (button) => (button as HTMLElement).offsetWidth).reduce((all, width) => all + width, 0);
  }

  protected override updated(): void {
    if (this.isUncovered) this.drawButtons();
  }

  protected override hostClasses() {
    return {
      'item-options-end': this.side !== 'start',
      'item-options-start': this.side === 'start',
      expanded: this.expanded,
    };
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }

  private drawButtons(): void {
    if (this.buttons) render(this.buttons(), this);
  }
}

/** One row of a list, with slots before and behind its content. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import type { ItemLines } from './zux-ion-list';

/**
 * The line comes from --item-line and --item-line-start, which the row inherits from a
 * zux-ion-list around it. Its own lines attribute sets the --row-line values directly and so wins
 * over the list.
 */
@customElement('zux-ion-item')
export class ZuxIonItem extends ZuxElement {
  /**
   * The list sets --item-line to 0px on its last child, so the last row has no line there. With
   * lines="full" on that row the line stays, since --row-line is then 0.55px whatever it inherits.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        --row-line: var(--item-line, 0.55px);
        --row-line-start: var(--item-line-start, var(--spacing-16));
        display: block;
        position: relative;
        color: var(--ink);
        background: var(--item-background, transparent);
      }
      :host([lines='full']) {
        --row-line: 0.55px;
        --row-line-start: 0px;
      }
      :host([lines='inset']) {
        --row-line: 0.55px;
        --row-line-start: var(--spacing-16);
      }
      :host([lines='none']) {
        --row-line: 0px;
      }
      :host::after {
        content: '';
        position: absolute;
        inset: auto 0 0 var(--row-line-start);
        border-bottom: var(--row-line) solid var(--line);
        pointer-events: none;
      }
      :host(.rtl)::after {
        inset: auto var(--row-line-start) 0 0;
      }
      .row {
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
        min-height: var(--spacing-48);
        padding: var(--spacing-08) var(--spacing-16);
      }
      :host(.no-padding) .row {
        min-height: 0;
        padding: 0;
      }
      .content {
        flex: 1;
        min-width: 0;
      }
      :host(.selected) {
        background: var(--app-color-10);
      }
      :host([disabled]) .row {
        opacity: 0.5;
      }
    `,
  ];
  static override follows = [];

  /** Without a value, the row takes that of its list. */
  @property({ reflect: true }) lines?: ItemLines;
  /**
   * Reflected, because the dimming is matched on the attribute: set only as a property, the row
   * would be inert but look usable.
   */
  @property({ type: Boolean, reflect: true }) disabled = false;

  override connectedCallback(): void {
    super.connectedCallback();
    // Keeps a role that the page has already given the row.
    this.role ??= 'listitem';
  }

  protected override render() {
    // Slotted elements count as inside the inert wrapper, so a button in the slot "end" can be
    // neither clicked nor focused while the row is disabled.
    return html`
      <div class="row" ?inert=${this.disabled}>
        <slot name="start"></slot>
        <div class="content"><slot></slot></div>
        <slot name="end"></slot>
      </div>
    `;
  }
}

/** Rows below each other, with lines between them. Elements other than `zux-ion-item` can stand among them. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/** "inset" lines begin where the text of a row begins. */
export type ItemLines = 'full' | 'inset' | 'none';

@customElement('zux-ion-list')
export class ZuxIonList extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        --item-line: 0.55px;
        --item-line-start: var(--spacing-16);
        display: block;
      }
      :host([lines='full']) {
        --item-line-start: 0px;
      }
      :host([lines='none']),
      ::slotted(:last-child) {
        --item-line: 0px;
      }
      :host([inset]) {
        margin: var(--spacing-16);
        border-radius: var(--border-radius-04);
        background: var(--surface);
        overflow: hidden;
      }
      :host(.card-list) {
        --item-background: var(--ion-item-backgrond-color);
      }
      :host(.web-photos-tab) {
        max-width: 25rem;
        margin-inline: auto;
      }
    `,
  ];
  static override follows = [];

  @property({ reflect: true }) lines: ItemLines = 'inset';
  /** Leaves a distance to the edges of the page. */
  @property({ type: Boolean, reflect: true }) inset = false;

  override connectedCallback(): void {
    super.connectedCallback();
    this.role ??= 'list';
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }
}

/** A row of buttons, tags or icons at one side of a bar. `slot` says at which side, `spacing` is the distance between them in pixels. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

@customElement('zux-items')
export class ZuxItems extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: inline-flex;
        align-items: center;
        gap: var(--gap, 0);
        min-width: 0;
      }
      :host([slot='end']) {
        justify-content: flex-end;
      }
    `,
  ];
  static override follows = [];

  @property({ type: Number }) spacing = 0;

  protected override render() {
    this.style.setProperty('--gap', `${this.spacing / 16}rem`);
    return html`
      <slot></slot>
    `;
  }
}

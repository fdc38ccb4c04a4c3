/** A row of buttons at the end of the line. */
import { customElement, property } from 'lit/decorators.js';
import { renderButtonFromConfig } from '../../foundation/components/render-button';
import type { ButtonConfig } from '@helpers/actions';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-buttons-list')
export class ZuxButtonsList extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-wrap: wrap;
        justify-content: flex-end;
        gap: var(--spacing-16);
      }
    `,
  ];

  /**
   * Assign a new array to change the buttons: Lit compares by identity and doesn't notice a push.
   */
  @property({ attribute: false }) buttons: ButtonConfig[] = [];

  protected override render() {
    // A button without `isVisible` is shown. The others are asked again at each render, so a
    // changed answer takes effect only when the element next renders.
    return this.buttons.filter((button) => !button.isVisible || button.isVisible()).map(renderButtonFromConfig);
  }
}

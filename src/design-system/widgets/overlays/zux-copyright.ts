/** The line "Powered by", with the logo and the name of the product. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorValue } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-copyright')
export class ZuxCopyright extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      .powered-by {
        display: flex;
        align-items: center;
        justify-content: center;
      }
      img {
        margin-inline: 0.3125rem;
      }
    `,
  ];

  /** `color` and the properties like it are names of theme properties. */
  @property() color = 'dark-to-light';
  @property() fontSize = 'font-size-12';

  protected override render() {
    return html`
      <div class="powered-by" style="color:${colorValue(this.color)};font-size:${colorValue(this.fontSize)}">
        ${translateKey('POWEREDBY')}&nbsp;
        <img src="assets/logo/zuvexa.svg" height="12.8" alt="" />
        &nbsp;ZUVEXA
      </div>
    `;
  }
}

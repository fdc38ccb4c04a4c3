/** Takes the place of a question of a type that this version of the client does not know. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * Draws an icon and one translated line where a question would be. `ZuxFormLate` inherits styles
 * and rendering and replaces only `text`, so a change here alters both.
 */
@customElement('zux-form-unknown')
export class ZuxFormUnknown extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: var(--spacing-48);
        padding: var(--spacing-08) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * The wide type `string` is needed: without it, a readonly member would have the literal type
   * 'UNKNOWNFIELD', and the subclass could not put 'LATEFIELD' in its place.
   */
  protected readonly text: string = 'UNKNOWNFIELD';

  protected override render() {
    return html`
      <zux-icon name="info" size="small"></zux-icon>
      ${translateKey(this.text)}
    `;
  }
}

/** An answer of another program, for people to read. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { jsonToHighlightedHtml } from '@helpers/json-markup';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/**
 * Lit inserts the helper's string as markup and escapes nothing, so text in the value has to be
 * escaped by `jsonToHighlightedHtml`. The `.key` rule applies to elements in that string, as no
 * template here uses the class.
 */
@customElement('zux-form-json')
export class ZuxFormJson extends ZuxField<unknown> {
  static override styles = [
    baseStyles,
    css`
      pre {
        overflow-x: auto;
        margin: 0;
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .key {
        color: var(--ink);
      }
    `,
  ];

  protected override renderEditable() {
    return this.renderReadonly();
  }

  protected override renderReadonly() {
    // Code reads from left to right, so the direction is fixed even on a right-to-left page.
    return html`
      <pre dir="ltr">${unsafeHTML(jsonToHighlightedHtml(this.value))}</pre>
    `;
  }
}

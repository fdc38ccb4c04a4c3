/** An entry that leads on: its icon, name and count. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { ZuxCard } from '../zux-card';

/**
 * Each part has a fallback or is left out, so an entry that is still missing draws a folder and
 * the arrow.
 */
@customElement('zux-card-menu')
export class ZuxCardMenuComponent extends ZuxCard {
  /**
   * The title takes the free width and is cut with an ellipsis, which keeps the count and arrow in
   * view.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      .outer-container {
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
        min-height: 2.5rem;
      }
      zux-icon {
        flex: none;
      }
      .title {
        flex: 1;
        min-width: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .count {
        color: var(--ink-soft);
        font-variant-numeric: tabular-nums;
      }
      :host(.web.selected) .outer-container,
      :host(.web.selected) .count {
        color: ${legible('var(--app-color)')};
        font-weight: var(--font-weight-700);
      }
    `,
  ];

  protected override render() {
    // The icon may come with a "zu-" prefix, which is cut off below: "zu-store" becomes "store".
    // An empty name, or "zu-" alone, ends as the folder. A count of 0 is hidden as a number and as
    // the text "0", which needs its own test because that text is truthy.
    const { icon, title, count } = this.entry ?? {};
    // The same two classes as in the styles above; change both together, or the arrow and the
    // title will disagree.
    const isSelected = this.has('web') && this.has('selected');
    return html`
      <div class="outer-container">
        <zux-icon name=${icon?.replace(/^zu-/, '') || 'folder'}></zux-icon>
        <span class="title">${translateStoredText(title)}</span>
        ${
          count && count !== '0'
            ? html`
                <span class="count">${count}</span>
              `
            : nothing
        }
        <zux-icon name="right" size="small" color=${isSelected ? 'app-color' : 'stable'}></zux-icon>
      </div>
    `;
  }
}

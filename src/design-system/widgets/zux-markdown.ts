/** Shows a text in Markdown, such as descriptions, explanations and terms. The text may also contain markup. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { userMarkdown } from '../foundation/fields/user-markup';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

/**
 * One entry of the list below the content: the icon is a name for zux-icon, and the text may be a
 * text key, as it goes through translateKey().
 */
export interface IconLine {
  icon: string;
  text: string;
}

@customElement('zux-markdown')
export class ZuxMarkdown extends ZuxElement {
  /**
   * The first and last block of the text lose their outer margins, so that the text begins and
   * ends flush with the element and the surroundings decide on the distance.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        line-height: 1.6;
        overflow-wrap: anywhere;
      }
      .fr-view > :first-child {
        margin-top: 0;
      }
      .fr-view > :last-child {
        margin-bottom: 0;
      }
      img {
        max-width: 100%;
      }
      ul.lines {
        display: grid;
        gap: var(--spacing-08);
        margin: var(--spacing-08) 0 0;
        padding: 0;
        list-style: none;
      }
      .lines li {
        display: flex;
        gap: var(--spacing-08);
      }
      .lines zux-icon {
        flex: none;
        margin-top: 0.2em;
      }
      a {
        color: ${legible('var(--app-color)')};
      }
    `,
  ];

  /** A text or a text key. */
  @property() content?: string | null;
  /** Short texts below the content, each with an icon, such as tips or steps. */
  @property({ attribute: false }) lines?: readonly IconLine[];

  /**
   * Resolves once the new text has been rendered, so that a caller can measure or search the
   * element afterwards.
   */
  async setContent(content: string): Promise<void> {
    this.content = content;
    await this.updateComplete;
  }

  /**
   * The content passes through three steps from the inside out: a text key is looked up first, the
   * result goes through translateStoredText(), and only then does userMarkdown() turn it into
   * markup. Null and undefined count as an empty text. The list is left out only if lines is not
   * set; an empty array still renders a list without entries, including its top margin.
   */
  protected override render() {
    return html`
      <div class="fr-view">${userMarkdown(translateStoredText(translateKey(this.content ?? '')))}</div>
      ${
        this.lines
          ? html`
              <ul class="lines">
                ${this.lines.map(
                  ({ icon, text }) => html`
                    <li>
                      <zux-icon name=${icon} size="small"></zux-icon>
                      ${translateKey(text)}
                    </li>
                  `,
                )}
              </ul>
            `
          : nothing
      }
    `;
  }
}

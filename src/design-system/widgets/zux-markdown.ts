/** A text in Markdown, as people write descriptions, explanations and terms. It may also hold markup. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { userMarkdown } from '../foundation/fields/user-markup';
import { translateStoredText } from '../foundation/helpers/text';
import { translateKey } from '../foundation/helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

@customElement('zux-markdown')
export class ZuxMarkdown extends ZuxElement {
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
      a {
        color: ${legible('var(--app-color)')};
      }
    `,
  ];

  /** A text, or the key of one. */
  @property() content?: string | null;

  async setContent(content: string): Promise<void> {
    this.content = content;
    await this.updateComplete;
  }

  protected override render() {
    return html`
      <div class="fr-view">${userMarkdown(translateStoredText(translateKey(this.content ?? '')))}</div>
    `;
  }
}

/** Shows what somebody wrote: its markup is made safe, addresses become links, and names of people can be tapped. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { userMarkup } from '../foundation/fields/user-markup';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-mention-tag';

@customElement('zux-text')
export class ZuxText extends ZuxElement {
  static override styles = css`
    :host {
      display: block;
      overflow-wrap: anywhere;
    }
    zux-mention-tag[data-id] {
      font-weight: var(--font-weight-700);
    }
  `;
  static override follows = [];

  @property() content?: string | null;
  /** Further changes to the markup, in this order. Values that they put in must be escaped. */
  @property({ attribute: false }) extraConversion: readonly ((text: string) => string)[] = [];

  protected override render() {
    const text = this.extraConversion.reduce((converted, convert) => convert(converted), this.content ?? '');
    return html`
      <span dir="auto">${userMarkup(text)}</span>
    `;
  }
}

/** A person or link that is mentioned within a text. A tap opens it. */
import { customElement, property } from 'lit/decorators.js';
import { sendHostRequest } from '@helpers/host-bridge';
import { openLink } from '@helpers/open-link';
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-mention-tag')
export class ZuxMentionTag extends ZuxElement {
  // The tag stands in the shadow roots of other elements, where the styles of the page don't apply.
  static override styles = css`
    /* Line breaks of the template must not show in texts that keep theirs. */
    :host {
      cursor: pointer;
      white-space: normal;
    }
    :host(.app-color) {
      color: var(--mention-ink, ${legible('var(--app-color)')});
    }
    :host(.success) {
      color: var(--success-ink);
    }
    :host(.url) {
      text-decoration: underline;
    }
    :host(.url.light) {
      color: var(--light);
    }
    :host(:focus-visible) {
      outline: 2px solid var(--accent);
      border-radius: 2px;
    }
  `;
  static override follows = [];

  @property({ type: Boolean }) displayLinkInApp = false;
  /** For editors: a tap within the text only sets the caret. */
  @property({ type: Boolean }) preventUserView = false;

  /** A bare slot, as a template would add spaces: a comma has to follow its word. */
  private readonly words = document.createElement('slot');

  constructor() {
    super();
    this.addEventListener('click', this.open);
    this.addEventListener('keydown', (event) => event.key === 'Enter' && this.open(event));
  }

  protected override hostClasses() {
    const isLink = Boolean(this.dataset['url']);
    return { 'mention-tag': true, 'app-color': !isLink, url: isLink };
  }

  protected override updated(): void {
    this.role = this.preventUserView ? null : 'link';
    if (this.preventUserView) this.removeAttribute('tabindex');
    else this.tabIndex = 0;
  }

  protected override render() {
    return this.words;
  }

  private readonly open = (event: Event): void => {
    if (this.preventUserView) return;
    event.stopPropagation();
    const { url, id } = this.dataset;
    if (url) openLink(url, this.displayLinkInApp ? '_blank' : '_system');
    else if (id) void sendHostRequest({ type: 'user-detail-id', params: { id } });
  };
}

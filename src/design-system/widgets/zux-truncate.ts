/** A text or markup that is cut after some characters or words, with a link that shows the rest. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import '../foundation/components/zux-icon';
import { escapeMarkup, sanitizeMarkup } from '@helpers/markup';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { truncateHtml } from '@helpers/truncate-html';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

/**
 * With `content`, the markup is cut by `truncateHtml` and may carry a button for the rest. Without
 * it, the slotted elements are only clamped by CSS and there is no button. A click on the button
 * flips `collapsed`, which changes both the markup and the class on the host.
 */
@customElement('zux-truncate')
export class ZuxTruncate extends ZuxElement {
  /**
   * `--max-lines` limits the lines in both cases, but only slotted text is held to one line by
   * default. The `expanded` rule is more specific than the others and lifts the limit.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .outer-container {
        display: -webkit-box;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: var(--max-lines, none);
        overflow: hidden;
      }
      .classic-truncate {
        -webkit-line-clamp: var(--max-lines, 1);
      }
      :host(.expanded) .outer-container {
        -webkit-line-clamp: none;
      }
      .markdown-truncate > :is(p, ul, ol) {
        margin-block: 0 var(--spacing-08);
      }
      .markdown-truncate > :first-child {
        margin-top: 0;
      }
      .markdown-truncate > :last-child {
        margin-bottom: 0;
      }
      a {
        color: ${legible('var(--app-color)')};
      }
      .more-button {
        all: unset;
        color: ${legible('var(--app-color)')};
        font-weight: var(--font-weight-700);
        white-space: nowrap;
        cursor: pointer;
      }
      .more-button:focus-visible {
        outline: 2px solid var(--accent);
      }
    `,
  ];

  @property() content?: string;
  /**
   * True by default, so it is set as a property and has no attribute.
   */
  @property({ attribute: false }) collapsed = true;
  @property({ type: Number }) maxLength = 150;
  @property({ type: Boolean }) byWords = false;
  /**
   * Plain text, escaped before use. It appears only when neither the button nor the icon is asked
   * for.
   */
  @property() ellipsis = '...';
  @property({ type: Boolean }) showEllipsisButton = false;
  @property({ type: Boolean }) showEllipsisIcon = false;
  @property({ type: Boolean }) replaceBreakWithClosed = false;

  protected override hostClasses() {
    return { expanded: !this.collapsed };
  }

  protected override render() {
    // An empty string also leads to the slot.
    if (!this.content) {
      return html`
        <span class="outer-container fr-view classic-truncate"><slot></slot></span>
      `;
    }
    return html`
      <span class="outer-container fr-view markdown-truncate" @click=${this.onClick}>${unsafeHTML(this.displayedMarkup())}</span>
    `;
  }

  /** The text is made safe before it is cut; only the link to the rest is added afterwards. */
  private displayedMarkup(): string {
    // Line breaks become markup before sanitizing, so the result is checked as a whole. `\r\n`
    // stands first in the pattern, or a Windows line break would give two `<br>`.
    const content = sanitizeMarkup(translateStoredText(this.content ?? '').replace(/\r\n|\r|\n/g, '<br>'));
    if (!this.collapsed) return content + this.moreMarkup();
    // The button goes in as the ellipsis, so that `truncateHtml` can place it where it cuts. An
    // empty string from `moreMarkup` falls back to the plain ellipsis.
    return truncateHtml(content, this.maxLength, {
      byWords: this.byWords,
      ellipsis: this.moreMarkup() || escapeMarkup(this.ellipsis),
    });
  }

  /**
   * The button goes before the icon if both are set. The label is escaped because it ends up in
   * markup, once as text and once within an attribute.
   */
  private moreMarkup(): string {
    const { collapsed } = this;
    const label = escapeMarkup(translateKey(collapsed ? 'MORE2' : 'VIEWLESS'));
    if (this.showEllipsisButton) return `${collapsed ? '... ' : ' '}<button class="more-button">${label}</button>`;
    if (!this.showEllipsisIcon) return '';
    const icon = `<zux-icon name="arrow-${collapsed ? 'down' : 'up'}" size="small"></zux-icon>`;
    return `<span>${collapsed ? '...' : ''}</span><button class="more-button" aria-label="${label}">${icon}</button>`;
  }

  private onClick(event: Event): void {
    // The button comes from a string of markup, where lit cannot attach a listener, so the span
    // listens for it. `closest` also finds the button when the click lands on the icon inside it.
    // Other clicks, as on a link in the text, pass through.
    if (!(event.target as Element).closest('.more-button')) return;
    event.stopPropagation();
    this.collapsed = !this.collapsed;
    // Carries the new state: false when the rest has just been opened.
    this.emit('contentToggled', this.collapsed);
    // Tells lists to measure the row again once it has its new height.
    void this.updateComplete.then(() => requestAnimationFrame(() => this.emit('itemHeightUpdated')));
  }
}

/** A link in a line of text. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { safeAddress } from '@helpers/open-link';
import { baseStyles } from '../../foundation/theme/base-styles';
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Puts an anchor in the shadow root, with an optional `start` slot before the text. The text sits
 * in a span of its own, so that a long one is cut with an ellipsis and only the text, not the
 * icon, is underlined on hover.
 */
@customElement('zux-link')
export class ZuxLink extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: inline-flex;
        max-width: 100%;
        font-size: var(--font-size-14);
      }
      :host([size='small']) {
        font-size: var(--font-size-12);
      }
      :host([size='large']) {
        font-size: var(--font-size-18);
      }
      :host([disabled]) {
        opacity: 0.6;
        cursor: not-allowed;
      }
      a {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-04);
        min-width: 0;
        color: ${legible('var(--app-color)')};
        text-decoration: none;
      }
      :host([disabled]) a {
        color: var(--ink-soft);
        pointer-events: none;
      }
      .text {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      a:hover .text {
        text-decoration: underline;
      }
    `,
  ];
  static override follows = [];

  @property() href?: string;
  @property() rel?: string;
  @property() target?: string;
  /**
   * Reflected, because the `:host([disabled])` rules above read the attribute and not the
   * property.
   */
  @property({ type: Boolean, reflect: true }) disabled = false;
  /**
   * Also reflected for the style rules. `medium` has no rule of its own and keeps the font size
   * that `:host` sets.
   */
  @property({ reflect: true }) size: 'small' | 'medium' | 'large' = 'medium';

  protected override render() {
    // A disabled link loses its address altogether, so the keyboard cannot open it either;
    // `pointer-events: none` alone would stop only the mouse and touch.
    const href = this.disabled ? undefined : safeAddress(this.href);
    // `nothing` removes an attribute instead of leaving it empty, and an empty `href` would lead
    // to the current page. The explicit role is needed because an anchor without `href` no longer
    // counts as a link for assistive technology.
    return html`
      <a
        href=${href ?? nothing}
        rel=${this.rel ?? nothing}
        target=${this.target ?? nothing}
        role="link"
        aria-disabled=${this.disabled || nothing}
      >
        <slot name="start"></slot>
        <span class="text"><slot></slot></span>
      </a>
    `;
  }
}

/** Shown while further rows are loading. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-loader';
import { userMarkup } from '../../foundation/fields/user-markup';
import { isWebHost } from '@helpers/device';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Has no loading state of its own: the surrounding zux-ion-infinite-scroll sets --infinite-loading
 * to flex while it waits for rows, and the inherited value makes the inner box visible. Without
 * it, the fallback none applies.
 */
@customElement('zux-ion-infinite-scroll-content')
export class ZuxIonInfiniteScrollContent extends ZuxElement {
  /**
   * Only the inner box is hidden, and the host keeps its padding. That height matters, because the
   * infinite scroll requests nothing while its own offsetHeight is 0.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        align-items: center;
        justify-content: center;
        max-height: 84px;
        padding: var(--spacing-16);
        color: var(--ink);
      }
      .infinite-loading {
        display: var(--infinite-loading, none);
        align-items: center;
        gap: var(--spacing-08);
        font-size: var(--font-size-14);
      }
    `,
  ];
  static override follows = [];

  /** An empty text shows no spinner. */
  @property() loadingSpinner: string | null = 'spinner';
  @property() loadingText?: string;

  protected override hostClasses() {
    return { 'infinite-scroll-content infinite-scroll-content-ios': true };
  }

  /**
   * Spinner and text are left out separately, so with just one of them the flex gap adds no empty
   * space.
   */
  protected override render() {
    return html`
      <div class="infinite-loading">
        ${
          this.loadingSpinner
            ? html`
                <zux-loader size=${isWebHost(this) ? 'small' : 'medium'} color="dark-to-light"></zux-loader>
              `
            : nothing
        }
        ${
          this.loadingText
            ? html`
                <div class="infinite-loading-text">${userMarkup(this.loadingText)}</div>
              `
            : nothing
        }
      </div>
    `;
  }
}

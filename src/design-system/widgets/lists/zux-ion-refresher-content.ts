/** Shown above a list while it is pulled down. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import '../../foundation/components/zux-loader';
import { userMarkup } from '../../foundation/fields/user-markup';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Both parts are drawn together, and inherited custom properties decide which one is seen. The
 * zux-ion-refresher around it sets them according to its state, so a change of state needs no new
 * render here. Without them, both parts stay hidden.
 */
@customElement('zux-ion-refresher-content')
export class ZuxIonRefresherContent extends ZuxElement {
  /**
   * When a pull is ready, --refresher-turn becomes 180deg and the icon turns over. While
   * cancelling or completing, the scale of the part on show becomes 0, so its sign shrinks away.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        justify-content: center;
        height: 100%;
        color: var(--ink-faint);
        font-size: var(--font-size-14);
      }
      .part {
        align-items: center;
        gap: var(--spacing-08);
      }
      .pulling {
        display: var(--refresher-pulling, none);
      }
      .refreshing {
        display: var(--refresher-refreshing, none);
      }
      .sign {
        display: flex;
        transition: transform calc(var(--motion) * 200ms);
      }
      .pulling .sign {
        transform: rotate(var(--refresher-turn, 0deg)) scale(var(--refresher-pulling-scale, 1));
      }
      .refreshing .sign {
        transform: scale(var(--refresher-refreshing-scale, 1));
      }
    `,
  ];
  static override follows = [];

  /**
   * With a value other than 'circles', null included, no loader is drawn.
   */
  @property() refreshingSpinner: string | null = 'circles';
  @property() pullingText?: string;
  @property() refreshingText?: string;

  protected override render() {
    // A missing or empty text gives nothing at all, since an empty span would still take up the
    // gap beside the sign.
    const text = (markup?: string) =>
      markup
        ? html`
            <span>${userMarkup(markup)}</span>
          `
        : nothing;
    // The sign of the refreshing part stays even without a loader, so its text keeps the gap
    // before it.
    return html`
      <div class="part pulling">
        <span class="sign"><zux-icon name="pull-to-refresh"></zux-icon></span>
        ${text(this.pullingText)}
      </div>
      <div class="part refreshing">
        <span class="sign">
          ${
            this.refreshingSpinner === 'circles'
              ? html`
                  <zux-loader class="zux-loader-refresher" size="small"></zux-loader>
                `
              : nothing
          }
        </span>
        ${text(this.refreshingText)}
      </div>
    `;
  }
}

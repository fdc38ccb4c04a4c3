/** The points, victories and defeats of a person in battles. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { assetUrl } from '../foundation/asset-url';
import '../foundation/components/zux-icon';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/zux-avatar';
import type { AvatarUser } from '../widgets/zux-avatar';

/**
 * One template serves two layouts. The class `web` on the host chooses between them, both in the
 * styles and in `render`, so a change to one layout usually touches both places.
 */
@customElement('zux-battle-user-stats')
export class ZuxBattleUserStatsComponent extends ZuxElement {
  /**
   * In `dl div` the caption comes first in the markup, as a `dt` must stand before its `dd`, and
   * `column-reverse` puts the figure above it. `--blob` comes from inline styles in `render`.
   * Below a width of 1250px the description is hidden, though it is still rendered.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
        padding: var(--spacing-12-deprecated) var(--spacing-16);
        background: var(--surface);
      }
      .who {
        flex: 1;
        min-width: 0;
      }
      .name {
        overflow: hidden;
        color: var(--ink);
        font-weight: var(--font-weight-700);
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .battles,
      .caption {
        color: var(--ink-soft);
        font-size: var(--font-size-12);
      }
      dl {
        display: flex;
        gap: var(--spacing-16);
        margin: 0;
      }
      dl div {
        display: flex;
        flex-direction: column-reverse;
        text-align: center;
      }
      dd {
        margin: 0;
        color: var(--ink);
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
        line-height: 1.2;
      }
      :host(.web) {
        position: relative;
        min-height: 8rem;
        padding-inline: var(--spacing-24);
        background: color-mix(in srgb, var(--app-color) 10%, var(--surface));
        overflow: hidden;
      }
      :host(.web) .who {
        flex: none;
      }
      :host(.web) .face {
        display: grid;
        place-items: center;
        width: 6.5rem;
        height: 6.5rem;
        background: var(--blob) center / contain no-repeat;
      }
      :host(.web) dl {
        gap: var(--spacing-32);
        margin-inline-start: var(--spacing-32);
      }
      :host(.web) dd {
        color: ${legible('var(--app-color)')};
      }
      :host(.web) .caption {
        color: var(--ink);
      }
      .words {
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
        align-self: stretch;
        width: 22rem;
        margin-inline-start: auto;
        padding-inline: var(--spacing-48) var(--spacing-16);
        background: var(--blob) center / 100% 100% no-repeat;
        color: var(--ink);
      }
      @media (max-width: 1250px) {
        .words {
          display: none;
        }
      }
    `,
  ];

  @property({ attribute: false }) user?: AvatarUser | null;
  /**
   * `type: Number` matters for the three counts: attributes arrive as strings, and without the
   * conversion 9 victories and 5 defeats would add up to "95" instead of 14.
   */
  @property({ type: Number }) points = 0;
  @property({ type: Number }) victories = 0;
  @property({ type: Number }) defeats = 0;

  protected override render() {
    const battles = this.victories + this.defeats;
    // Gives a whole style declaration, not just an address. The face and the description each set
    // `--blob` on themselves, so the same variable holds a different picture in each.
    const picture = (name: string): string => `--blob:url("${assetUrl(`./assets/battle-user-stats/${name}.svg`)}")`;
    // Read anew at each render, but nothing here watches the class. It should be on the host
    // before the first render: added later, it changes the `:host(.web)` styles at once, while the
    // larger avatar, its background and the description wait for the next render.
    const isWeb = this.classList.contains('web');
    return html`
      <div class="face" style=${isWeb ? picture('avatar-blob') : nothing}>
        <zux-avatar size=${isWeb ? 'large' : 'medium'} .user=${this.user}></zux-avatar>
      </div>
      <div class="who">
        <div class="name" dir="auto">${userDisplayName(this.user)}</div>
        <div class="battles">${translateKey('SOMANYBATTLES', { smart_count: battles })}</div>
      </div>
      <dl>
        ${this.renderCount(this.points, 'BATTLEPOINTSCAPTION')} ${this.renderCount(this.victories, 'BATTLESWON')}
        ${this.renderCount(this.defeats, 'BATTLESLOST')}
      </dl>
      ${
        isWeb
          ? html`
              <div class="words" style=${picture('blob')}>
                <zux-icon name="battle" color="app-color"></zux-icon>
                <span>${translateKey('BATTLESDESCRIPTION')}</span>
              </div>
            `
          : nothing
      }
    `;
  }

  /**
   * The caption gets the count too, so that its wording can fit the number. The `div` around each
   * pair is what the styles lay out as one column of the list.
   */
  private renderCount(count: number, caption: string) {
    return html`
      <div>
        <dt class="caption">${translateKey(caption, { smart_count: count })}</dt>
        <dd>${count}</dd>
      </div>
    `;
  }
}

/**
 * Shows the two players of a battle, and counts down from 3 before it starts.
 *
 * @fires finish
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../learning/zux-count-down';
import '../widgets/zux-avatar';
import type { AvatarUser } from '../widgets/zux-avatar';

/**
 * Either count may be missing, as may the whole record: `renderPlayer` then shows 0.
 */
interface Player extends AvatarUser {
  battleStats?: { won?: number; lost?: number };
}

/**
 * Draws three rows: the user, the count-down and the opponent. The element keeps no time of its
 * own; it only hands `start` down to `zux-count-down`.
 */
@customElement('zux-battle-count-down')
export class ZuxBattleCountDownComponent extends ZuxElement {
  /**
   * The opponent gets the dark half through `.player:last-child`, so that player has to stay the
   * last element that `render` draws.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        grid-template-rows: 1fr auto 1fr;
        height: 100%;
        background: oklch(from var(--app-color) min(l, 0.53) c h);
        color: var(--light);
      }
      .player {
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-16);
        text-align: center;
      }
      .player:last-child {
        background: var(--anthracite);
      }
      .name {
        font-size: var(--font-size-20);
        font-weight: var(--font-weight-900);
      }
      zux-count-down {
        height: 7rem;
        background: none;
        font-size: 5rem;
        line-height: 1;
      }
    `,
  ];

  @property({ attribute: false }) user?: Player | null;
  @property({ attribute: false }) opponent?: Player | null;
  /**
   * While this is false, the inner count-down lacks its `start` attribute; setting it to true adds
   * the attribute.
   */
  @property({ type: Boolean }) start = false;

  protected override render() {
    // The `finish` event of the count-down bubbles through this element.
    return html`
      ${this.renderPlayer(this.user)}
      <zux-count-down ?start=${this.start}></zux-count-down>
      ${this.renderPlayer(this.opponent)}
    `;
  }

  /**
   * A missing player leaves no block at all, not an empty one. For a player with `{ won: 9 }` the
   * text gets won 9 and lost 0, since the defaults fill in what is undefined.
   */
  private renderPlayer(player?: Player | null) {
    if (!player) return nothing;
    const { won = 0, lost = 0 } = player.battleStats ?? {};
    return html`
      <div class="player">
        <zux-avatar size="large" .user=${player}></zux-avatar>
        <div class="name" dir="auto">${userDisplayName(player)}</div>
        <div>${translateKey('BATTLERECORD', { won, lost })}</div>
      </div>
    `;
  }
}

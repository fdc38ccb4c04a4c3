/** One row of the ranking of an incentive: a person or a team, and what they have reached. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { readOwnIds } from '../../incentives/incentive-parts';
import '../../widgets/zux-avatar';
import type { AvatarUser } from '../../widgets/zux-avatar';
import { pictureOf } from '../entries/record-parts';
import { ZuxCard } from '../zux-card';

/**
 * Each field is optional. A row without a participant still shows its position and result, with an
 * empty name and no highlight.
 */
export interface RankEntry {
  /**
   * A non-empty `title` is what makes the participant a team; without one it is drawn as a person.
   */
  participant?: (AvatarUser & { title?: string; icon?: unknown }) | null;
  position?: number;
  /**
   * Adds the star and widens the avatar column to make room for it.
   */
  isWinner?: boolean;
  textResult?: string;
  isGridCell?: boolean;
}

@customElement('zux-card-incentive-rank')
export class ZuxCardIncentiveRankComponent extends ZuxCard<RankEntry> {
  /**
   * The pointer is positioned absolutely, so showing it for the active row shifts nothing. The
   * avatar column is 50px wide and 70px for winners, where the star stands beside the picture.
   * Long names end in an ellipsis, while the result does not wrap and is pushed to the end of the
   * row.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      .row {
        display: flex;
        position: relative;
        align-items: center;
        gap: var(--spacing-08);
        height: 3rem;
        padding-inline: var(--spacing-08);
        border-bottom: var(--border-width-01) solid var(--line);
        color: var(--ink);
        font-variant-numeric: tabular-nums;
      }
      .pointer {
        position: absolute;
        inset-block: 0;
        inset-inline-start: 0;
        width: 3px;
        background: var(--app-color);
        visibility: hidden;
      }
      .active .pointer {
        visibility: visible;
      }
      .position {
        flex: none;
        min-width: 1.5rem;
        color: var(--ink-soft);
        text-align: center;
      }
      .avatar {
        display: flex;
        flex: none;
        align-items: center;
        justify-content: flex-end;
        gap: var(--spacing-04);
        width: 50px;
      }
      .winner {
        width: 70px;
      }
      .name {
        flex: 1;
        max-width: 70%;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .result {
        margin-inline-start: auto;
        font-weight: var(--font-weight-700);
        white-space: nowrap;
      }
      .active :is(.name, .result) {
        color: ${legible('var(--app-color)')};
      }
    `,
  ];

  /**
   * Holds no user id and no groups until `componentWillLoad` has run, so no row counts as the
   * user's own before that.
   */
  private own: ReturnType<typeof readOwnIds> = { groups: [] };

  /**
   * The ids are read here and kept, so that each redraw compares against this copy instead of
   * reading them again.
   */
  protected override componentWillLoad(): void {
    this.own = readOwnIds();
  }

  protected override render() {
    // A missing entry falls back to an empty object, so the row is still drawn, with empty texts.
    const { participant, position, isWinner, textResult, isGridCell = false } = this.entry ?? {};
    const { own } = this;
    // This one flag decides how the id is matched, which avatar is used and where the name comes
    // from, so the three always agree.
    const isGroup = Boolean(participant?.title);
    const isWeb = isWebHost(this);
    const id = participant?._id ?? '';
    // The check for an empty id keeps a row without a participant from ever matching. With
    // `own.userId` 'margaux', the row of that person is active; a team 'lyon' is active when
    // `own.groups` contains 'lyon'.
    const isActive = id !== '' && (isGroup ? own.groups.includes(id) : own.userId === id);
    // `nothing` removes `aria-current` and `imgSrc` altogether instead of leaving them empty. The
    // pointer is left out on the web and for teams, so an active row there is marked by the colour
    // of its name and result alone.
    return html`
      <div class="row ${isWeb ? 'web' : ''} ${isActive ? 'active' : ''}" aria-current=${isActive ? 'true' : nothing}>
        ${
          isWeb || isGroup
            ? nothing
            : html`
                <span class="pointer"></span>
              `
        }
        <span class="position">${position}</span>
        <span class="avatar ${isWinner ? 'winner' : ''}">
          ${
            isWinner
              ? html`
                  <zux-icon name="star" size="small" color="energized" role="img" aria-label=${translateKey('WINNER')}></zux-icon>
                `
              : nothing
          }
          ${
            isGroup
              ? html`
                  <zux-avatar size="medium" imgSrc=${pictureOf(participant?.icon) || nothing} ?instant=${isGridCell}></zux-avatar>
                `
              : html`
                  <zux-avatar size="medium" .user=${participant} ?instant=${isGridCell}></zux-avatar>
                `
          }
        </span>
        <span class="name" dir="auto">
          ${isGroup ? translateStoredText(participant?.title ?? '') : participant ? userDisplayName(participant) : ''}
        </span>
        <span class="result">${textResult}</span>
      </div>
    `;
  }
}

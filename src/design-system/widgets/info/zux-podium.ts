/** The first three of a ranking, on a podium. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';
import type { AvatarUser } from '../zux-avatar';

/**
 * Only ranks 1 to 3 find a place on the podium; entries with other ranks are accepted but not
 * drawn.
 */
export interface RankedUser {
  user?: AvatarUser | null;
  rank: number;
  points?: number | null;
}

/** The place of each rank on the podium. */
const PLACES = { 2: 'left', 1: 'center', 3: 'right' } as const;
/**
 * The order of drawing, which is also the order of the three grid columns. It can't be taken from
 * the keys of the object above, since JavaScript lists integer keys in ascending order, 1, 2, 3.
 */
const ORDER = [2, 1, 3] as const;

/** @fires selected */
@customElement('zux-podium')
export class ZuxPodium extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        grid-template-columns: repeat(3, minmax(0, 1fr));
        align-items: end;
        width: 100%;
        max-width: 18.75rem;
        height: var(--podium-height, 100%);
        min-height: 15rem;
        margin-inline: auto;
        /* The second always stands on the left. */
        direction: ltr;
      }
      button {
        all: unset;
        box-sizing: border-box;
        display: grid;
        justify-items: center;
        gap: var(--spacing-04);
        width: 100%;
        cursor: pointer;
        text-align: center;
      }
      .name {
        max-width: 100%;
        overflow-wrap: anywhere;
        padding-inline: var(--spacing-04);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      .points {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-04);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
        font-variant-numeric: tabular-nums;
      }
      .points zux-icon {
        color: var(--light-orange);
      }
      .step {
        display: grid;
        place-items: start center;
        width: 100%;
        padding-top: var(--spacing-08);
        font-size: var(--font-size-32);
        font-weight: var(--font-weight-900);
        color: var(--ink);
        background: var(--app-color-20);
        border-radius: var(--border-radius-08) var(--border-radius-08) 0 0;
      }
      .center .step {
        height: 7.5rem;
        color: var(--light);
        background: var(--app-color);
      }
      .left .step {
        height: 5.5rem;
      }
      .right .step {
        height: 4rem;
      }
    `,
  ];

  /**
   * May be in any order, because places are filled by rank and not by position in the list.
   */
  @property({ attribute: false }) usersRanked: RankedUser[] = [];

  /**
   * Draws three places whatever the list holds, so a short or empty ranking still shows the whole
   * podium.
   */
  protected override render() {
    return ORDER.map((rank) => this.renderPlace(rank));
  }

  private renderPlace(rank: keyof typeof PLACES) {
    // If two entries share a rank, the first one in the list gets the place. A null list finds
    // nobody and leaves three bare steps.
    const entry = this.usersRanked?.find((ranked) => ranked.rank === rank);
    const step = html`
      <span class="step">${rank}</span>
    `;
    // A place without an entry is a plain block, not a button, so it takes no focus and sends no
    // event. It keeps its class and with it the height of its step.
    if (!entry) {
      return html`
        <div class=${PLACES[rank]}>${step}</div>
      `;
    }
    // Rounded once and used for both the figure and its unit, so that singular and plural fit what
    // is shown: 1.4 gives 1 with the unit for 1. Missing points count as 0.
    const points = Math.round(entry.points ?? 0);
    // The whole entry goes out with the event, so a listener gets rank and points along with the
    // user. The winner's picture is larger than the other two.
    return html`
      <button class=${PLACES[rank]} @click=${() => this.emit('selected', entry)}>
        <zux-avatar size=${rank === 1 ? 'large' : 'medium'} .user=${entry.user}></zux-avatar>
        <span class="name">${userDisplayName(entry.user)}</span>
        <span class="points">
          <zux-icon name="star" size="extra-small"></zux-icon>
          ${points} ${translateKey('POINTUNIT', { smart_count: points })}
        </span>
        ${step}
      </button>
    `;
  }
}

declare global {
  // Gives the tag its type in calls such as querySelector and createElement, together with the
  // event that the element raises.
  interface HTMLElementTagNameMap {
    'zux-podium': Raising<
      ZuxPodium,
      {
        selected: Given;
      }
    >;
  }
}

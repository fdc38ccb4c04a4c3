/** Texts that the card and the page of a challenge ("incentive") share: who competes and how, until when, and the user's own place. */
import { html, nothing } from 'lit';
import '../foundation/components/zux-icon';
import { eventDaysLabel } from '@helpers/availability';
import { readSession } from '@helpers/host-bridge';
import { type ParticipantResult, type RankedIncentive, ordinalLabel } from '@helpers/incentives';
import { translateKey } from '@helpers/texts';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import '../widgets/zux-tag';

/**
 * The fields are optional, and `tags` may also be null, so readers need a fallback for each. The
 * type of `background` is left open: the page turns it into a picture with `pictureOf` before use.
 */
export interface IncentiveRecord extends RankedIncentive {
  _id?: string;
  title?: string;
  description?: string;
  background?: unknown;
  tags?: string[] | null;
  isGridCell?: boolean;
}

/**
 * Without a session the result has no `userId` and an empty list of groups, so callers can hand
 * `groups` on without a check.
 */
export function readOwnIds(): { userId?: string; groups: string[] } {
  const { userId, groups } = readSession<{ userId?: string; groups?: string[] }>() ?? {};
  return { userId, groups: groups ?? [] };
}

/**
 * The upper-cased values serve as text keys. An empty or missing value is drawn as it is and never
 * reaches `translateKey`, so only the icon remains. Callers that have nothing to say about winners
 * leave out the last argument.
 */
export const renderKinds = ({ partType = '', type = '' }: IncentiveRecord, size: string, winners: unknown = nothing) => html`
  <span class="kinds">
    <span>
      <zux-icon name="group" color="app-color" size=${size}></zux-icon>
      ${partType && translateKey(partType.toUpperCase())}
    </span>
    <span>
      <zux-icon name="instant-play" color="app-color" size=${size}></zux-icon>
      ${type && translateKey(type.toUpperCase())} ${winners}
    </span>
  </span>
`;

/**
 * Without a text the whole span is left out, icon included, so that the line around it gets no gap
 * for an empty item.
 */
export function renderDays(incentive: IncentiveRecord) {
  const { text } = eventDaysLabel(incentive);
  return text
    ? html`
        <span class="days">
          <zux-icon name="recent" color="app-color" size="small"></zux-icon>
          ${text}
        </span>
      `
    : nothing;
}

/**
 * A missing score and an empty label end the same way: no trophy without a place beside it.
 */
export function renderPlace(score: ParticipantResult | undefined) {
  const label = score ? ordinalLabel(score) : '';
  return label
    ? html`
        <span class="place">
          <zux-tag color="energized-to-energized-20" icon="award-trophy-star" size="medium"></zux-tag>
          ${label}
        </span>
      `
    : nothing;
}

/**
 * `.kinds` overrides only the column gap, so wrapped rows stay close together. `flex: none` keeps
 * the place at its full width beside a long title.
 */
export const incentivePartStyles = css`
  .kinds,
  .kinds > span,
  .days,
  .place {
    display: inline-flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04);
  }
  .kinds {
    column-gap: var(--spacing-16);
  }
  .place {
    flex: none;
    color: ${legible('var(--energized)')};
    font-weight: var(--font-weight-700);
  }
`;

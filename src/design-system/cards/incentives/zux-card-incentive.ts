/** A sales incentive in a list, with the user's own place and progress. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import { participantProgressText, participantResult } from '@helpers/incentives';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import {
  type IncentiveRecord,
  incentivePartStyles,
  readOwnIds,
  renderDays,
  renderKinds,
  renderPlace,
} from '../../incentives/incentive-parts';
import '../../widgets/zux-img';
import { pictureOf } from '../entries/record-parts';
import { ZuxCard } from '../zux-card';

/**
 * Combines the incentive's own texts and picture with a score worked out for the current user. The
 * shared render helpers supply the kinds, the days and the place, so their styles have to be
 * included as well.
 */
@customElement('zux-card-incentive')
export class ZuxCardIncentiveComponent extends ZuxCard<IncentiveRecord> {
  /**
   * `overflow: hidden` on the host clips the picture to the rounded corners. The description is
   * cut after two lines. The automatic margin on `.progress` keeps it at the end of the footer
   * even when no place stands before it.
   */
  static override styles = [
    baseStyles,
    incentivePartStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
        overflow: hidden;
      }
      zux-img {
        width: 100%;
        height: 8.75rem;
      }
      .words {
        display: grid;
        gap: var(--spacing-08);
        padding: var(--spacing-12-deprecated) var(--spacing-16);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        font-variant-numeric: tabular-nums;
      }
      b {
        color: var(--ink);
        font-size: var(--font-size-16);
        overflow-wrap: anywhere;
      }
      p {
        display: -webkit-box;
        margin: 0;
        overflow: hidden;
        line-height: 1.4;
        overflow-wrap: anywhere;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 2;
      }
      footer {
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        justify-content: space-between;
        gap: var(--spacing-08);
        padding-top: var(--spacing-08);
        border-top: var(--border-width-01) solid var(--line);
      }
      .progress {
        margin-inline-start: auto;
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
    `,
  ];

  /**
   * An empty start value, so that `render` can read `own.groups` before the ids have been read.
   */
  private own: ReturnType<typeof readOwnIds> = { groups: [] };

  /**
   * Reads the ids once for this load; `render` then uses the kept copy for every score.
   */
  protected override componentWillLoad(): void {
    this.own = readOwnIds();
  }

  protected override render() {
    const { entry, own } = this;
    // Without an entry the card draws nothing at all, and the lines below can read its fields
    // without further checks.
    if (!entry) return nothing;
    // When this is empty the image element is left out, since it would otherwise keep its fixed
    // height of 8.75rem.
    const picture = pictureOf(entry.background);
    // Worked out once and used for both place and progress, so the two parts of the footer rest on
    // the same result.
    const score = participantResult(entry, own.userId, own.groups);
    // The two are tested differently below: `nothing` is a symbol and therefore truthy, so the
    // place must be compared with it, while an empty progress text is simply falsy.
    const [place, progress] = [renderPlace(score), participantProgressText(score)];
    // The footer appears as soon as either place or progress exists. With neither it is dropped
    // whole, because its border and padding would show even without content.
    return html`
      ${
        picture
          ? html`
              <zux-img type="background" .src=${picture} ?instant=${entry.isGridCell === true}></zux-img>
            `
          : nothing
      }
      <div class="words">
        <b dir="auto">${translateStoredText(entry.title ?? '')}</b>
        ${renderKinds(entry, 'small')}
        ${
          entry.description
            ? html`
                <p dir="auto">${translateStoredText(entry.description)}</p>
              `
            : nothing
        }
        ${renderDays(entry)}
        ${
          place !== nothing || progress
            ? html`
                <footer>
                  ${place}${
                    progress
                      ? html`
                          <span class="progress">${progress}</span>
                        `
                      : nothing
                  }
                </footer>
              `
            : nothing
        }
      </div>
    `;
  }
}

/** Counters of what a person has done. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatNumber } from '@helpers/format';
import { twoDigits } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-empty-state';

// prettier-ignore
const COUNTERS = [
  'numberOfPosts', 'numberOfLikes', 'numberOfComments',
  'numberOfFinishedMissions', 'totalMissionsDuration', 'numberOfUserPhotos',
  'numberOfOngoingCourses', 'numberOfCompletedCourses', 'totalLessonsDuration',
] as const;
/**
 * Derived from the list, so a new counter is added there once and is then allowed in `kpiData`
 * too. This relies on `as const`; without it the type would be plain `string`.
 */
type Counter = (typeof COUNTERS)[number];

/** Counters in minutes. */
const DURATIONS: Counter[] = ['totalMissionsDuration', 'totalLessonsDuration'];

/**
 * Picks the counters that have a value, in the order of `COUNTERS` and not in that of the data's
 * keys. The markup keeps the name before the number, as a `dl` requires, and `column-reverse` puts
 * the number on top.
 */
@customElement('zux-kpi-card')
export class ZuxKpiCardComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        margin: var(--spacing-16);
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      h3 {
        margin: 0 0 var(--spacing-08);
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-400);
      }
      dl {
        display: flex;
        flex-wrap: wrap;
        justify-content: space-around;
        gap: var(--spacing-08) var(--spacing-16);
        margin: 0;
      }
      dl > div {
        display: flex;
        flex-direction: column-reverse;
        align-items: center;
      }
      dt {
        font-size: var(--font-size-14);
      }
      dd {
        margin: 0;
        color: ${legible('var(--app-color)')};
        font-size: var(--font-size-36);
        font-weight: var(--font-weight-700);
        font-variant-numeric: tabular-nums;
      }
      small {
        font-size: 1.125rem;
      }
      p {
        margin: 0;
        color: var(--ink-soft);
        text-align: center;
      }
    `,
  ];

  @property({ attribute: false }) kpiData?: Partial<Record<Counter, number>> | null;
  /** A text key. */
  @property() cardTitle = '';
  /**
   * When missing, the attribute `type` is left off altogether rather than written as "undefined".
   */
  @property() emptyState?: string;

  protected override render() {
    // An empty array makes `flatMap` drop the counter, so filtering and pairing name with value
    // happen in one pass, and `value` is known to be a number afterwards.
    const shown = COUNTERS.flatMap((name) => {
      const value = this.kpiData?.[name];
      // Zero is dropped just like a missing value.
      return value ? [{ name, value }] : [];
    });
    // Null data, an empty object and nothing but zeros all end here; the title is not shown then.
    if (!shown.length) {
      return html`
        <zux-empty-state type=${this.emptyState ?? nothing}></zux-empty-state>
        <p>${translateKey('NOFIGURES')}</p>
      `;
    }
    return html`
      <h3>${translateKey(this.cardTitle)}</h3>
      <dl>
        ${shown.map(
          ({ name, value }) => html`
            <div>
              <dt>${translateKey(name.toUpperCase(), { smart_count: value })}</dt>
              <dd>${DURATIONS.includes(name) ? hoursAndMinutes(value) : formatNumber(value)}</dd>
            </div>
          `,
        )}
      </dl>
    `;
  }
}

/**
 * Writes minutes as hours and minutes: 125 gives 2 hours and 5 minutes, while 45 shows no hours at
 * all.
 */
function hoursAndMinutes(duration: number) {
  // Rounded before the split. 59.6 becomes 60 and thus 1 hour and 0 minutes; rounding only the
  // remainder would give 60 minutes.
  const all = Math.round(duration);
  const hours = Math.floor(all / 60);
  // prettier-ignore
  return html`${hours ? html`${formatNumber(hours)}<small>h</small>` : nothing}${twoDigits(all % 60)}<small>m</small>`;
}

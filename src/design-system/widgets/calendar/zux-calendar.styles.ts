/*
 * Holds the look of the calendar in all its forms. The round day and its row take their measures
 * from --day-size and --row-height, which the size attribute, the mobile class and the strip class
 * set anew on the host. Host classes such as strip and list switch the layout, while classes on
 * each day, such as in-range, active and diff-month, switch its look. These names are written by
 * the code that draws the calendar and its days, so a name has to change in both places.
 */
import { underWords, wordsOn } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The order of rules counts: the host rules for size, mobile and strip weigh the same, so the
 * later one wins. The band of a range is inset by half of what the row has over the day: (3rem -
 * 2.5rem) / 2 = 0.25rem, which makes it as high as the day. The months and strip-days areas are
 * positioned so that the offsets read by the scrolling code count from them. With overflow-anchor
 * off, the browser does not correct the scroll position on top of what the calendar does itself
 * when months are added.
 */
export const calendarStyles = css`
  :host {
    display: block;
    --day-size: 2.5rem;
    --row-height: 3rem;
    font-size: var(--font-size-16);
    font-variant-numeric: tabular-nums;
    color: var(--ink);
  }
  :host([size='small']) {
    --day-size: 2rem;
    --row-height: 2.5rem;
    font-size: var(--font-size-14);
  }
  :host([size='extra-small']) {
    --day-size: 1.75rem;
    --row-height: 2.25rem;
    font-size: var(--font-size-14);
  }
  :host(.mobile) {
    --day-size: 2.5rem;
    --row-height: 2.75rem;
  }
  :host(.list) {
    display: flex;
    flex-direction: column;
    height: var(--calendar-height, 32rem);
  }
  :host(.strip.web) {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }

  header {
    display: flex;
    align-items: center;
    justify-content: space-between;
    min-height: var(--row-height);
    padding-inline: var(--spacing-08);
  }
  .title {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    margin: 0;
    font-size: inherit;
    font-weight: var(--font-weight-700);
    color: var(--ink);
  }
  label {
    position: relative;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: var(--day-size);
    padding-inline: var(--spacing-08);
    border-radius: var(--border-radius-08);
  }
  label:focus-within {
    outline: 2px solid var(--accent);
  }
  header button:disabled {
    visibility: hidden;
  }
  .modes {
    display: flex;
    align-items: center;
    gap: var(--spacing-24);
    padding: var(--spacing-08);
    font-size: var(--font-size-14);
  }
  .modes button:first-child {
    margin-inline-end: auto;
    font-weight: var(--font-weight-700);
    color: var(--ink);
  }
  .modes [aria-pressed='true'] {
    font-weight: var(--font-weight-700);
    color: var(--ink);
    box-shadow: 0 2px var(--app-color);
    border-radius: 0;
  }

  .months {
    position: relative;
    flex: 1;
    min-height: 0;
    overflow-anchor: none;
  }
  section {
    padding-block: var(--spacing-08);
  }
  section .title {
    padding: var(--spacing-08);
  }

  .grid {
    width: 100%;
  }
  .week {
    display: grid;
    grid-template-columns: repeat(7, minmax(0, 1fr));
  }
  .weekdays {
    align-items: center;
    height: 2rem;
    font-size: var(--font-size-12);
    text-align: center;
    color: var(--ink-soft);
  }
  .day {
    position: relative;
    display: grid;
    place-items: center;
    height: var(--row-height);
    outline: none;
    cursor: pointer;
    user-select: none;
  }
  .inner {
    position: relative;
    display: grid;
    place-items: center;
    width: var(--day-size);
    max-width: 100%;
    height: var(--day-size);
    border-radius: 50%;
  }
  .diff-month {
    color: var(--ink-soft);
  }
  /* Among all months, each day is shown only in its own. */
  .months .diff-month {
    visibility: hidden;
  }
  .today .inner {
    font-weight: var(--font-weight-700);
    box-shadow: inset 0 0 0 1px var(--app-color);
  }
  .day[aria-disabled='true'] {
    cursor: default;
  }
  .unavailable {
    color: var(--ink-faint);
    text-decoration: line-through;
    opacity: 0.6;
  }
  @media (hover: hover) {
    .day:not(.active, .first-day, .last-day, .single-range):hover .inner:not(.unavailable) {
      background: var(--sunken);
    }
  }
  .day:is(.active, .first-day, .last-day, .single-range) .inner {
    font-weight: var(--font-weight-700);
    --ground: ${underWords('var(--app-color)')};
    color: ${wordsOn('var(--ground)')};
    background: var(--ground);
    /* Seen in high contrast, which has no backgrounds. */
    outline: 2px solid transparent;
  }
  .day:focus-visible .inner {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }

  /* A band behind the days of a chosen range. */
  .in-range::before {
    content: '';
    position: absolute;
    inset-block: calc((var(--row-height) - var(--day-size)) / 2);
    inset-inline: 0;
    background: var(--app-color-10);
  }
  .first-day::before {
    inset-inline-start: 50%;
  }
  .last-day::before {
    inset-inline-end: 50%;
  }

  .marker {
    position: absolute;
    bottom: 0;
    width: 0.25rem;
    height: 0.25rem;
    border-radius: 50%;
    background: var(--app-color);
  }
  .marker.invisible {
    visibility: hidden;
  }

  zux-ion-slides:not(.ready) > :first-child {
    margin-inline-start: -100%;
  }

  :host(.strip) {
    --row-height: 5.5rem;
  }
  .strip-days {
    position: relative;
    flex: 1;
    min-width: 0;
    height: var(--row-height);
    contain: none;
  }
  :host(.strip) .week {
    grid-template-columns: repeat(7, minmax(4rem, 1fr));
    gap: var(--spacing-04);
  }
  :host(.strip.mobile) .week {
    grid-template-columns: repeat(7, minmax(0, 1fr));
  }
  :host(.strip) .inner {
    gap: 0;
    align-content: center;
    width: 100%;
    height: 100%;
    border-radius: var(--border-radius-08);
    line-height: 1.4;
  }
  :host(.strip) .inner b {
    font-size: var(--font-size-20);
  }
  small {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .active small {
    color: inherit;
  }
`;

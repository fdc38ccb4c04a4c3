/*
 * Gives the calendar library the look of the app and fits it into its host. The library's own
 * `--ec-*` variables are set from the theme's colours, so most of its parts need no rules of their
 * own. The layout then depends on two things: the width of the host, through container queries,
 * and the classes `web` and `mobile` on the host. Together they decide whether the month's
 * overview stands beside the calendar or opens over it, and whether the toolbar breaks into
 * several lines.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The height has a floor: with 16px per rem, a window 1000px high gives 1000 − 192 = 808px, but
 * one 500px high gives 384px instead of 308px. `container-type` makes the queries below measure
 * the host and not the window, so a calendar in a narrow column adapts too. `minmax(0, 1fr)` lets
 * the tracks get smaller than their content, which would otherwise widen the frame. `isolation`
 * keeps the library's stacking inside `.kit`, so that `z-index: 2` is enough for the overview to
 * lie on top. From 60rem on, the overview is displayed even without `open`, but only with the
 * class `web`.
 */
export const gridCalendarStyles = css`
  :host {
    display: block;
    height: max(24rem, calc(100dvh - 12rem));
    container-type: inline-size;
  }
  .frame {
    display: grid;
    grid-template: minmax(0, 1fr) / minmax(0, 1fr);
    gap: var(--spacing-16);
    height: 100%;
  }
  .kit {
    isolation: isolate;
    min-width: 0;
    min-height: 0;
  }
  .kit .ec {
    height: 100%;
    color-scheme: inherit;
    font-size: var(--font-size-14);
    --ec-color-400: var(--ink-soft);
    --ec-color-300: var(--line);
    --ec-color-200: var(--line);
    --ec-color-100: var(--page);
    --ec-color-50: var(--page);
    --ec-bg-color: var(--surface);
    --ec-text-color: var(--ink);
    --ec-border-color: var(--line);
    --ec-today-bg-color: color-mix(in srgb, var(--app-color) 8%, var(--surface));
    --ec-button-active-bg-color: var(--page);
    --ec-button-active-border-color: var(--app-color);
    --ec-event-text-color: var(--ink);
  }
  /*
   * Safari needs minutes for the library's "subgrid" when there are columns for many people. It gets the same columns without it;
   * there, the line of the present time goes through all days. Only Safari supports hanging punctuation, which recognises it.
   */
  @supports (hanging-punctuation: first) {
    .kit .ec-resource.ec-time-grid .ec-main {
      grid-template-columns: max-content 1fr;
    }
    .kit .ec-resource.ec-time-grid :is(.ec-grid, .ec-events) {
      grid-template-columns: repeat(var(--ec-grid-cols), var(--ec-col-width));
    }
    .kit .ec-resource.ec-time-grid .ec-now-indicator {
      grid-column: 2 !important;
    }
  }
  /* The day's name stays in sight above its people, of whom many don't fit. */
  .kit .ec-resource .ec-col-group {
    text-align: start;
  }
  .kit .ec-resource .ec-col-group time {
    position: sticky;
    inset-inline-start: calc(var(--ec-sidebar-width) + var(--spacing-08));
    padding-inline: var(--spacing-08);
  }
  /* A single day needs no mark for today. */
  .kit .ec-day-view {
    --ec-today-bg-color: var(--surface);
  }
  .kit .ec-title {
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
  }
  .kit button {
    font: inherit;
  }
  .kit .ec-event {
    --tone: var(--app-color);
    padding-inline: var(--spacing-08) var(--spacing-04);
    border-inline-start: 3px solid var(--tone);
    background: color-mix(in srgb, var(--tone) var(--tint), var(--surface));
    cursor: pointer;
  }
  .kit .ec-time-grid .ec-event {
    overflow: hidden;
  }
  .kit :is(.ec-day-grid, .ec-all-day) .ec-event-body {
    display: block;
    overflow: hidden;
    white-space: nowrap;
    text-overflow: ellipsis;
  }
  .kit .ec-day-grid .ec-event {
    inline-size: calc(100% - 4px);
    margin-inline: 2px;
  }
  .store {
    display: block;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-400);
  }
  /* The month's overview stands beside the calendar, or over it where there is no room. */
  .frame {
    position: relative;
  }
  zux-calendar {
    display: none;
    position: absolute;
    inset: var(--spacing-48) 0 auto;
    z-index: 2;
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--toast-shadow);
  }
  zux-calendar.open {
    display: block;
  }
  :host(.web) zux-calendar {
    width: 18rem;
    margin-inline: auto;
  }
  @container (min-width: 60rem) {
    :host(.web) .frame {
      grid-template-columns: 16rem minmax(0, 1fr);
    }
    :host(.web) zux-calendar {
      display: block;
      position: static;
      width: auto;
      padding: 0;
      background: none;
      box-shadow: none;
    }
  }
  .ec-toolbar .ec-button.ec-days {
    border-color: transparent;
    background: none;
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
    unicode-bidi: plaintext;
  }
  .ec-button.ec-days::after {
    content: '';
    display: inline-block;
    width: 0.4em;
    height: 0.4em;
    margin-inline: 0.5em;
    border: solid currentcolor;
    border-width: 0 2px 2px 0;
    transform: translateY(-0.2em) rotate(45deg);
  }
  .ec-button.ec-days.ec-active::after {
    transform: rotate(-135deg);
  }
  .ec-toolbar .ec-button {
    white-space: nowrap;
  }

  /* In a narrow calendar, the views have their own line. */
  @container (max-width: 44rem) {
    .ec-toolbar {
      flex-wrap: wrap;
      gap: var(--spacing-08);
    }
    .ec-end {
      flex: 1 0 100%;
    }
  }
  :host(.mobile) {
    height: max(24rem, calc(100dvh - 15rem - var(--safe-area-inset-bottom, 0px)));
  }
  :host(.mobile) .ec-toolbar {
    flex-wrap: wrap;
    gap: var(--spacing-08);
    margin-block-end: var(--spacing-08);
  }
  :host(.mobile) .ec-toolbar .ec-button {
    min-height: var(--spacing-40);
  }
  :host(.mobile) .ec-end {
    flex: 1 0 100%;
  }
  :host(.mobile) .ec-end .ec-button-group {
    flex: 1;
  }
  :host(.mobile) .ec-end .ec-button-group .ec-button {
    flex: 1;
    padding-inline: 0;
  }
  :host(.mobile) .kit .ec-day-grid .ec-event-body {
    text-overflow: clip;
  }
`;

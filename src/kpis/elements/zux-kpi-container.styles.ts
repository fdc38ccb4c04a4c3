/*
 * Lays out the card around a chart, table, map or figure as a column in which the header keeps its
 * height and the content takes the rest. Classes and the `type` attribute on the host adapt it,
 * for example to a full screen or to a single figure. Colours, spacing and corners come from
 * variables of the theme.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The zero minimum sizes let the card and its content shrink inside a flexible or grid layout
 * instead of being held open by a wide chart. Content is at least 8rem high, which the rule for
 * `micro` lifts again. `.content` is positioned, so it is the reference for absolutely positioned
 * children.
 */
export const kpiContainerStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    min-width: 0;
    min-height: 0;
    padding: var(--spacing-08) var(--spacing-16) var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: var(--ink);
    box-shadow: var(--card-shadow);
  }
  :host(:is(.full-screen, .no-border)) {
    border-radius: 0;
    box-shadow: none;
  }
  :host(.rounded) {
    border-radius: var(--border-radius-04);
  }
  :host(.full-height) {
    height: 100%;
  }
  header {
    display: flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-04);
    min-height: 2.5rem;
  }
  h2 {
    flex: 1;
    min-width: 0;
    margin: 0;
    overflow-wrap: anywhere;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    line-height: 1.25;
  }
  .draggable {
    margin-inline-start: -0.5rem;
    color: var(--ink-soft);
    cursor: move;
  }
  .description {
    margin: 0 0 var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  :host([type='grid']) .description {
    padding-bottom: var(--spacing-08);
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .content {
    display: flex;
    flex: 1;
    position: relative;
    min-height: 8rem;
  }
  :host([type='micro']) .content {
    min-height: 0;
  }
  .kpi-container {
    display: flex;
    flex: 1;
    min-width: 0;
  }
  .kpi-container:is(.carousel, .map) {
    overflow: hidden;
  }
  zux-failure {
    flex: 1;
  }
  .notice {
    display: flex;
    flex: 1;
    flex-direction: column;
    align-items: center;
    justify-content: center;
    color: var(--ink-soft);
    text-align: center;
  }
  .notice zux-empty-state {
    height: 6.25rem;
  }
  .notice p {
    margin: var(--spacing-08) 0;
  }

  /* On a phone, a finger scrolls the page, and a tap opens the chart. */
  :host(.mobile:not(.full-screen)) zux-kpi:not(.interactive) {
    pointer-events: none;
  }
  :host(.mobile:is(.chartio, .external)) zux-kpi {
    pointer-events: auto;
  }
`;

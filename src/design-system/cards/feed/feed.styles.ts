/*
 * Styles the post card and the parts drawn inside it: head, text, media, icons, actions, polls,
 * events and the view beside the pictures. Classes on the host change the look for the place where
 * the card stands, such as `web`, `selected`, `modal-mode`, `shared-feed` and `detail-view`. The
 * host sets `--edge`, and the direct parts of the content take their side margins from it, so that
 * they line up with the header. Several rules have equal weight and are decided by their order, so
 * moving a block can change the result.
 */
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * The rules for `modal-mode` and `shared-feed` must stay below the one for `web`, as they weigh
 * the same and take its shadow away. Likewise `.media.audio` follows the rule that lets media run
 * to the edges, and gives a sound player its margins back. `all: unset` strips each button, so
 * `box-sizing` and the cursor have to come after it. The many `min-width: 0` let flexible parts
 * shrink below their text, without which the ellipsis would not appear. `legible` wraps the app
 * colour where it is used for text.
 */
export const feedStyles = css`
  :host {
    --edge: var(--spacing-16);
    display: block;
    min-width: 0;
  }
  .outer-container {
    position: relative;
    padding-block: var(--spacing-16) var(--spacing-12-deprecated);
    background: var(--surface);
    cursor: pointer;
  }
  :host(.web) .outer-container {
    border-radius: var(--border-radius-08);
    box-shadow: var(--shadow-01);
  }
  /* The post that is open beside the list. */
  :host(.web.selected) .outer-container {
    outline: 1px solid var(--app-color);
    background: color-mix(in srgb, var(--app-color) 10%, var(--surface));
  }
  :host(.modal-mode) .outer-container {
    box-shadow: none;
    cursor: default;
  }
  :host(.shared-feed) .outer-container {
    border: 1px solid var(--line);
    border-radius: var(--border-radius-08);
    box-shadow: none;
    overflow: hidden;
  }
  button {
    all: unset;
    box-sizing: border-box;
    cursor: pointer;
  }
  button:focus-visible {
    border-radius: var(--border-radius-04);
  }
  h2,
  h3,
  p,
  dl,
  dd {
    margin: 0;
  }

  header {
    display: flex;
    align-items: center;
    gap: 0.75rem;
    padding: 0 var(--edge) 0.75rem;
  }
  .heading {
    flex: 1;
    min-width: 0;
  }
  h2 {
    overflow: hidden;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .subheading {
    display: flex;
    flex-wrap: wrap;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .subheading > * + *::before {
    content: '·';
    margin-inline: 0.3em;
  }

  .content-container > * {
    margin-inline: var(--edge);
  }
  .content-container > * + * {
    margin-top: 0.75rem;
  }
  h3 {
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
  }
  .description {
    overflow-wrap: anywhere;
  }
  .description > :is(p, ul, ol) {
    margin-block: 0 var(--spacing-08);
  }
  .description > :last-child {
    margin-bottom: 0;
  }
  .source {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .feed-hashtags {
    color: ${legible('var(--app-color)')};
  }
  .content-container > .media {
    /* A list beside an open record may leave the pictures out. */
    display: var(--post-picture, block);
    --media-radius: 0;
    margin-inline: 0;
  }
  .media.audio {
    margin-inline: var(--edge);
  }
  .awaited {
    background: var(--sunken);
  }

  .feed-icons {
    display: flex;
    align-items: center;
    gap: var(--spacing-16);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .icon {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: var(--spacing-32);
  }
  .icon + .info {
    margin-inline-start: calc(-1 * var(--spacing-08));
  }
  .gap {
    flex: 1;
  }
  .feed-actions {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-08);
  }
  .feed-actions zux-button.button {
    flex: 1;
  }
  .feed-bottom-action,
  .chart-total,
  .view-media {
    color: var(--ink-soft);
    font-weight: var(--font-weight-700);
  }

  .first-comment {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    max-width: calc(100% - 2 * var(--edge));
    min-height: var(--spacing-32);
    font-size: var(--font-size-14);
  }
  .first-comment .words {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }

  .attachment-container,
  .event-container {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-08);
  }
  .label {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .poll-container dt {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .poll-container dd {
    margin-bottom: var(--spacing-08);
  }
  .bars {
    display: grid;
    grid-auto-rows: 1fr;
    margin: 0;
    padding: 0;
    list-style: none;
  }
  .bars li {
    display: grid;
    grid-template-columns: minmax(0, 1fr) auto;
    align-content: center;
    gap: var(--spacing-08);
    font-size: var(--font-size-14);
  }
  .bar {
    grid-column: 1 / -1;
    height: var(--spacing-08);
    border-radius: var(--spacing-04);
    background: var(--sunken);
  }
  .bar i {
    display: block;
    height: 100%;
    border-radius: inherit;
    background: var(--app-color);
  }
  .own .bar {
    outline: 2px solid var(--app-color-30, var(--app-color));
    outline-offset: 1px;
  }

  .event {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: 0.75rem;
  }
  .event .words {
    flex: 1 1 10rem;
    min-width: 0;
  }
  .event-text {
    white-space: pre-line;
  }
  .event p {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .day {
    display: grid;
    justify-items: center;
    padding: var(--spacing-08) 0.75rem;
    border-radius: var(--border-radius-08);
    background: var(--app-color-10);
    color: ${legible('var(--app-color)')};
    line-height: 1.2;
  }
  .day small {
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
    text-transform: uppercase;
  }
  .day b {
    font-size: 1.25rem;
  }
  .attendance {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .event-action-container {
    display: flex;
    gap: var(--spacing-08);
  }
  .event-action-container > * {
    flex: 1 1 auto;
    min-width: 0;
  }
  /* A phone has little room for words and numbers. */
  :host(:not(.web)) .event-action-container {
    --side-padding: 0 var(--spacing-04);
    gap: var(--spacing-04);
    font-size: var(--font-size-12);
  }
  :host(:not(.web)) .event-action-container zux-icon {
    display: none;
  }
  .one-line {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .block-overlay {
    display: grid;
    place-items: center;
    min-height: 8rem;
    background: var(--sunken);
  }

  :host(.detail-view) .outer-container {
    display: grid;
    grid-template-columns: minmax(0, 1fr) 24rem;
    height: 100%;
    padding: 0;
  }
  .beside {
    padding-block: var(--spacing-16);
    overflow: auto;
  }
  .pictures {
    position: relative;
    display: grid;
    grid-template-rows: minmax(0, 1fr) auto;
    min-height: 0;
    background: var(--dark);
  }
  .front {
    position: relative;
    min-height: 0;
  }
  .front zux-img {
    height: 100%;
  }
  .front .play {
    position: absolute;
    inset: 0;
    box-sizing: content-box;
    margin: auto;
    padding: var(--spacing-16);
    border-radius: 50%;
    background: rgb(0 0 0 / 0.5);
  }
  .close {
    position: absolute;
    z-index: 1;
    top: var(--spacing-16);
    inset-inline-start: var(--spacing-16);
  }
  .strip {
    display: flex;
    justify-content: center;
    gap: var(--spacing-08);
    padding: var(--spacing-08);
    overflow: auto;
  }
  .strip button {
    width: 4rem;
    height: 4rem;
    opacity: 0.6;
  }
  .strip [aria-pressed='true'] {
    outline: 2px solid var(--light);
    opacity: 1;
  }
`;

import { type CSSResult, unsafeCSS } from 'lit';
import { legible, underWords, wordsOn } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * A mission or task in a narrow place: its name, the place, then date and state in one line, unless that would cut the
 * state, and a thin bar while the work is under way. `row` is a selector for the rows.
 */
const narrowWork = (row: CSSResult) => css`
  ${row} .work {
    gap: var(--spacing-04) var(--spacing-08);
  }
  ${row} .work :is(.heading-row, .line, .hashtag, .top-actions, .bottom-actions, .progress) {
    flex: 1 1 100%;
  }
  ${row} .work .heading .words {
    display: -webkit-box;
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 2;
    overflow-wrap: anywhere;
    white-space: normal;
  }
  ${row} .work .sign {
    margin-inline-start: auto;
  }
  ${row} .work .when {
    flex: none;
  }
  ${row} .work .when:has(~ .when) {
    display: none;
  }
  ${row} .work .states {
    flex: 0 1 auto;
    margin-inline-start: auto;
  }
  /* Without a date, the last line leaves room for the state. */
  ${row} .work .lines > .line:last-child:not(.when) {
    flex: 1 1 5.5rem;
  }
  /* A long state takes two lines before it is cut. */
  ${row} .work .states {
    --tag-wrap: normal;
  }
  ${row} .work .states :not(:first-child) {
    display: none;
  }
  ${row} .work .progress:not(.words) {
    order: 1;
    width: 100%;
  }
  ${row} .work .under-way .track {
    display: block;
    width: 100%;
    height: 3px;
  }
  ${row} .work .progress:not(.words, .under-way) {
    display: none;
  }
`;

/**
 * On the web a row is one line: picture, words, and its state at the end. On a phone everything behind the heading flows
 * in the lines below it.
 */
export const cardListStyles = css`
  :host {
    --gap: var(--spacing-12-deprecated);
    display: block;
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-12);
    line-height: 1.4;
  }
  :host(.web) {
    --gap: var(--spacing-16);
    font-size: var(--font-size-14);
  }
  .outer-container {
    display: flex;
    align-items: center;
    gap: var(--gap);
    transition: opacity calc(var(--motion) * 0.15s);
  }
  .tapped {
    opacity: 0.6;
  }
  zux-icon,
  .picture {
    flex: none;
  }

  /* Lists with little room can hide the pictures. */
  .picture {
    display: var(--row-picture, block);
  }

  .content {
    display: flex;
    flex-wrap: wrap;
    flex: 1;
    align-items: center;
    gap: var(--spacing-04) var(--spacing-08);
    min-width: 0;
    color: var(--ink-soft);
  }
  .main,
  .lines,
  .end,
  .tags {
    display: contents;
  }
  :host(.web) .content {
    gap: var(--spacing-04) var(--gap);
  }
  /* What stands beside the title moves below before that is cut. */
  :host(.web) .main {
    display: flex;
    flex: 1 1 12rem;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04) var(--spacing-12-deprecated);
    min-width: 0;
  }
  :host(.web) .lines {
    display: flex;
    flex: 1 1 100%;
    flex-wrap: wrap;
    gap: var(--spacing-04) var(--spacing-12-deprecated);
    min-width: 0;
  }
  :host(.web) .end,
  :host(.web) .tags {
    display: flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-08);
  }
  :host(.web) .end {
    order: 1;
    gap: var(--spacing-16);
  }

  .heading-row {
    display: flex;
    flex: 1 1 100%;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
  }
  /* The time moves below a name that needs the whole line. */
  :host(:is(.channel, .channels)) .heading-row {
    flex-wrap: wrap;
    row-gap: 0;
  }
  .heading {
    display: flex;
    flex: 0 1 auto;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    color: var(--ink);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    line-height: 1.3;
  }
  .words {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  /* A title may take two lines where there is little room. */
  :host(:not(.lessons, .channel, .channels)) .heading .words {
    display: -webkit-box;
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 2;
    overflow-wrap: anywhere;
    white-space: normal;
  }
  .heading-icon {
    display: flex;
    padding: var(--spacing-04);
    border-radius: var(--border-radius-08);
  }
  .dot {
    flex: none;
    width: 0.5rem;
    height: 0.5rem;
    border-radius: 50%;
  }
  .date,
  .distance {
    display: inline-flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-04);
    margin-inline-start: auto;
    font-size: var(--font-size-12);
    font-variant-numeric: tabular-nums;
  }
  :host(.web) .distance {
    margin-inline-start: 0;
    font-size: var(--font-size-14);
  }

  .line {
    display: inline-flex;
    flex: 0 1 auto;
    align-items: center;
    gap: var(--spacing-04);
    min-width: 0;
    max-width: 100%;
  }
  /* Numbers are never cut off: they would be wrong. */
  .line:has(.phone-link, .figures) {
    flex: none;
    font-variant-numeric: tabular-nums;
  }
  :host(.web) .line:has(.phone-link) {
    margin-inline-start: auto;
  }
  .line b {
    color: var(--ink);
  }
  .when {
    flex: none;
    font-variant-numeric: tabular-nums;
  }
  .line > .icon {
    opacity: 0.7;
  }
  /* As high as the name of the place. */
  .words zux-avatar.inline {
    --size: 1rem;
    margin-inline-end: 0.125rem;
    vertical-align: -0.2rem;
  }
  .late {
    color: var(--danger-ink);
  }
  .soon {
    color: var(--warning-ink);
  }
  .chat-line {
    display: flex;
    flex: 1 1 100%;
    align-items: center;
    gap: var(--spacing-04);
    min-width: 0;
    font-size: var(--font-size-14);
  }
  .chat-line .line {
    flex: 1;
  }
  .chat-line .line .words {
    flex: 1;
  }
  /* Rows with something unread. */
  .news :is(.date, .chat-line) {
    color: var(--ink);
  }
  .news .chat-line {
    font-weight: var(--font-weight-700);
  }

  /* The reader's own row among those of others. */
  :host(.own) {
    --own: color-mix(in srgb, var(--app-color) 10%, var(--surface));
    border-radius: var(--border-radius-02);
    background: var(--own);
    box-shadow: 0 0 0 var(--spacing-08) var(--own);
  }
  .rank {
    min-width: 1.5rem;
    color: var(--ink-soft);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
    text-align: center;
  }
  .points {
    display: inline-flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-04);
    margin-inline-start: auto;
    color: var(--ink);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
  }
  .main.leaderboard .heading-row {
    flex: 1 1 60%;
  }

  .progress {
    display: inline-flex;
    align-items: center;
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
  }
  .track {
    display: none;
    width: 6rem;
    height: var(--spacing-04);
    border-radius: var(--border-radius-02);
    background: linear-gradient(var(--fill) 0 0) no-repeat 0 0 / var(--share) 100% var(--sunken);
  }
  :host(.rtl) .track {
    background-position-x: 100%;
  }
  :host(.web) .under-way .track {
    display: block;
  }
  /* Only screen readers still read the number. */
  :is(:host(.web), .work) .progress:not(.words) bdi {
    width: 0;
    overflow: hidden;
    white-space: nowrap;
  }

  .hashtag {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .states {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    max-width: 100%;
  }
  .sign {
    flex: none;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-variant-numeric: tabular-nums;
  }
  /* Bars and states form two columns, also where a row lacks one of them. */
  :host(.web) .work .end {
    display: grid;
    grid-template-columns: 6rem minmax(7rem, auto);
    /* Where they move below the title, the state still stands at the row's end. */
    margin-inline-start: auto;
  }
  :host(.web) .work .tags {
    display: contents;
  }
  :host(.web) .work .end > *,
  :host(.web) .work .tags > * {
    grid-row: 1;
  }
  :host(.web) .work .progress {
    grid-column: 1;
  }
  :host(.web) .work .states {
    grid-column: 2;
  }
  :host(.web) .work .states > :last-child {
    flex: 1;
  }
  /* Rows of datasets have no bar. */
  :host(.web.custom-model) .work .end {
    grid-template-columns: minmax(7rem, auto);
  }
  :host(.web.custom-model) .work .states {
    grid-column: 1;
  }
  .faces {
    display: flex;
    flex: none;
  }
  .faces zux-avatar {
    border-radius: 50%;
    box-shadow: 0 0 0 2px var(--surface);
  }
  .faces zux-avatar:not(:first-child) {
    margin-inline-start: calc(var(--spacing-04) * -1);
  }

  button {
    all: unset;
    position: relative;
    box-sizing: border-box;
    cursor: pointer;
  }
  button:focus-visible {
    border-radius: var(--border-radius-04);
  }
  /* A larger area for fingers. */
  :host(.mobile) button::after {
    content: '';
    position: absolute;
    inset: -10px -6px;
  }
  .link {
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
  }
  .right-action {
    margin-inline-start: auto;
  }
  .top-actions,
  .bottom-actions {
    display: flex;
    flex: 1 1 100%;
    flex-wrap: wrap;
    gap: var(--spacing-16);
  }
  /* The button for the next step stands at the end of the row. */
  :host(.waitlistZuvexaVisits) .outer-container:has(.top-actions) {
    position: relative;
    padding-inline-end: 6.5rem;
  }
  :host(.waitlistZuvexaVisits) .top-actions {
    position: absolute;
    inset-block: 0;
    inset-inline-end: 0;
    align-items: center;
  }
  :host(.waitlistZuvexaVisits) .top-actions .link {
    min-width: 5rem;
    padding: var(--spacing-12-deprecated) var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: color-mix(in srgb, var(--app-color) 12%, transparent);
    text-align: center;
  }
  /* A figure stands beside its name. */
  :host(.mobile) .content:has(.dot) .heading-row {
    flex: 1 1 0;
  }
  :host(.waitlistZuvexaVisits.next) .top-actions .link {
    --ground: ${underWords('var(--app-color)')};
    background: var(--ground);
    color: ${wordsOn('var(--ground)')};
  }
  .icon-text {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
  }
  .more {
    display: inline-flex;
    padding: var(--spacing-04);
    border-radius: 50%;
  }
  .more:hover {
    background: var(--sunken);
  }

  ::slotted(*),
  .content > .media,
  .ui-fields {
    flex: 1 1 100%;
    min-width: 0;
    order: 2;
  }
  ::slotted(*),
  .ui-fields {
    /* The form keeps a distance of its own, which its page needs and a card does not. */
    margin: calc(-1 * var(--spacing-16)) calc(-1 * var(--spacing-24)) calc(-1 * var(--spacing-16));
  }
  .outer-container:has(.ui-fields) {
    align-items: flex-start;
  }
  .media {
    display: block;
    width: 12rem;
    max-width: 100%;
    height: 9rem;
    margin-top: var(--spacing-04);
    border-radius: var(--border-radius-08);
    overflow: hidden;
  }
  .media zux-img,
  .media zux-videoplayer-core {
    display: block;
    width: 100%;
    height: 100%;
  }

  /* Comments, with the likes and answers of others. */
  :host(.secondary-view) .outer-container {
    align-items: flex-start;
  }
  /* The right answer is found at a glance. */
  :host(.verified) {
    position: relative;
    isolation: isolate;
  }
  :host(.verified)::before {
    content: '';
    position: absolute;
    inset: -0.75rem;
    z-index: -1;
    border-radius: var(--border-radius-08);
    background: color-mix(in srgb, var(--app-color) 10%, transparent);
  }
  :host(.web.verified)::before {
    inset-inline: -1rem;
  }
  .verified {
    color: ${legible('var(--app-color)')};
    font-weight: var(--font-weight-700);
  }
  /* An answer to a comment is indented below it. */
  :host(.child-comment) {
    padding-inline-start: calc(2.5rem + var(--gap));
  }
  :host(.secondary-view) > .tags {
    margin-inline-start: calc(2.5rem + var(--gap));
  }
  :host(.secondary-view) .heading {
    font-size: var(--font-size-14);
  }
  .with-markdown {
    display: block;
    flex: 1 1 100%;
    color: var(--ink);
    font-size: var(--font-size-14);
    overflow-wrap: anywhere;
    text-align: left;
  }
  :host(.rtl) .with-markdown {
    text-align: right;
  }
  .with-markdown > * {
    margin: 0 0 var(--spacing-08);
  }
  .with-markdown > :last-child {
    margin-bottom: 0;
  }
  :host(.secondary-view) > .tags,
  .question .tags {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04) var(--spacing-16);
    margin-top: var(--spacing-08);
  }

  .question {
    display: flex;
    gap: var(--gap);
    margin-top: var(--spacing-08);
    color: var(--ink-soft);
  }
  .question-words {
    display: flex;
    flex: 1;
    flex-wrap: wrap;
    align-content: flex-start;
    gap: var(--spacing-04) var(--spacing-16);
    min-width: 0;
  }
  .question-title {
    flex: 1 1 100%;
    color: var(--ink);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    line-height: 1.3;
    overflow-wrap: anywhere;
  }
  .right-media {
    flex: none;
    width: 6rem;
    height: 4.5rem;
    margin: 0;
  }

  ${narrowWork(unsafeCSS(':host(.mobile)'))}

  /* A narrow place on the web, such as a widget: the row flows as on a phone. */
  @container (max-width: 34rem) {
    :host(.web) {
      font-size: var(--font-size-12);
    }
    :host(.web) :is(.main, .lines, .end, .tags),
    :host(.web) .work .end {
      display: contents;
    }
    :host(.web) .work .end > *,
    :host(.web) .work .tags > * {
      grid-row: auto;
    }
    :host(.web) .content {
      gap: var(--spacing-04) var(--spacing-08);
    }
    ${narrowWork(unsafeCSS(':host(.web)'))}
    :host(.web) .work .states > :last-child {
      flex: none;
    }
    :host(.web) .work .when .icon {
      display: none;
    }
    :host(.web) .content:has(> .faces) {
      position: relative;
      padding-inline-end: var(--spacing-40);
    }
    :host(.web) .content:has(> .faces > :nth-child(2)) {
      padding-inline-end: var(--spacing-80);
    }
    :host(.web) .faces {
      position: absolute;
      inset-inline-end: 0;
    }
  }
`;

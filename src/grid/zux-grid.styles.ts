/*
 * Lays out and colours a list of records inside its shadow root, from the search bar and rows to
 * tables, tiles, empty states and the floating action bar. The list component sets classes such as
 * `framed`, `scrollable` or `autocomplete` on its host, and `:host(...)` rules turn these into
 * variants, while classes on inner elements carry the state of a single row or mark. Sizes flow in
 * through custom properties with fallbacks, so a page can change row gaps, padding or tile width
 * from outside the shadow root. The component lists this sheet after the base styles, so it wins
 * where specificity is equal.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * Several values work in pairs and must change together. `--gap` is both the margin below an entry
 * and the height of `.join-line`, so the line spans exactly the space between rows. In `.slides`,
 * the negative margin of `::before` equals the flex gap, so the empty snap point takes no room.
 * The bar folds by going from `1fr` to `0fr`, which works only because its header has `min-height:
 * 0` and hides its overflow. With `scrollable`, `min-height: 0` on the flex children lets the
 * inner frame scroll instead of growing with its rows. `--motion` multiplies durations: 0 gives
 * 0s, 1 gives 0.2s.
 */
export const gridStyles = css`
  /* A page can set the distance between rows, and the width of the search. */
  :host {
    --gap: var(--row-gap, var(--spacing-08));
    --side: var(--spacing-16);
    display: block;
    position: relative;
    color: var(--ink);
  }
  :host(.none) {
    display: none;
  }
  :host(.scrollable) {
    /* Does not reach over its own edge. */
    --page-edge: 0px;
    display: flex;
    flex-direction: column;
    height: 100%;
  }
  .container-base {
    min-width: 0;
  }
  .container-base.gradient {
    background: linear-gradient(color-mix(in srgb, var(--page) var(--opacity), transparent), var(--page));
  }
  :host(.scrollable) .container-base {
    display: flex;
    flex: 1;
    flex-direction: column;
    min-height: 0;
  }
  .scroll-frame {
    position: relative;
    flex: 1 1 20rem;
    min-height: 0;
  }
  /* The header and footer of the table stay visible. */
  .scroll-frame zux-ag-grid {
    height: 100%;
    min-height: 20rem;
  }
  .scroll-frame zux-ion-scroll {
    --sticky-top: 0;
    inset: 0 calc(var(--spacing-04) * -1);
    padding: 0 var(--spacing-04) var(--page-end, 0px);
  }

  /* A short version of the list. Beside others, it has their height. */
  :host(.framed) {
    height: 100%;
  }
  .frame-container {
    height: 100%;
    padding: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  /* Beside a page, in its colour. */
  :host(.plain-frame) .frame-container {
    padding: 0;
    background: none;
    box-shadow: none;
  }

  /* Above the rows */
  .bar {
    display: grid;
    grid-template-rows: 1fr;
    transition: grid-template-rows calc(var(--motion) * 0.2s);
  }
  .bar.hidden {
    grid-template-rows: 0fr;
  }
  header {
    min-width: 0;
    min-height: 0;
    margin-inline: var(--head-inset, 0);
  }
  .bar.hidden header {
    overflow: hidden;
  }
  .heading {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    margin: 0 0 var(--spacing-08);
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
  }
  .heading button {
    all: unset;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    min-height: var(--spacing-32);
    cursor: pointer;
  }
  .heading button:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
    border-radius: var(--border-radius-04);
  }
  .title {
    min-width: 0;
    overflow-wrap: anywhere;
    text-align: start;
  }
  .heading zux-icon {
    flex: none;
    color: var(--ink-soft);
  }
  slot[name='heading-end']::slotted(*) {
    margin-inline: auto calc(var(--spacing-08) * -1);
  }
  .total-number,
  .see-all {
    flex: none;
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-400);
    font-variant-numeric: tabular-nums;
    letter-spacing: 0;
  }
  .toolbar {
    display: flex;
    align-items: center;
    min-width: 0;
  }
  .toolbar > zux-tooltip {
    margin-inline-end: var(--spacing-08);
  }
  zux-entity-query-builder {
    flex: 1;
    min-width: 0;
  }
  /* The search is visible before the code of the filters has loaded. */
  zux-entity-query-builder:not(.hydrated),
  .search-container-inner {
    display: flex;
    align-items: center;
  }
  /* On a phone without a search, the filter button stands beside the tags. */
  :host(:not(.web)) header:not(:has(.heading, .search)):has(.toolbar ~ zux-entity-search-tags) {
    display: flex;
    flex-direction: row-reverse;
    align-items: center;
  }
  :host(:not(.web)) .toolbar ~ zux-entity-search-tags {
    flex: 1;
    min-width: 0;
  }
  .search-container-inner {
    flex: 0 1 auto;
    min-width: 0;
  }
  .search-container-inner > zux-tooltip {
    margin-inline-end: var(--spacing-08);
  }
  .search-container-inner .search {
    width: var(--search-width, 17.5rem);
  }
  .nav-bar-entity-right {
    margin-inline-start: auto;
  }
  .toolbar:has(> :not(.tools, slot), .tools > :not(slot)),
  zux-entity-search-tags {
    margin-bottom: var(--spacing-12-deprecated);
  }
  :host(.web) .toolbar:has(> :not(.tools, slot), .tools > :not(slot)) {
    margin-bottom: var(--spacing-16);
  }
  :host(.web) zux-entity-search-tags {
    flex: 1 1 0;
    margin: 0;
    margin-inline: var(--spacing-08);
  }
  .search {
    flex: 1;
    min-width: 0;
  }
  :host(.web:not(.autocomplete)) .search {
    flex: 0 1 var(--search-width, 17.5rem);
    min-width: 10rem;
  }
  .tools {
    display: flex;
    flex: none;
    align-items: center;
    margin-inline-start: auto;
  }
  .tools > :not(slot) {
    margin-inline-start: var(--spacing-08);
  }
  .file-icons-container {
    display: flex;
    align-items: center;
  }
  .field-chooser {
    display: block;
  }
  :host(.mobile) .field-chooser {
    margin-bottom: var(--spacing-12-deprecated);
  }
  .form-radio-container {
    margin-bottom: var(--spacing-08);
  }
  .picker-head {
    display: flex;
    align-items: center;
    margin-bottom: var(--spacing-04);
    font-size: var(--font-size-14);
  }
  .selected-text {
    flex: 1;
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  .grid-progress {
    margin-bottom: var(--spacing-08);
  }

  /* Rows */
  .content {
    transition: opacity calc(var(--motion) * 0.2s) 0.3s;
  }
  .content.waiting {
    opacity: 0.5;
  }
  .rows {
    outline: none;
  }
  .entry {
    margin-bottom: var(--gap);
  }
  .box {
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  .row {
    position: relative;
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    min-width: 0;
    padding: var(--row-padding, var(--spacing-12-deprecated));
    cursor: pointer;
  }
  :host(.web) .row.box {
    padding: var(--row-padding, var(--spacing-12-deprecated) var(--spacing-16));
  }
  .own-boxes .row,
  .row.no-padding {
    padding: 0;
  }
  .row.inner {
    background: var(--surface);
  }
  .row:focus-visible {
    border-radius: var(--border-radius-08);
    outline-offset: -2px;
  }
  .row.disabled {
    opacity: 0.5;
    cursor: default;
  }
  .row:is(.selected, .highlighted) {
    background: color-mix(in srgb, var(--app-color) 10%, var(--surface));
  }
  .rows.card-feed .row.selected {
    background: none;
  }
  @media (hover: hover) {
    :host(.web) .row.box:hover {
      box-shadow:
        0 0 0 1px var(--line),
        var(--card-shadow);
    }
  }
  .card {
    flex: 1;
    min-width: 0;
  }
  /* Rows that are far away keep their room, but are not drawn. */
  .sub-item-container:not(.slides) > .entry {
    content-visibility: auto;
    contain-intrinsic-size: auto 5rem;
  }
  /* The line to the next row would be cut off. */
  .sub-item-container > .entry:has(.join-line) {
    content-visibility: visible;
  }

  .frame-container .entry {
    margin: 0;
    border-radius: 0;
    background: none;
    box-shadow: none;
  }
  .frame-container .rows:not(.own-boxes) .row {
    --surface-of-row: transparent;
    margin-inline: calc(var(--spacing-08) * -1);
    padding: var(--spacing-08) !important;
    border-radius: var(--border-radius-08);
  }
  .frame-container .row:hover {
    background: var(--page);
  }

  .mark {
    position: relative;
    display: grid;
    flex: none;
    place-items: center;
    width: 1.25rem;
    height: 1.25rem;
    border: var(--border-width-01) solid var(--ink-faint);
    border-radius: var(--border-radius-04);
    color: var(--light);
  }
  .mark.round {
    border-radius: 50%;
  }
  .mark.on {
    border-color: var(--app-color);
    background: var(--app-color);
  }
  /* The whole start of the row can be ticked. */
  .mark::after {
    content: '';
    position: absolute;
    inset: -0.75rem;
  }

  .row button {
    all: unset;
    box-sizing: border-box;
    display: inline-flex;
    align-items: center;
    justify-content: center;
    min-width: var(--spacing-32);
    min-height: var(--spacing-32);
    border-radius: var(--border-radius-08);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  :host(.mobile) .row button {
    min-width: var(--spacing-40);
    min-height: var(--spacing-40);
  }
  .row button:focus-visible {
    outline: 2px solid var(--accent);
  }
  .row button:hover {
    background: var(--sunken);
  }
  .row button[disabled] {
    opacity: 0.4;
    pointer-events: none;
  }
  .row .more {
    margin-inline-end: calc(var(--spacing-08) * -1);
    color: var(--ink);
  }
  .row .grip {
    cursor: grab;
    touch-action: none;
  }
  .options {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
  }
  .options button:not(.more) {
    padding-inline: var(--spacing-12-deprecated);
    border: var(--border-width-01) solid var(--line);
    background: var(--surface);
    color: ${legible('var(--app-color)')};
  }
  .options .all {
    display: none;
  }
  @container (max-width: 52rem) {
    .options.wide > button {
      display: none;
    }
    .options .all {
      display: contents;
    }
  }
  /* Visible under the pointer or with the focus, over the end of the row. */
  @media (hover: hover) {
    .options {
      position: absolute;
      /* Leaves the focus ring of the row visible. */
      inset: 2px 2px 2px auto;
      padding-inline: var(--spacing-32) var(--spacing-16);
      border-radius: inherit;
      background: linear-gradient(to right, transparent, var(--surface) var(--spacing-32));
      visibility: hidden;
    }
    :host(.rtl) .options {
      inset: 2px auto 2px 2px;
      background: linear-gradient(to left, transparent, var(--surface) var(--spacing-32));
    }
    .row:is(:hover, :focus-within, .hovered) .options {
      visibility: visible;
    }
    .row.card-media:not(:hover, :focus-within) {
      --card-menu: hidden;
    }
  }

  /* Columns beside the cards */
  .horizontal-scroll {
    margin-inline: calc(var(--spacing-04) * -1);
    padding-inline: var(--spacing-04);
    overflow: auto hidden;
  }
  .title-container {
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    min-height: var(--spacing-40);
    padding-inline: var(--spacing-16);
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .heading-title {
    flex: 1;
    min-width: 0;
  }
  .more-columns {
    flex: 0 0 var(--spacing-32);
    display: flex;
    justify-content: center;
  }
  /* As wide as the menu button in each row. */
  .above-more {
    flex: 0 0 var(--spacing-24);
  }
  .column {
    position: relative;
    box-sizing: border-box;
    display: flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-08);
    overflow: hidden;
    font-size: var(--font-size-14);
  }
  .column:not(.column-header) {
    padding-inline-start: var(--spacing-16);
  }
  .column-header button {
    all: unset;
    display: flex;
    cursor: pointer;
  }
  .truncate {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .resize-border {
    align-self: stretch;
    flex: none;
    width: var(--spacing-08);
    border-inline-start: 2px solid var(--line);
    cursor: col-resize;
    touch-action: none;
  }
  .resize-border:is(:hover, .show) {
    border-color: var(--app-color);
  }

  /* Tiles, strips and sections */
  .own-boxes {
    display: grid;
    gap: var(--spacing-16);
  }
  .own-boxes .entry {
    margin: 0;
  }
  .rows:is(.card-cell, .card-media, .card-image, .card-file, .card-template, .card-course),
  .rows:is(.card-cell, .card-media, .card-image, .card-file, .card-template, .card-course) .sub-item-container {
    grid-template-columns: repeat(auto-fill, minmax(min(var(--tile, 7.5rem), 100%), 1fr));
    gap: var(--spacing-08);
  }
  .own-boxes > section {
    grid-column: 1 / -1;
    min-width: 0;
  }
  .own-boxes .sub-item-container:not(.slides) {
    display: grid;
  }
  .own-boxes:has(> zux-virtual-scroll) {
    display: block;
  }
  .card-course-row .sub-item-container {
    gap: var(--spacing-12-deprecated);
  }
  /* Posts can be wider than the rest of the list. */
  .rows.card-feed {
    margin-inline: calc(-1 * var(--post-edge, 0px));
  }
  .card-feed zux-virtual-item {
    padding-bottom: var(--spacing-16);
  }
  .line {
    display: grid;
    gap: var(--spacing-08);
    padding-bottom: var(--spacing-08);
  }
  /* The text below a photo must be closer to its own photo than to the next one. */
  .rows.card-media,
  .rows.card-media .sub-item-container {
    row-gap: var(--spacing-24);
  }
  .card-media .line {
    padding-bottom: var(--spacing-24);
  }
  .slides {
    display: flex;
    gap: var(--spacing-12-deprecated);
    margin-inline: calc(var(--spacing-04) * -1);
    padding: var(--spacing-04);
    overflow: auto hidden;
    overscroll-behavior-x: contain;
    scroll-padding-inline: var(--spacing-04);
    scroll-snap-type: x proximity;
    scrollbar-width: none;
  }
  /* Whoever is at the beginning stays there when a new entry comes first: browsers follow the entry at which they had stopped. */
  .slides::before {
    content: '';
    margin-inline-end: calc(var(--spacing-12-deprecated) * -1);
    scroll-snap-align: start;
  }
  .card-recommendation {
    --slide: 15rem;
  }
  :host(.badges) {
    --slide: 7rem;
  }
  .slides > .entry {
    flex: 0 0 var(--slide, min(17.5rem, 80%));
    align-items: flex-start;
    margin: 0;
    scroll-snap-align: start;
  }
  section:not(:first-child) {
    margin-top: var(--spacing-16);
  }
  zux-ion-item-divider {
    --padding-start: 0;
    margin-bottom: var(--spacing-08);
  }

  .join-line {
    position: absolute;
    inset: 100% auto auto 2.25rem;
    width: 2px;
    height: var(--gap);
    background: var(--line);
  }
  .entry:last-child .join-line {
    display: none;
  }
  .join-line.finished {
    background: var(--success);
  }
  .join-line.highlighted {
    background: var(--app-color);
  }

  /* No records yet, no results, or a failure */
  .empty-state {
    display: flex;
    flex-direction: column;
    align-items: center;
    gap: var(--spacing-16);
    max-width: 24rem;
    margin: 0 auto;
    padding: var(--spacing-32) var(--spacing-16);
    color: var(--ink-soft);
    text-align: center;
  }
  .empty-state :is(h4, p),
  .failure p {
    margin: 0;
  }
  .empty-state h4 {
    color: var(--ink);
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
  }
  .first-steps {
    display: flex;
    flex-wrap: wrap;
    justify-content: center;
    gap: var(--spacing-08);
  }
  .frame-container .empty-state {
    padding: 0;
  }
  .frame-container zux-empty-state {
    height: 6rem;
  }
  .failure {
    display: flex;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-16);
    padding: var(--spacing-16);
    color: var(--ink-soft);
  }
  /* A table takes all the height that there is, so this lies above its last rows. */
  zux-ag-grid + .failure {
    position: absolute;
    inset: auto 0 var(--spacing-48);
    z-index: 1;
    width: fit-content;
    margin: auto;
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--toast-shadow);
  }
  .load-more {
    display: flex;
  }
  .empty-new-tag {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    padding: var(--spacing-16);
  }
  .text-container {
    flex: 1 1 12rem;
  }

  /* The bar of actions stays visible while the rows scroll. */
  zux-toast {
    position: sticky;
    bottom: var(--spacing-16);
    z-index: 101;
    display: block;
    width: fit-content;
    margin: var(--spacing-16) auto 0;
    border-radius: var(--border-radius-08);
    box-shadow: var(--toast-shadow);
  }
  :host(.scrollable) zux-toast {
    position: absolute;
    inset-inline: 0;
  }
  /* Only wide windows have room for it beside the box of the chats. */
  @media (width < 100rem) {
    zux-toast {
      bottom: 2.75rem;
    }
  }
`;

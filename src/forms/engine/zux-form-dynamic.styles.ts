/*
 * Lays out the form element as a column with a body that takes the free height and a footer below
 * it. The element's classes choose the layout: filling its container, as high as its content,
 * fitted to a dialog, or in a row. Pages normally lie on top of each other in the body and only
 * the shown one is visible, but as soon as two are shown they return to the flow and scroll
 * together. Inside a page, the fields form a grid whose columns depend on the class and on the
 * width of the content, not of the window. Overrides for a class often win by specificity, so a
 * rule further down need not replace one above it.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * A page that loses `shown` turns hidden only after 0.3s, while one that gains it is visible at
 * once, because the delay belongs to the hidden state. `min-height: 0` lets the body become
 * smaller than its content, so scrolling stays inside it. For filters, `auto-fill` keeps empty
 * columns, and `min(12.5em, 100%)` lowers the minimum to 100px in a grid 100px wide, so nothing
 * sticks out. The footer needs both shifts: the transform alone would leave its room empty, and
 * the margin gives 100px to the body. In a form 600px high, a 60px footer moves from 540–600 to
 * 640–700, where `overflow: clip` hides it.
 */
export const formStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    position: relative;
    min-height: 0;
    font-size: var(--font-size-14);
    color: var(--ink);
  }
  :host(.absolute) {
    position: absolute;
    inset: 0;
    /* Hides the footer that has been moved below the edge. */
    overflow: clip;
  }
  .body {
    flex: 1;
    position: relative;
    min-height: 0;
  }
  :host(.natural) :is(.body, .page, form) {
    position: static;
    height: auto;
  }
  zux-ion-slide {
    display: block;
    text-align: start;
    user-select: auto;
  }
  .page,
  form {
    position: absolute;
    inset: 0;
  }
  form:focus {
    outline: none;
  }
  /* The page that slides out or back stays visible until it has gone. */
  .page:not(.shown) {
    visibility: hidden;
    transition: visibility 0s 0.3s;
  }
  .moving .page {
    visibility: visible;
    transition: none;
  }
  .page[hidden] {
    display: none;
  }
  /* Pages that are shown below each other scroll together. */
  :host(:not(.pdf)) .body:has(> .page.shown ~ .page.shown) {
    overflow: auto;
  }
  .body:has(> .page.shown ~ .page.shown) :is(.page, form, zux-ion-scroll) {
    position: static;
    height: auto;
    overflow: visible;
    contain: none;
  }
  /* In a dialog that is as high as its form, nothing leaves the flow. Lists and slides take all the room there is. */
  :host(.fitted.absolute) {
    position: relative;
    inset: auto;
    overflow: visible;
  }
  :host(.fitted) :is(.body, .page.shown, .page.shown > form, .page.shown > form > zux-ion-scroll) {
    position: relative;
    inset: auto;
    display: flex;
    flex: 1 1 auto;
    flex-direction: column;
    min-height: 0;
    contain: none;
  }
  :host(.fitted) .page.shown > form > zux-ion-scroll {
    display: block;
  }
  :host(.fitted) .left-panel-secondary ~ .page.shown {
    min-height: 30rem;
    margin-inline-start: 15rem;
  }
  :host(.fitted) .body:has(.flex-grid, zux-ion-slides) {
    flex-basis: 100vh;
  }

  .content {
    container-type: inline-size;
    padding: var(--spacing-16);
  }
  :host(.web) .content {
    padding: var(--spacing-24);
  }
  :host(:is(.inline, .inline-row, .inline-row-narrow)) .content {
    padding: 0;
  }
  /* The settings of a field stand within its block. */
  :host(.web.form-creator-block) .content {
    padding: var(--spacing-04) var(--spacing-16) var(--spacing-16);
  }
  .fields {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    align-items: start;
    gap: var(--spacing-24);
    max-width: 52.5rem;
    margin-inline: auto;
  }
  :host(.form-creator-block) .fields {
    --title-width: 7.5rem;
    gap: var(--spacing-12-deprecated);
  }
  :host(:is(.inline-row, .inline-row-narrow)) .fields {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-16);
    max-width: none;
  }
  :host(.inline-row-narrow) .fields {
    gap: var(--spacing-08);
  }
  /* Filters keep their columns in the last line, too. */
  :host(.inline.inline-row:not(.grid-editor)) .fields {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(min(12.5em, 100%), 1fr));
    gap: var(--spacing-12-deprecated);
  }
  :host(:is(.inline-row, .inline-row-narrow)) .field-placeholder {
    flex: 1 1 10rem;
  }
  /* Records are filled in side by side, questions one after the other. */
  @container (min-width: 47.5rem) {
    :host(.record) .fields {
      grid-template-columns: repeat(2, minmax(0, 1fr));
      max-width: none;
    }
    :host(.record)
      :is(
        h2,
        .field-placeholder:only-child,
        .rich-text,
        .information,
        .grid,
        .table,
        .openinghours,
        .multiinput,
        .formconditions
      ) {
      grid-column: 1 / -1;
    }
  }
  /* Answers are large on the desktop, too. */
  :host(.web:not(.inline, .inline-row, .inline-row-narrow, .form-creator-block)) zux-form-input-container > * {
    --field-height: var(--spacing-48);
    --field-padding: var(--spacing-16);
    --input-font-size: var(--font-size-16);
  }
  h2 {
    margin: 0;
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-900);
  }
  .blank {
    margin: 0;
    color: var(--ink-soft);
  }
  .content + .content {
    padding-top: var(--spacing-08);
  }
  .tasks-container,
  .help-below-title {
    margin-top: var(--spacing-08);
  }
  .help-below-title {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .flex-grid {
    display: flex;
    flex-direction: column;
  }
  .flex-grid :is(.content, .fields, .field-placeholder) {
    flex: 1;
    max-width: none;
  }

  .footer {
    flex: none;
    transition:
      transform calc(var(--motion) * 0.2s),
      margin-top calc(var(--motion) * 0.2s);
  }
  /* Moved out of sight, unless the keyboard focus is in it. */
  .footer.away:not(:focus-within) {
    transform: translateY(100px);
    margin-top: -100px;
  }
`;

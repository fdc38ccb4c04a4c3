/*
 * Lays out a capture field in three presentations: editable tiles under a status row, a read-only
 * grid, and a detail view that also has a form for paper. Attributes and classes on the host, such
 * as invalid, isportrait, web and history, adjust the layout from outside, while classes inside,
 * such as chosen, truncate, multiple and pdf, select the state of one part. The presentations
 * share the picture class, which fills its positioned parent by default and is put back into the
 * normal flow in the read-only grid. Several rules undo an earlier, more general one, so their
 * specificity and order matter.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * Buttons are reset with all: unset, which also removes the focus ring, so the focus-visible rules
 * must stay more specific than the resets. Tiles and actions are positioned because absolute
 * children, such as pictures, icons and the enlarged touch area, measure from them. Text marked
 * over is positioned too, or an absolute picture would cover it. In the read-only grid the picture
 * gives the button its height; the layer rule has equal specificity and must follow the picture
 * rule to lie on top. There, min(100%, 13rem) keeps a column inside a narrow parent: at 10rem
 * wide, the column is 10rem, not 13rem.
 */
export const captureStyles = css`
  .input-container {
    display: block;
    min-height: 0;
    padding: 0;
    border: 0;
    background: none;
  }
  .input-container:focus-within,
  :host([invalid]) .input-container:focus-within {
    box-shadow: none;
  }
  :host([disabled]) .input-container {
    background: none;
  }

  .capture-status {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: 0 var(--spacing-16);
    min-height: var(--spacing-24);
    margin-bottom: var(--spacing-08);
    font-size: var(--font-size-14);
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  .capture-status .enough {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    font-weight: var(--font-weight-700);
    color: var(--success-ink);
  }
  .capture-status .max-reached {
    font-weight: var(--font-weight-700);
    color: var(--ink);
  }
  .action {
    all: unset;
    position: relative;
    font-weight: var(--font-weight-700);
    color: ${legible('var(--app-color)')};
    cursor: pointer;
  }
  .action:last-child {
    margin-inline-start: auto;
  }
  .action.danger {
    color: var(--danger-ink);
  }
  /* Fingers need a larger area than the word. */
  .action::after {
    content: '';
    position: absolute;
    inset: -0.625rem -0.5rem;
  }
  .action:focus-visible,
  .tiles > button:focus-visible,
  .readonly button:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }

  .tiles {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(5.75rem, 1fr));
    gap: var(--spacing-08);
  }
  :host(.web) .tiles,
  .single .tiles {
    grid-template-columns: repeat(auto-fill, var(--camera-container-height));
  }
  .tiles > button {
    all: unset;
    position: relative;
    box-sizing: border-box;
    display: grid;
    place-items: center;
    aspect-ratio: 1;
    overflow: hidden;
    border-radius: var(--border-radius-08);
    background: var(--sunken);
    cursor: pointer;
  }
  .tiles > button:disabled {
    opacity: 0.5;
    cursor: default;
  }
  .tiles > .add {
    align-content: center;
    gap: var(--spacing-08);
    border: 1.5px dashed var(--ink-faint);
    background: var(--surface);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    text-align: center;
  }
  .input-container.invalid .add,
  :host([invalid]) .add {
    border-color: var(--danger);
  }

  .picture {
    position: absolute;
    inset: 0;
    width: 100%;
    height: 100%;
    object-fit: cover;
  }
  .tiles span.camera-container {
    position: relative;
    display: grid;
    place-items: center;
    width: 100%;
    aspect-ratio: 1;
    overflow: hidden;
    border-radius: var(--border-radius-08);
  }
  .over {
    position: relative;
    color: var(--light);
  }
  .waiting,
  .unseen {
    background: var(--sunken);
  }
  .unseen {
    display: grid;
    place-content: center;
    justify-items: center;
    gap: var(--spacing-08);
    padding: var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    text-align: center;
  }
  .shade {
    position: absolute;
    inset: 0;
    display: grid;
    place-items: center;
    background: var(--dark-40);
    color: var(--light);
  }
  .edit-icon,
  .choice {
    position: absolute;
    inset-inline-end: var(--spacing-08);
    bottom: var(--spacing-08);
    display: grid;
    place-items: center;
    width: var(--spacing-24);
    height: var(--spacing-24);
    border-radius: 50%;
    background: var(--dark-80);
    color: var(--light);
  }
  .choice {
    border: 2px solid var(--light);
    background: var(--dark-40);
  }
  .chosen .choice {
    background: var(--app-color);
  }
  .chosen {
    box-shadow: inset 0 0 0 3px var(--app-color);
  }
  .tag-icon-container {
    position: absolute;
    inset-inline-start: var(--spacing-08);
    bottom: var(--spacing-08);
  }
  .photo-progress {
    position: absolute;
    inset: auto var(--spacing-08) var(--spacing-08);
  }
  .recognition {
    display: grid;
    gap: var(--spacing-08);
    margin-top: var(--spacing-16);
    color: var(--ink-soft);
  }

  .readonly {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(min(100%, 13rem), 1fr));
    align-items: start;
    gap: var(--spacing-08);
  }
  .readonly.truncate {
    max-height: 6rem;
    overflow: hidden;
  }
  :host(.history) .readonly {
    grid-template-columns: repeat(auto-fill, 5.75rem);
  }
  .readonly-container {
    position: relative;
    min-width: 0;
  }
  .readonly-container > button {
    all: unset;
    position: relative;
    display: block;
    width: 100%;
    overflow: hidden;
    border-radius: var(--border-radius-08);
    cursor: pointer;
  }
  .readonly-container > button > .picture {
    position: relative;
    display: block;
    height: auto;
    min-height: 3rem;
  }
  .readonly-container > button > .layer {
    position: absolute;
    height: 100%;
    min-height: 0;
  }
  :host([isportrait]) .readonly-container > button {
    width: 5rem;
    aspect-ratio: 1;
    border-radius: 50%;
  }
  .distance {
    margin-top: var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .distance button {
    all: unset;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    cursor: pointer;
  }

  .detail-view-container {
    display: grid;
    gap: var(--spacing-16);
  }
  .detail-view-container.multiple:not(.pdf) {
    grid-template-columns: repeat(auto-fill, minmax(min(100%, 18rem), 1fr));
  }
  .pdf-photo-container {
    display: grid;
    grid-template-columns: 1fr 1fr;
    gap: var(--spacing-16);
  }
  .title-area {
    grid-column: 1 / -1;
  }
  .description-outer-container {
    display: grid;
    gap: var(--spacing-08);
    min-width: 0;
  }
  /* On paper, a single photo is as wide as one of two, and what is known about it stands beside it. */
  .detail-view-container.pdf:not(.multiple) > .description-outer-container {
    grid-template-columns: 1fr 1fr;
    align-content: start;
    column-gap: var(--spacing-16);
  }
  .detail-view-container.pdf:not(.multiple) .view-image {
    grid-row: 1 / span 3;
  }
  .detail-view-container.pdf:not(.multiple) .view-image ~ * {
    grid-column: 2;
  }
  .view-image {
    break-inside: avoid;
    position: relative;
    overflow: hidden;
    border-radius: var(--border-radius-08);
  }
  .view-image > img {
    position: absolute;
    inset: 0;
    width: 100%;
    height: 100%;
    pointer-events: none;
  }
  .overlay-info {
    position: absolute;
    inset: auto var(--spacing-08) var(--spacing-08);
    display: flex;
    justify-content: space-between;
    flex-direction: row-reverse;
  }
  .dots {
    display: grid;
    gap: var(--spacing-04);
  }
`;

/*
 * Lays out the form creator as a grid: a header row across the top, and below it the menu strip,
 * the panel, the canvas and the preview. The host classes folded, alone and narrow drive the
 * layout. The first two only change the custom properties that hold the column widths, while
 * narrow replaces the template and stacks panel, canvas and preview in the same cells. Layers are
 * ordered by z-index: selection bar 2, dimming 3, instruction 4, then in a narrow window panel 5
 * and preview 6. An instruction thus stays readable above the dimmed area that contains it.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * A folded panel is hidden but keeps its grid cell; without it the canvas would move into the
 * zero-width column. The :is() list takes the specificity of its strongest entry, so the narrow
 * placement also beats the workflow's own columns. A row is indented by 2.5rem per level, so level
 * 2 gives 5rem; its connecting line is left out only if the style attribute reads exactly
 * '--level:0'. The 10rem minimum height of .blocks and the -10rem margin of .empty must stay
 * equal, or the picture no longer lies over the drop area.
 */
export const creatorStyles = css`
  :host {
    display: grid;
    grid-template: 3rem minmax(0, 1fr) / 3.4rem var(--panel-width) minmax(24rem, 1fr) var(--preview-width);
    --panel-width: minmax(0, 20.75rem);
    --preview-width: minmax(0, 28rem);
    height: 100%;
    background: var(--page);
    color: var(--ink);
    font-size: var(--font-size-14);
    overflow: clip;
  }
  :host(.folded) {
    --panel-width: 0;
  }
  :host(.alone) {
    --preview-width: auto;
  }
  zux-form-creator-header {
    grid-column: 1 / -1;
  }
  .options {
    display: flex;
    flex-direction: column;
    align-items: center;
    gap: var(--spacing-08);
    padding: var(--spacing-12-deprecated) 0;
    border-inline-end: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  .options button {
    justify-content: center;
    width: 2.25rem;
    height: 2.25rem;
    border-radius: var(--border-radius-08);
  }
  .options .help {
    margin-top: auto;
  }
  .options button[aria-pressed='true'] {
    background: color-mix(in srgb, var(--app-color) var(--tint), transparent);
    color: var(--app-color);
  }
  .panel,
  .canvas {
    position: relative;
    min-width: 0;
    min-height: 0;
    overflow: hidden auto;
    scrollbar-width: thin;
  }
  .panel {
    padding: var(--spacing-16);
    border-inline-end: var(--border-width-01) solid var(--line);
    background: var(--surface);
  }
  :host(.folded) .panel {
    visibility: hidden;
    padding: 0;
    border: 0;
  }
  .canvas {
    padding: var(--spacing-12-deprecated) var(--spacing-24) var(--spacing-80);
  }
  .canvas.wide {
    grid-column: 2 / -1;
    padding: 0;
    overflow: hidden;
  }
  zux-workflow.canvas.wide {
    grid-column: 2 / -2;
  }

  /* In a narrow window the panel and the preview open over the page, not beside it. */
  :host(.narrow) {
    grid-template: 3rem auto minmax(0, 1fr) / minmax(0, 1fr) auto;
  }
  :host(.narrow) .options {
    grid-area: 2 / 1;
    flex-direction: row;
    gap: var(--spacing-04);
    min-height: 3rem;
    padding: 0 var(--spacing-08);
    border: 0;
    overflow: auto hidden;
  }
  :host(.narrow) .options button {
    flex: none;
    width: 2.5rem;
    height: 2.5rem;
  }
  :host(.narrow) .options .help {
    margin: 0;
    margin-inline-start: auto;
  }
  :host(.narrow) :is(.panel, .canvas, zux-workflow.canvas.wide) {
    grid-area: 3 / 1 / -1 / -1;
    border: 0;
  }
  :host(.narrow) .canvas:not(.wide) {
    padding-inline: var(--spacing-12-deprecated);
  }
  :host(.narrow) .panel {
    z-index: 5;
  }
  :host(.narrow) zux-form-creator-live-preview {
    z-index: 6;
    background: var(--surface);
  }
  :host(.narrow:not(.alone)) zux-form-creator-live-preview {
    grid-area: 2 / 1 / -1 / -1;
  }

  /* Dims all but the targets while one is picked. */
  .dimmed::after {
    content: '';
    position: absolute;
    inset: 0;
    z-index: 3;
    background: var(--dark-80);
  }
  .dimmed {
    position: relative;
    overflow: clip;
  }
  .instruction {
    position: sticky;
    top: 0;
    z-index: 4;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    margin-bottom: var(--spacing-12-deprecated);
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--app-color);
    color: var(--light);
    font-weight: var(--font-weight-700);
  }
  .instruction button {
    color: inherit;
  }
  .instruction span {
    flex: 1;
  }
  .picking .block header {
    box-shadow: 0 0 0 2px var(--app-color);
    border-radius: inherit;
  }

  .heading {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2.5rem;
    margin-top: var(--spacing-08);
  }
  .heading h2 {
    flex: 1;
    margin: 0;
    font-size: inherit;
  }
  .blocks {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    align-content: start;
    gap: var(--spacing-08);
    min-height: 10rem;
  }
  /* Skips blocks out of sight; the padding keeps their shadows whole. */
  .sortable-container:not(:has(.open)) {
    margin: -4px;
    padding: 4px;
    content-visibility: auto;
    contain-intrinsic-height: auto 3.375rem;
  }
  .row {
    position: relative;
    margin-inline-start: calc(var(--level, 0) * 2.5rem);
  }
  .row + .row {
    margin-top: var(--spacing-08);
  }
  /* The line that leads to the question above. */
  .row:not([style='--level:0'])::before {
    content: '';
    position: absolute;
    inset-block: calc(var(--spacing-08) * -1) 0;
    inset-inline-start: -1.1rem;
    width: 2px;
    background: color-mix(in srgb, var(--app-color) 40%, transparent);
  }
  .block {
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
  }
  span.grip {
    display: flex;
    align-items: center;
  }
  .block.open,
  .block.selected {
    box-shadow: 0 0 0 2px var(--app-color);
  }
  .block.invalid {
    box-shadow: 0 0 0 2px var(--danger);
  }
  .block header {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2.875rem;
    padding-inline: var(--spacing-16);
  }
  .grip {
    flex: 1;
    gap: var(--spacing-12-deprecated);
    min-width: 0;
    align-self: stretch;
    color: var(--ink);
  }
  .sortable-container > :first-child .grip {
    cursor: grab;
  }
  .title {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
    font-weight: var(--font-weight-700);
  }
  .logic {
    color: ${legible('var(--app-color)')};
  }
  .content {
    display: grid;
    grid-template-rows: 0fr;
    visibility: hidden;
    transition: all calc(0.25s * var(--motion));
  }
  .content > div {
    overflow: hidden;
    min-height: 0;
  }
  .open .content {
    grid-template-rows: 1fr;
    visibility: visible;
  }
  /* Menus and focus rings reach beyond the edge. */
  .open .content > div {
    overflow: visible;
  }
  .content footer {
    padding: var(--spacing-04) var(--spacing-08);
    border-top: var(--border-width-01) solid var(--line);
  }
  .sortable-ghost {
    opacity: 0.4;
  }
  /* A palette block that is dragged here. */
  .blocks > .category-block-selection {
    min-height: 2.875rem;
    border: 2px dashed var(--app-color);
    border-radius: var(--border-radius-08);
    list-style: none;
  }
  .link {
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    min-height: 2.25rem;
    padding-inline: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--sunken);
  }
  .link + .link {
    margin-top: var(--spacing-04);
  }
  .place {
    color: var(--ink-soft);
    white-space: nowrap;
  }
  .selection-bar {
    position: sticky;
    bottom: var(--spacing-16);
    z-index: 2;
    display: flex;
    justify-content: center;
    gap: var(--spacing-08);
    width: fit-content;
    margin: var(--spacing-16) auto 0;
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow:
      var(--card-shadow),
      0 4px 24px var(--dark-20);
  }
  .empty {
    text-align: center;
    color: var(--ink-soft);
  }
  /* Blocks can be dropped onto the picture of an empty page. */
  .blocks + .empty {
    margin-top: -10rem;
    pointer-events: none;
  }
  .add-field {
    display: block;
    width: fit-content;
    margin: var(--spacing-16) auto;
  }
  .more-blocks {
    display: block;
    height: 1px;
  }
`;

/*
 * Lays the editor out as a column in which the bar and the footer keep their height and the photo
 * gets the rest. The photo is fitted into that space by its ratio, and its layers are stretched
 * over the same rectangle, so that drawing and notes stay in line with it at every size. Classes
 * around the photo, such as `draw`, decide which layer answers to the pointer. The ratio and the
 * place of the keyboard marker come in as the custom properties `--ratio`, `--x` and `--y`.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The width of the photo is the smaller of the space's width and its height times the ratio. At a
 * ratio of 4/3, a space of 800 by 300 gives min(800, 400), so 400 by 300. The units `cqw` and
 * `cqh` need `container-type: size` on the zoom element, which therefore must get its height from
 * outside and not from the photo. The canvas lets the pointer through to the notes until `.draw`
 * raises it above them. `.bar[hidden]` is needed because `display: flex` would otherwise beat the
 * attribute.
 */
export const photoEditorStyles = css`
  :host {
    position: relative;
    display: flex;
    flex-direction: column;
    height: 100%;
    min-height: 0;
    background: var(--dark);
    color: var(--light);
    color-scheme: dark;
  }
  :host(.preview) {
    height: auto;
    background: none;
  }
  .bar {
    flex: none;
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: 3.5rem;
    padding: var(--safe-area-inset-top) var(--spacing-08) 0;
  }
  .bar[hidden] {
    display: none;
  }
  .gap {
    flex: 1;
  }
  .tool {
    all: unset;
    flex: none;
    display: grid;
    place-items: center;
    width: 2.75rem;
    height: 2.75rem;
    border-radius: var(--border-radius-08);
    cursor: pointer;
  }
  .tool:disabled {
    opacity: 0.35;
    cursor: default;
  }
  .tool:focus-visible,
  .cancel:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: -2px;
  }
  @media (hover: hover) {
    .tool:not(:disabled):hover {
      background: rgb(255 255 255 / 0.12);
    }
  }
  .cancel {
    all: unset;
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  main {
    position: relative;
    flex: 1;
    min-height: 0;
    overflow: hidden;
  }
  zux-zoom {
    height: 100%;
    container-type: size;
    /* Not "hidden": a caret near the edge would scroll the photo. */
    overflow: clip;
    cursor: default;
  }
  .frame {
    display: grid;
    place-items: center;
    height: 100cqh;
  }
  .photo {
    position: relative;
    width: min(100cqw, 100cqh * var(--ratio));
    aspect-ratio: var(--ratio);
  }
  .photo > * {
    position: absolute;
    inset: 0;
    width: 100%;
    height: 100%;
  }
  canvas {
    pointer-events: none;
  }
  /* A finger always draws, and never scrolls. */
  .draw canvas {
    z-index: 1;
    pointer-events: auto;
    touch-action: none;
    cursor: crosshair;
  }
  .overlay .annotations-container,
  .annotate .annotations-container {
    cursor: copy;
  }
  .annotations-container:focus-visible::after {
    content: '';
    position: absolute;
    inset-block-start: calc(var(--y) * 100%);
    left: calc(var(--x) * 100%);
    width: 1.5rem;
    height: 1.5rem;
    margin: -0.75rem;
    border: 2px solid var(--light);
    border-radius: 50%;
    box-shadow: 0 0 0 2px var(--accent);
    pointer-events: none;
  }
  .note {
    min-width: 1ch;
    outline: none;
    user-select: none;
  }
  .note.writing {
    inset: 30% 0 auto;
    width: fit-content;
    max-width: 90%;
    margin-inline: auto;
    user-select: text;
    cursor: text;
    outline: 2px dashed rgb(255 255 255 / 0.7);
    outline-offset: 2px;
  }
  .note.writing:empty::before {
    content: attr(data-hint);
    opacity: 0.6;
  }
  .hint {
    position: absolute;
    z-index: 2;
    inset: var(--spacing-16) 0 auto;
    width: fit-content;
    max-width: 90%;
    margin-inline: auto;
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: 1.25rem;
    background: rgb(26 26 26 / 0.85);
    text-align: center;
    pointer-events: none;
  }
  zux-loader,
  zux-empty-state {
    position: absolute;
    inset: 0;
    margin: auto;
  }
  footer {
    flex: none;
    display: grid;
    align-content: center;
    min-height: 4rem;
    padding: 0 var(--spacing-08) var(--safe-area-inset-bottom);
  }
  .description {
    padding: var(--spacing-08);
    text-align: center;
    overflow-wrap: anywhere;
  }
`;

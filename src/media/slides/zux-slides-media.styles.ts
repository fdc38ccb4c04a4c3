/*
 * Styles one element in two layouts, chosen by attributes of the host. Without displayType, a
 * slide is a column of picture and footer on a dark ground, with the header floating above it.
 * With displayType, cards on the surface colour fill the slides, and their tools and tag fields
 * are styled here too. isLight also brings the light ground, and in addition makes the area behind
 * the picture light and leaves out the rounded corners. The selectors depend on both properties
 * being reflected as attributes.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The general button rule removes the browser's look and gives a round shape of at least 44px;
 * .tool and the buttons of the tag editor have to take back its height and radius. In a slide,
 * .media may shrink to nothing, so the footer keeps its height and the picture gives way. The rule
 * for [hidden] needs !important, because the display values of header and footer would otherwise
 * win over the browser's own and keep them visible while a picture is enlarged. The header ignores
 * taps so that they reach the picture, and its buttons accept them again.
 */
export const slidesMediaStyles = css`
  :host {
    position: relative;
    display: block;
    height: 100%;
    min-height: 0;
  }
  zux-swipe-container {
    background: var(--dark);
    color: var(--light);
    color-scheme: dark;
  }
  :host(:is([isLight], [displayType])) zux-swipe-container {
    background: var(--surface);
    color: var(--ink);
    color-scheme: inherit;
  }
  :host([displayType]:not([isLight])) zux-swipe-container {
    border-radius: var(--border-radius-08);
    overflow: clip;
  }
  [hidden] {
    display: none !important;
  }
  zux-loader {
    position: absolute;
    inset: 0;
    margin: auto;
  }
  zux-swipe-container,
  zux-ion-slides,
  zux-card-media {
    width: 100%;
    height: 100%;
  }
  .slide {
    display: flex;
    flex-direction: column;
    width: 100%;
    height: 100%;
  }
  zux-ion-slide {
    text-align: start;
  }
  .media {
    flex: 1;
    width: 100%;
    min-height: 0;
    height: 100%;
    background: var(--dark);
  }
  :host([isLight]) .media {
    background: var(--sunken);
  }
  .sound {
    display: grid;
    place-items: center;
    height: 100%;
    padding: 0 var(--spacing-24);
  }
  .sound > * {
    max-width: 30rem;
  }
  video {
    width: 100%;
    height: 100%;
    object-fit: contain;
  }

  button {
    all: unset;
    display: grid;
    place-items: center;
    min-width: 44px;
    height: 44px;
    border-radius: 50%;
    cursor: pointer;
  }
  header {
    position: absolute;
    inset: 0 0 auto;
    z-index: 2;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding: calc(var(--spacing-08) + var(--safe-area-inset-top)) var(--spacing-08) var(--spacing-24);
    background: linear-gradient(var(--dark-60), transparent);
    color: var(--light);
    pointer-events: none;
  }
  /* The title is only for screen readers. */
  h1 {
    position: absolute;
    width: 1px;
    height: 1px;
    margin: 0;
    overflow: hidden;
    clip-path: inset(50%);
  }
  header button {
    pointer-events: auto;
  }
  .place {
    font-variant-numeric: tabular-nums;
  }
  .actions {
    display: flex;
    gap: var(--spacing-08);
  }
  header .actions {
    margin-inline-start: auto;
  }

  footer {
    display: grid;
    gap: var(--spacing-04);
    padding: var(--spacing-16);
    padding-bottom: calc(var(--spacing-08) + var(--safe-area-inset-bottom));
    font-size: var(--font-size-14);
  }
  .user {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  small {
    display: block;
    opacity: 0.7;
  }
  footer .actions {
    margin-inline-start: calc(-1 * var(--spacing-12-deprecated));
  }

  .tools {
    display: flex;
    gap: var(--spacing-04);
    width: 100%;
    padding-top: var(--spacing-08);
    border-top: var(--border-width-01) solid var(--line);
  }
  .tools:empty {
    display: none;
  }
  .tool {
    flex: 1 1 0;
    align-content: start;
    gap: var(--spacing-04);
    height: auto;
    min-width: 0;
    padding: var(--spacing-08) 0;
    border-radius: var(--border-radius-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    line-height: 1.2;
    text-align: center;
  }
  .tool:hover {
    background: var(--sunken);
  }
  .tool[aria-pressed='true'] {
    color: var(--ink);
    font-weight: var(--font-weight-700);
  }
  .tag-editor {
    display: grid;
    gap: var(--spacing-08);
    width: 100%;
  }
  .tag-editor input {
    all: unset;
    box-sizing: border-box;
    width: 100%;
    height: 40px;
    padding: 0 var(--spacing-16);
    border: 1px solid var(--line);
    border-radius: var(--border-radius-08);
  }
  .tag-editor input:focus {
    border-color: var(--accent);
  }
  .tags {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
  }
  .offered {
    max-height: 8rem;
    overflow: auto;
  }
  .tag-editor h3 {
    margin: 0;
    font-size: var(--font-size-14);
  }
  .tag-editor button {
    display: inline-flex;
    min-width: 0;
    height: auto;
    border-radius: var(--border-radius-04);
  }
  .modes {
    display: flex;
    gap: var(--spacing-16);
  }
  .modes button {
    padding: var(--spacing-08) 0;
    border-bottom: 2px solid transparent;
    border-radius: 0;
    color: var(--ink-soft);
  }
  .modes [aria-selected='true'] {
    border-color: var(--app-color);
    color: var(--ink);
  }
`;

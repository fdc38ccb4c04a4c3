/*
 * Makes the host itself the scrolling element, filling its positioned parent, and adapts it
 * through classes for direction, layout and scrollbar. The scrollbar is transparent until the area
 * is hovered, focused or scrolled.
 */
import { css } from '../theme/css';

/**
 * Size containment means that content never stretches the host; `.relative` has to lift it, or the
 * area would collapse without a set height. The slot resets `--page-end` for everything slotted,
 * so nested areas don't add the padding again. Rules of equal weight rely on their order:
 * `.flex.horizontal` needs its second class to win over `.flex`.
 */
export const scrollStyles = css`
  :host {
    display: block;
    position: absolute;
    inset: var(--top-pos, 0) var(--right-pos, 0) var(--bottom-pos, 0) var(--left-pos, 0);
    /* Room for buttons in the corner of the page. Areas within this one don't need it again. */
    padding-bottom: var(--page-end, 0px);
    overflow: hidden auto;
    overscroll-behavior: contain;
    contain: size style;
    scrollbar-width: thin;
    scrollbar-color: transparent transparent;
    -webkit-overflow-scrolling: touch;
  }
  slot {
    --page-end: 0px;
  }
  :host(.horizontal) {
    padding-bottom: 0;
    overflow: auto hidden;
    white-space: nowrap;
  }
  :host(:is(.web, .force-scrollbar):is(:hover, :focus-within, .scrollbar-active)) {
    scrollbar-color: var(--stable-alt-to-text-color) transparent;
  }
  /* Set here because children inherit the colour: otherwise each hover would restyle all elements of the page. */
  :host(:is(.web, .force-scrollbar)) ::slotted(*) {
    scrollbar-color: var(--stable-alt-to-text-color) transparent;
  }
  :host(.no-scrollbar) {
    scrollbar-width: none;
  }

  /* One pixel too high, so that short content can be pulled. */
  :host(.overscroll.mobile)::after {
    content: '';
    position: absolute;
    top: 100%;
    width: 1px;
    height: 1px;
  }

  :host(.relative) {
    position: relative;
    inset: auto;
    contain: none;
  }
  :host(.flex) {
    display: flex;
    flex-direction: column;
  }
  :host(.flex.horizontal) {
    flex-direction: row;
  }
  :host(.vertical-center) {
    display: flex;
    flex-direction: column;
    justify-content: safe center;
  }
  :host(.no-contain) {
    contain: none;
  }
  :host(.force-visible-overflow) {
    overflow: visible;
  }
`;

/** Styles for the whole page: the modal has no shadow root, so that the styles of application pages reach its content. */
import { css } from '../theme/css';

/**
 * The sheet is adopted by the whole root, so selectors start at `zux-ion-modal` and mostly use `>`
 * to spare the content and modals nested in it. Order counts where specificity ties: the menu
 * rules must follow the `.web` box to undo its width and shadow, and the 25rem of `.preview` must
 * follow the shared 40rem. `.full-screen-important` needs `!important` to beat the inline sizes
 * set on the box. The photo arrows assume a 52.5rem box: its edge lies 26.25rem from the middle,
 * so `50% - 25.25rem` puts an arrow 1rem inside; change them together.
 */
export const modalStyles = css`
  zux-ion-modal {
    --page-edge: 0px;
    --page-end: 0px;
    position: fixed;
    inset: 0;
    display: block;
    color: var(--ink);
  }
  zux-ion-modal.in-host {
    position: absolute;
  }
  zux-ion-modal:is(.windowed, .beside) {
    pointer-events: none;
  }
  zux-ion-modal > .overlay {
    position: absolute;
    inset: 0;
    background: rgb(0 0 0 / var(--overlay-opacity));
    transition: opacity calc(var(--motion) * 0.5s);
  }
  zux-ion-modal:not(.open) > .overlay {
    opacity: 0;
    transition-duration: calc(var(--motion) * 0.25s);
  }
  zux-ion-modal:is(.no-shadow, .context-menu) > .overlay {
    transition: none;
  }
  zux-ion-modal.windowed > .overlay,
  zux-ion-modal.no-overlay > .overlay,
  zux-ion-modal.transparent > .overlay {
    display: none;
  }

  zux-ion-modal > .modal-wrapper {
    position: absolute;
    inset: 0;
    display: grid;
    grid-template: minmax(0, 1fr) / minmax(0, 1fr);
    max-width: 100%;
    overflow: hidden;
    outline: none;
    pointer-events: auto;
    background: var(--surface);
  }
  zux-ion-modal.visible-overflow > .modal-wrapper {
    overflow: visible;
  }
  zux-ion-modal.transparent > .modal-wrapper {
    background: transparent;
    box-shadow: none;
  }
  zux-ion-modal:not(.context-menu, .language-selector) > .modal-wrapper > .modal-view {
    min-width: 0;
    min-height: 0;
  }
  /* Not display: none: a field in it can take the focus. */
  zux-ion-modal > .modal-wrapper > .hide {
    opacity: 0;
    pointer-events: none;
  }

  /* On the desktop, a box under the toolbar. */
  zux-ion-modal.web > .modal-wrapper {
    top: 3.5rem;
    bottom: auto;
    width: 52.5rem;
    max-width: calc(100% - 2rem);
    max-height: calc(100% - 7rem);
    margin-inline: auto;
    border-radius: var(--border-radius-08);
    box-shadow: 0 0.75rem 1.5rem rgb(26 26 46 / 0.18);
  }
  zux-ion-modal.web.medium-width > .modal-wrapper {
    width: 42rem;
  }
  zux-ion-modal.web.abs-center > .modal-wrapper {
    top: 50%;
    transform: translateY(-50%);
  }
  zux-ion-modal.web:is(.fullscreen, .in-host:not(.quickview)) > .modal-wrapper {
    inset: 0;
    width: 100%;
    height: 100%;
    max-width: none;
    max-height: none;
    border-radius: 0;
  }
  zux-ion-modal > .modal-wrapper.full-screen-important {
    inset: 0 !important;
    width: 100% !important;
    height: 100% !important;
    max-height: none !important;
  }

  /* Panels at the side: a quick view at the end of the line, panels of the menu at its start. */
  zux-ion-modal.web:is(.quickview, .preview) > .modal-wrapper {
    top: 0;
    bottom: 0;
    width: 40rem;
    max-width: 100%;
    max-height: none;
    margin: 0;
    border-radius: 0;
  }
  zux-ion-modal.web:is(.quickview, .preview).large > .modal-wrapper {
    width: 52.5rem;
  }
  zux-ion-modal.web.quickview > .modal-wrapper {
    inset-inline-start: auto;
  }
  zux-ion-modal.web.preview > .modal-wrapper {
    width: 25rem;
    inset-inline-end: auto;
    overflow: visible;
  }
  zux-ion-modal.web.quickview:not(.no-top, .half-top, .in-host) > .modal-wrapper {
    top: 3.5rem;
  }
  zux-ion-modal.web.quickview.half-top:not(.in-host) > .modal-wrapper {
    top: 1.75rem;
    border-start-start-radius: var(--border-radius-08);
  }
  zux-ion-modal > .preview-indicator {
    position: absolute;
    width: 0.75rem;
    height: 0.75rem;
    margin: -0.375rem;
    rotate: 45deg;
    background: var(--surface);
  }
  zux-ion-modal > .modal-wrapper > .fade-overlay {
    position: absolute;
    inset-inline: 0;
    z-index: 1;
    height: 2rem;
    pointer-events: none;
    background: linear-gradient(var(--surface), transparent);
  }
  zux-ion-modal > .modal-wrapper > .fade-overlay.top {
    top: 0;
  }
  zux-ion-modal > .modal-wrapper > .fade-overlay.bottom {
    bottom: 0;
    rotate: 180deg;
  }

  /* On a phone, a page or a sheet from below. */
  zux-ion-modal:is(.half, .drawer):not(.web) > .modal-wrapper {
    border-radius: var(--border-radius-16) var(--border-radius-16) 0 0;
    box-shadow: 0 -0.25rem 1.5rem rgb(26 26 46 / 0.18);
  }
  zux-ion-modal.drawer:not(.web) > .modal-wrapper {
    top: auto;
    max-height: calc(100% - 3.5rem);
  }
  zux-ion-modal > .modal-wrapper > .sheet-handle {
    display: grid;
    justify-items: center;
    touch-action: none;
    cursor: grab;
  }
  zux-ion-modal > .modal-wrapper:has(> .sheet-handle) {
    grid-template-rows: auto minmax(0, 1fr);
  }
  zux-ion-modal > .modal-wrapper > .sheet-handle > button {
    position: relative;
    z-index: 1;
    width: 4rem;
    height: 1.5rem;
    padding: 0;
    border: 0;
    background: none;
    cursor: inherit;
  }
  zux-ion-modal > .modal-wrapper > .sheet-handle > button::before {
    content: '';
    display: block;
    width: 2.25rem;
    height: 0.25rem;
    margin: auto;
    border-radius: var(--border-radius-02);
    background: var(--stable-alt-to-text-color);
  }
  /* Fingers need a larger area than the handle. */
  zux-ion-modal > .modal-wrapper > .sheet-handle > button::after {
    content: '';
    position: absolute;
    inset: 0 0 -1rem;
  }
  zux-ion-modal > .modal-wrapper > .ion-page {
    position: relative;
    background: none;
  }

  /* On a phone a menu darkens the page behind it, as a sheet does. */
  zux-ion-modal.context-menu:not(.web)::before {
    content: '';
    position: absolute;
    inset: 0;
    background: rgb(0 0 0 / var(--overlay-opacity));
    transition: opacity calc(var(--motion) * 0.25s);
  }
  zux-ion-modal.context-menu:not(.web, .open)::before {
    opacity: 0;
  }

  zux-ion-modal > .watermark {
    position: absolute;
    top: calc(var(--spacing-16) + var(--safe-area-inset-top));
    left: 50%;
    translate: -50% 0;
    max-height: var(--spacing-32);
    pointer-events: none;
  }

  /* Menus place themselves; this box has no size. */
  zux-ion-modal:is(.context-menu, .language-selector) > .modal-wrapper {
    inset: 0;
    display: block;
    width: auto;
    max-width: none;
    max-height: none;
    margin: 0;
    overflow: visible;
    border-radius: 0;
    background: none;
    box-shadow: none;
    pointer-events: none;
  }
  zux-ion-modal:is(.context-menu, .language-selector) > .modal-wrapper > * {
    position: absolute;
    pointer-events: auto;
  }

  zux-ion-modal.draggable > .modal-wrapper {
    cursor: grab;
    touch-action: none;
  }
  zux-ion-modal.swipe-to-close > .modal-wrapper {
    touch-action: pan-y;
  }

  zux-ion-modal > .arrow-container {
    position: absolute;
    top: 50%;
    translate: 0 -50%;
    padding: 0.5rem;
    border: 0;
    background: none;
    cursor: pointer;
  }
  zux-ion-modal > .arrow-container.left {
    inset-inline-start: 1rem;
  }
  zux-ion-modal > .arrow-container.right {
    inset-inline-end: 1rem;
  }
  /* The arrows for photos stand on the picture, not beside the dialog. */
  @media (min-width: 56rem) {
    zux-ion-modal:has(zux-slides-media):not(.fullscreen) > .arrow-container {
      border-radius: 50%;
      background: var(--dark-60);
    }
    zux-ion-modal:has(zux-slides-media):not(.fullscreen) > .arrow-container.left {
      inset-inline-start: calc(50% - 25.25rem);
    }
    zux-ion-modal:has(zux-slides-media):not(.fullscreen) > .arrow-container.right {
      inset-inline-end: calc(50% - 25.25rem);
    }
    /* Makes room for the text beside the picture. */
    zux-ion-modal:has(zux-slides-media[displayType]):not(.fullscreen) > .arrow-container.right {
      inset-inline-end: calc(50% - 7.75rem);
    }
  }
`;

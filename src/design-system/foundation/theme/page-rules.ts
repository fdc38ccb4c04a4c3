/** The rules of the global sheet for the document itself: body, pages, camera preview, dashboards, print. */
import { css } from './css';

/**
 * Steps run from 0 to 100 in tenths of a second, hence 101 entries: `.delay-5` waits 0.5s and
 * `.delay-100` waits 10s.
 */
const DELAYS = Array.from({ length: 101 }, (_, step) => `.delay-${step}{animation-delay:${step / 10}s}`).join('');

/**
 * A plain string, as the outer template turns the result of `css` into its text; `DELAYS` stands
 * outside because `css` accepts only its own results and numbers. The document itself doesn't
 * scroll unless the body has the class `scroll`, so other content needs its own scrolling area.
 * With `inset: 0`, a `half` page gives up only its top and so sits at the lower edge. In
 * landscape, two grids of 49.9% and the gap of 0.2% make exactly 100%; anything wider would wrap.
 * While the camera shows, a modal is hidden only if a later sibling has `camera-preview-visible`,
 * so those opened above that one stay.
 */
export const pageRules = `${DELAYS}
${css`
  :root.no-motion {
    --motion: 0;
  }
  @media (prefers-reduced-motion: reduce) {
    :root {
      --motion: 0;
    }
  }
  .animated {
    animation-duration: 0.5s !important;
  }
  *,
  *::before,
  *::after {
    box-sizing: border-box;
    touch-action: manipulation;
  }
  html,
  body {
    margin: 0;
    height: 100%;
    overflow: hidden;
    overscroll-behavior: none;
  }
  html {
    color-scheme: light;
    -webkit-text-size-adjust: 100%;
    text-size-adjust: 100%;
  }
  html.dark-theme,
  div.theme.dark-theme {
    color-scheme: dark;
  }
  body {
    color: var(--dark-to-light);
    background: var(--page);
    font:
      var(--font-weight-400) var(--font-size-16) / 1.5 var(--font-family),
      'Lato',
      system-ui,
      sans-serif;
    -webkit-font-smoothing: antialiased;
    -webkit-tap-highlight-color: transparent;
  }
  body.scroll {
    height: auto;
    min-height: 100%;
    overflow: auto;
  }
  div.theme.dark-theme {
    color: var(--dark-to-light);
  }

  html[mode='ios'] body {
    user-select: none;
    -webkit-user-select: none;
    -webkit-touch-callout: none;
  }
  html[mode='ios'] :is(input, textarea, [contenteditable='true']) {
    user-select: text;
    -webkit-user-select: text;
  }

  .ion-page {
    position: absolute;
    inset: 0;
    display: flex;
    flex-direction: column;
    overflow: hidden;
  }
  .ion-page:not(.transparent) {
    background: var(--light-to-dark);
  }
  .ion-page.half {
    top: auto;
  }

  body.camera-preview,
  body.camera-preview app-root {
    background: transparent;
  }
  /* Hides the pages below the camera's picture, but not what is above it. */
  body.camera-preview
    :is(
      .ion-page:not(zux-ion-modal .ion-page),
      app-menu,
      menu-page,
      zux-ion-modal:not(.camera-preview-visible):has(~ .camera-preview-visible)
    ) {
    opacity: 0;
  }

  @media (orientation: landscape) {
    body:not(.framed) .ion-page :is(.grid-container, .kpi-container) {
      display: flex;
      flex-wrap: wrap;
      gap: 2rem 0.2%;
    }
    body:not(.framed) .ion-page :is(.grid-container, .kpi-container) > * {
      flex: 0 0 100%;
    }
    body:not(.framed) .ion-page :is(.grid-container, .kpi-container) > app-grid:not(.full-width, [direction='horizontal']) {
      flex-basis: 49.9%;
    }
  }

  @media print {
    @page {
      margin: 0.7cm;
    }
    /* Prints the whole page: an area that scrolls would be cut. */
    html,
    body.scroll {
      height: auto;
      overflow: visible;
    }
    zux-img {
      break-inside: avoid;
    }
  }
`}`;

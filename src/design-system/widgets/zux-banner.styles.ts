/*
 * Builds the stylesheet of the banner. A colour class only sets `--color` on the host, and one
 * shared rule derives the text colour and the tinted background from it. Without such a class, the
 * banner keeps the plain ink and surface.
 */
import { unsafeCSS } from 'lit';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * Each name is both a class and a theme variable: "danger" becomes
 * `:host(.danger){--color:var(--danger)}`. The names go into the CSS unescaped, so they must stay
 * fixed words.
 */
const COLORS = ['success', 'danger', 'warning', 'light-orange', 'energized', 'info', 'accent', 'royal', 'app-color'];

/**
 * The rule for a background of its own must follow the colour rule, as both are equally specific.
 * The container query measures the banner, not the window.
 */
export const bannerStyles = css`
  :host {
    display: block;
    width: 100%;
    overflow: hidden;
    container-type: inline-size;
    font-size: var(--font-size-14);
    line-height: 1.4;
  }
  .container {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    padding: var(--spacing-08) var(--spacing-16);
    color: var(--ink);
    background: var(--surface);
  }
  ${unsafeCSS(COLORS.map((name) => `:host(.${name}){--color:var(--${name})}`).join(''))}
  :host(:is(${unsafeCSS(COLORS.map((name) => `.${name}`).join())})) .container {
    color: ${legible('var(--color)')};
    background: color-mix(in srgb, var(--color) var(--tint), var(--surface));
  }
  /* With a background of its own, the text is white. */
  :host([style*='background']) .container {
    color: var(--light);
    background: none;
  }
  :host(.embedded) {
    border-radius: var(--border-radius-08);
  }

  :host(.centered) .texts {
    text-align: center;
  }
  .texts {
    flex: 1 1 5rem;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .app {
    font-size: var(--font-size-12);
  }
  .heading {
    font-weight: var(--font-weight-700);
  }
  img {
    flex: none;
    width: var(--spacing-40);
    height: var(--spacing-40);
    object-fit: contain;
  }
  zux-button,
  .close {
    flex: none;
  }
  .close {
    margin-inline: calc(var(--spacing-08) * -1);
  }
  /* Narrow: the button has its own line. */
  @container (max-width: 26rem) {
    :host(.embedded) .action {
      flex: 1 0 100%;
      order: 1;
    }
  }
`;

/*
 * Draws the toast as a floating box, a full screen or a bar within the page. The host makes no box
 * of its own; its classes and attributes choose the look, and the outer container inside carries
 * it out. A status class such as "danger" only sets --status, which the icon and the coloured edge
 * then read. The position attribute picks the top or bottom edge, and any host that is not at the
 * top goes to the bottom.
 */
import { legible, underWords } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';

/**
 * Order matters here. The full-screen and global-actions rules weigh as much as those for position
 * and status edge, so they win only by standing later; likewise "button.message" after the mobile
 * button sizes. The container inherits its background from the host, so a class that colours the
 * host reaches the box although the host is not drawn. The distance from the edge adds the
 * spacing, the safe area and --taken, which counts as 0px when unset. Buttons drop every browser
 * style through "all: unset", so box-sizing and display have to be set again after it.
 */
export const toastStyles = css`
  /* Not drawn itself; its classes colour the box. */
  :host {
    --status: var(--ink);
    display: contents;
    background: var(--surface);
    color: var(--ink);
  }
  .backdrop {
    position: fixed;
    inset: 0;
    background: rgb(0 0 0 / var(--overlay-opacity));
  }
  .outer-container {
    position: fixed;
    inset: auto 0;
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    width: max-content;
    min-width: min(20rem, 100% - 2 * var(--spacing-16));
    max-width: min(35rem, 100% - 2 * var(--spacing-16));
    margin-inline: auto;
    padding: var(--spacing-08) var(--spacing-16);
    overflow: hidden;
    border-radius: var(--border-radius-08);
    background: inherit;
    color: var(--ink);
    /* The line sets it apart from a page in the same colour. */
    box-shadow:
      0 0 0 1px var(--line),
      var(--toast-shadow);
    font-size: var(--font-size-14);
    transition:
      top calc(var(--motion) * 0.25s),
      bottom calc(var(--motion) * 0.25s);
  }
  :host([position='top']) .outer-container {
    top: calc(var(--spacing-16) + var(--safe-area-inset-top) + var(--taken, 0px));
  }
  /* A question can stay for long, so the page's bar stays free. */
  :host(.mobile.asks[position='top']) .outer-container {
    top: calc(var(--spacing-16) + var(--safe-area-inset-top) + var(--taken, 0px) + 2.75rem);
  }
  :host(:not([position='top'])) .outer-container {
    bottom: calc(var(--spacing-16) + var(--safe-area-inset-bottom) + var(--taken, 0px));
  }
  .outer-container.closable {
    cursor: pointer;
  }

  :host(.danger) {
    --status: var(--danger);
  }
  :host(.success) {
    --status: var(--success);
  }
  :host(.warning) {
    --status: var(--warning);
  }
  :host(.app-color) {
    --status: var(--app-color);
  }
  :host(:is(.danger, .success, .warning, .app-color)) .outer-container {
    border-inline-start: var(--border-width-04) solid var(--status);
  }

  .icon {
    flex: none;
    color: var(--status);
  }
  .image {
    flex: none;
    width: var(--spacing-40);
    height: var(--spacing-40);
    --border-radius: var(--border-radius-04);
  }
  .image > zux-videoplayer-core {
    display: block;
    height: 100%;
    border-radius: var(--border-radius);
    overflow: hidden;
  }
  /* The person who asks. */
  :host(.asks) .image {
    --border-radius: 50%;
  }
  .texts {
    flex: 1 1 10rem;
    min-width: 0;
    padding-block: var(--spacing-04);
    overflow-wrap: anywhere;
  }
  .message {
    font-weight: var(--font-weight-700);
  }
  .sub-message {
    color: var(--ink-soft);
  }
  a {
    color: ${legible('var(--app-color)')};
  }
  .actions {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    margin-inline-start: auto;
  }

  button {
    all: unset;
    box-sizing: border-box;
    display: inline-flex;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-08);
    min-width: var(--spacing-32);
    min-height: var(--spacing-32);
    padding-inline: var(--spacing-08);
    border-radius: var(--border-radius-08);
    color: var(--ink);
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  :host(.mobile) button {
    min-width: var(--spacing-40);
    min-height: var(--spacing-40);
  }
  :host button.message {
    display: block;
    min-width: 0;
    min-height: 0;
    padding: 0;
    background: none;
  }
  button.danger {
    color: var(--danger-ink);
  }
  button.app-color {
    color: ${legible('var(--app-color)')};
  }
  button:is(.bg-danger, .bg-success) {
    padding-inline: var(--spacing-16);
    color: var(--light);
  }
  :host(.mobile) .actions:has(> .bg-success) {
    flex: 1 1 100%;
  }
  :host(.mobile) .actions:has(> .bg-success) > button {
    flex: 1;
    min-height: 2.75rem;
  }
  button:is(.bg-danger, .bg-success) zux-icon {
    margin-inline-end: var(--spacing-08);
    vertical-align: middle;
  }
  button.bg-danger {
    background: ${underWords('var(--danger)')};
  }
  button.bg-success {
    background: ${underWords('var(--success)')};
  }
  @media (hover: hover) {
    button:hover {
      background-color: color-mix(in srgb, currentColor 8%, transparent);
    }
    button.bg-danger:hover {
      background: var(--danger-80);
    }
    button.bg-success:hover {
      background: var(--success-80);
    }
  }
  button:focus-visible {
    outline-offset: -2px;
  }
  :host button.message:focus-visible {
    outline-offset: 2px;
  }
  .button-container.close-icon-divider {
    padding-inline-start: var(--spacing-08);
    border-inline-start: var(--border-width-01) solid var(--line);
  }

  .progress {
    position: absolute;
    inset: auto 0 0;
    height: var(--spacing-04);
    background: var(--sunken);
  }
  .progress > div {
    height: 100%;
    background: var(--app-color);
    transition: width calc(var(--motion) * 0.3s);
  }

  /* Covers the whole screen, for work during which nothing else can be done. */
  :host([fullscreen]) .outer-container {
    inset: 0;
    flex-direction: column;
    justify-content: center;
    gap: var(--spacing-24);
    width: auto;
    max-width: none;
    border: 0;
    border-radius: 0;
    text-align: center;
    font-size: var(--font-size-18);
  }
  :host([fullscreen]) :is(.texts, .actions) {
    flex: none;
    margin: 0;
  }
  :host([fullscreen]) .image {
    --border-radius: var(--border-radius-24);
    width: 8rem;
    height: 8rem;
  }
  :host([fullscreen]) .progress {
    position: static;
    width: min(20rem, 100%);
    border-radius: var(--border-radius-02);
    overflow: hidden;
  }

  /* Stands in the page above a list, with actions for the chosen rows. */
  :host(.global-actions) .outer-container {
    position: static;
    width: auto;
    max-width: none;
    box-shadow: 0 0 0 1px var(--line);
    flex-wrap: nowrap;
    white-space: nowrap;
  }
`;

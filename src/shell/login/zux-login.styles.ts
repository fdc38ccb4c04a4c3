import { unsafeCSS } from 'lit';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/** The tenant's colour, dark enough for white words. */
const BRAND = unsafeCSS('oklch(from var(--app-color) min(l, 0.65) c h)');
const DEEP = unsafeCSS('oklch(from var(--app-color) min(l * 0.7, 0.45) calc(c * 0.85) h)');

export const loginStyles = css`
  :host {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    height: 100%;
    color: var(--ink);
    background: var(--surface);
    font-size: var(--font-size-16);
    line-height: 1.5;
  }
  :host(.two-panels) {
    grid-template-columns: minmax(0, 5fr) minmax(0, 6fr);
  }
  p,
  h1 {
    margin: 0;
  }

  .background {
    position: absolute;
    inset: 0;
    z-index: -1;
    width: 100%;
    height: 100%;
    object-fit: cover;
  }
  .tint {
    opacity: 0.7;
  }
  .tint.full {
    opacity: 1;
  }

  /* The tenant's side */
  aside {
    position: relative;
    z-index: 0;
    display: flex;
    flex-direction: column;
    justify-content: space-between;
    padding: var(--spacing-48);
    overflow: hidden;
    color: var(--light);
    background: linear-gradient(150deg, ${BRAND}, ${DEEP});
  }
  aside::before,
  aside::after {
    content: '';
    position: absolute;
    z-index: -2;
    border-radius: 50%;
    background: #ffffff12;
  }
  aside::before {
    width: 35rem;
    height: 35rem;
    inset-inline-end: -11.25rem;
    top: 8.75rem;
  }
  aside::after {
    width: 17.5rem;
    height: 17.5rem;
    inset-inline-start: -5rem;
    bottom: -3.75rem;
  }
  .logo {
    align-self: start;
    height: 2rem;
  }
  .logo.big {
    height: 4.375rem;
  }
  .claim {
    max-width: 27.5rem;
    font-size: var(--font-size-18);
  }
  .claim p:first-child {
    margin-bottom: var(--spacing-16);
    font-size: var(--font-size-42);
    font-weight: var(--font-weight-900);
    line-height: 1.15;
  }

  /* The form's side */
  main {
    position: relative;
    z-index: 0;
    display: flex;
    flex-direction: column;
    overflow: auto;
  }
  header,
  footer {
    flex: none;
    display: flex;
    align-items: center;
    justify-content: space-between;
    min-height: var(--spacing-48);
    padding: var(--spacing-16) var(--spacing-24);
  }
  .small-logo {
    height: 1.5625rem;
  }
  footer zux-button {
    max-width: 22.5rem;
    margin: auto;
  }
  .content {
    flex: none;
    box-sizing: content-box;
    width: min(22.5rem, 100% - var(--spacing-48));
    display: grid;
    gap: var(--spacing-16);
    margin: auto;
  }
  form {
    position: relative;
    display: grid;
    gap: var(--spacing-16);
  }
  /* Where there is room, the form stays in its place when a message comes or goes. */
  @media (min-height: 42rem) {
    form zux-banner {
      position: absolute;
      inset: auto 0 calc(100% + var(--spacing-16));
    }
  }
  h1 {
    font-size: var(--font-size-28);
    font-weight: var(--font-weight-900);
    line-height: 1.3;
  }
  .subtitle {
    margin-top: calc(var(--spacing-16) * -1);
    color: var(--ink-soft);
  }
  .help {
    display: flex;
    flex-wrap: wrap;
    justify-content: center;
    gap: var(--spacing-08);
  }
  .help button {
    all: unset;
    flex: 1 0 100%;
    padding: var(--spacing-08) 0;
    border-radius: var(--border-radius-04);
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    color: ${legible('var(--app-color)')};
    text-align: center;
    cursor: pointer;
  }
  /* These are large enough for fingers. */
  .help button::after {
    content: none;
  }
  .help p {
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .help button:focus-visible {
    outline: 2px solid var(--accent);
  }

  .languages {
    position: relative;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-08);
    margin-inline-start: auto;
    padding: var(--spacing-08);
    border-radius: var(--border-radius-08);
    font-size: var(--font-size-14);
    color: var(--ink-soft);
  }
  .languages:focus-within {
    outline: 2px solid var(--accent);
  }

  .powered-by {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--ink-soft);
    user-select: none;
  }
  aside .powered-by {
    color: inherit;
  }
  .powered-by span {
    margin-inline-start: var(--spacing-08);
  }

  /* The phone */
  :host(.mobile) main {
    padding: var(--safe-area-inset-top) 0 var(--safe-area-inset-bottom);
  }
  :host(.mobile:not(.tablet)) .content {
    margin-top: 0;
  }
  :host(.mobile) h1,
  :host(.mobile) .subtitle {
    position: absolute;
    width: 1px;
    height: 1px;
    overflow: hidden;
    clip-path: inset(50%);
  }
  .greeting {
    display: grid;
    justify-items: center;
    gap: var(--spacing-08);
    margin-bottom: var(--spacing-24);
    color: ${legible('var(--app-color)')};
  }
  .greeting img {
    height: 7.5rem;
    max-width: 100%;
    transition: height calc(var(--motion) * 0.2s);
  }
  .own-background .content {
    width: min(22.5rem, 100% - var(--spacing-64));
    padding: var(--spacing-24) var(--spacing-16);
    border-radius: var(--border-radius-16);
    background: var(--surface);
  }
  .own-background .languages {
    color: var(--light);
  }
  /* The keyboard leaves little room. */
  :host(.typing) .greeting img {
    height: 0;
  }
  :host(.typing-on-device) :is(.greeting p, header, footer) {
    display: none;
  }
`;

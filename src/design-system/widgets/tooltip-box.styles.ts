/*
 * Styles a floating box with an arrow on the side named by `data-side`, which also starts the
 * opening animation. Words in `data-theme` adjust its size, padding and colours, and further rules
 * lay out notes, button rows and owners inside it.
 */
import { legible, readableOn } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * The arrow inherits the background, so it follows any theme. It is 16 by 6 pixels and turns
 * around its centre: at -11px on the left or right it spans -11 to 5 before turning and -6 to 0
 * after, which just meets the edge. `~=` matches single words, so themes combine. The form rules
 * weigh the same as those for size and `colored` and must stay behind them: 'form large' keeps the
 * smaller font.
 */
export const tooltipBoxStyles = css`
  :host {
    --color: var(--ink);
    position: fixed;
    z-index: 30000;
    width: max-content;
    visibility: hidden;
    color: var(--surface);
    background: var(--color);
    border-radius: var(--border-radius-08);
    box-shadow: var(--shadow-03);
    font-size: var(--font-size-14);
    line-height: 1.4;
    overflow-wrap: anywhere;
    text-align: start;
  }
  :host([data-side]) {
    animation: open calc(var(--motion) * 0.15s) ease-out;
  }
  :host([colored]) {
    color: ${readableOn('var(--color)')};
  }
  :host(:is([data-theme~='small'], [data-theme~='large'])) {
    font-size: var(--font-size-16);
  }
  .content {
    padding: var(--spacing-08);
  }
  /* Elements have their own padding. */
  :host([data-theme~='startameeting']) .content:has(> *) {
    padding: 0;
  }

  i {
    position: absolute;
    width: 16px;
    height: 6px;
    background: inherit;
    clip-path: path('M0 6 Q4 6 6 2.5 Q8 -1 10 2.5 Q12 6 16 6Z');
  }
  :host([data-side='top']) i {
    bottom: -6px;
    rotate: 180deg;
  }
  :host([data-side='bottom']) i {
    top: -6px;
  }
  :host([data-side='left']) i {
    right: -11px;
    rotate: 90deg;
  }
  :host([data-side='right']) i {
    left: -11px;
    rotate: -90deg;
  }

  /* A box with a form or a longer text looks like a part of the page. */
  :host([data-theme~='form']) {
    width: 18rem;
    color: var(--ink);
    background: var(--surface);
    box-shadow:
      0 0 0 1px var(--line),
      var(--shadow-04);
    font-size: var(--font-size-14);
  }
  :host([data-theme~='form']) .content {
    padding: var(--spacing-16);
  }
  .note {
    min-height: 3rem;
    padding: var(--spacing-08);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    outline: none;
  }
  .note:focus {
    border-color: var(--app-color);
  }
  .readonly .note {
    min-height: 0;
    padding: 0;
    border: none;
  }
  .row {
    display: flex;
    align-items: center;
    justify-content: flex-end;
    gap: var(--spacing-08);
    margin-top: var(--spacing-08);
  }
  .left {
    flex: 1;
    font-size: var(--font-size-12);
    color: var(--ink-soft);
  }
  .title {
    font-weight: var(--font-weight-700);
  }
  .subtitle {
    color: var(--ink-soft);
  }
  .owner {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    margin-top: var(--spacing-08);
  }
  a {
    color: ${legible('var(--app-color)')};
  }

  @keyframes open {
    from {
      opacity: 0;
      scale: 0.9;
    }
  }
`;

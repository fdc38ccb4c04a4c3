/** Draws what surrounds the pages of a form that the user goes through: the steps, the recap and the buttons. */
import { html, nothing } from 'lit';
import { css } from '@design-system/foundation/theme/css';
import type { FormChrome } from '../engine/form-chrome';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { RECAP } from '../rules/page-numbers';
import { getFooterButtons } from './footer-buttons';
import { renderHeader } from './form-header';
import { renderRecap } from './form-recap';
import './zux-form-footer';

/**
 * With the vertical-tabs class the form itself becomes a grid: the progress container fills the
 * first column over both rows, and the body and footer share the second. The -1px margin of
 * horizontal tabs pulls them over the container's bottom border, so the two lines do not show as a
 * double one.
 */
const styles = css`
  .progress-container {
    flex: none;
    padding: var(--spacing-04) 0 0.75rem;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .progress-container > :is(zux-progress-bar, .summary) {
    display: block;
    max-width: 52.5rem;
    margin: 0 auto;
    padding: 0.5rem var(--spacing-16) 0;
  }
  :host(.vertical-tabs) {
    display: grid;
    grid-template: minmax(0, 1fr) auto / auto minmax(0, 1fr);
  }
  :host(.vertical-tabs) .progress-container {
    grid-row: 1 / 3;
    min-width: 14rem;
    border-bottom: 0;
    border-inline-end: var(--border-width-01) solid var(--line);
  }
  :host(.vertical-tabs) :is(.body, .footer) {
    grid-column: 2;
  }
  .progress-container.tabs {
    padding: 0 var(--spacing-16);
  }
  :host(.web:not(.vertical-tabs)) .progress-container.tabs {
    padding: 0 var(--spacing-24);
  }
  :host(:not(.vertical-tabs)) .tabs > zux-tabs {
    margin-bottom: -1px;
  }
  .recap-page {
    background: var(--page);
  }
  .recap {
    display: grid;
    gap: var(--spacing-08);
    max-width: 52.5rem;
    margin: 0 auto;
    padding: var(--spacing-16);
  }
`;

/** These parts are drawn within the form's shadow root, so their styles have to be added there. */
function addStyles({ renderRoot }: ZuxFormDynamic): void {
  const { adoptedStyleSheets } = renderRoot as ShadowRoot;
  // The header is drawn again and again, so the sheet is added only when this root does not have
  // it yet.
  if (styles.styleSheet && !adoptedStyleSheets.includes(styles.styleSheet)) adoptedStyleSheets.push(styles.styleSheet);
}

function renderFooter(form: ZuxFormDynamic) {
  const isOnDesktopRecap = form.pages.shown === RECAP && form.isWeb;
  // A stacked form and the recap on the desktop get no buttons here, so the recap button of
  // getFooterButtons reaches this footer only when isWeb is off.
  const buttons = form.isStacked || isOnDesktopRecap ? [] : getFooterButtons(form);
  if (!buttons.length && !form.showCopyright) return nothing;
  return html`
    <zux-form-footer
      .buttons=${buttons}
      .countDownStartValue=${form.timer}
      .countDownValue=${form.innerTimer}
      .forceMobile=${form.forceMobile || form.formType === 'form-creator-preview'}
      .showCopyright=${form.showCopyright}
    ></zux-form-footer>
  `;
}

export const formChrome: FormChrome = {
  // The sheet also holds the rules for the recap and for the place of the footer, and renderFooter
  // does not add it, so the header has to be drawn for those parts to be styled.
  renderHeader(form) {
    addStyles(form);
    return renderHeader(form);
  },
  renderRecap,
  renderFooter,
};

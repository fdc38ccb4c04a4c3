/** The colour classes: `bg-success-20` for backgrounds, `success-20` for texts, the same in the page and in shadow roots. */
import { CSSResult, unsafeCSS } from 'lit';
import { PALETTE, STEPS } from './tokens';

const names = [...Object.keys(PALETTE), 'app-color'].flatMap((name) => [name, ...STEPS.map((step) => `${name}-${step}`)]);
const backgrounds = [...names, 'stable-ultralight-to-dark', 'stable-ultralight-to-light-10', 'light-to-dark'];

export const colorClassesText = [
  ...backgrounds.map((name) => `.bg-${name}{background-color:var(--${name})}`),
  ...names.map((name) => `.${name}{color:var(--${name})}`),
].join('\n');

/** For the `styles` of an element whose content uses colour classes. All of them share one sheet. */
export const colorClasses: CSSResult = unsafeCSS(colorClassesText);

/**
 * The classes for colours: `bg-success-20` for backgrounds, `bg-danger-hover` for backgrounds under the pointer,
 * `success-20` for texts. They are the same in the page and in shadow roots.
 */
import { CSSResult, unsafeCSS } from 'lit';
import { readableOn } from './color-value';
import { PALETTE, STEPS } from './tokens';

const names = [...Object.keys(PALETTE), 'app-color'].flatMap((name) => [name, ...STEPS.map((step) => `${name}-${step}`)]);
const backgrounds = [...names, 'stable-ultralight-to-dark', 'stable-ultralight-to-light-10', 'light-to-dark'];
const hovered = [...Object.keys(PALETTE), 'app-color', 'dark-to-light'];

export const colorClassesText = [
  ...backgrounds.map((name) => `.bg-${name}{background-color:var(--${name})}`),
  ...hovered.map((name) => `.bg-${name}-hover:hover{background-color:var(--${name});color:${readableOn(`var(--${name})`)}}`),
  ...names.map((name) => `.${name}{color:var(--${name})}`),
].join('\n');

/** For the `styles` of elements whose content uses these classes. All elements share one sheet. */
export const colorClasses: CSSResult = unsafeCSS(colorClassesText);

/** An icon as plain markup, for what stands on a page by the hundred. Whoever draws it takes in `inlineIconStyles`. */
import { type TemplateResult, html } from 'lit';
import { css } from '../theme/css';
import { iconPath } from './icon-paths';
import { DIRECTED } from './zux-icon';

export const inlineIconStyles = css`
  .icon {
    --size: var(--icon-size-01);
    flex: none;
    width: var(--size);
    height: var(--size);
    fill: none;
    stroke: currentColor;
    stroke-width: 2.4;
    stroke-linecap: round;
    stroke-linejoin: round;
  }
  .icon.extra-small {
    --size: var(--icon-size-00);
  }
  .icon.medium {
    --size: var(--icon-size-02);
    stroke-width: 2;
  }
  .icon.large {
    --size: var(--icon-size-03);
    stroke-width: 2;
  }
`;

const SIZES = ['extra-small', 'small', 'medium', 'large'];

export function inlineIcon(name: string, size = 'small'): TemplateResult {
  const path = SIZES.includes(size) && !DIRECTED.test(name) ? iconPath(name) : undefined;
  // The element fetches what is missing, and knows of other sizes and directions.
  return path
    ? html`
        <svg class="icon ${size}" viewBox="0 0 32 32" aria-hidden="true"><path d=${path}></path></svg>
      `
    : html`
        <zux-icon name=${name} size=${size}></zux-icon>
      `;
}

/** An icon as plain markup, for places that show hundreds. Elements that draw it add `inlineIconStyles` to their styles. */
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
    stroke-width: 1.8;
    stroke-linecap: round;
    stroke-linejoin: round;
  }
  .icon.extra-small {
    --size: var(--icon-size-00);
  }
  .icon.medium {
    --size: var(--icon-size-02);
    stroke-width: 1.5;
  }
  .icon.large {
    --size: var(--icon-size-03);
    stroke-width: 1.5;
  }
`;

const SIZES = ['extra-small', 'small', 'medium', 'large'];

export function inlineIcon(name: string, size = 'small'): TemplateResult {
  const path = SIZES.includes(size) && !DIRECTED.test(name) ? iconPath(name) : undefined;
  // `zux-icon` loads icons that are missing here, and knows other sizes and directions.
  return path
    ? html`
        <svg class="icon ${size}" viewBox="0 0 24 24" aria-hidden="true"><path d=${path}></path></svg>
      `
    : html`
        <zux-icon name=${name} size=${size}></zux-icon>
      `;
}

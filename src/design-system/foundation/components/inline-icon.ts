/** An icon as plain markup, for what stands on a page by the hundred. Whoever draws it takes in `inlineIconStyles`. */
import { type TemplateResult, html } from 'lit';
import { css } from '../theme/css';
import { iconPath } from './icon-paths';
import './zux-icon';

export const inlineIconStyles = css`
  .icon {
    flex: none;
    width: var(--icon-size-01);
    height: var(--icon-size-01);
    fill: none;
    stroke: currentColor;
    stroke-width: 2.4;
    stroke-linecap: round;
    stroke-linejoin: round;
  }
`;

export function inlineIcon(name: string): TemplateResult {
  const path = iconPath(name);
  // The element fetches what is missing.
  return path
    ? html`
        <svg class="icon" viewBox="0 0 32 32" aria-hidden="true"><path d=${path}></path></svg>
      `
    : html`
        <zux-icon name=${name} size="small"></zux-icon>
      `;
}

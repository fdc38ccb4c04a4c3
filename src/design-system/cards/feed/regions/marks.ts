/** Words and icons on top of a picture. */
import { html, nothing } from 'lit';
import '../../../foundation/components/zux-icon';
import { compactList } from '@helpers/objects';
import '../../../widgets/zux-tag';
import type { MediaBadge, MediaIcon } from '../../card-entry';

/** The colours of tags are partly transparent: on a picture, tags need a ground of their own. */
const GROUND = 'background:var(--surface);border-radius:var(--border-radius-04)';

const placesOf = (position: object | undefined): string =>
  Object.entries(position ?? {})
    .flatMap(([name, isThere]) => (isThere ? name : []))
    .join(' ');

/** The `tags` of one badge stand side by side. */
export function renderMarks(badges: MediaBadge[] | null | undefined, icons: MediaIcon[] | null | undefined) {
  return html`
    ${compactList(badges).map(
      ({ tags, position, ...badge }) => html`
        <div class="media-tags-container ${placesOf(position)} ${tags ? 'multiple' : ''}" style=${placeStyle(position)}>
          ${(tags ?? [badge]).map(
            ({ text, color }) => html`
              <zux-tag style=${GROUND} color=${color ?? nothing}>${text}</zux-tag>
            `,
          )}
        </div>
      `,
    )}
    ${renderMediaIcons(icons)}
  `;
}

export const renderMediaIcons = (icons: MediaIcon[] | null | undefined) =>
  compactList(icons).map(
    ({ name, size, position, tag, handler }) => html`
      <div
        class="media-icon-container ${placesOf(position)}"
        style=${placeStyle(position)}
        @click=${(event: Event) => handler?.(event)}
      >
        ${
          tag
            ? html`
                <zux-tag style=${GROUND}><zux-icon name=${name} color="dark" size="small"></zux-icon></zux-tag>
              `
            : html`
                <zux-icon name=${name} color="light" size=${size ?? 'medium'}></zux-icon>
              `
        }
      </div>
    `,
  );

/** The marks stand in the slots of other elements, where the card's stylesheet does not reach. */
function placeStyle(position: MediaBadge['position']): string {
  const { top, bottom, left, middle } = position ?? {};
  if (middle) return 'position:absolute;z-index:2;inset:0;display:grid;place-items:center;pointer-events:none';
  const side = left ? 'inset-inline-start:0.5rem' : 'inset-inline-end:0.5rem';
  return `position:absolute;z-index:2;display:flex;gap:0.25rem;${bottom && !top ? 'bottom:0.5rem' : 'top:0.5rem'};${side}`;
}

/** What a picker shows below itself about the chosen records: a map, or cards. */
import { html, nothing } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import { iconButton } from '@design-system/foundation/fields/icon-button';
import { translateKey } from '@helpers/texts';

interface Place {
  title?: string;
  address?: string;
  _geoloc?: [longitude: number, latitude: number];
}

export function renderPlace(record: unknown, isFixed: boolean) {
  const { title, address, _geoloc } = (record ?? {}) as Place;
  const [longitude, latitude] = _geoloc ?? [];
  if (longitude === undefined || latitude === undefined) return nothing;
  const position = { longitude, latitude, zoom: 14 };
  const properties = { position, markers: [{ title, address, longitude, latitude }], disableZoom: isFixed };
  return html`
    <div class="map">${lateElement('zux-map', properties)}</div>
  `;
}

/** Shows each record as a card. With `remove` the cards have a button for it. */
export const renderPreviews = (records: readonly unknown[], entityType: string, remove?: (index: number) => unknown) =>
  records.map(
    (item, index) => html`
      <div class="preview">
        ${lateElement('zux-entity', { item, entityType, displayType: 'card-list' })}
        ${remove ? iconButton({ icon: 'cross', label: translateKey('REMOVE'), action: () => void remove(index) }) : nothing}
      </div>
    `,
  );

/**
 * The map for companies in China. It takes all settings from its entry. A tap on a cluster or marker reports the markers
 * there.
 *
 * @fires selected
 * @fires filterGroupsChanged
 */
import { customElement } from 'lit/decorators.js';
import { BaseMap } from './base-map';
import { LeafletMap, leafletStyles } from './leaflet-map';
import { type MapMarker, placedMarkers } from './map-entry';

@customElement('zux-amap')
export class ZuxAmapComponent extends LeafletMap {
  static override styles = [...BaseMap.styles, leafletStyles];

  protected get useCluster(): boolean {
    return Boolean(this.mapEntry.useCluster);
  }

  protected override readonly clusterRadius = 80;

  protected override readonly statusColors = {
    available: 'warning',
    booked: 'info',
    validated: 'app-color',
    rejected: 'danger',
    tobevalidated: 'royal',
    archived: 'dark',
  };

  protected override get placed(): MapMarker[] {
    return placedMarkers(this.mapEntry.markers);
  }

  async flyTo(longitude: number, latitude: number, zoom = this.map?.getZoom()): Promise<void> {
    if (Number.isFinite(longitude) && Number.isFinite(latitude)) this.lead((map) => map.setView([latitude, longitude], zoom));
  }

  protected override pick(marker: MapMarker): void {
    this.emit('selected', [marker]);
  }

  /** Does nothing, as this map keeps the centre and zoom of its entry. */
  protected override fit(): void {}
  protected focusPlace(): void {}
}

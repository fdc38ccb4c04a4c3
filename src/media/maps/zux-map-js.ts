/**
 * The map for devices on which the graphics card can't be used. It also shows the way to a marker.
 *
 * @fires mapLoaded
 * @fires positionUpdated
 * @fires selected
 * @fires filterGroupsChanged
 * @fires fetchData
 * @fires rendererFailed
 */
import type * as Leaflet from 'leaflet';
import { html, nothing } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import { getDistance } from '@helpers/distance';
import { markerStatusColours } from '@helpers/map-markers';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { css } from '@design-system/foundation/theme/css';
import { BaseMap } from './base-map';
import { LeafletMap, leafletStyles } from './leaflet-map';
import { FOCUS_MAP_ZOOM, type MapMarker, mapColor } from './map-entry';
import { pictureOf, svgOfMap } from './map-picture';
import { PIN_HEIGHT, PIN_WIDTH, pinDrawing } from './pin';

/**
 * LeafletMap supplies the map, the library, the placed markers and the opening and closing; this
 * class adds one pin for flyTo, a dashed line and a text panel under the map. The pin and the line
 * belong to the Leaflet map they were added to, so they must not outlive it.
 */
@customElement('zux-map-js')
export class ZuxMapJsComponent extends LeafletMap {
  static override styles = [
    ...BaseMap.styles,
    leafletStyles,
    css`
      .directions-container {
        padding: var(--spacing-08) var(--spacing-16);
        background: var(--surface);
      }
      #errors {
        color: var(--danger-ink);
      }
      #instructions {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * The later key wins in the spread, so validated gets the colour of the app whatever the helper
   * says.
   */
  protected override readonly statusColors = { ...markerStatusColours(), validated: 'app-color' };
  /**
   * An object rather than a bare number, so that a distance of 0 still counts as a route in
   * renderMore.
   */
  @state() private route?: { kilometres: number };
  @state() private hasNoStart = false;
  /**
   * Created by the first flyTo and moved by later ones. It is not one of the placed markers.
   */
  private aim?: Leaflet.Marker;
  private line?: Leaflet.Polyline;

  /** Clusters are used for groups, and where the entry asks for them. */
  protected get useCluster(): boolean {
    // groupBy is a string: 'status' gives true, and an empty string leaves the choice to
    // useCluster.
    return Boolean(this.mapEntry.groupBy || this.mapEntry.useCluster);
  }

  /**
   * Resolves without waiting for the movement to end. Before the map is open, or with a coordinate
   * that is NaN or no number, nothing happens.
   */
  async flyTo(longitude: number, latitude: number, zoom = 12): Promise<void> {
    const { map, library } = this;
    if (!map || !library || !Number.isFinite(longitude) || !Number.isFinite(latitude)) return;
    const center = map.getCenter();
    // The comparison is exact and includes the zoom, so the same centre at another zoom still
    // moves the map.
    if (center.lng === longitude && center.lat === latitude && map.getZoom() === zoom) return;
    // The anchor is the middle of the lower edge, so the foot of the pin stands on the place and
    // not its top left corner.
    this.aim ??= library
      .marker([latitude, longitude], {
        icon: library.divIcon({
          className: 'marker app-color',
          html: pinDrawing(mapColor('app-color')),
          iconSize: [PIN_WIDTH, PIN_HEIGHT],
          iconAnchor: [PIN_WIDTH / 2, PIN_HEIGHT],
        }),
        interactive: false,
        keyboard: false,
        // Below a marker at the same place.
        zIndexOffset: -10_000,
      })
      .addTo(map);
    // Needed when the pin exists already. Leaflet takes the latitude first, while flyTo takes the
    // longitude first.
    this.aim.setLatLng([latitude, longitude]);
    this.lead(() => map.setView([latitude, longitude], zoom, { animate: !animationsDisabled() }));
  }

  async getSVG(width = 600, height = 400, x = 0, y = 0, margin = 0): Promise<string> {
    await this.ground;
    // The library draws with the next frame.
    await new Promise(requestAnimationFrame);
    // The map is looked up after both waits, so one that has gone by then gives an empty string.
    return this.map ? svgOfMap(await pictureOf(this.container), width, height, x, y, margin) : '';
  }

  protected focusPlace({ longitude, latitude }: MapMarker): void {
    void this.flyTo(longitude, latitude, FOCUS_MAP_ZOOM);
  }

  /**
   * The route comes after the base class has finished, as it reads map, library and placed. It
   * isn't waited for, because the answer about the position can take long.
   */
  protected override ready(): void {
    super.ready();
    if (this.mapEntry.showDirections) void this.showRoute();
  }

  /**
   * Forgets the pin and the line, so that flyTo creates a new pin on the next map instead of
   * moving one on a closed map.
   */
  protected override close(): void {
    this.aim = this.line = undefined;
    super.close();
  }

  /** Draws a straight line from the user to the marker, as only a map service would know the roads. */
  private async showRoute(): Promise<void> {
    // Kept from before the wait, so that the check after it can tell whether this map is still the
    // current one.
    const { map, library, placed } = this;
    const target = placed.find(({ selected }) => selected) ?? placed[0];
    if (!map || !library || !target) return;
    this.hasNoStart = false;
    // A refusal, an error or a timeout all become undefined, which leads to the message in the
    // panel.
    const start = await nativeBridge()
      .position.read({ timeout: 10_000 })
      .catch(() => undefined);
    // The map may have been closed or replaced during the wait, and the line must not go onto the
    // old one.
    if (this.map !== map) return;
    this.hasNoStart = !start;
    if (!start) return;
    const { latitude, longitude } = start;
    this.line?.remove();
    const ends: Leaflet.LatLngTuple[] = [
      [latitude, longitude],
      [target.latitude, target.longitude],
    ];
    this.line = library.polyline(ends, { color: mapColor('app-color'), weight: 4, dashArray: '2 8' }).addTo(map);
    // The padding is in pixels, first across and then down, on both sides: a map of 600 by 400
    // leaves 520 by 300 for the line.
    this.lead(() => map.fitBounds(ends, { padding: [40, 50] }));
    this.route = { kilometres: getDistance(latitude, longitude, target.latitude, target.longitude) };
  }

  /**
   * The panel appears before the position is known. Its target is chosen by the same rule as in
   * showRoute, the selected marker or else the first, so that name and line agree.
   */
  protected override renderMore() {
    if (!this.mapEntry.showDirections) return nothing;
    const { route, placed } = this;
    const target = placed.find(({ selected }) => selected) ?? placed.at(0);
    return html`
      <div class="directions-container">
        <div id="inputs">${translateKey('FROMYOURPOSITION')} → ${target?.title ?? target?.address}</div>
        <div id="errors" role="status">${this.hasNoStart ? translateKey('POSITIONUNKNOWN') : nothing}</div>
        <div id="routes">${route ? `${formatDistance(route.kilometres)} km` : nothing}</div>
        <div id="instructions">${route ? translateKey('ASTHECROWFLIES') : nothing}</div>
      </div>
    `;
  }
}

/**
 * Below 10 km there is up to one decimal: with English settings 3.46 gives 3.5 and 12.4 gives 12.
 * A page without a language uses that of the browser.
 */
const formatDistance = (kilometres: number): string =>
  kilometres.toLocaleString(document.documentElement.lang || undefined, { maximumFractionDigits: kilometres < 10 ? 1 : 0 });

/** The base of maps that need no graphics card. They are drawn as pictures and shapes, with the same markers and groups. */
import type * as Leaflet from 'leaflet';
import type { MarkerCluster } from 'leaflet.markercluster';
import { settings } from '@core/platform/settings';
import { reportUnlessOffline } from '@core/platform/missing-code';
import { escapeMarkup } from '@helpers/escape-markup';
import { animationsDisabled } from '@helpers/timelines';
import { translateKey } from '@helpers/texts';
import { css } from '@design-system/foundation/theme/css';
import { adoptLibrarySheet } from '@design-system/foundation/theme/library-sheet';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import { ATLAS_SOURCE, ATLAS_ZOOM, type Atlas, type Town, loadAtlas } from './atlas';
import { BaseMap, describe } from './base-map';
import {
  FOCUS_MAP_ZOOM,
  type MapFilterGroup,
  type MapMarker,
  type MapPosition,
  type MarkerLayer,
  mapColor,
  markerColor,
} from './map-entry';
import { PIN_HEIGHT, PIN_WIDTH, pinDrawing } from './pin';

type Library = typeof Leaflet;
type Cluster = MarkerCluster<Leaflet.Marker>;

/** The greatest number of town names on the map. */
const MOST_TOWNS = 25;
const CLUSTER_SIZE = 44;

export const leafletStyles = css`
  .leaflet-container {
    background: var(--sunken);
    font: inherit;
  }
  .leaflet-div-icon {
    border: 0;
    background: none;
  }
  .cluster {
    opacity: 0.85;
  }
  .town {
    width: max-content;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    text-shadow:
      0 0 3px var(--surface),
      0 0 3px var(--surface);
    transform: translate(-50%, -50%);
    pointer-events: none;
  }
  .leaflet-popup-content-wrapper,
  .leaflet-popup-tip {
    background: var(--surface);
    color: var(--ink);
  }
`;

/**
 * Once the library is loaded, open creates the map and calls ready, which leads back to draw; the
 * ground comes last. After close, a later open begins with a new map. The client's own changes of
 * the view go through lead, so that they are not reported as moves of the user.
 */
export abstract class LeafletMap extends BaseMap {
  protected library?: Library;
  protected map?: Leaflet.Map;
  protected drawn = new Map<string, Leaflet.LayerGroup>();
  /** Declared here, as the package's own types belong to the next version of the map library. */
  private clusters?: new (options: object) => Leaflet.LayerGroup & { addLayers(markers: Leaflet.Marker[]): void };
  /**
   * Set only while the client's own map is drawn, so that paint leaves a map with nothing but
   * tiles alone.
   */
  private atlas?: Leaflet.Layer[];
  private towns?: { all: Town[]; shown: Leaflet.LayerGroup };
  private sizes?: ResizeObserver;
  private isMovedByUser = false;

  protected abstract get useCluster(): boolean;
  protected readonly clusterRadius: number = 50;

  async resize(): Promise<void> {
    this.map?.invalidateSize();
  }

  protected async open(isCurrent: () => boolean): Promise<void> {
    const [loaded, { MarkerClusterGroup: clusters }, { leafletStyles: sheet }] = await Promise.all([
      import('leaflet'),
      import('leaflet.markercluster'),
      import('../../../.generated/library-styles/leaflet'),
    ]);
    // The element may have been removed during the loading. No map exists so far, so there is
    // nothing to undo.
    if (!isCurrent()) return;
    // Depending on the bundler, an older module is the default export or the module itself.
    const library = loaded.default ?? loaded;
    Object.assign(this, { library, clusters });
    // Styles of the document do not reach into the shadow root, so the library's sheet is needed
    // there.
    adoptLibrarySheet(this.renderRoot as ShadowRoot, sheet);
    const { mapEntry, start } = this;
    const map = library.map(this.container, {
      center: [start.latitude, start.longitude],
      zoom: start.zoom,
      minZoom: mapEntry.minZoom ?? 1,
      maxZoom: mapEntry.maxZoom ?? 20,
      zoomControl: false,
      scrollWheelZoom: !mapEntry.disableZoom,
      attributionControl: false,
      preferCanvas: true,
      worldCopyJump: true,
      ...(animationsDisabled() && { zoomAnimation: false, fadeAnimation: false, markerZoomAnimation: false }),
    });
    // Must be set before ready is called: without a map, draw returns before it creates any
    // markers.
    this.map = map;
    if (mapEntry.showControls) {
      library.control
        .zoom({ position: 'topright', zoomInTitle: translateKey('ZOOMIN'), zoomOutTitle: translateKey('ZOOMOUT') })
        .addTo(map);
    }
    library.control.scale({ imperial: false, position: 'bottomleft' }).addTo(map);
    library.control.attribution({ prefix: false, position: 'bottomright' }).addTo(map).addAttribution(ATLAS_SOURCE);
    // The library does not notice changes in the size of its box, as after the animation of a dialog.
    this.sizes = new ResizeObserver(() => map.invalidateSize());
    this.sizes.observe(this.container);
    // The library reports its own moves in the same way, so only a drag, a wheel or a pinch counts as a move of the user.
    const byUser = (): unknown => (this.isMovedByUser = true);
    for (const name of ['pointerdown', 'wheel', 'keydown']) this.container.addEventListener(name, byUser);
    // Runs for the client's own moves too, as the towns depend on the visible part. The mark is
    // taken back each time, so that one touch does not count for later moves.
    map.on('moveend', () => {
      this.showGround();
      if (this.isMovedByUser && this.isLoaded) this.onUserMove();
      this.isMovedByUser = false;
    });
    map.on('click', ({ latlng }) => {
      this.emit<MapPosition>('positionUpdated', { latitude: latlng.lat, longitude: latlng.lng, zoom: map.getZoom() });
    });
    // Comes before the ground, so that the markers do not wait for the map data.
    this.ready();
    this.ground = this.addGround(map);
  }

  /**
   * By now end has read the view, which is lost with the map. This also runs when open has not
   * finished, so there may be no map yet.
   */
  protected close(): void {
    this.sizes?.disconnect();
    // While a zoom is under way, a timer of the library would still use the removed map: this tells it that the zoom has ended.
    if (this.map) Object.assign(this.map, { _animatingZoom: false }).remove();
    this.map = this.atlas = this.towns = undefined;
    this.drawn.clear();
  }

  /** Changes the view by the client itself. That does not count as a move of the user, even if his tap has caused it. */
  protected lead(change: (map: Leaflet.Map) => unknown): void {
    // The pointerdown of his tap has already set the mark, and the next moveend would be reported
    // as his.
    this.isMovedByUser = false;
    if (this.map) change(this.map);
  }

  protected view(): MapPosition | undefined {
    const center = this.map?.getCenter();
    return center && { longitude: center.lng, latitude: center.lat, zoom: this.map?.getZoom() };
  }

  // The ground

  private async addGround(map: Leaflet.Map): Promise<void> {
    const tiles = settings.addresses['mapTiles'];
    if (tiles) {
      const service = this.library?.tileLayer(tiles, { maxZoom: 20 }).addTo(map);
      // When the service can't deliver the map, the client's own map is put below what has arrived.
      service?.once('tileerror', () => void this.addAtlas(map));
    } else await this.addAtlas(map);
  }

  private async addAtlas(map: Leaflet.Map): Promise<void> {
    const atlas = await loadAtlas().catch(reportUnlessOffline);
    // During the loading the map may have been closed or replaced by a new one.
    if (atlas && this.map === map) this.drawAtlas(atlas);
  }

  /**
   * Runs again after a change of theme: colours on a canvas are fixed once painted, so the old
   * shapes are removed and built anew. The list of towns is kept.
   */
  private drawAtlas({ countries, lakes, rivers, towns }: Atlas): void {
    const { library, map } = this;
    if (!library || !map) return;
    for (const layer of this.atlas ?? []) layer.remove();
    // Behind everything else on the map, also in the order in which its picture is put together.
    const pane = map.getPane('atlas') ?? map.createPane('atlas');
    // The library puts its tiles at level 200, so those that did arrive lie above the atlas.
    pane.style.zIndex = '150';
    map.getPane('mapPane')?.prepend(pane);
    // One canvas for all three kinds of shapes. The padding adds half the map's size on each side:
    // a map 800 pixels wide gets a canvas of 1600, so a short drag meets no empty edge.
    const renderer = library.canvas({ pane: 'atlas', padding: 0.5 });
    const shape = (data: GeoJSON.FeatureCollection, style: Leaflet.PathOptions): Leaflet.Layer =>
      library
        .geoJSON(data, { interactive: false, pane: 'atlas', style: { renderer, ...style } } as Leaflet.GeoJSONOptions)
        .addTo(map);
    // The order matters, as later shapes are painted over earlier ones: the filled countries would
    // cover lakes and rivers.
    this.atlas = [
      shape(countries, { color: mapColor('stable'), weight: 0.8, fillColor: mapColor('surface'), fillOpacity: 1 }),
      shape(lakes, { stroke: false, fillColor: mapColor('accent-10'), fillOpacity: 1 }),
      shape(rivers, { color: mapColor('accent-20'), weight: 1 }),
    ];
    this.towns ??= { all: towns, shown: library.layerGroup().addTo(map) };
    this.showGround();
  }

  protected override paint(): void {
    void loadAtlas().then((atlas) => this.atlas && this.drawAtlas(atlas), reportError);
  }

  /** Draws the client's own map for the visible part, with the largest towns there, as far as their names have room. */
  private showGround(): void {
    const { library, map, towns } = this;
    if (!library || !map || !towns) return;
    towns.shown.clearLayers();
    const isNear = map.getZoom() >= ATLAS_ZOOM;
    this.container.style.backgroundColor = isNear
      ? mapColor('page')
      : `color-mix(in srgb, ${mapColor('accent')} 10%, ${mapColor('page')})`;
    map.getPane('atlas')?.toggleAttribute('hidden', isNear);
    const bounds = map.getBounds();
    const taken: Leaflet.Point[] = [];
    // The largest towns come first, so they take the room and a smaller neighbour gives way.
    for (const { name, latitude, longitude } of towns.all) {
      if (taken.length >= MOST_TOWNS) break;
      if (!bounds.contains([latitude, longitude])) continue;
      const point = map.latLngToContainerPoint([latitude, longitude]);
      // With a name at (100, 100), a town at (180, 120) is left out, being 80 and 20 pixels away.
      // One at (180, 130) is shown, as 30 is not below 26.
      if (taken.some(({ x, y }) => Math.abs(x - point.x) < 90 && Math.abs(y - point.y) < 26)) continue;
      taken.push(point);
      const label = document.createElement('div');
      label.className = 'town';
      label.textContent = name;
      // The icon has no size, so its corner lies on the place, and the style of the label centres
      // the name there.
      const icon = library.divIcon({ html: label, iconSize: [0, 0] });
      library.marker([latitude, longitude], { icon, interactive: false, keyboard: false, pane: 'tilePane' }).addTo(towns.shown);
    }
  }

  // Markers

  protected draw(): void {
    const { map } = this;
    for (const group of this.drawn.values()) group.remove();
    this.drawn.clear();
    if (!map) return;
    for (const layer of this.layers) {
      // A layer that belongs to no group is shown.
      const isVisible = this.groups.find(({ value }) => value === layer.group)?.visible ?? true;
      const group = this.groupOf(layer);
      // Hidden groups are kept too, so that showGroup can add them without drawing their markers
      // again.
      this.drawn.set(layer.name, group);
      if (isVisible) group.addTo(map);
    }
  }

  protected showGroup({ value, visible }: MapFilterGroup): void {
    const group = this.drawn.get(value);
    if (visible && this.map) group?.addTo(this.map);
    else group?.remove();
  }

  private groupOf(layer: MarkerLayer): Leaflet.LayerGroup {
    const { library, clusters } = this;
    if (!library || !clusters) throw new Error('There is no map yet');
    // Leads from the library's marker back to the client's, which a click on a cluster needs.
    const placed = new Map<Leaflet.Marker, MapMarker>();
    for (const marker of layer.markers) placed.set(this.drawMarker(library, marker, layer), marker);
    if (!this.useCluster || layer.name === 'markers_selected') return library.layerGroup([...placed.keys()]);
    // A tapped cluster does not zoom by itself: its markers are reported as selected, and the view
    // moves only when showMarkers is called.
    const group = new clusters({
      maxClusterRadius: this.clusterRadius,
      zoomToBoundsOnClick: false,
      showCoverageOnHover: false,
      spiderfyOnMaxZoom: false,
      animate: !animationsDisabled(),
      clusterLabel: (cluster: Cluster) => translateKey('PLACECOUNT', { smart_count: cluster.getChildCount() }),
      iconCreateFunction: (cluster: Cluster) => this.clusterIcon(library, cluster.getChildCount(), layer),
    });
    group.addLayers([...placed.keys()]);
    group.on('clusterclick', (event) => {
      const inside = new Set((event as { layer: Cluster }).layer.getAllChildMarkers());
      const markers = [...placed].filter(([drawn]) => inside.has(drawn)).map(([, marker]) => marker);
      this.emit('selected', markers);
    });
    return group;
  }

  private clusterIcon(library: Library, count: number, { color }: MarkerLayer): Leaflet.DivIcon {
    // A drawing with colours of its own, as the picture of a map has no styles.
    const circle = `
      <svg class="cluster" viewBox="-22 -22 44 44" aria-hidden="true">
        <circle r="21" fill="${escapeMarkup(color)}" stroke="#fff" stroke-width="2" />
        <text y="4" text-anchor="middle" fill="#fff" font-family="Lato, Arial, sans-serif" font-size="12" font-weight="700">${count}</text>
      </svg>`;
    return library.divIcon({ html: circle, iconSize: [CLUSTER_SIZE, CLUSTER_SIZE] });
  }

  private drawMarker(library: Library, marker: MapMarker, layer: MarkerLayer): Leaflet.Marker {
    const scale = marker.selected ? 1.25 : 1;
    const [width, height] = [PIN_WIDTH * scale, PIN_HEIGHT * scale];
    // The middle of the lower edge lies on the place. A pin of 40 by 50 pixels would be 50 by 62.5
    // when selected, with its anchor at 25 and 62.5.
    const icon = library.divIcon({
      html: pinDrawing(markerColor(marker, layer, this.statusColors)),
      iconSize: [width, height],
      iconAnchor: [width / 2, height],
      popupAnchor: [0, -height],
    });
    const drawn = library.marker([marker.latitude, marker.longitude], { icon });
    // The library creates the element only when the marker is put on the map, and anew after it
    // was hidden in a cluster, so the label is set at each add.
    drawn.on('add', () => drawn.getElement()?.setAttribute('aria-label', words(translateStoredText(marker.title ?? ''))));
    // A marker without a group goes through pick, which changes its selection and draws the
    // markers again. One in a group is only reported.
    drawn.on('click', () => (layer.group === undefined ? this.pick(marker) : this.emit('selected', [marker])));
    if (marker.title || marker.address) {
      drawn.on('mouseover', () => {
        // Touch screens can report a tap as mouseover too; they get no popup.
        if (!matchMedia('(hover: none)').matches)
          drawn.bindPopup(describe(marker), { closeButton: false, autoPan: false }).openPopup();
      });
      drawn.on('mouseout', () => drawn.closePopup().unbindPopup());
    }
    return drawn;
  }

  protected fit(markers: MapMarker[]): void {
    this.lead((map) => this.bringIntoView(map, markers));
  }

  async showMarkers(markers: MapMarker[]): Promise<void> {
    this.lead((map) => {
      // Registered before the move, as without animation the library reports the end at once. The
      // handler in open stays silent, since lead has taken the user's mark away.
      map.once('moveend', () => this.emit('positionUpdated', this.view()));
      this.bringIntoView(map, markers, map.getZoom() + 1);
    });
  }

  /**
   * A leastZoom takes precedence over showing all markers: at zoom 8, showMarkers asks for 9, and
   * markers that only fit at 7 are shown around their centre at 9. With zero there is no such
   * demand, and the view jumps without animation.
   */
  private bringIntoView(map: Leaflet.Map, markers: MapMarker[], leastZoom = 0): void {
    const { library, roomAbove, roomBelow } = this;
    const bounds = library?.latLngBounds(markers.map(({ latitude, longitude }) => [latitude, longitude]));
    if (!library || !bounds) return;
    // Uses the same room as the paddings below: 50 is 25 left plus 25 right. With 90 pixels above
    // and 220 below, a map 600 high leaves 290 for the markers.
    const zoom = map.getBoundsZoom(bounds, false, library.point(50, roomAbove + roomBelow));
    if (zoom < leastZoom) map.setView(bounds.getCenter(), leastZoom);
    else {
      const room = { paddingTopLeft: [25, roomAbove], paddingBottomRight: [25, roomBelow] } satisfies Leaflet.FitBoundsOptions;
      map.fitBounds(bounds, { ...room, maxZoom: FOCUS_MAP_ZOOM, ...(!leastZoom && { animate: false }) });
    }
  }
}

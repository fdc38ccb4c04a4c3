/**
 * The map that is drawn by the graphics card. `zux-map` uses it where that works.
 *
 * @fires mapLoaded
 * @fires positionUpdated
 * @fires selected
 * @fires filterGroupsChanged
 * @fires fetchData
 * @fires sizeToggled
 * @fires rendererFailed
 */
import type { GeoJSONSource, Map as VectorMap, MapMouseEvent, Popup } from 'maplibre-gl';
import { customElement } from 'lit/decorators.js';
import { reportUnlessOffline } from '@core/platform/missing-code';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { adoptLibrarySheet } from '@design-system/foundation/theme/library-sheet';
import { ATLAS_SOURCE, ATLAS_ZOOM, collect, loadAtlas } from './atlas';
import { BaseMap, describe } from './base-map';
import {
  FOCUS_MAP_ZOOM,
  type MapFilterGroup,
  type MapMarker,
  type MapPosition,
  type MarkerLayer,
  markerColor,
} from './map-entry';
import { svgOfMap } from './map-picture';
import { readMapFile } from './map-files';
import { pinField } from './pin';
import { atlasLayers, atlasSources, emptyStyle, layerIds, markerLayers, serviceStyle, sourceId, withToken } from './vector-style';

/**
 * In milliseconds.
 */
const BEFORE_PICTURE = 8000;
/**
 * Shared by all maps of the page, so that the code of the worker is kept after the first map.
 */
let workerUrl: string | undefined;

/** Loads the worker's code first: if that failed within the library, the map would stay empty without an error. */
async function prepareWorker(): Promise<string> {
  // The address is set only after the code has been read. If reading fails, the next map tries
  // again.
  if (!workerUrl) {
    const code = await readMapFile<string>('worker');
    workerUrl = URL.createObjectURL(new Blob([code], { type: 'text/javascript' }));
  }
  return workerUrl;
}

/** In pixels. */
const CLUSTER_RADIUS = 50;
/** The length of a flight in milliseconds. By itself, the library would take ten seconds to cross a country. */
const FLIGHT = 1500;

/**
 * `open` creates the map, and its `load` event registers the pin, calls `ready` and then adds the
 * atlas. `draw` turns the layers of the base class into sources and map layers. Clicks and
 * hovering go the other way: from a rendered feature through its index in `shown` back to the
 * marker. As a map can be replaced while something loads, delayed steps compare `this.map` with
 * the map they began with.
 */
@customElement('zux-map-gl')
export class ZuxMapGlComponent extends BaseMap {
  private map?: VectorMap;
  private popup?: Popup;
  /**
   * The layers as they were last drawn. `layers` may already hold new ones when `draw` has to
   * remove the old ones from the map.
   */
  private drawn: MarkerLayer[] = [];
  /** The markers that are drawn. The features of the map contain their index in this list. */
  private shown: MapMarker[] = [];
  private isMaximized = false;
  /** The client's own map is shown, not that of a service. */
  private hasAtlas = true;

  /**
   * Without a zoom, or with zoom 0, the map jumps and keeps its present zoom. With one it flies,
   * unless animations are disabled.
   */
  async flyTo(longitude: number, latitude: number, zoom?: number): Promise<void> {
    const { map } = this;
    if (!map) return;
    const center = map.getCenter();
    // Limited before the comparison below, so that a map which already stands at the limit isn't
    // moved again.
    zoom &&= this.atMost(zoom);
    if (center.lng === longitude && center.lat === latitude && map.getZoom() === zoom) return;
    if (zoom && !animationsDisabled()) map.flyTo({ center: [longitude, latitude], zoom, duration: FLIGHT });
    else map.jumpTo({ center: [longitude, latitude], ...(zoom && { zoom }) });
  }

  async getCenter(): Promise<{ lng: number; lat: number } | undefined> {
    return this.map?.getCenter();
  }

  async getZoom(): Promise<number | undefined> {
    return this.map?.getZoom();
  }

  async resize(): Promise<void> {
    this.map?.resize();
  }

  /** A picture of the map, as a part of a larger SVG drawing. */
  async getSVG(width: number, height: number, x: number, y: number, margin = 0): Promise<string> {
    // `ground` is the promise of `addAtlas`, so the picture doesn't miss a map that is still being
    // added.
    await Promise.all([this.ground, this.turning]);
    const { map } = this;
    if (!map) return '';
    // The canvas has a picture only while it is drawn. The map waits for parts that are still loading, but not longer than
    // `BEFORE_PICTURE`.
    const picture = await new Promise<string>((resolve) => {
      // Whichever event comes first takes the picture and cancels the timer and the `idle`
      // listener.
      const take = (): void => {
        clearTimeout(late);
        map.off('idle', take);
        resolve(map.getCanvas().toDataURL('image/png', 1));
      };
      // After the time limit the canvas can still be read only during a drawing, so this asks for
      // one and waits for its `render` event.
      const late = setTimeout(() => {
        void map.once('render', take);
        map.triggerRepaint();
      }, BEFORE_PICTURE);
      map.on('idle', take);
      // A map at rest would not report `idle` again by itself.
      map.triggerRepaint();
    });
    return svgOfMap(picture, width, height, x, y, margin);
  }

  protected async open(isCurrent: () => boolean): Promise<void> {
    const [library, { maplibreStyles }, worker] = await Promise.all([
      import('maplibre-gl'),
      import('../../../.generated/library-styles/maplibre'),
      prepareWorker(),
    ]);
    // Loading takes time, and this opening may have been overtaken meanwhile. Without this check a
    // second map would be put into the container.
    if (!isCurrent()) return;
    adoptLibrarySheet(this.renderRoot as ShadowRoot, maplibreStyles);
    // Must come before the map is created, as that starts the workers.
    library.setWorkerUrl(worker);
    const { mapEntry, start } = this;
    // Must be set before `atMost` is called below, which reads it. It also undoes the fallback of
    // an earlier map whose service failed.
    this.hasAtlas = !serviceStyle();
    // The zoom of an earlier view is taken over as it is; only a first zoom is limited.
    const map = new library.Map({
      container: this.container,
      style: serviceStyle() || emptyStyle(),
      center: [start.longitude, start.latitude],
      zoom: this.lastView ? start.zoom : this.atMost(start.zoom),
      minZoom: mapEntry.minZoom,
      maxZoom: mapEntry.maxZoom,
      transformRequest: withToken,
      attributionControl: { compact: true, customAttribution: ATLAS_SOURCE },
      dragRotate: false,
      pitchWithRotate: false,
      // Fading markers in would draw the map twenty times.
      fadeDuration: 0,
      locale: {
        'Map.Title': translateKey('MAP'),
        'NavigationControl.ZoomIn': translateKey('ZOOMIN'),
        'NavigationControl.ZoomOut': translateKey('ZOOMOUT'),
        'FullscreenControl.Enter': translateKey('FULLSCREEN'),
        'FullscreenControl.Exit': translateKey('LEAVEFULLSCREEN'),
      },
    });
    this.map = map;
    // The client's own style is passed as an object and needs no request, so it counts as present
    // at once. The style of a service counts from its first `styledata`.
    let hasStyle = this.hasAtlas;
    map.once('styledata', () => (hasStyle = true));
    map.on('error', () => {
      // The map service can't be reached: without a style, the map would load for ever.
      if (hasStyle) return;
      // Both are set together: further errors don't replace the style again, and the `load`
      // handler, which can now run, adds the atlas.
      hasStyle = this.hasAtlas = true;
      map.setStyle(emptyStyle(), { diff: false });
    });
    // Turning off `dragRotate` covers only the mouse. This stops turning with two fingers, while
    // pinching still zooms.
    map.touchZoomRotate.disableRotation();
    // The offset lifts the popup over the pin, which is 12 + 23 + 2 * 3 = 41 pixels high with its
    // margins and stands on the place of the marker.
    this.popup = new library.Popup({ closeButton: false, closeOnClick: false, offset: [0, -36], maxWidth: '18rem' });
    this.addControls(library);
    map.on('click', (event) => void this.onClick(event));
    map.on('mousemove', (event) => this.onHover(event));
    map.on('mouseout', () => this.popup?.remove());
    // Only moves by the user carry an original event. Flights started by the code have none and
    // are not reported.
    map.on('moveend', ({ originalEvent }: { originalEvent?: unknown }) => originalEvent && this.onUserMove());
    // Browsers sometimes take the graphics card away from a page. A new map gets it again, or fails.
    map.on('webglcontextlost', ({ originalEvent }) => originalEvent?.isTrusted !== undefined && this.startAnew(map));
    map.once('load', () => {
      if (this.map !== map) return;
      // Must happen before `ready`, as the layers of the markers refer to this image. Both ratios
      // must agree: the field has 60 by 82 pixels and is shown as 30 by 41.
      map.addImage('marker', pinField(2), { sdf: true, pixelRatio: 2 });
      // The compact attribution starts unfolded; without this class it is only a button.
      this.container.querySelector('.maplibregl-compact-show')?.classList.remove('maplibregl-compact-show');
      this.ready();
      if (this.hasAtlas) this.ground = this.addAtlas(map);
    });
  }

  /**
   * `drawn` is emptied too, as the next map knows none of these sources, and `draw` would try to
   * remove them there.
   */
  protected close(): void {
    this.popup?.remove();
    this.map?.remove();
    this.map = undefined;
    this.drawn = [];
  }

  protected view(): MapPosition | undefined {
    const center = this.map?.getCenter();
    return center && { longitude: center.lng, latitude: center.lat, zoom: this.map?.getZoom() };
  }

  /** Limits the zoom on the client's own map: it has no streets, so that a pin would stand on an empty ground. */
  private atMost(zoom: number): number {
    // The layers of the atlas end at `ATLAS_ZOOM`, so one level less keeps them in sight.
    return this.hasAtlas ? Math.min(zoom, ATLAS_ZOOM - 1) : zoom;
  }

  private startAnew(map: VectorMap): void {
    // Runs later, outside the library's own event.
    setTimeout(() => {
      // The map may have been closed or replaced before the timer ran, for example by an earlier
      // call for the same map.
      if (this.map !== map) return;
      this.end();
      void this.begin();
    });
  }

  private addControls(library: typeof import('maplibre-gl')): void {
    const { map, mapEntry } = this;
    if (!map) return;
    if (mapEntry.showControls) map.addControl(new library.NavigationControl({ showCompass: false }), 'top-right');
    if (mapEntry.showFullscreenControl) {
      // The whole component goes to full screen and not just the map's own box, so anything else
      // it renders stays visible.
      const control = new library.FullscreenControl({ container: this });
      const toggle = (isMaximized: boolean) => () => {
        this.isMaximized = isMaximized;
        this.emit('sizeToggled', this.isMaximized);
      };
      control.on('fullscreenstart', toggle(true));
      control.on('fullscreenend', toggle(false));
      map.addControl(control, 'top-right');
    }
    map.addControl(new library.ScaleControl({ maxWidth: 100 }), 'bottom-left');
    // Stops only zooming with the wheel; the buttons and pinching are not affected.
    if (mapEntry.disableZoom) map.scrollZoom.disable();
  }

  /** Adds the client's own map. Markers don't wait for it, and stay if it can't be loaded. */
  private async addAtlas(map: VectorMap): Promise<void> {
    const atlas = await loadAtlas().catch(reportUnlessOffline);
    // Either loading failed, which has been reported, or the map was replaced meanwhile and must
    // not get these sources.
    if (!atlas || this.map !== map) return;
    for (const [id, source] of Object.entries(atlasSources(atlas))) map.addSource(id, source);
    // Below the markers, which may have been drawn before.
    const [above] = this.drawn.flatMap(({ name }) => layerIds(name, this.useCluster));
    // The first id belongs to the lowest layer of markers. If no markers are drawn yet, the atlas
    // goes on top, and markers that are added later lie above it.
    for (const layer of atlasLayers()) map.addLayer(layer, map.getLayer(above) ? above : undefined);
  }

  /**
   * Looks up the colours again and sets them on the open map, so that view, sources and markers
   * stay. A service's style brings its own colours and is left alone.
   */
  protected override paint(): void {
    const { map } = this;
    if (!map || !this.hasAtlas) return;
    for (const { id, paint } of [...emptyStyle().layers, ...atlasLayers()]) {
      // The atlas may still be loading or may have failed; then only the backgrounds exist.
      if (!map.getLayer(id)) continue;
      for (const [name, value] of Object.entries(paint ?? {})) map.setPaintProperty(id, name as 'fill-color', value);
    }
  }

  // Markers

  private get useCluster(): boolean {
    return Boolean(this.mapEntry.useCluster);
  }

  /**
   * The order matters: the library refuses to remove a source that a layer still uses, and a new
   * layer needs its source. So old layers go first, then sources that are no longer needed, then
   * the data is filled in and the new layers are added.
   */
  protected draw(): void {
    const { map, layers, drawn, useCluster } = this;
    if (!map) return;
    for (const { name } of drawn) {
      // The ids with and without clusters are both tried, as the former layers may have been drawn
      // in the other form.
      for (const id of [...layerIds(name, true), name]) if (map.getLayer(id)) map.removeLayer(id);
    }
    for (const former of drawn) {
      if (!layers.some(({ name }) => name === former.name)) map.removeSource(sourceId(former));
    }
    // `fillSources` reads `drawn`, so this must be set before it is called.
    this.drawn = layers;
    this.fillSources();
    for (const layer of layers) {
      // Layers without a group match none and are visible.
      const isVisible = this.groups.find(({ value }) => value === layer.group)?.visible ?? true;
      for (const part of markerLayers(layer, useCluster, isVisible)) map.addLayer(part);
    }
  }

  private fillSources(): void {
    const { map, drawn, useCluster } = this;
    // The indices start at 0 again, so the data of all layers must be replaced in the same run.
    // Old features would point to the wrong markers.
    this.shown = [];
    for (const layer of drawn) {
      const data = collect(layer.markers.map((marker) => this.featureOf(marker, layer)));
      const source = map?.getSource<GeoJSONSource>(sourceId(layer));
      if (source) source.setData(data);
      else {
        const clusters = { cluster: useCluster, clusterMaxZoom: 20, clusterRadius: CLUSTER_RADIUS };
        // Up to zoom 20 near markers are joined; beyond it each one stands alone, even if several
        // share a place.
        map?.addSource(sourceId(layer), { type: 'geojson', data, maxzoom: 22, ...(useCluster && clusters) });
      }
    }
  }

  private featureOf(marker: MapMarker, layer: MarkerLayer): GeoJSON.Feature {
    // `push` returns the new length, so the index is one less: the first marker gets 0.
    const at = this.shown.push(marker) - 1;
    const geometry = { type: 'Point' as const, coordinates: [marker.longitude, marker.latitude] };
    return { type: 'Feature', properties: { at, color: markerColor(marker, layer, this.statusColors) }, geometry };
  }

  /**
   * Only switches the visibility of existing layers, without building data again. The value of a
   * group is also the name of its layer.
   */
  protected showGroup({ value, visible }: MapFilterGroup): void {
    for (const id of layerIds(value, this.useCluster)) {
      if (this.map?.getLayer(id)) this.map.setLayoutProperty(id, 'visibility', visible ? 'visible' : 'none');
    }
  }

  protected fit(markers: MapMarker[]): void {
    if (markers.some(({ latitude }) => latitude !== markers[0].latitude)) this.later(() => this.bringIntoView(markers));
  }

  async showMarkers(markers: MapMarker[]): Promise<void> {
    const { map } = this;
    if (!map) return;
    // Registered before the move, as a move without animation can end at once.
    void map.once('moveend', () => this.emit('positionUpdated', this.view()));
    // At least one level closer than now, so that showing the markers of a cluster brings the user
    // nearer even if they all fit already.
    this.bringIntoView(markers, map.getZoom() + 1);
  }

  /**
   * Needs at least one marker, as the edges of an empty list can't be found. Moves to the view
   * that fits all markers, or, if that is farther out than `leastZoom`, to their middle at
   * `leastZoom`. From zoom 12, `showMarkers` asks for 13: a fitting zoom of 14 is used, one of 11
   * is not.
   */
  private bringIntoView(markers: MapMarker[], leastZoom = 0): void {
    const [longitudes, latitudes] = [markers.map(({ longitude }) => longitude), markers.map(({ latitude }) => latitude)];
    const edges = (pick: 'min' | 'max'): [number, number] => {
      // Spreading a very long list into `Math.min` could exceed the number of arguments an engine
      // allows.
      const edge = (values: number[]): number => values.reduce((a, b) => Math[pick](a, b));
      return [edge(longitudes), edge(latitudes)];
    };
    const padding = { top: this.roomAbove, bottom: this.roomBelow, left: 25, right: 25 };
    const view = this.map?.cameraForBounds([edges('min'), edges('max')], { padding, maxZoom: FOCUS_MAP_ZOOM });
    if (!view) return;
    const animate = !animationsDisabled();
    if ((view.zoom ?? 0) >= leastZoom) return void this.map?.easeTo({ ...view, animate });
    // The view was calculated for another zoom, so its centre would be wrong at this one.
    const [west, south, east, north] = [...edges('min'), ...edges('max')];
    const center: [number, number] = [(west + east) / 2, (south + north) / 2];
    // The offset moves the middle into the free area: with 80 pixels kept above and 20 below, it
    // lies 30 pixels lower.
    this.map?.easeTo({ center, zoom: leastZoom, offset: [0, (padding.top - padding.bottom) / 2], animate });
  }

  protected focusPlace({ longitude, latitude }: MapMarker): void {
    this.later(() => void this.flyTo(longitude, latitude, FOCUS_MAP_ZOOM));
  }

  // What the user does

  private featuresAt({ point }: MapMouseEvent) {
    // The library reports an error and finds nothing if one of the ids doesn't exist, so ids that
    // are not on the map are left out.
    const ids = this.drawn.flatMap(({ name }) => layerIds(name, this.useCluster)).filter((id) => this.map?.getLayer(id));
    return this.map?.queryRenderedFeatures(point, { layers: ids }) ?? [];
  }

  /**
   * A click beside the markers reports the position. On a cluster it reports all its markers, in a
   * grouped layer all single markers at that point, and otherwise it picks the topmost marker.
   */
  private async onClick(event: MapMouseEvent): Promise<void> {
    const features = this.featuresAt(event);
    const [first] = features;
    if (!first) {
      const { lng, lat } = event.lngLat;
      this.emit<MapPosition>('positionUpdated', { latitude: lat, longitude: lng, zoom: this.map?.getZoom() });
      return;
    }
    const layer = this.drawn.find((one) => sourceId(one) === first.source);
    if (first.properties['point_count']) {
      const source = this.map?.getSource<GeoJSONSource>(first.source);
      const { cluster_id: id, point_count: count } = first.properties as { cluster_id: number; point_count: number };
      // The count is passed as the limit, as the library would otherwise return only the first
      // ten.
      const leaves = (await source?.getClusterLeaves(id, count, 0)) ?? [];
      this.emit('selected', this.markersOf(leaves));
    } else if (layer?.group !== undefined) {
      this.emit('selected', this.markersOf(features.filter(({ properties }) => !properties['point_count'])));
    } else this.pick(this.markersOf([first])[0]);
  }

  private markersOf(features: GeoJSON.Feature[]): MapMarker[] {
    // The library can return a feature twice if it lies on the edge of a tile, so the set removes
    // repetitions. Clusters have no index and are dropped by the filter.
    return [...new Set(features.map(({ properties }) => this.shown[properties?.['at'] as number]))].filter(Boolean);
  }

  private onHover(event: MapMouseEvent): void {
    const { map, popup } = this;
    // On devices with touch, the card shows the information about a marker instead.
    if (!map || !popup || event.originalEvent.buttons || matchMedia('(hover: none)').matches) return;
    const [first] = this.featuresAt(event);
    map.getCanvas().style.cursor = first ? 'pointer' : '';
    if (first?.properties['point_count']) return;
    // Beside the markers there is no marker, so the popup is removed below, as it is for one
    // without a title and address.
    const [marker] = first ? this.markersOf([first]) : [];
    if (!marker?.title && !marker?.address) popup.remove();
    else popup.setLngLat([marker.longitude, marker.latitude]).setDOMContent(describe(marker)).addTo(map);
  }
}

/**
 * The common base of all maps: creation and removal, groups of markers, and the elements that lie over the map. Each map
 * draws in its own way.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-loader';
import { isDarkTheme } from '@helpers/colors';
import { markerStatusColours } from '@helpers/map-markers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import {
  DEFAULT_POSITION,
  type MapEntry,
  type MapFilterGroup,
  type MapMarker,
  type MapPosition,
  type MarkerLayer,
  FOCUS_MAP_ZOOM,
  groupsOf,
  layersOf,
  mapColor,
  placedMarkers,
  placesOf,
} from './map-entry';
import './zux-map-legend';

export abstract class BaseMap extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: flex;
        flex-direction: column;
        width: 100%;
        height: 100%;
        /* Keeps the map's layers below the elements over it. */
        isolation: isolate;
      }
      .map-container {
        position: relative;
        z-index: 0;
        flex: 1;
        width: 100%;
        min-height: 0;
        background: var(--sunken);
        font-family: inherit;
        font-size: var(--font-size-12);
        outline-offset: -2px;
      }
      .loading {
        position: absolute;
        inset: 0;
        z-index: 1;
        display: grid;
        place-items: center;
        pointer-events: none;
      }
      .information {
        padding: var(--spacing-08) var(--spacing-16);
        background: var(--surface);
        overflow-wrap: anywhere;
      }
      .leaflet-control-attribution {
        border-start-start-radius: var(--border-radius-04);
        background: var(--surface) !important;
        color: var(--ink-soft);
        font-size: 0.625rem;
      }
      .leaflet-bar a,
      .maplibregl-ctrl-group {
        background: var(--surface);
        color: var(--ink);
      }
      :host(.dark) .maplibregl-ctrl-group button span,
      :host(.dark) .maplibregl-ctrl-attrib-button {
        filter: invert(1);
      }
      .maplibregl-ctrl-scale,
      .leaflet-control-scale-line {
        border-color: var(--ink-soft);
        background: none;
        color: var(--ink-soft);
        font-size: 0.625rem;
        text-shadow: none;
      }
      :host(.grid-map) :is(.maplibregl-ctrl-bottom-left, .maplibregl-ctrl-bottom-right, .leaflet-bottom) {
        bottom: 7.5rem;
      }
      :host(.grid-map-card-open) :is(.maplibregl-ctrl-bottom-left, .maplibregl-ctrl-bottom-right, .leaflet-bottom) {
        bottom: 12.5rem;
      }
      .maplibregl-popup-content {
        background: var(--surface);
        color: var(--ink);
      }
      .popup-title {
        font-weight: var(--font-weight-700);
      }
      .popup-subtitle {
        margin: 0;
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];
  static override follows = ['texts', 'theme'] as const;

  @property({ attribute: false }) mapEntry: MapEntry = {};
  @property({ attribute: false }) markers: MapMarker[] = [];
  @property({ attribute: false }) filterGroups: MapFilterGroup[] = [];
  /** When the user moves the map the next time, the page is asked for the markers there. */
  @property({ type: Boolean }) fetchDataMove = false;
  /** Choosing a marker changes neither the markers nor the view. */
  @property({ type: Boolean }) markersOnly = false;
  @state() protected isLoading = true;
  @query('.map-container') protected container!: HTMLElement;

  protected readonly statusColors: Record<string, string> = markerStatusColours();
  protected isLoaded = false;
  protected groups: MapFilterGroup[] = [];
  protected layers: MarkerLayer[] = [];
  /** The part of the map that was visible when the user left the page. */
  protected lastView?: MapPosition;
  /** The next markers are those for which the user has moved the map: they must not change the view. */
  private isAskedByMove = false;
  private fittedPlaces = '';
  private look = '';
  private round = 0;
  private timers = new Set<ReturnType<typeof setTimeout>>();
  /** Ends when the countries are there. */
  protected ground?: Promise<void>;
  /** Ends when the view moves to the markers. */
  protected turning?: Promise<void>;

  /** Creates the map in its container; rejects when that is not possible. `isCurrent` returns false once the map is not wanted any more. */
  protected abstract open(isCurrent: () => boolean): Promise<void>;
  protected abstract close(): void;
  protected abstract view(): MapPosition | undefined;
  protected abstract draw(): void;
  protected abstract showGroup(group: MapFilterGroup): void;
  protected abstract fit(markers: MapMarker[]): void;
  protected abstract focusPlace(marker: MapMarker): void;
  abstract flyTo(longitude: number, latitude: number, zoom?: number): Promise<void>;
  /** Zooms in on the markers of a tapped cluster, until they are shown one by one. */
  abstract showMarkers(markers: MapMarker[]): Promise<void>;
  /** Called when the theme has changed. */
  protected paint(): void {}

  protected override hostClasses() {
    return { dark: isDarkTheme() };
  }

  protected get placed(): MapMarker[] {
    return placedMarkers(this.markers);
  }

  protected get start(): MapPosition & { zoom: number } {
    const { position, zoom } = this.mapEntry;
    const start = this.lastView ?? position ?? DEFAULT_POSITION;
    return { longitude: start.longitude, latitude: start.latitude, zoom: start.zoom ?? zoom ?? 10 };
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // A page that was put aside has come back.
    if (this.hasUpdated) void this.begin();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.end();
  }

  protected override componentDidLoad(): void {
    void this.begin();
  }

  protected async begin(): Promise<void> {
    const round = ++this.round;
    const isCurrent = (): boolean => round === this.round && this.isConnected;
    this.isLoading = true;
    try {
      await this.open(isCurrent);
    } catch (error) {
      if (!isCurrent()) return;
      this.isLoading = false;
      this.emit('rendererFailed', error);
    }
  }

  protected end(): void {
    this.round++;
    for (const timer of this.timers) clearTimeout(timer);
    this.timers.clear();
    if (this.isLoaded) this.lastView = this.view();
    this.isLoaded = false;
    this.close();
  }

  /** Called when the library has created its map and can draw. */
  protected ready(): void {
    this.isLoaded = true;
    this.isLoading = false;
    this.look = this.currentLook();
    this.drawMarkers();
    this.emit('mapLoaded', true);
  }

  protected later(action: () => void, milliseconds = 500): void {
    this.turning = new Promise((resolve) => {
      const timer = setTimeout(() => {
        this.timers.delete(timer);
        action();
        resolve();
      }, milliseconds);
      this.timers.add(timer);
    });
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    if (!this.isLoaded) return;
    const look = this.currentLook();
    const hasNewLook = look !== this.look;
    this.look = look;
    if (hasNewLook) this.paint();
    if (hasNewLook || ['markers', 'mapEntry', 'filterGroups'].some((name) => changed.has(name))) this.drawMarkers();
  }

  private currentLook(): string {
    return ['page', 'ink', 'app-color'].map(mapColor).join();
  }

  protected drawMarkers(): void {
    const { placed, mapEntry } = this;
    const entry = this.filterGroups.length ? { ...mapEntry, filterGroups: this.filterGroups } : mapEntry;
    this.groups = groupsOf(entry, placed, this.groups);
    this.layers = layersOf(entry, placed, this.groups, this.statusColors);
    this.draw();
    this.showPlaces(placed);
    if (this.groups.length) this.requestUpdate();
  }

  /** Moves the view to the markers, but only when their places have changed: setting the same markers again must not move the map back. */
  private showPlaces(placed: MapMarker[]): void {
    const places = placesOf(placed);
    const key = [...places].join(';');
    const isAsked = this.isAskedByMove;
    this.isAskedByMove = false;
    if (key === this.fittedPlaces || !places.size) return;
    const isFirst = !this.fittedPlaces;
    this.fittedPlaces = key;
    if (this.mapEntry.fitToMarkers === false || (isAsked && !isFirst)) return;
    if (places.size > 1) this.fit(placed);
    else this.focusPlace(placed[0]);
  }

  /** Marks the chosen marker by its own property `selected`, which the page reads. */
  protected pick(marker: MapMarker): void {
    if (marker.selected) marker.selected = false;
    else {
      for (const other of this.placed) other.selected = other === marker && !this.markersOnly;
      this.emit('selected', [marker]);
      if (!this.markersOnly) {
        const { latitude, longitude } = marker;
        void this.flyTo(longitude, latitude, FOCUS_MAP_ZOOM);
        this.emit<MapPosition>('positionUpdated', { latitude, longitude, zoom: FOCUS_MAP_ZOOM });
      }
    }
    if (this.isLoaded) this.drawMarkers();
  }

  /** How many pixels above a marker must stay visible: for its pin, and in some maps for the button for directions. */
  protected get roomAbove(): number {
    return this.classList.contains('grid-map') ? 90 : 50;
  }

  /** How many pixels at the bottom of the map are covered by cards. */
  protected get roomBelow(): number {
    if (!this.classList.contains('grid-map')) return 10;
    return this.classList.contains('grid-map-card-open') ? 220 : 130;
  }

  protected onUserMove(): void {
    this.emit('positionUpdated', this.view());
    if (!this.fetchDataMove && !this.markersOnly) return;
    this.fetchDataMove = false;
    this.isAskedByMove = true;
    this.emit('fetchData', true);
  }

  protected toggleGroup(group: MapFilterGroup): void {
    group.visible = !group.visible;
    this.showGroup(group);
    this.groups = [...this.groups];
    this.requestUpdate();
    this.emit('filterGroupsChanged', this.groups);
  }

  protected override render() {
    const { showDirections, showLegend } = this.mapEntry;
    const [marker, ...others] = this.placed;
    return html`
      <div class="map-container"></div>
      ${this.renderMore()}
      ${
        this.isLoading
          ? html`
              <div class="loading"><zux-loader size="large"></zux-loader></div>
            `
          : nothing
      }
      ${
        showLegend && this.groups.length
          ? html`
              <zux-map-legend
                .filterGroups=${this.groups}
                .colors=${Object.fromEntries(this.layers.map(({ name, color }) => [name, color]))}
                @filterClicked=${(event: CustomEvent<MapFilterGroup>) => {
                  event.stopPropagation();
                  this.toggleGroup(event.detail);
                }}
              ></zux-map-legend>
            `
          : nothing
      }
      ${
        showDirections && marker && !others.length
          ? html`
              <div class="information">${describe(marker)}</div>
            `
          : nothing
      }
    `;
  }

  protected renderMore(): unknown {
    return nothing;
  }
}

/** The text of a marker's popup. Created as nodes, since titles and addresses come from outside. */
export function describe({ title, address }: MapMarker): HTMLElement {
  const box = document.createElement('div');
  if (title) {
    const heading = box.appendChild(document.createElement('div'));
    heading.className = 'popup-title';
    heading.textContent = words(translateStoredText(title));
  }
  const text = box.appendChild(document.createElement('p'));
  text.className = 'popup-subtitle';
  text.textContent = address ?? '';
  return box;
}

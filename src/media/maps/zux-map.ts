/**
 * A map with markers. It chooses the kind of map that works on the device, and passes all settings on to it.
 *
 * @fires selected
 * @fires filterGroupsChanged
 * @fires mapLoaded
 * @fires mapPositionUpdated
 * @fires fetchData
 * @fires useGoogleMaps
 * @fires useAppleMaps
 * @fires useCityMapper
 * @fires useCopyAddress
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/widgets/overlays/zux-failure';
import { isVectorMapSupported } from '@helpers/map-markers';
import { translateKey } from '@helpers/texts';
import { type DirectionsChoice, showDirectionsActionSheet } from '@design-system/foundation/overlays/directions';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import {
  DEFAULT_POSITION,
  LEGEND_COLORS,
  type MapEntry,
  type MapFilterGroup,
  type MapLegendColor,
  type MapMarker,
  type MapPosition,
} from './map-entry';
import './zux-amap';
import './zux-map-gl';
import type { ZuxMapGlComponent } from './zux-map-gl';
import './zux-map-js';
import type { ZuxMapJsComponent } from './zux-map-js';

/**
 * The Record type makes the compiler ask for an entry when DirectionsChoice gains a value, so a
 * choice can't end without an event.
 */
const CHOICE_EVENTS: Record<DirectionsChoice, string> = {
  googlemaps: 'useGoogleMaps',
  applemaps: 'useAppleMaps',
  citymapper: 'useCityMapper',
  copyaddress: 'useCopyAddress',
};

/**
 * With none, a notice with a button to try again takes the place of the map.
 */
type Renderer = 'vector' | 'raster' | 'chinese' | 'none';

/**
 * The getter renderer decides which element is drawn. Settings go down to it as properties,
 * commands such as flyTo go to whichever element is there, and events come back up through the
 * content box. There mapLoaded and positionUpdated are sent on under this element's own name;
 * selected and filterGroupsChanged have no listener here and bubble to the page by themselves.
 */
@customElement('zux-map')
export class ZuxMapComponent extends ZuxElement {
  /**
   * The renderer is placed absolutely and fills the content box, which therefore has to be
   * positioned and takes the height the header leaves. The class absolute isn't set in this class.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: flex;
        flex-direction: column;
        width: 100%;
        height: 100%;
        min-height: inherit;
      }
      :host(.absolute) {
        position: absolute;
        inset: 0;
      }
      header {
        display: flex;
        align-items: center;
        height: 44px;
        background: var(--surface);
      }
      h2 {
        flex: 1;
        margin: 0;
        overflow: hidden;
        font-size: var(--font-size-16);
        text-align: center;
        text-overflow: ellipsis;
      }
      .content {
        position: relative;
        flex: 1;
        min-height: 0;
      }
      .content > * {
        position: absolute;
        inset: 0;
      }
    `,
  ];

  /**
   * Wins over the markers in mapEntry. Null and undefined fall back to those, but an empty array
   * does not: it shows a map without markers.
   */
  @property({ attribute: false }) markers?: MapMarker[] | null;
  @property({ type: Boolean }) markersOnly = false;
  @property({ type: Boolean }) useCluster = false;
  @property() currentLanguage?: string;
  @property({ attribute: false }) position: MapPosition = DEFAULT_POSITION;
  @property({ type: Number }) zoom?: number;
  @property({ type: Number }) minZoom?: number;
  @property({ type: Number }) maxZoom?: number;
  @property({ type: Boolean }) showFullscreenControl = false;
  @property() groupBy?: string;
  @property({ type: Boolean }) showLegend = false;
  @property({ attribute: false }) filterGroups: MapFilterGroup[] = [];
  @property({ attribute: false }) legendColors: MapLegendColor[] = LEGEND_COLORS;
  /**
   * Starts as true, and a boolean attribute can't say false, so this is set as a property. The
   * same goes for showControls and gridMapCardCollapsed.
   */
  @property({ attribute: false }) fitToMarkers = true;
  @property({ attribute: false }) showControls = true;
  @property({ type: Boolean }) showDirections = false;
  @property({ type: Boolean }) disableZoom = false;
  @property() icon?: string;
  @property({ attribute: false }) mapEntry: MapEntry = {};
  @property({ type: Boolean }) isModal = false;
  @property({ type: Boolean }) showGetDirectionsButton = false;
  @property({ type: Boolean }) isGridMap = false;
  @property({ attribute: false }) gridMapCardCollapsed = true;
  /** Creates the map anew. */
  @property({ type: Boolean }) forceReRender = false;
  @property({ type: Boolean }) isChinese = false;
  /** When the user moves the map the next time, the page is asked for the markers there. */
  @property({ type: Boolean }) fetchDataMove = false;
  /**
   * Kinds of map that have failed so far. Lit notices a new Set but not a change inside one, so it
   * is replaced and not added to.
   */
  @state() private failed = new Set<Renderer>();
  /**
   * The query runs at each access and gives null while no vector map is drawn, which is what lets
   * the methods below fall through to raster.
   */
  @query('zux-map-gl') private vector?: ZuxMapGlComponent | null;
  /**
   * Also finds zux-amap, although the type names the other element. A method called through this
   * field has to exist on both.
   */
  @query('zux-map-js, zux-amap') private raster?: ZuxMapJsComponent | null;
  /**
   * Serves as the key of the drawn map. It isn't reactive and needn't be, as it changes in
   * willUpdate, before render reads it.
   */
  private round = 0;

  /**
   * Merges the change into a new object, so that Lit sees it, and resolves once this element has
   * been drawn again. Keys that are not in the change keep their values.
   */
  async updateMapEntry(change: MapEntry): Promise<void> {
    this.mapEntry = { ...this.mapEntry, ...change };
    await this.updateComplete;
  }

  /**
   * Does nothing while no renderer is drawn. An undefined zoom leaves the default to the renderer,
   * which is 12 in zux-map-js.
   */
  async flyTo(longitude: number, latitude: number, zoom?: number): Promise<void> {
    await (this.vector ?? this.raster)?.flyTo(longitude, latitude, zoom);
  }

  /** Zooms in on the markers of a tapped cluster. */
  async showMarkers(markers: MapMarker[]): Promise<void> {
    await (this.vector ?? this.raster)?.showMarkers(markers);
  }

  /**
   * Null means that no vector map is drawn. Undefined comes from the vector map itself, for
   * instance after the element has left the page.
   */
  async getCenter(): Promise<{ lng: number; lat: number } | null | undefined> {
    return this.vector ? this.vector.getCenter() : null;
  }

  async getZoom(): Promise<number | undefined> {
    return this.vector?.getZoom();
  }

  async resize(): Promise<void> {
    await (this.vector ?? this.raster)?.resize();
  }

  /** A picture of the map, as a part of a larger SVG drawing. */
  async getSVG(width: number, height: number, x = 0, y = 0, margin = 0): Promise<string> {
    return (await (this.vector ?? this.raster)?.getSVG(width, height, x, y, margin)) ?? '';
  }

  /** Fills in the settings of the map, unless the page has already done so. */
  async populateMapEntry(): Promise<void> {
    // A single key is enough to count as filled. After the first filling, a property changed on
    // this element no longer reaches the entry; updateMapEntry does that. The markers are an
    // exception, as renderMap reads them from the property first.
    if (Object.keys(this.mapEntry).length) return;
    const { markers, useCluster, currentLanguage, position, zoom, minZoom, maxZoom, showFullscreenControl } = this;
    const { groupBy, showLegend, filterGroups, legendColors, fitToMarkers, showControls, showDirections, disableZoom, icon } =
      this;
    this.mapEntry = {
      markers,
      useCluster,
      currentLanguage,
      position,
      zoom,
      minZoom,
      maxZoom,
      showFullscreenControl,
      groupBy,
      showLegend,
      filterGroups,
      legendColors,
      fitToMarkers,
      showControls,
      showDirections,
      disableZoom,
      icon,
    };
  }

  /**
   * Offers the ways to the selected marker and tells the page which one was chosen; opening the
   * other app is left to the listener. Without a selected marker that has coordinates, no sheet
   * appears.
   */
  async showGetDirectionsActionSheet(event?: Event): Promise<void> {
    const marker = (this.markers ?? this.mapEntry.markers)?.find(({ selected }) => selected);
    if (!marker || typeof marker.latitude !== 'number' || typeof marker.longitude !== 'number') return;
    const { latitude, longitude, title = '', address = '' } = marker;
    // Read before the wait, because the browser clears currentTarget once the event has been
    // handled.
    const host = event?.currentTarget as Element | undefined;
    const choice = await showDirectionsActionSheet(latitude, longitude, title, address, host, event);
    // Closing the sheet without a choice sends no event.
    if (choice) this.emit(CHOICE_EVENTS[choice]);
  }

  protected override componentWillLoad(): void {
    void this.populateMapEntry();
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Counts when the property turns true, not while it stays true. To create the map anew once
    // more, the page has to set it to false and then to true again.
    if (changed.has('forceReRender') && this.forceReRender) this.round++;
  }

  /**
   * The order of preference: a Chinese map has no substitute, while elsewhere the vector map comes
   * first and the raster map second. It is worked out at each access from the failures so far, so
   * its answer changes as soon as failed is replaced.
   */
  private get renderer(): Renderer {
    if (this.isChinese) return this.failed.has('chinese') ? 'none' : 'chinese';
    if (isVectorMapSupported() && !this.failed.has('vector')) return 'vector';
    return this.failed.has('raster') ? 'none' : 'raster';
  }

  /**
   * A new key makes Lit throw the old element away and build another, where the same key would
   * just update it. The fetchData event is not stopped; it merely switches fetchDataMove off, so
   * the page gets one request each time it switches it on.
   */
  protected override render() {
    return html`
      ${this.isModal ? this.renderHeader() : nothing}
      <div
        class="content"
        @mapLoaded=${(event: Event) => this.pass(event, 'mapLoaded', true)}
        @positionUpdated=${(event: CustomEvent<MapPosition>) => this.pass(event, 'mapPositionUpdated', event.detail)}
        @fetchData=${() => (this.fetchDataMove = false)}
        @rendererFailed=${this.onFailure}
      >
        ${keyed(this.round, this.renderMap())}
      </div>
    `;
  }

  private renderHeader() {
    return html`
      <header>
        <zux-icon-button icon="left" text="GOBACK" @click=${() => dismissTopModal(undefined, this)}></zux-icon-button>
        <h2>${translateKey('ZUVEXAMAP')}</h2>
        ${
          this.showGetDirectionsButton
            ? html`
                <zux-button
                  fill="transparent"
                  color="app-color"
                  @click=${(event: Event) => this.showGetDirectionsActionSheet(event)}
                >
                  ${translateKey('DIRECTIONS')}
                </zux-button>
              `
            : nothing
        }
      </header>
    `;
  }

  /**
   * The vector and raster maps take the same five bindings, so a new setting for one usually has
   * to be added to the other. When a map fails, the next draw puts a different element here.
   */
  private renderMap() {
    const { mapEntry, renderer, fetchDataMove, markersOnly } = this;
    const markers = this.markers ?? mapEntry.markers ?? [];
    // A grid map with an open card gives 'grid-map grid-map-card-open'. With the defaults it is
    // just a space, which sets no class.
    const classes = [this.isGridMap ? 'grid-map' : '', this.gridMapCardCollapsed ? '' : 'grid-map-card-open'].join(' ');
    if (renderer === 'vector') {
      return html`
        <zux-map-gl
          class=${classes}
          .mapEntry=${mapEntry}
          .markers=${markers}
          .markersOnly=${markersOnly}
          .fetchDataMove=${fetchDataMove}
        ></zux-map-gl>
      `;
    }
    if (renderer === 'raster') {
      return html`
        <zux-map-js
          class=${classes}
          .mapEntry=${mapEntry}
          .markers=${markers}
          .markersOnly=${markersOnly}
          .fetchDataMove=${fetchDataMove}
        ></zux-map-js>
      `;
    }
    if (renderer === 'chinese') {
      // This map gets its markers inside the entry, where the chosen ones replace those of
      // mapEntry. The object is new at each draw, so Lit sets the property each time.
      return html`
        <zux-amap .mapEntry=${{ ...mapEntry, markers }}></zux-amap>
      `;
    }
    // Trying again empties the list of failures, so the choice starts over with the preferred
    // kind.
    return html`
      <zux-failure text="MAPCANNOTBESHOWN" @retry=${() => (this.failed = new Set())}></zux-failure>
    `;
  }

  /**
   * Stops the event of the renderer and sends one from this element instead. Otherwise the page
   * would hear mapLoaded twice, and positionUpdated under a name that is meant for inside.
   */
  private pass(event: Event, name: string, detail: unknown): void {
    event.stopPropagation();
    this.emit(name, detail);
  }

  /** Tries the next kind of map. After the last one, the user can try again. */
  private onFailure(event: CustomEvent<unknown>): void {
    event.stopPropagation();
    // The getter is read before the assignment and so still names the kind that failed. On a
    // device with a graphics card, the first failure adds vector and raster is drawn; the second
    // adds raster and leaves none.
    this.failed = new Set([...this.failed, this.renderer]);
    // Reads the getter again, now with the new failure. An error is reported when nothing is left
    // to try, while one that leads to another kind of map stays silent.
    if (this.renderer === 'none') reportError(event.detail);
  }
}

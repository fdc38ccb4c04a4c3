/**
 * A list as a map, with its records as cards in a row below. The first tap on a card shows its place, and the second one
 * opens the record.
 *
 * @fires opened
 * @fires placeNeeded
 * @fires currentPositionChanged
 */
import { type PropertyValues, type TemplateResult, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import type { ZuxCardListCollapsibleComponent } from '@design-system/cards/list/zux-card-list-collapsible';
import { foldedOnMaps } from '@design-system/cards/zux-entity';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { queryShadowSelector } from '@helpers/dom';
import { loadAhead } from '@helpers/load-ahead';
import { standardLanguageTag } from '@helpers/locales';
import { filterItemsByText } from '@helpers/filter-items';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { loadAtlas } from '@media/maps/atlas';
import { FOCUS_MAP_ZOOM, type MapMarker, type MapPosition } from '@media/maps/map-entry';
import '@media/maps/zux-map';
import type { ZuxMapComponent } from '@media/maps/zux-map';
import type { GridItem } from '../state/grid-types';
import type { Address } from './map';
import { isOnePlace, markersOf, viewOf } from './map-places';

const WORLD: MapPosition = { zoom: 0.6257088226064744, latitude: 8.526512829121202e-14, longitude: -86.05512841352316 };
/** How many cards beside the visible ones are drawn. */
const AHEAD = 2;
const MOST_TOWNS = 20;
/** Milliseconds without movement after which the row of cards stands still. Safari got an event for it in version 26.2 only. */
const QUIET = 120;

@customElement('zux-grid-map')
export class ZuxGridMapComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        height: max(24rem, calc(100dvh - 12rem));
        overflow: hidden;
        border-radius: var(--border-radius-08);
        box-shadow: var(--card-shadow);
      }
      :host(.mobile) {
        height: max(20rem, calc(100dvh - 15rem - var(--safe-area-inset-bottom, 0px)));
      }
      .directions {
        position: absolute;
        inset-block-start: var(--spacing-08);
        inset-inline-start: var(--spacing-08);
        z-index: 1;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .strip {
        position: absolute;
        inset: auto 0 0;
        display: flex;
        align-items: flex-end;
        gap: var(--spacing-16);
        padding: var(--spacing-08) var(--spacing-16) var(--spacing-16);
        overflow-x: auto;
        scrollbar-width: thin;
        scroll-padding-inline: var(--spacing-16);
        pointer-events: none;
      }
      :host(.mobile) .strip {
        scroll-snap-type: x mandatory;
        scrollbar-width: none;
      }
      /* As wide as the cards that replace them. */
      .place {
        flex: none;
        width: 350px;
        min-height: 5rem;
        scroll-snap-align: start;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        cursor: pointer;
        pointer-events: auto;
      }
      /* Shows the edge of the next card. */
      :host(.mobile) .place {
        --map-card-width: auto;
        width: calc(100% - var(--spacing-24));
      }
      .place.chosen {
        box-shadow: 0 0 0 2px var(--app-color);
      }
    `,
  ];

  @property({ attribute: false }) items: readonly GridItem[] = [];
  @property({ attribute: false }) renderCard!: (item: GridItem, index: number) => TemplateResult;
  /** The path to the answer that contains the place of a record. */
  @property() placePath = '';
  @property({ type: Boolean }) markersOnly = false;
  @property({ attribute: false }) currentPosition?: MapPosition | null;
  /** When the user moves the map, records for the new part are loaded. */
  @property({ type: Boolean }) loadsByMoving = false;
  @state() private firstSeen = 0;
  @state() private seenCount = 4;
  /** The figures on all cards are folded. */
  @state() private isFolded = false;
  @query('zux-map') private map?: ZuxMapComponent;
  @query('.strip') private strip?: HTMLElement | null;
  private markers: MapMarker[] = [];
  /** The row of cards is being moved by a choice on the map, not by the user's finger. */
  private isLed = false;
  private endTimer?: ReturnType<typeof setTimeout>;
  /** The map shows the first records, or a place that the user has searched for, and does not jump to others any more. */
  private isPlaced = false;
  /** The position at the start; later ones are reported by the map. */
  private start = WORLD;

  async showPlace({ longitude, latitude, zoom = FOCUS_MAP_ZOOM }: MapPosition): Promise<void> {
    await this.map?.flyTo(longitude, latitude, zoom);
    this.emit('currentPositionChanged', { longitude, latitude, zoom });
  }

  /** Finds towns on the client's own map. */
  async findTowns(search: string): Promise<Address[]> {
    const { towns } = await loadAtlas();
    const countries = new Intl.DisplayNames(standardLanguageTag(currentLanguageCode()), { type: 'region' });
    return filterItemsByText(towns, search)
      .slice(0, MOST_TOWNS)
      .map(({ name, country, longitude, latitude }) => {
        const title = `${name}, ${countries.of(country)}`;
        return { _id: `${title} ${longitude}`, title, address: title, _geoloc: [longitude, latitude] };
      });
  }

  /** Loads code ahead, as the search and the button for directions must also work without a network. */
  protected override componentDidLoad(): void {
    for (const tag of ['zux-form-autocomplete-dialog', 'zux-context-menu-dialog']) loadAhead(() => loadElement(tag));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    clearTimeout(this.endTimer);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    if (!this.hasUpdated && this.currentPosition) this.start = this.currentPosition;
    this.isPlaced ||= !!this.currentPosition;
    if (!changed.has('items') && !changed.has('placePath')) return;
    const chosen = this.chosen?._id;
    this.markers = markersOf(this.items, this.placePath, chosen);
    if (this.markersOnly) for (const marker of this.markers) marker.selected = false;
    // The map starts at the records, wherever they are, as nobody would search for them elsewhere.
    if (!this.hasUpdated && this.markers.length && !this.isPlaced) {
      this.start = viewOf(this.markers, innerWidth / 2);
      this.isPlaced = true;
    }
  }

  protected override updated(changed: PropertyValues<this>): void {
    super.updated(changed);
    if (changed.has('items')) this.lead(this.chosen);
    if (this.isPlaced || !this.markers.length) return;
    this.isPlaced = true;
    void this.showPlace(viewOf(this.markers, this.clientWidth));
  }

  private get chosen(): MapMarker | undefined {
    return this.markers.find(({ selected }) => selected);
  }

  protected override render() {
    const { markers, markersOnly, items, loadsByMoving } = this;
    return html`
      <zux-map
        class="absolute ${isWebHost(this) ? 'web' : ''}"
        isGridMap
        useCluster
        .position=${this.start}
        .markers=${markers}
        .markersOnly=${markersOnly}
        .fetchDataMove=${loadsByMoving}
        .gridMapCardCollapsed=${this.isFolded}
        @selected=${this.onMarkers}
        @click=${this.onMapTap}
        @mapPositionUpdated=${this.onPosition}
        @fetchData=${this.onMoved}
      ></zux-map>
      ${
        this.chosen && !markersOnly
          ? html`
              <zux-button
                class="directions"
                fill="transparent"
                color="ink"
                @click=${(event: Event) => this.map?.showGetDirectionsActionSheet(event)}
              >
                <zux-icon slot="start" name="journey" size="small"></zux-icon>
                ${translateKey('DIRECTIONS')}
              </zux-button>
            `
          : nothing
      }
      ${
        markersOnly || !items.length
          ? nothing
          : html`
              <div class="strip" role="list" @scroll=${this.onScroll} @collapsed=${this.onCollapsed}>
                ${repeat(
                  items,
                  ({ _id }) => _id,
                  (item, index) => this.renderPlace(item, index),
                )}
              </div>
            `
      }
    `;
  }

  private renderPlace(item: GridItem, index: number) {
    const isNear = index >= this.firstSeen - AHEAD && index <= this.firstSeen + this.seenCount + AHEAD;
    return html`
      <div
        class="place ${item._id === this.chosen?._id ? 'chosen' : ''}"
        role="listitem"
        tabindex="0"
        @click=${() => this.onCard(item)}
        @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && this.onCard(item)}
      >
        ${isNear ? this.renderCard(item, index) : nothing}
      </div>
    `;
  }

  // The row of cards

  private get cardWidth(): number {
    const [first, second] = this.strip?.children ?? [];
    return second ? Math.abs((second as HTMLElement).offsetLeft - (first as HTMLElement).offsetLeft) : this.clientWidth;
  }

  private measure(): void {
    const { strip, cardWidth } = this;
    if (!strip || !cardWidth) return;
    this.firstSeen = Math.round(Math.abs(strip.scrollLeft) / cardWidth);
    this.seenCount = Math.ceil(strip.clientWidth / cardWidth);
  }

  private onScroll(): void {
    this.measure();
    clearTimeout(this.endTimer);
    this.endTimer = setTimeout(() => this.onScrollEnd(), QUIET);
  }

  /** On a phone, the first visible card is the selected one. Its marker is shown without a change of the zoom. */
  private onScrollEnd(): void {
    const { isLed } = this;
    this.isLed = false;
    if (isLed || isWebHost(this)) return;
    const item = this.items[this.firstSeen] as GridItem;
    if (item && item._id !== this.chosen?._id) this.focusItem(item, (this.currentPosition ?? this.start).zoom);
  }

  /** Scrolls to the card of a marker. */
  private lead(marker: MapMarker | undefined): void {
    const { strip } = this;
    const index = this.items.findIndex(({ _id }) => _id === marker?._id);
    if (!strip || index < 0 || index + this.firstSeen === 0) return;
    const card = strip.children[index] as HTMLElement;
    const before = strip.scrollLeft;
    this.isLed = true;
    const behavior = animationsDisabled() || Math.abs(index - this.firstSeen) > 10 ? 'instant' : 'smooth';
    card.scrollIntoView({ inline: 'start', block: 'nearest', behavior });
    this.measure();
    // Without a movement there is no event for its end.
    if (behavior === 'instant' || strip.scrollLeft === before) setTimeout(() => (this.isLed = false), 200);
  }

  private onCard(item: GridItem): void {
    const marker = this.markers.find(({ _id }) => _id === item._id);
    if (!marker || marker.selected) this.emit('opened', item);
    else this.focusItem(item);
  }

  private focusItem(item: GridItem, zoom?: number): void {
    const found = this.markers.find(({ _id }) => _id === item._id);
    if (!found) return;
    // New objects, so that the map notices the change.
    this.markers = this.markers.map((marker) => ({ ...marker, selected: marker === found }));
    this.requestUpdate();
    void this.showPlace({ longitude: found.longitude, latitude: found.latitude, zoom });
  }

  /** Only one card shows its figures at a time, and none does while one closes. */
  private onCollapsed({ detail, target }: CustomEvent<{ collapsed: boolean }>): void {
    const cards = queryShadowSelector<ZuxCardListCollapsibleComponent>(this.strip, 'zux-card-list-collapsible', true);
    const [own] = queryShadowSelector<ZuxCardListCollapsibleComponent>(target as Element, 'zux-card-list-collapsible', true);
    if (detail.collapsed) for (const item of this.items) foldedOnMaps.add(item);
    if (detail.collapsed) for (const card of cards) if (card !== own) card.isCollapsed = true;
    this.isFolded = cards.every(({ isCollapsed }) => isCollapsed);
  }

  // The map

  private onMarkers(event: CustomEvent<MapMarker[]>): void {
    event.stopPropagation();
    const [first, ...others] = event.detail;
    if (others.length && !isOnePlace(event.detail)) return void this.map?.showMarkers(event.detail);
    if (others.length) return this.chooseNext(first);
    const item = this.items.find(({ _id }) => _id === first?._id) as GridItem;
    if (!item) return;
    if (this.markersOnly) return void this.emit('opened', item);
    this.requestUpdate();
    void this.updateComplete.then(() => this.lead(first));
  }

  /** Markers at exactly the same place can't be separated by zooming in, so each tap selects the next of these records. */
  private chooseNext(place: MapMarker): void {
    const here = this.markers.filter((marker) => isOnePlace([marker, place]));
    const next = here[(here.findIndex(({ selected }) => selected) + 1) % here.length];
    const item = this.items.find(({ _id }) => _id === next?._id);
    if (!item) return;
    if (this.markersOnly) return void this.emit('opened', item);
    this.focusItem(item, (this.currentPosition ?? this.start).zoom);
    void this.updateComplete.then(() => this.lead(next));
  }

  /** A tap on the selected marker deselects it, for which the map has no event. */
  private onMapTap(): void {
    this.requestUpdate();
  }

  private onPosition(event: CustomEvent<MapPosition>): void {
    event.stopPropagation();
    this.emit('currentPositionChanged', event.detail);
  }

  private onMoved(event: Event): void {
    event.stopPropagation();
    this.emit('placeNeeded');
    // Asks for the next move, too.
    if (this.map && this.loadsByMoving) void this.updateComplete.then(() => this.map && (this.map.fetchDataMove = true));
  }
}

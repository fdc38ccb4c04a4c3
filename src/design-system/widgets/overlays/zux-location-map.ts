/** The place of a store on a map, its address, and a button that shows the way. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { hasElement, loadElement } from '../../element-registry';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { isDeepEqual } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { showDirectionsActionSheet } from '../../foundation/overlays/directions';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

export interface MappedLocation {
  _id?: string;
  title?: string;
  address?: string;
  /** [longitude, latitude] */
  _geoloc?: number[];
}

@customElement('zux-location-map')
export class ZuxLocationMap extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        overflow: hidden;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .map {
        position: relative;
        height: 200px;
        background: var(--sunken);
      }
      .place {
        padding: var(--spacing-16);
        overflow-wrap: anywhere;
      }
      h3 {
        margin: 0;
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-400);
        text-transform: uppercase;
      }
      strong {
        display: block;
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-700);
      }
      .rest {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      footer {
        display: flex;
        justify-content: center;
        padding: var(--spacing-04);
        border-top: var(--border-width-01) solid var(--line);
      }
    `,
  ];

  /**
   * Both the marker and the directions take their texts from here, and a new object makes
   * willUpdate look at the map again.
   */
  @property({ attribute: false }) location?: MappedLocation;
  /**
   * The map element itself, kept from one render to the next so that it isn't built again each
   * time. As it is state, setting it draws the card once more, which is how the map appears after
   * showMap has waited for its code.
   */
  @state() private map?: HTMLElement;

  /**
   * Turns the order of _geoloc into names: [4.857, 45.761] gives latitude 45.761 and longitude
   * 4.857. A missing or incomplete pair gives undefined, on which map, footer and directions all
   * depend. The test asks for numbers and not for truthy values, so a store on the equator or the
   * prime meridian, with a 0, still has a position.
   */
  private get position(): { latitude: number; longitude: number } | undefined {
    const [longitude, latitude] = this.location?._geoloc ?? [];
    return typeof longitude === 'number' && typeof latitude === 'number' ? { latitude, longitude } : undefined;
  }

  /**
   * A new location with equal coordinates keeps the map element, and showMap just gives it a new
   * marker. Other coordinates drop it, and showMap builds another. This has to happen before
   * render, or the old map would be drawn once more beside the new address.
   */
  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    if (!changed.has('location')) return;
    // A map looks at its position only once.
    if (!isDeepEqual(changed.get('location')?._geoloc, this.location?._geoloc)) this.map = undefined;
    // Not awaited, so that the card is drawn at once and the map follows in a later render.
    void this.showMap();
  }

  /**
   * Map and footer have different conditions: the directions need a position alone, so their
   * button is there before the map is loaded, and also if it never is.
   */
  protected override render() {
    const { title, address = '' } = this.location ?? {};
    // The part before the first comma and space stands out as the street. "17 rue du Docteur
    // Bouchut, 69003 Lyon, France" gives "17 rue du Docteur Bouchut" in bold and "69003 Lyon,
    // France" below. An address without that separator goes into the bold line whole.
    const [street, ...rest] = address.split(', ');
    return html`
      ${
        this.position && this.map
          ? html`
              <div class="map">${this.map}</div>
            `
          : nothing
      }
      <div class="place">
        <h3>${title}</h3>
        <strong>${street}</strong>
        <div class="rest">${rest.join(', ')}</div>
      </div>
      ${
        this.position
          ? html`
              <footer>
                <zux-button fill="transparent" color="app-color" @click=${this.showDirections}>
                  <zux-icon slot="start" name="route" size="small"></zux-icon>
                  ${translateKey('DIRECTIONS')}
                </zux-button>
              </footer>
            `
          : nothing
      }
    `;
  }

  /** Adds the map once the rest of the card is drawn, as its code is large. */
  private async showMap(): Promise<void> {
    const { position, location } = this;
    // The checks run from left to right, so a store without a position never causes the map's code
    // to be loaded. If one of them fails, the card simply stays without a map.
    if (!position || !(await hasElement('zux-map')) || !(await loadElement('zux-map'))) return;
    const marker = { ...position, _id: location?._id, title: location?.title, address: location?.address, selected: true };
    // An element that is still there is used again, which is the case when the coordinates have
    // not changed. The properties are assigned before the state is set, so a new map already has
    // its marker and position when render puts it into the page.
    this.map = Object.assign(this.map ?? document.createElement('zux-map'), {
      // Zoomed out so far that people see in which part of the country the store lies.
      markers: [marker],
      position: { ...position, zoom: 9 },
      fitToMarkers: false,
      showControls: false,
    });
    this.map.classList.add('absolute');
  }

  private readonly showDirections = (event: Event): void => {
    const { position, location } = this;
    if (!position) return;
    // Read while the event is still being dispatched, as the browser resets currentTarget to null
    // afterwards. It is the button on which the listener sits, even if the tap hit the icon inside
    // it.
    const host = event.currentTarget as Element;
    void showDirectionsActionSheet(position.latitude, position.longitude, location?.title, location?.address, host, event);
  };
}

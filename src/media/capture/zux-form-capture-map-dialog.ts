/** Shows on a map where a photo was taken. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import { hasElement, loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * The whole marker goes to the map element, while the fallback without a map reads only the two
 * coordinates.
 */
export interface PlaceMarker {
  latitude: number;
  longitude: number;
  selected?: boolean;
}

/**
 * Shows the map element where it can be loaded, and otherwise the coordinates with a button for
 * the device's navigation.
 */
@customElement('zux-form-capture-map-dialog')
export class ZuxFormCaptureMapDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      main {
        min-height: min(30rem, 60vh);
      }
      .place {
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-16);
        height: 100%;
        min-height: inherit;
        color: var(--ink-soft);
      }
    `,
  ];

  /**
   * Must be set before the element loads, as componentWillLoad hands the markers to the map once.
   * The fallback uses only the first.
   */
  @property({ attribute: false }) markers: readonly PlaceMarker[] = [];
  /**
   * Stays undefined when there is no map. As a state it brings a new render when the map arrives.
   */
  @state() private map?: HTMLElement;

  protected override async componentWillLoad(): Promise<void> {
    // The element is loaded only if the registry has it. If either answer is no, map stays unset
    // and render turns to renderPlace.
    if ((await hasElement('zux-map')) && (await loadElement('zux-map'))) {
      this.map = Object.assign(document.createElement('zux-map'), { markers: this.markers });
    }
  }

  protected override render() {
    return html`
      <header>${dialogHeading(this, translateKey('ZUVEXAMAP'))}</header>
      <main>${this.map ?? this.renderPlace()}</main>
    `;
  }

  /** Where the client has no map, the device's own is opened. */
  private renderPlace() {
    // An empty list leaves place undefined, which gives the text for an unknown place and no
    // button. Coordinates are shown with five decimals, so 48.1234567 reads 48.12346, but the
    // navigation gets the full numbers.
    const [place] = this.markers;
    return html`
      <div class="place">
        <zux-icon name="location" size="large"></zux-icon>
        ${place ? `${place.latitude.toFixed(5)}, ${place.longitude.toFixed(5)}` : translateKey('NOPLACEKNOWN')}
        ${
          place
            ? html`
                <zux-button
                  color="app-color"
                  @click=${() => nativeBridge().directions.navigate([place.latitude, place.longitude])}
                >
                  ${translateKey('OPENINMAPS')}
                </zux-button>
              `
            : nothing
        }
      </div>
    `;
  }
}

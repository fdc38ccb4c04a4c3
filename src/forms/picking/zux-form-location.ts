/** A field to choose a store, with a map that shows where it is. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import '@design-system/foundation/fields/zux-form-toggle';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import './zux-form-autocomplete';
import type { ZuxFormAutocomplete } from './zux-form-autocomplete';

/**
 * The picker's choice and the field's value have this shape. A store without coordinates can still
 * be chosen; it then simply has no map.
 */
interface Store {
  _id?: string;
  title?: string;
  address?: string;
  /** [longitude, latitude] */
  _geoloc?: readonly number[] | null;
}

/**
 * The chosen store lives in the inherited localValue. The inner autocomplete gets it through its
 * value property and reports a new choice by inputChanged, which setValue takes in. The map is
 * drawn from the same value, so it follows the choice without a copy of its own.
 */
@customElement('zux-form-location')
export class ZuxFormLocation extends ZuxCompositeField<Store> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .map {
        position: relative;
        height: 11.25rem;
        margin-top: var(--spacing-08);
        overflow: hidden;
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
      }
      :host(.history) .map {
        border: 0;
      }
      .map > * {
        position: absolute;
        inset: 0;
      }
      zux-form-toggle {
        display: block;
        margin-top: var(--spacing-08);
      }
    `,
  ];

  @property({ reflect: true }) size = 'large';
  @property() collectionName = 'locations';
  @property() placeholder?: string;
  /** Shows the store on a map. */
  @property({ type: Boolean }) showMap = false;
  /**
   * The user's own choice, made with the toggle below the map. It is kept apart from showMap,
   * which the owner sets, and it stays as it is when another store is chosen.
   */
  @state() private isHidden = false;

  protected override hostClasses() {
    return { history: this.isHistory };
  }

  /** Takes stores from the owner for the picker. */
  async updateValues(...args: Parameters<ZuxFormAutocomplete['updateValues']>): Promise<void> {
    // Without a picker in the rendered content the call resolves at once and the stores are not
    // kept for later, so the owner has to pass them after the editable view was rendered.
    await this.picker?.updateValues(...args);
  }
  async failLoading(): Promise<void> {
    await this.picker?.failLoading();
  }

  /**
   * Looked up at each call instead of being stored, because the readonly view renders no picker
   * and the result is null then.
   */
  private get picker(): ZuxFormAutocomplete | null {
    return this.renderRoot.querySelector('zux-form-autocomplete');
  }

  protected override renderReadonly() {
    return [
      html`
        <p>${this.localValue ? titleOfChoice(this.localValue) : ''}</p>
      `,
      this.renderMap(),
    ];
  }

  /**
   * An empty aria-label is passed on as it is, since only null or undefined removes that
   * attribute, while an empty aria-description is left out as well.
   */
  protected override renderEditable() {
    return html`
      <zux-form-autocomplete
        size=${this.size}
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
        placeholder=${this.placeholder ?? nothing}
        collectionName=${this.collectionName}
        .value=${this.localValue}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<Store | null>) => this.setValue(detail)}
      ></zux-form-autocomplete>
      ${this.renderMap()}
    `;
  }

  private renderMap() {
    const store = this.localValue as Store | null | undefined;
    // The toggle goes together with the map, so neither appears for a store that has no
    // coordinates.
    if (!this.showMap || !store?._geoloc) return nothing;
    // Longitude comes first in the stored pair: [13.4, 52.5] gives longitude 13.4 and latitude
    // 52.5. Swapping the two names would move the marker to another place.
    const { _id, title, address, _geoloc: [longitude, latitude] = [] } = store;
    const position = { longitude, latitude, zoom: 14 };
    // The only marker has the same coordinates as the position of the map.
    const properties = { position, markers: [{ _id, title, address, longitude, latitude }], disableZoom: true };
    return html`
      ${
        this.isHidden
          ? nothing
          : html`
              <div class="map">${lateElement('zux-map', properties)}</div>
            `
      }
      <zux-form-toggle
        size="medium"
        header="SHOWMAP"
        .value=${!this.isHidden}
        aria-label=${translateKey('SHOWMAP')}
        @inputChanged=${({ detail }: CustomEvent<boolean>) => (this.isHidden = !detail)}
      ></zux-form-toggle>
    `;
  }
}

/** The top of a store's page: its photo, name and address, and the date of the last visit. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatDate } from '@helpers/dates';
import { translateLabel } from '@helpers/texts';
import { openPhotoEditor } from '../../foundation/overlays/media-viewers';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';

/**
 * Everything may be missing. The heading is drawn even without a location: title and address then
 * stay empty, and the button around the avatar is disabled.
 */
export interface LocationHeading {
  title?: string;
  address?: string;
  /** The address of the photo. */
  imageData?: string | null;
  vip?: boolean;
  /**
   * Zero hides the row just as a missing count does.
   */
  countVisits?: number;
  /** Buttons for the photo. */
  extraActions?: object[];
}

@customElement('zux-location-heading')
export class ZuxLocationHeading extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr);
        align-items: center;
        gap: var(--spacing-16);
        padding: var(--spacing-16);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      :host(.form) {
        grid-template-columns: 4rem minmax(0, 1fr);
        padding: var(--spacing-08) 0;
        border-bottom: var(--border-width-01) solid var(--line);
      }
      button {
        all: unset;
        border-radius: 50%;
        cursor: pointer;
      }
      button:disabled {
        cursor: default;
      }
      :host(.vip) button {
        box-shadow:
          0 0 0 2px var(--surface),
          0 0 0 4px var(--energized);
      }
      h2 {
        margin: 0;
        color: var(--ink);
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
        overflow-wrap: anywhere;
      }
    `,
  ];

  /**
   * Lit compares the object by identity, so a change inside it does not by itself draw the heading
   * anew. Set a new object instead, as the examples do with a spread.
   */
  @property({ attribute: false }) location?: LocationHeading;
  /**
   * A falsy value hides the row, and that includes the number 0 as a timestamp.
   */
  @property({ attribute: false }) lastVisitDate?: Date | string | number | null;

  /**
   * Serves the :host(.vip) rule, which puts a ring around the button. The avatar learns of it
   * separately, through isVip in render.
   */
  protected override hostClasses() {
    return { vip: Boolean(this.location?.vip) };
  }

  /**
   * The photo decides three things together: without one, the button is disabled, the avatar gets
   * no source, and the store icon takes its place. An empty string counts as no photo, like null.
   * Where an attribute is given `nothing`, Lit leaves it out instead of writing an empty one.
   */
  protected override render() {
    const { title, address, imageData, vip, countVisits } = this.location ?? {};
    return html`
      <button ?disabled=${!imageData} aria-label=${title ?? nothing} @click=${this.showPhoto}>
        <zux-avatar
          size="extra-large"
          imgSrc=${imageData || nothing}
          icon=${imageData ? nothing : 'store'}
          color="app-color"
          ?isVip=${Boolean(vip)}
        ></zux-avatar>
      </button>
      <div>
        <h2>${title}</h2>
        <div>${address}</div>
        ${this.lastVisitDate ? this.renderRow('VISIT', formatDate(this.lastVisitDate, 'L LT')) : nothing}
        ${countVisits ? this.renderRow('VISITCOUNT', String(countVisits)) : nothing}
      </div>
    `;
  }

  /**
   * The non-breaking space keeps the value on the same line as the last word of its label.
   */
  private renderRow(key: string, value: string) {
    return html`
      <div>${translateLabel(key)}&nbsp;${value}</div>
    `;
  }

  private readonly showPhoto = (): void => {
    const { title, imageData, extraActions } = this.location ?? {};
    // Opens the photo for reading, with the store's title as its description. The check also
    // narrows the type, as imageData may be null or undefined.
    if (imageData) void openPhotoEditor({ src: imageData, isReadonly: true, description: title, extraActions });
  };
}

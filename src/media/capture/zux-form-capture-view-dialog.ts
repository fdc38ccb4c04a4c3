/** The results of image recognition, with the photos below. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { securedDocumentUrl } from '@helpers/secured-media';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import { type CaptureExtraData, type CaptureItem, photosOf } from './photo-answer';
import type { ResultRow } from './recognition';
import { pageAddress } from './thumbnails';

/**
 * Draws only what it is given: the rows of results as a list, and below them one slide for each
 * photo with its drawing.
 */
@customElement('zux-form-capture-view-dialog')
export class ZuxFormCaptureViewDialog extends ZuxElement {
  /**
   * Both pictures of a preview lie in the same grid cell with the same width and fit, so that a
   * drawing covers its photo. Changing one without the other would shift the marks.
   */
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      :host {
        --list-padding: 1.25rem 0.625rem;
        --list-row-height: 38px;
      }
      ul {
        margin: 0;
        padding: var(--list-padding);
        list-style: none;
      }
      li {
        display: grid;
        grid-template-columns: 9fr minmax(max-content, 1fr);
        align-items: center;
        min-height: var(--list-row-height);
        padding: 0 var(--spacing-08);
        border-radius: var(--border-radius-04);
      }
      li:nth-child(odd) {
        background: var(--kpi-list-item-background, var(--sunken));
      }
      li b {
        text-align: end;
        font-variant-numeric: tabular-nums;
      }
      .app-color {
        color: var(--success-ink);
      }
      .danger {
        color: var(--danger-ink);
      }
      zux-ion-slides {
        height: auto;
      }
      .preview {
        position: relative;
        display: grid;
        width: 100%;
      }
      .preview img {
        grid-area: 1 / 1;
        width: 100%;
        max-height: 600px;
        object-fit: contain;
      }
    `,
  ];

  /**
   * The photos in their order, which also gives the numbers in their alternative texts.
   */
  @property({ attribute: false }) items: readonly CaptureItem[] = [];
  /**
   * Holds the stitched picture and the drawings. An entry under 0 shows that the data is kept for
   * each photo by its index.
   */
  @property({ attribute: false }) extraData?: CaptureExtraData | null;
  /**
   * Rows made by readResults, whose color is used as a class name. Only 'app-color' and 'danger'
   * have a rule in these styles, so rows with 'dark' keep the normal text colour.
   */
  @property({ attribute: false }) results: readonly ResultRow[] = [];

  protected override render() {
    // One photo alone doesn't tell how its extra data is laid out. Without an entry under 0 it is
    // read as a single answer; with one, as a list that happens to hold one photo. Two photos, or
    // none, are read as a list too.
    const isSingle = this.items.length === 1 && !this.extraData?.[0];
    const photos = photosOf({ multiple: !isSingle, value: this.items, extraData: this.extraData });
    // Hidden rows are left out of the list, though they stay in results. A stitched picture takes
    // the place of its photo. withMarkup can store the same drawing as both stitch and drawings,
    // and the comparison keeps it from being laid over itself. The pager and the navigation appear
    // from two photos on.
    return html`
      <header>${dialogHeading(this, translateKey('RESULTS'))}</header>
      <main>
        <ul>
          ${this.results
            .filter(({ hidden }) => !hidden)
            .map(
              ({ title, value, color }) => html`
                <li>
                  <span>${title}</span>
                  <b class=${color}>${value}</b>
                </li>
              `,
            )}
        </ul>
        <zux-ion-slides ?pager=${photos.length > 1} ?navigation=${photos.length > 1}>
          ${photos.map(
            ({ item, entry }, index) => html`
              <zux-ion-slide>
                <div class="preview">
                  <img src=${securedDocumentUrl(pageAddress(entry.stitch ?? item))} alt="${translateKey('PHOTO')} ${index + 1}" />
                  ${
                    entry.drawings && entry.drawings !== entry.stitch
                      ? html`
                          <img src=${securedDocumentUrl(entry.drawings)} alt="" />
                        `
                      : nothing
                  }
                </div>
              </zux-ion-slide>
            `,
          )}
        </zux-ion-slides>
      </main>
    `;
  }
}

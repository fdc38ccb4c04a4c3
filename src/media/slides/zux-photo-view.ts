/**
 * A photo with everything that was drawn and written on it, as large as possible.
 *
 * @fires zoom
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { styleMap } from 'lit/directives/style-map.js';
import {
  type PhotoAnnotation,
  DOT_SIZE,
  annotationContrastColor,
  annotationStyle,
  annotationText,
  isActiveAnnotation,
} from '@helpers/annotations';
import { themeColorValue } from '@helpers/colors';
import { escapeMarkup } from '@helpers/escape-markup';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-zoom';
import '@design-system/widgets/zux-img';
import type { ZuxImgOptions } from '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-tooltip';
import { markStyles } from '../photo-editor/mark.styles';

@customElement('zux-photo-view')
export class ZuxPhotoView extends ZuxElement {
  static override styles = [
    baseStyles,
    markStyles,
    css`
      :host {
        display: block;
        height: 100%;
      }
      zux-zoom {
        height: 100%;
        container-type: size;
      }
      .frame {
        display: grid;
        place-items: center;
        height: 100cqh;
      }
      /* As wide as possible; the height follows from that. */
      :host([preview]) {
        height: auto;
        container-type: inline-size;
      }
      :host([preview]) .photo {
        width: 100cqw;
      }
      .photo {
        position: relative;
        width: min(100cqw, 100cqh * var(--ratio));
        aspect-ratio: var(--ratio);
      }
      zux-img {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
      }
      /* Its placeholder would hide the photo. */
      .drawing.missing {
        visibility: hidden;
      }
    `,
  ];

  @property() src = '';
  @property() alt = '';
  @property() drawings?: string | null;
  @property({ attribute: false }) annotations: PhotoAnnotation[] = [];
  /** The photo is a part of a page, and can't be enlarged there. */
  @property({ type: Boolean, reflect: true }) preview = false;
  @property({ attribute: false }) cloudinaryOptions: ZuxImgOptions = {};
  @state() private size = { width: 4, height: 3 };
  /** The picture is asked for this wide, so that it is sharp in its true shape and when it is enlarged. 0 until that is known. */
  @state() private shownWidth = 0;
  @query('.photo') private photo?: HTMLElement;
  private options: ZuxImgOptions = {};
  /** Only the width: as a JPEG, a drawing would hide the photo. */
  private drawingOptions: ZuxImgOptions = {};

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('src')) this.shownWidth = 0;
    const { cloudinaryOptions, shownWidth: width } = this;
    if (changed.has('shownWidth')) this.drawingOptions = width ? { width } : {};
    if (changed.has('cloudinaryOptions') || changed.has('shownWidth'))
      this.options = width ? { ...cloudinaryOptions, width } : cloudinaryOptions;
  }

  protected override render() {
    if (this.preview) return this.renderPhoto();
    return html`
      <zux-zoom animated @zoom=${this.onZoom}>
        <div class="frame">${this.renderPhoto()}</div>
      </zux-zoom>
    `;
  }

  private renderPhoto() {
    const { width, height } = this.size;
    const notes = this.annotations.filter(isActiveAnnotation);
    const dots = notes.filter(({ type }) => type === 'dot');
    return html`
      <div class="photo" style="--ratio:${width / height}">
        <zux-img
          class="no-radius"
          contained
          ignoreHeight
          ?zoomable=${!this.preview}
          src=${this.src}
          alt=${this.alt}
          .cloudinaryOptions=${this.options}
          @loaded=${this.onLoaded}
        ></zux-img>
        ${
          this.drawings
            ? html`
                <zux-img
                  class="no-radius drawing"
                  instant
                  contained
                  ignoreHeight
                  src=${this.drawings}
                  .cloudinaryOptions=${this.drawingOptions}
                ></zux-img>
              `
            : nothing
        }
        ${notes.map((note) => (note.type === 'dot' ? this.renderDot(note, dots.indexOf(note) + 1) : this.renderText(note)))}
      </div>
    `;
  }

  private renderText(note: PhotoAnnotation) {
    const style = styleMap(annotationStyle(note, { imageSize: this.size, isScaledUp: this.preview }));
    // Set as a property: line breaks are shown here, and a text within the template would get those of the template.
    return html`
      <div class="note" style=${style} .textContent=${annotationText(note)}></div>
    `;
  }

  private renderDot(note: PhotoAnnotation, number: number) {
    const color = note.styles?.backgroundColor ?? 'success';
    const contrast = annotationContrastColor(color);
    const look = { backgroundColor: themeColorValue(color, color), borderColor: contrast, color: contrast };
    const text = annotationText(note);
    return html`
      <div class="dot" style=${styleMap(annotationStyle(note, { dotSize: DOT_SIZE }))}>
        <zux-tooltip placement="top" clickable .content=${escapeMarkup(text)}>
          <button style=${styleMap(look)} aria-label="${number}: ${text}">${number}</button>
        </zux-tooltip>
      </div>
    `;
  }

  private async onLoaded({ detail }: CustomEvent<{ width: number; height: number }>): Promise<void> {
    if (!detail.width || !detail.height) return;
    this.size = detail;
    await this.updateComplete;
    // It was asked for in the size of a usual photo, before its shape was known.
    if (!this.shownWidth && (this.photo?.clientWidth ?? 0) * devicePixelRatio > detail.width) this.askFor(1);
  }

  /** A sharper picture waits until the last finger is lifted: it would take the place of the one under the fingers. */
  private onZoom({ detail }: CustomEvent<{ scale: number; isMoving: boolean }>): void {
    if (!detail.isMoving) this.askFor(detail.scale);
  }

  /** In steps of double the size: fingers pass many others. */
  private askFor(scale: number): void {
    const width = Math.round((this.photo?.clientWidth ?? 0) * 2 ** Math.ceil(Math.log2(scale)));
    if (width > this.shownWidth) this.shownWidth = width;
  }
}

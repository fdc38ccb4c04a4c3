/** Draws the field where it is only read: in answers, among earlier answers, in reports and on paper. */
import { type TemplateResult, html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { annotationText } from '@helpers/annotations';
import { designSystemPipes } from '@helpers/format';
import { videoPosterUrl } from '@helpers/media-url';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { isEmptyValue } from '@helpers/objects';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/audio/zux-audio-player';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-tag';
import '@design-system/widgets/zux-tooltip';
import { renderEditIcon, renderLayer, renderPicture } from './capture-tiles';
import '../slides/zux-photo-view';
import { type Photo, type PhotoEntry, editsOf, isEdited } from './photo-answer';
import { isLocal, pageAddress } from './thumbnails';
import type { ZuxFormCapture } from './zux-form-capture';

/**
 * The field's isCut has three states in the history: true shortens the list and offers more, false
 * shows everything and offers less, and undefined shortens it without a button. Outside the
 * history neither the class nor the button appears, whatever isCut contains.
 */
export function renderReadonly(field: ZuxFormCapture): TemplateResult | typeof nothing {
  const { photos, isCut, isHistory } = field;
  // Without photos the results at the end are left out as well, not just the list.
  if (!photos.length) return nothing;
  const toggle = (event: Event): void => {
    event.stopPropagation();
    field.isCut = !field.isCut;
  };
  return html`
    <div class="readonly ${isHistory && isCut !== false ? 'truncate' : ''}">
      ${photos.map((photo, index) => renderPhoto(field, photo, index))}
    </div>
    ${
      isHistory && isCut !== undefined
        ? html`
            <button type="button" class="action" @click=${toggle}>${translateKey(isCut ? 'MORE2' : 'VIEWLESS')}</button>
          `
        : nothing
    }
    ${field.run.renderShowResults('dark-to-light')}
  `;
}

/** What is pressed here must not open the card or the row in which the answer stands, too. */
const stop = (event: Event): void => event.stopPropagation();

/**
 * Sounds get a player and return early, so they have neither a preview button nor a distance.
 * Photos and videos share one button, over which videos also get a play icon.
 */
function renderPhoto(field: ZuxFormCapture, photo: Photo, index: number) {
  const { item, entry, distance } = photo;
  if (field.type === 'audio') {
    // The player stands outside the button whose handler stops the event, so it needs its own
    // listener for that.
    return html`
      <div class="readonly-container"><zux-audio-player .src=${item} @click=${stop}></zux-audio-player></div>
    `;
  }
  // The pictures inside the button have no text of their own, so this is its accessible name.
  // Counting starts at 1: the photo at index 0 is called number 1.
  const name = `${translateKey(field.type.toUpperCase())} ${index + 1}`;
  const open = (event: Event): void => {
    stop(event);
    field.openPreview(index, true);
  };
  return html`
    <div class="readonly-container ${field.multiple ? 'multiple' : ''}">
      <button type="button" aria-label=${name} @click=${open}>
        ${renderPreview(field, photo)} ${renderLayer(field, entry)}
        ${
          field.type === 'video'
            ? html`
                <span class="shade"><zux-icon name="play" size="large"></zux-icon></span>
              `
            : nothing
        }
        ${isEdited(entry) && !field.isHistory ? renderEditIcon() : nothing}
      </button>
      ${renderDistance(photo, distance)}
    </div>
  `;
}

/**
 * A stitched picture takes precedence over the single photo. Local pictures go through
 * renderPicture, which receives both values and makes the same choice again; the others are loaded
 * by zux-img.
 */
function renderPreview(field: ZuxFormCapture, { item, entry }: Photo) {
  const picture = entry.stitch ?? item;
  if (isLocal(picture)) return renderPicture(field, item, entry.stitch);
  // A video on Cloudinary is represented by its poster, derived from the item itself and not from
  // a stitched picture.
  const src = field.type === 'video' && isCloudinaryUrl(item) ? videoPosterUrl(item) : (picture as string);
  return html`
    <zux-img class="preview" scaled-up src=${src} .cloudinaryOptions=${{ widthFactor: field.isHistory ? 1 : 3 }}></zux-img>
  `;
}

/**
 * Only null and undefined mean that there is no distance. A distance of 0 is a real value and is
 * drawn, which a plain truthiness test would prevent.
 */
function renderDistance({ position }: Photo, distance?: number | null) {
  if (distance === null || distance === undefined) return nothing;
  return html`
    <div class="distance">
      <button type="button" @click=${(event: Event) => showPlace(event, position)}>
        <zux-icon name="pin" size="small"></zux-icon>
        ${designSystemPipes.distance.transform(distance)}
      </button>
    </div>
  `;
}

/**
 * The position is stored with the longitude first, so the marker swaps the two: [13.4, 52.5]
 * becomes latitude 52.5 and longitude 13.4. Without exactly two numbers the dialog still opens,
 * but with an empty list of markers.
 */
async function showPlace(event: Event, position: Photo['position']): Promise<void> {
  event.stopPropagation();
  const markers = position?.length === 2 ? [{ latitude: position[1], longitude: position[0], selected: true }] : [];
  // Read before anything is awaited, because an event from within a shadow tree can lose its
  // target once its dispatch is over.
  const isWeb = isWebHost(event.target as Element);
  await presentModal('zux-form-capture-map-dialog', { markers }, null, undefined, undefined, isWeb);
}

/** Everything that is known about each photo, for reports; on paper, two photos stand side by side. */
export function renderDetailView(field: ZuxFormCapture): TemplateResult {
  const { photos, multiple, isPdf, detailViewOptions } = field;
  const descriptions = photos.map((photo, index) => renderDetailDescription(field, photo, index));
  // Even indexes begin a pair and the next index completes it. Five descriptions give [0, 1], [2,
  // 3] and [4, undefined]; Lit draws nothing for the undefined partner.
  const pairs = descriptions.filter((_, index) => index % 2 === 0).map((first, pair) => [first, descriptions[pair * 2 + 1]]);
  // Pairs are used only if the field takes several photos and is drawn for paper; otherwise the
  // descriptions follow one another. The slot for the title stands in the first pair only, since
  // slotted content goes to a single slot of that name.
  return html`
    <div class="detail-view-container ${multiple ? 'multiple' : ''} ${isPdf ? 'pdf' : ''} ${detailViewOptions?.extraClass ?? ''}">
      ${
        multiple && isPdf
          ? pairs.map(
              (pair, index) => html`
                <div class="pdf-photo-container ${index ? '' : 'wrapper'}">
                  ${
                    index
                      ? nothing
                      : html`
                          <div class="title-area"><slot name="image-title"></slot></div>
                        `
                  }
                  ${pair}
                </div>
              `,
            )
          : descriptions
      }
    </div>
  `;
}

/**
 * With showDetailInfoAsOverlay the tags and the list of dots below the picture are left out, and
 * renderDetailViewOverlay shows the number of tags on the picture instead. On paper a click on the
 * picture does nothing.
 */
function renderDetailDescription(field: ZuxFormCapture, photo: Photo, index: number) {
  const { entry, distance } = photo;
  const { showDetailInfoAsOverlay, hideAnnotationDot } = field.detailViewOptions ?? {};
  // Only dots are listed and counted below the picture; annotations of other types don't affect
  // the number.
  const dots = (entry.annotations ?? []).filter(({ type }) => type === 'dot');
  return html`
    <div class="description-outer-container">
      <div class="view-image" @click=${() => !field.isPdf && field.openPreview(index, true)}>
        ${renderViewImage(field, photo)} ${showDetailInfoAsOverlay ? renderDetailViewOverlay(entry) : nothing}
      </div>
      ${
        showDetailInfoAsOverlay || isEmptyValue(entry.tags)
          ? nothing
          : html`
              <div>
                <b>${translateKey('TAGCOUNT', { smart_count: entry.tags?.length })}</b>
                <div>${entry.tags?.join(', ')}</div>
              </div>
            `
      }
      ${
        showDetailInfoAsOverlay || hideAnnotationDot || !dots.length
          ? nothing
          : html`
              <div class="dots">
                <b>${dots.length} ${translateKey('ANNOTATIONS', { smart_count: dots.length })}</b>
                ${dots.map(
                  (dot, number) => html`
                    <div>
                      <zux-tag size="small" color="app-color">${number + 1}</zux-tag>
                      ${annotationText(dot)}
                    </div>
                  `,
                )}
              </div>
            `
      }
      ${renderDistance(photo, distance)}
    </div>
  `;
}

/**
 * Drawings and annotations are handed to the photo view as data, unlike in the tiles, where
 * renderLayer lays an image over the picture. The option hideAnnotationDot removes just the dots,
 * here and in the list below, while other annotations stay.
 */
function renderViewImage({ isPdf, type, detailViewOptions }: ZuxFormCapture, { item, entry }: Photo) {
  const src = type === 'video' && isCloudinaryUrl(item) ? videoPosterUrl(item) : pageAddress(entry.stitch ?? item);
  const { drawings, annotations } = editsOf(entry);
  return html`
    <zux-photo-view
      preview
      src=${src}
      .drawings=${drawings}
      .annotations=${annotations.filter(({ type: kind }) => kind !== 'dot' || !detailViewOptions?.hideAnnotationDot)}
      .cloudinaryOptions=${isPdf ? { jpg: true, width: 297.5 } : { jpg: true }}
    ></zux-photo-view>
  `;
}

/**
 * An empty span takes the place of the tag count if there are no tags, so the pen stays the second
 * child of the container.
 */
const renderDetailViewOverlay = (entry: PhotoEntry) => html`
  <div class="overlay-info">
    ${
      isEmptyValue(entry.tags)
        ? html`
            <span></span>
          `
        : html`
            <zux-tooltip placement="top" .content=${entry.tags?.join(', ')}>
              <zux-tag color="dark" size="small">
                <zux-icon name="tag" size="small" color="light-40"></zux-icon>
                ${entry.tags?.length}
              </zux-tag>
            </zux-tooltip>
          `
    }
    ${
      isEdited(entry)
        ? html`
            <zux-tag color="light" icon="pen"></zux-tag>
          `
        : nothing
    }
  </div>
`;

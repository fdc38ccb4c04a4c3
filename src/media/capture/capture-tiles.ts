/** Draws the field while it is filled in: the progress, a tile that adds photos, and a tile for each photo. */
import { type TemplateResult, html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import { videoPosterUrl } from '@helpers/media-url';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { isPhonePhoto } from '@helpers/phone-photos';
import { securedDocumentUrl } from '@helpers/secured-media';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-tag';
import { TYPE_ICONS } from './capture-sources';
import { type CaptureItem, type Photo, editsOf, isEdited } from './photo-answer';
import { isLocal, pageAddress } from './thumbnails';
import type { ZuxFormCapture } from './zux-form-capture';

/**
 * The tile of an expected picture is separate only if no photo stands at its index yet. With three
 * photos and no index, photos[3] is missing and an extra tile follows; with index 1, renderTile
 * draws the expected picture within the existing tile.
 */
export function renderEditable(field: ZuxFormCapture): TemplateResult {
  const { photos, multiple, showImageLoader, expected } = field;
  // An empty set counts as choosing too, so the mode begins before anything is chosen. Only
  // undefined ends it.
  const isChoosing = Boolean(field.selected);
  // A field for a single photo loses its add tile as soon as a photo is there or expected. The
  // tiles are keyed by id, not by index, so that elements stay with their photos when an earlier
  // one is deleted.
  return html`
    <div class="input-container ${multiple ? 'multiple' : 'single'}" aria-busy=${showImageLoader}>
      ${multiple ? (isChoosing ? renderTopAction(field) : renderStatus(field)) : nothing}
      <div class="tiles">
        ${!isChoosing && (multiple || !(photos.length || expected)) ? renderAddTile(field) : nothing}
        ${repeat(
          photos,
          ({ id }) => id,
          (photo, index) => renderTile(field, photo, index),
        )}
        ${expected && !photos[expected.index ?? photos.length] ? renderExpected(expected.picture) : nothing}
      </div>
    </div>
  `;
}

/**
 * A max of 0 or none means that there is no limit, and then no maximum is shown.
 */
function renderStatus(field: ZuxFormCapture) {
  const { photos, min, max = 0, required } = field;
  const count = photos.length;
  const isEnough = count >= min;
  if (!count) return renderNeeded(field);
  // The count is capped at the minimum: with a min of 2 and three photos it reads 2/2 and has a
  // check mark, not 3/2.
  return html`
    <div class="capture-status ${field.isImageRecognition ? 'image-reco' : ''}" role="status">
      ${
        required
          ? html`
              <span class=${isEnough ? 'enough' : ''}>
                ${
                  isEnough
                    ? html`
                        <zux-icon name="check" size="small"></zux-icon>
                      `
                    : nothing
                }
                ${translateKey('PHOTOTAKEN', { captured_number: `${Math.min(count, min)}/${min}` })}
              </span>
            `
          : nothing
      }
      ${
        max > 0
          ? html`
              <span class=${count === max ? 'max-reached' : ''}>
                ${translateKey('MAXIMUMCAPTURE', { captured_number: `${count}/${max}` })}
              </span>
            `
          : nothing
      }
      ${
        count
          ? html`
              <button type="button" class="action" ?disabled=${field.disabled} @click=${() => (field.selected = new Set())}>
                ${translateKey('SELECT2')}
              </button>
            `
          : nothing
      }
    </div>
  `;
}

/** Shown before the first photo: how many are needed, in words. */
function renderNeeded({ type, min, max = 0, required }: ZuxFormCapture) {
  // The text keys are built from the type. A required photo field with a max of 5 joins
  // PHOTONEEDED and NEEDEDUPTO with a comma; if it isn't required, PHOTOUPTO stands alone. With
  // neither a requirement nor a limit, no status is drawn.
  const kind = type.toUpperCase();
  const needed = required && translateKey(`${kind}NEEDED`, { smart_count: min });
  const most = max > 0 && translateKey(needed ? 'NEEDEDUPTO' : `${kind}UPTO`, { smart_count: max });
  if (!needed && !most) return nothing;
  return html`
    <div class="capture-status" role="status">${[needed, most].filter(Boolean).join(', ')}</div>
  `;
}

function renderTopAction(field: ZuxFormCapture) {
  const { photos, selected = new Set<number>() } = field;
  // The set contains indexes into photos, so equal sizes mean that all are chosen.
  const isAll = selected.size === photos.length;
  const end = (): void => void (field.selected = undefined);
  // Choosing ends before the deletion starts, because the indexes in the set no longer fit once
  // photos are gone. The local variable still refers to the set, so its indexes can be passed on.
  const remove = (): void => {
    end();
    void field.deleteCapture(...selected);
  };
  return html`
    <div class="capture-status top-action-container">
      <button type="button" class="action" @click=${() => (field.selected = new Set(isAll ? [] : photos.keys()))}>
        ${translateKey(isAll ? 'UNSELECTALL' : 'SELECTALL')}
      </button>
      ${
        selected.size
          ? html`
              <button type="button" class="action danger" @click=${remove}>${translateKey('DELETE')} (${selected.size})</button>
            `
          : nothing
      }
      <button type="button" class="action" @click=${end}>${translateKey('CANCEL')}</button>
    </div>
  `;
}

/**
 * Calls onShowActionSheet without an index, which is what distinguishes adding a photo from a tap
 * on an existing one in renderTile. While a photo is being loaded, a loader replaces the icon and
 * text, but this alone doesn't disable the button.
 */
function renderAddTile(field: ZuxFormCapture) {
  const { type, disabled, showImageLoader } = field;
  return html`
    <button
      type="button"
      class="camera-container add"
      aria-haspopup="menu"
      aria-label=${[field.ariaLabel, translateKey(`ADD${type.toUpperCase()}`)].filter(Boolean).join(': ')}
      aria-description=${field.ariaDescription || nothing}
      aria-describedby="error"
      ?disabled=${disabled}
      @click=${(event: Event) => field.onShowActionSheet(event)}
      @focus=${field.focused}
      @blur=${field.blurred}
    >
      ${
        showImageLoader
          ? html`
              <zux-loader></zux-loader>
            `
          : html`
              <zux-icon name=${TYPE_ICONS[type]} size=${field.iconSize}></zux-icon>
              <span>${translateKey(`ADD${type.toUpperCase()}`)}</span>
            `
      }
    </button>
  `;
}

/**
 * Made of spans rather than a button, because renderTile also places it inside its own button, and
 * buttons must not be nested.
 */
const renderExpected = (picture: string) => html`
  <span class="camera-container">
    <img class="picture" src=${picture} alt="" />
    <zux-loader class="over"></zux-loader>
  </span>
`;

/**
 * One button serves two modes: while photos are being chosen, a tap toggles this one and
 * aria-pressed reports its state; otherwise it opens the menu for this index, as aria-haspopup
 * announces.
 */
function renderTile(field: ZuxFormCapture, { item, entry }: Photo, index: number) {
  const { type, selected, multiple, expected } = field;
  const isChosen = selected?.has(index);
  const name = `${translateKey(type.toUpperCase())}${multiple ? ` ${index + 1}` : ''}`;
  // Set.delete returns false if the index wasn't there, and only then it is added: from {0, 2}, a
  // tap on 2 leaves {0}, and a tap on 1 gives {0, 2, 1}. The set is copied so that the field
  // receives a new object, as Lit compares by identity by default.
  const choose = (): void => {
    const next = new Set(selected);
    if (!next.delete(index)) next.add(index);
    field.selected = next;
  };
  // An expected picture replaces both the old picture and its layer, since drawings of the old
  // photo would not fit the new one. The type icon is left out only for photos in a field that
  // takes several.
  return html`
    <button
      type="button"
      class="${selected ? 'camera-selector-container' : 'camera-container'} ${isChosen ? 'chosen' : ''}"
      aria-haspopup=${selected ? nothing : 'menu'}
      aria-pressed=${selected ? String(isChosen) : nothing}
      aria-label=${[field.ariaLabel, name].filter(Boolean).join(': ')}
      aria-description=${field.ariaDescription || nothing}
      ?disabled=${field.disabled}
      @click=${(event: Event) => (selected ? choose() : field.onShowActionSheet(event, index))}
      @focus=${field.focused}
      @blur=${field.blurred}
    >
      ${expected?.index === index ? renderExpected(expected.picture) : [renderPicture(field, item, entry.stitch), renderLayer(field, entry)]}
      ${
        type === 'photo' && multiple
          ? nothing
          : html`
              <span class="shade"><zux-icon name=${TYPE_ICONS[type]} size=${field.iconSize}></zux-icon></span>
            `
      }
      ${selected ? renderChoice(Boolean(isChosen)) : renderMarks(entry)} ${field.run.renderUpload(index)}
    </button>
  `;
}

/**
 * The outer span is drawn in both states, so a photo that isn't chosen has an empty mark where the
 * check would appear.
 */
const renderChoice = (isChosen: boolean) => html`
  <span class="choice">
    ${
      isChosen
        ? html`
            <zux-icon name="check" size="small"></zux-icon>
          `
        : nothing
    }
  </span>
`;

/** Icons which say that somebody has drawn on the photo, or that it has tags. */
export const renderMarks = (entry: Photo['entry']) => html`
  ${isEdited(entry) ? renderEditIcon() : nothing}
  ${
    isEmptyValue(entry.tags)
      ? nothing
      : html`
          <span class="tag-icon-container" title=${entry.tags?.join(', ') ?? ''}>
            <zux-tag icon="tag" color="dark-60" size="small" iconOnlyColor="light"></zux-tag>
          </span>
        `
  }
`;

/**
 * Shared with the read-only view, which shows this mark without the tag icon that renderMarks
 * adds.
 */
export const renderEditIcon = () => html`
  <span class="edit-icon"><zux-icon name="pen" size="small"></zux-icon></span>
`;

/** Whether this browser can't draw a photo of an iPhone, so that there is no copy of it but the photo itself. */
export const isUnseen = ({ thumbnails }: ZuxFormCapture, item: CaptureItem): boolean =>
  isPhonePhoto(item) && isLocal(item) && thumbnails.of(item) === pageAddress(item);

/** A small picture: of photos on the device a copy, of others a version from the media host. */
export function renderPicture(field: ZuxFormCapture, item: CaptureItem, stitch?: string | null) {
  // The order of the cases matters: sounds have no picture, and videos outside Cloudinary, local
  // ones included, are drawn by a video element. Below these checks, a video is one on Cloudinary.
  const { type, thumbnails } = field;
  if (type === 'audio') return nothing;
  if (type === 'video' && !isCloudinaryUrl(item)) return renderFilm(item);
  const picture = stitch ?? item;
  if (isLocal(picture)) {
    if (isUnseen(field, picture)) {
      return html`
        <span class="picture unseen">
          <zux-icon name="photo"></zux-icon>
          ${translateKey('PHOTOSHOWNLATER')}
        </span>
      `;
    }
    // As long as there is no copy, an empty waiting element is drawn in its place.
    const copy = thumbnails.of(picture);
    return copy
      ? html`
          <img class="picture" src=${copy} alt="" decoding="async" draggable="false" />
        `
      : html`
          <span class="picture waiting"></span>
        `;
  }
  const src = type === 'video' ? videoPosterUrl(picture as string) : (picture as string);
  return html`
    <zux-img class="picture no-radius" type="background" src=${src}></zux-img>
  `;
}

/** The layer over a photo: recognised products, and what somebody has drawn. */
export function renderLayer({ layers }: ZuxFormCapture, entry: Photo['entry']) {
  // Without drawings, or while layers has no picture for local ones yet, the source is falsy and
  // no layer is drawn. Drawings that aren't local get their address from securedDocumentUrl.
  const { drawings } = editsOf(entry);
  const src = drawings && (isLocal(drawings) ? layers.of(drawings) : securedDocumentUrl(drawings));
  return src
    ? html`
        <img class="picture layer" src=${src} alt="" decoding="async" draggable="false" />
      `
    : nothing;
}

/**
 * The fragment #t=0.1 makes the browser seek to a tenth of a second, so that a frame can appear
 * although only metadata is preloaded and nothing plays.
 */
const renderFilm = (item: CaptureItem) => html`
  <video class="picture" src="${pageAddress(item)}#t=0.1" preload="metadata" muted playsinline></video>
`;

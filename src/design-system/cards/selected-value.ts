/** A value that somebody has chosen, as a tag that can be taken away or only be read. */
import { rulesOf } from '@contract/collections';
import { type TemplateResult, html, nothing } from 'lit';
import '../foundation/components/zux-icon';
import { isImageFile } from '@helpers/file-types';
import { compactList, isEmptyValue } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { currentLanguageCode } from '@helpers/texts';
import '../widgets/zux-avatar';
import type { AvatarUser } from '../widgets/zux-avatar';
import '../widgets/zux-tag';
import { type CustomModel, customModelTitle } from './entries/custom-model-entry';
import { type AnyRecord, fallbackText, iconOf, pictureOf } from './entries/record-parts';
import { roleTitle } from './entries/session-titles';

/**
 * The item has no fixed shape: it may be a record, a plain text, an array or null, and entityType
 * decides how it is read.
 */
export interface ChosenValue {
  item: unknown;
  entityType?: string;
  customModel?: CustomModel | null;
  /** Set for the display type "card-tag-single", where only one value can be chosen: the value is a text without a ground. */
  isSingle: boolean;
  readonly: boolean;
  clearable: boolean;
  useTranslate: boolean;
  /** Shows a text even for values that have a picture. */
  forceText: boolean;
  /** The field of the record whose value is shown. */
  fieldName?: string;
  /**
   * Reaches only the read-only tag, where it takes the place of the default ground; a tag that can
   * be changed ignores it.
   */
  color?: string;
  isSmall: boolean;
  /** The value was chosen in a picker, not in a list of values. */
  isPicked: boolean;
  /**
   * Called when the tag reports that it was closed, after that event has been kept from the
   * elements further out.
   */
  remove: () => void;
}

/**
 * Tries a picture first and falls back to text. The text is worked out only when forceText is set
 * or renderFace has nothing to draw.
 */
export function renderSelectedValue(value: ChosenValue): TemplateResult {
  return (!value.forceText && renderFace(value)) || renderText(value, textOfChosen(value));
}

/**
 * Returns undefined for a value without a face, which sends renderSelectedValue on to the text.
 * That covers a single person, a file that is no image and the types not named here.
 */
function renderFace({ item, entityType, isSingle, readonly }: ChosenValue): TemplateResult | undefined {
  const record = (item ?? {}) as AnyRecord;
  const avatar = (size: string, address: string | undefined, user?: AvatarUser) => html`
    <zux-avatar size=${size} frame=${user ? 'circle' : 'square'} .user=${user} .imgSrc=${address}></zux-avatar>
  `;
  switch (entityType) {
    case 'users':
    case 'user':
      if (isSingle) return undefined;
      if (!readonly) return avatar('small', undefined, record);
      return html`
        <div class="person">${avatar('medium', undefined, record)} ${userDisplayName(record)}</div>
      `;
    case 'unsplash':
      return avatar('medium', pictureOf(record['value']));
    case 'files':
      return isImageFile(record['_downloadURL'] as string) ? avatar('medium', pictureOf(record['_downloadURL'])) : undefined;
    default:
      return undefined;
  }
}

function textOfChosen({ item, entityType = '', customModel, fieldName, useTranslate }: ChosenValue): string {
  // A plain text or null is read as an empty record, so the lookups below find nothing instead of
  // failing and the fallback gets the item itself.
  const record = (item !== null && typeof item === 'object' ? item : {}) as AnyRecord;
  // A named field wins over the rule of the type, except for files, which keep their own title
  // field.
  const text = fieldName && entityType !== 'files' ? record[fieldName] : knownText(item, record, entityType, customModel);
  // An empty result falls back to the whole item and an object to a text made from that object; a
  // number such as 12 becomes "12".
  const shown = isEmptyValue(text) ? fallbackText(item) : typeof text === 'object' ? fallbackText(text) : String(text);
  // Stored keys are looked up in capitals when useTranslate is set, so the change of case has to
  // come before the translation.
  return translateStoredText(useTranslate ? shown.toUpperCase() : shown);
}

function knownText(item: unknown, record: AnyRecord, entityType: string, customModel: CustomModel | null | undefined): unknown {
  switch (entityType) {
    case 'users':
    case 'user':
      return userDisplayName(record);
    case 'tag':
      // A tag may be an array whose first part is its name: ['red', 'x'] gives "red". Any other
      // shape gives undefined and leaves the text to the fallback.
      return Array.isArray(item) ? (item as unknown[])[0] : typeof item === 'string' ? item : undefined;
    case 'aclRole':
      return roleTitle(record);
    case 'translations':
      // An empty translation counts as missing here, so the text moves on to the value and then to
      // the key.
      return record[currentLanguageCode()] || record['value'] || record['key'];
    case 'currencies':
      // With code "EUR" and symbol "€" this gives "EUR - €"; a currency field goes before code.
      return compactList([record['currency'] ?? record['code'], record['symbol']]).join(' - ');
    default: {
      const field = entityType === 'mediacapturedevices' ? 'label' : rulesOf(entityType)?.titleField;
      // The custom model is asked only when the type has no title field of its own.
      return field ? record[field] : customModel && customModelTitle(record, customModel);
    }
  }
}

function renderText(value: ChosenValue, text: string): TemplateResult {
  const { item, entityType, readonly, clearable, color, isSingle, remove } = value;
  if (readonly && entityType === 'googlemaps') {
    return html`
      <span dir="auto">${text}</span>
    `;
  }
  const size = value.isSmall ? 'small' : 'medium';
  if (!readonly) {
    return html`
      <zux-tag
        class="overflowable ${value.isPicked ? 'autocomplete-selected' : ''}"
        color=${isSingle ? nothing : 'app-color'}
        size=${size}
        ?closable=${clearable}
        @closed=${(event: Event) => {
          event.stopPropagation();
          remove();
        }}
      >
        <span dir="auto">${text}</span>
      </zux-tag>
    `;
  }
  // The item can be null or a plain text here; both lead to a lookup without an icon.
  const icon = iconOf((item as AnyRecord | null)?.['icon']);
  return html`
    <zux-tag
      class="readonly ${icon ? 'custom-icon' : ''}"
      color=${color ? nothing : 'stable-light-to-light-10'}
      .customColor=${color}
      size=${size}
    >
      ${
        icon
          ? html`
              <zux-icon slot="start" name=${icon} color="light" size="small"></zux-icon>
            `
          : nothing
      }
      <span dir="auto">${text}</span>
    </zux-tag>
  `;
}

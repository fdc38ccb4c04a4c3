/** What nearly every record has: a name, a picture, somebody's icon for it. */
import { isRecordId } from '../../foundation/helpers/ids';
import { compactList } from '../../foundation/helpers/objects';
import { translateStoredText } from '../../foundation/helpers/text';
import { translateKey } from '../../foundation/helpers/texts';
import { asTyped } from '../../widgets/render-tag';

export type AnyRecord = Record<string, unknown>;
export type MaybeText = string | null;

/** A file as records hold it, or its address. */
export type StoredPicture = { _downloadURL?: string | null } | string | null | undefined;

/** What a record is called when nothing better is known. */
export function fallbackText(item: unknown): string {
  if (typeof item === 'string' || typeof item === 'number') return String(item);
  const { title, name, _id } = (item ?? {}) as AnyRecord;
  return textOf(title) || textOf(name) || (isRecordId(_id) ? translateKey('WITHOUTTITLE') : textOf(_id));
}

/** Texts of a record may be anything that somebody imported. */
export const textOf = (value: unknown): string => {
  if (typeof value === 'number') return String(value);
  return typeof value === 'string' ? translateStoredText(value) : '';
};

/** Where a picture can come from. */
const PICTURE_ADDRESS = /^(https?:|data:image\/|blob:|file:|\.{0,2}\/)/i;

/** The first of several that is a picture. */
export function pictureOf(...candidates: unknown[]): string | undefined {
  for (const candidate of candidates) {
    const address = typeof candidate === 'string' ? candidate : (candidate as AnyRecord | null | undefined)?.['_downloadURL'];
    if (typeof address === 'string' && PICTURE_ADDRESS.test(address)) return address;
  }
  return undefined;
}

/** Icons have names; stored ones may carry an old prefix. */
export const iconOf = (icon: unknown): string | undefined =>
  typeof icon === 'string' && /^[\w-]+$/.test(icon) ? icon.replace(/^z[uv]-/, '') : undefined;

/** Lines that people typed; empty ones are left out. */
export const linesOf = (...texts: unknown[]) => compactList(texts.map(textOf)).map(asTyped);

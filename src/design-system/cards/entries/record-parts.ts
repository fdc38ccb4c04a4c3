/** Reads what nearly every record has: a name, a picture, an icon. */
import { isRecordId } from '@helpers/ids';
import { isAppOffline, readSession } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { asTyped } from '../../widgets/render-tag';

export type AnyRecord = Record<string, unknown>;
export type MaybeText = string | null;

/** A file as records hold it, or its address. */
export type StoredPicture = { _downloadURL?: string | null } | string | null | undefined;

/** The name of a record: its title or its name, or a text for records without either. */
export function fallbackText(item: unknown): string {
  if (typeof item === 'string' || typeof item === 'number') return String(item);
  const { title, name, _id } = (item ?? {}) as AnyRecord;
  return textOf(title) || textOf(name) || (isRecordId(_id) ? translateKey('WITHOUTTITLE') : textOf(_id));
}

interface Written {
  user?: Parameters<typeof userDisplayName>[0];
  userRef?: string | null;
}

/**
 * The name of whoever has written something. What still waits on this device has no author beside it, and without a network the
 * device may lack colleagues who are still there.
 */
export function authorName({ user, userRef }: Written): string {
  const session = readSession<{ userId?: string; user?: Written['user'] }>();
  const own = userRef && userRef === session?.userId ? session.user : null;
  return userDisplayName(user ?? own) || (isAppOffline() ? '' : translateKey('USERDEACTIVATED'));
}

/** Imported records may hold anything in the place of a text; only texts and numbers are shown. */
export const textOf = (value: unknown): string => {
  if (typeof value === 'number') return String(value);
  return typeof value === 'string' ? translateStoredText(value) : '';
};

/** How the address of a picture begins. */
const PICTURE_ADDRESS = /^(https?:|data:image\/|blob:|file:|\.{0,2}\/)/i;

/** The address of the first candidate that is a picture. */
export function pictureOf(...candidates: unknown[]): string | undefined {
  for (const candidate of candidates) {
    const address = typeof candidate === 'string' ? candidate : (candidate as AnyRecord | null | undefined)?.['_downloadURL'];
    if (typeof address === 'string' && PICTURE_ADDRESS.test(address)) return address;
  }
  return undefined;
}

/** The name of an icon; stored names may begin with an old prefix. */
export const iconOf = (icon: unknown): string | undefined =>
  typeof icon === 'string' && /^[\w-]+$/.test(icon) ? icon.replace(/^z[uv]-/, '') : undefined;

/** Texts as lines that show exactly what people typed; empty ones are left out. */
export const linesOf = (...texts: unknown[]) => compactList(texts.map(textOf)).map(asTyped);

/**
 * The answer to a photo question: photos, videos or sounds, and the data that belongs to each. To keep a photo together
 * with its drawing, tags and position, all changes go through the list that `photosOf` reads and `withPhotos` writes.
 */
import type { PhotoAnnotation } from '@helpers/annotations';
import { generateUniqueId } from '@helpers/ids';
import { isEmptyValue } from '@helpers/objects';

/** An address (on the media host, on the device, or one that contains the picture itself), or a file that was chosen in a browser. */
export type CaptureItem = string | File;
export type CaptureValue = CaptureItem | readonly CaptureItem[] | null | undefined;
export type Position = readonly [longitude: number, latitude: number];

/** Data that people and image recognition have added to a photo. */
export interface PhotoEntry {
  /** A transparent picture that lies over the photo. */
  drawings?: string | null;
  annotations?: readonly PhotoAnnotation[] | null;
  /** A picture that was joined from several photos, and is shown instead of this one. */
  stitch?: string | null;
  stitchMode?: boolean | null;
  tags?: readonly string[] | null;
  animated?: boolean;
}
/** In an answer with several photos, the data of each is stored under the photo's index. */
export interface CaptureExtraData extends PhotoEntry {
  _geoloc?: Position | readonly (Position | null)[] | null;
  /** The distance from the place where the form was filled in, in kilometres. Added by the form. */
  distance?: number | readonly (number | null)[] | null;
  imageRecognitionResults?: readonly object[] | null;
  priceRecognitionResults?: unknown;
  [index: number]: PhotoEntry | undefined;
}

export interface CaptureAnswer {
  multiple: boolean;
  value?: CaptureValue;
  extraData?: CaptureExtraData | null;
  /** The ids of the photos, in the same order. */
  ids?: readonly string[];
}

export interface Photo {
  /**
   * Stays the same as long as the field exists. Addresses can't be used for that: two photos may have the same one, and it
   * changes when a photo is uploaded.
   */
  id: string;
  item: CaptureItem;
  entry: PhotoEntry;
  position?: Position | null;
  distance?: number | null;
}

const EDITS = ['drawings', 'annotations', 'stitch', 'stitchMode'] as const;
const ENTRY = [...EDITS, 'tags', 'animated'] as const;
const RESULTS = ['imageRecognitionResults', 'priceRecognitionResults'] as const;

export const itemsOf = (value: CaptureValue): CaptureItem[] =>
  Array.isArray(value) ? (value as CaptureItem[]) : [value as CaptureItem];

export function photosOf({ multiple, value, extraData, ids = [] }: CaptureAnswer): Photo[] {
  const extra = extraData ?? {};
  const items = itemsOf(value);
  const photos = multiple
    ? items.map((item, index) => ({
        id: ids[index] ?? String(index),
        item,
        entry: extra[index] ?? {},
        position: (extra._geoloc as Position[] | undefined)?.[index],
        distance: (extra.distance as number[] | undefined)?.[index],
      }))
    : [
        {
          id: ids[0] ?? '0',
          item: items[0] as CaptureItem,
          entry: pick(extra, ENTRY),
          position: extra._geoloc as Position | undefined,
          distance: extra.distance as number | undefined,
        },
      ];
  return photos.filter(({ item }) => item);
}

/** Finds the ids for a list that was set from outside: photos are recognised by their former address, or else by their place. */
export function recogniseIds(items: readonly CaptureItem[], before: readonly Pick<Photo, 'id' | 'item'>[]): string[] {
  const free = new Map(before.map(({ id }) => [id, true]));
  const take = (photo: Pick<Photo, 'id'> | undefined): string | undefined =>
    photo && free.delete(photo.id) ? photo.id : undefined;
  const isAt = (item: CaptureItem, index: number): boolean => before[index]?.item === item;
  const ids = items.map((item, index) => (isAt(item, index) ? take(before[index]) : undefined));
  items.forEach((item, index) => (ids[index] ??= take(before.find((photo) => photo.item === item && free.has(photo.id)))));
  return ids.map((id, index) => id ?? take(before[index]) ?? generateUniqueId());
}

/** A copy of the answer with these photos. */
export function withPhotos(answer: CaptureAnswer, photos: readonly Photo[]): CaptureAnswer & { extraData: CaptureExtraData } {
  const { multiple } = answer;
  const ids = photos.map(({ id }) => id);
  const before = answer.extraData ?? {};
  if (!multiple) {
    const [photo] = photos;
    const extraData = { ...before, ...(photo && pick(photo.entry, ENTRY)) };
    // The caller adds this data to what is stored already, so removed data must be overwritten with null.
    for (const name of ENTRY) if (name in before && !(name in (photo?.entry ?? {}))) Object.assign(extraData, { [name]: null });
    place(extraData, '_geoloc', photo?.position);
    place(extraData, 'distance', photo?.distance);
    return { multiple, value: photo?.item ?? null, extraData, ids };
  }
  const named = Object.entries(before).filter(([key]) => !/^\d+$/.test(key));
  const entries = photos.flatMap(({ entry }, index) => (isEmptyValue(entry) ? [] : [[index, entry]]));
  const extraData = Object.fromEntries([...named, ...entries]) as CaptureExtraData;
  const hasAny = (values: readonly unknown[]): boolean => values.some((value) => value !== null);
  const positions = photos.map(({ position }) => position ?? null);
  const distances = photos.map(({ distance }) => distance ?? null);
  place(extraData, '_geoloc', hasAny(positions) ? positions : undefined);
  place(extraData, 'distance', hasAny(distances) ? distances : undefined);
  return { multiple, value: photos.map(({ item }) => item), extraData, ids };
}

function place<Name extends '_geoloc' | 'distance'>(extra: CaptureExtraData, name: Name, value: CaptureExtraData[Name]): void {
  if (value !== undefined || name in extra) extra[name] = value ?? null;
}

export interface NewPhoto {
  item: CaptureItem;
  tags?: readonly string[];
}

/** How many photos can be added. With `max` 0 there is no limit. */
export const roomFor = (answer: CaptureAnswer, max = 0): number =>
  max > 0 ? Math.max(max - photosOf(answer).length, 0) : Infinity;

/** Adds photos at the end. With `index`, the first one replaces the photo there. */
export function takePhotos(answer: CaptureAnswer, added: readonly NewPhoto[], index?: number) {
  const photos = photosOf(answer);
  const taken = added.map(({ item, tags }): Photo => ({
    id: generateUniqueId(),
    item: storedItem(item),
    entry: tags?.length ? { tags } : {},
  }));
  const place = answer.multiple ? (index ?? photos.length) : 0;
  if (!photos[place]) return withPhotos(answer, answer.multiple ? [...photos, ...taken] : taken.slice(0, 1));
  return withPhotos(withoutResults(answer), photos.with(place, taken[0] ?? photos[place]));
}

export function removePhotos(answer: CaptureAnswer, indexes: readonly number[]) {
  const left = photosOf(answer).filter((_, index) => !indexes.includes(index));
  return withPhotos(withoutResults(answer), left);
}

/** Changes the data of a photo, which is found by its id as it may have moved. If it was removed, nothing changes. */
export function changePhoto(answer: CaptureAnswer, id: string | undefined, change: Partial<Photo>) {
  return withPhotos(
    answer,
    photosOf(answer).map((photo) => (photo.id === id ? { ...photo, ...change } : photo)),
  );
}

/** Removes the results of image recognition, which belong to the photos before a change. */
export function withoutResults(answer: CaptureAnswer): CaptureAnswer {
  const extraData = { ...answer.extraData };
  for (const name of RESULTS) if (name in extraData) extraData[name] = null;
  return { ...answer, extraData };
}

/** Whether somebody has drawn or written on the photo. */
export const isEdited = ({ drawings, annotations }: PhotoEntry): boolean => Boolean(drawings) || !isEmptyValue(annotations);

/** The layer over the photo. Where recognition has joined several photos, its drawing is the new picture itself and no layer. */
export const editsOf = ({ stitch, drawings, annotations }: PhotoEntry) => ({
  drawings: drawings === stitch ? undefined : drawings,
  annotations: [...(annotations ?? [])],
});

/** Removes the query from an address, as it may contain a token. Pictures within an address have none. */
const storedItem = (item: CaptureItem): CaptureItem =>
  typeof item === 'string' && !/^(data|blob):/.test(item) ? item.replace(/(?<=.)\?.*$/s, '') : item;

function pick(source: PhotoEntry, names: readonly (keyof PhotoEntry)[]): PhotoEntry {
  return Object.fromEntries(names.filter((name) => name in source).map((name) => [name, source[name]]));
}

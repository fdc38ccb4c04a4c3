/** Turns the results of image recognition into answers to other fields, rows of a table, and drawings on the photos. */
import { roundTo } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { type CaptureAnswer, type CaptureExtraData, photosOf, withPhotos } from './photo-answer';

export interface KpiKey {
  name: string;
  hideMobile?: boolean;
}

export interface KpiPair {
  key: string;
  value: unknown;
}

export interface ResultRow {
  key: string;
  title: string;
  color: string;
  value: unknown;
  rawValue: unknown;
  hidden: boolean;
}

/** Results by their names, and a drawing for each photo. */
export interface RecognitionResults {
  markup_image?: string | string[];
  hiddenFields?: string[];
  /** No product was recognised. The results are not used then, as they would say that the shelf is empty. */
  isEmpty?: boolean;
  [key: string]: unknown;
}

export function readResults(results: RecognitionResults, kpiKeys: readonly KpiKey[]): { pairs: KpiPair[]; rows: ResultRow[] } {
  const values = new Map(Object.entries(results).map(([key, value]) => [key.toLowerCase(), value]));
  const hidden = new Set(results.hiddenFields?.map((key) => key.toLowerCase()));
  const found = kpiKeys
    .map(({ name, hideMobile }) => ({ name, key: name.toLowerCase(), hideMobile }))
    .filter(({ key }) => values.has(key))
    .map(({ name, key, hideMobile }) => {
      const rawValue = values.get(key);
      const value = typeof rawValue === 'number' ? roundTo(rawValue, 2) : rawValue;
      const isAnswer = typeof value === 'boolean';
      return {
        pair: { key: name, value },
        row: {
          key,
          title: translateKey(key.toUpperCase()),
          color: isAnswer ? (value ? 'app-color' : 'danger') : 'dark',
          value: isAnswer ? translateKey(String(value)) : value,
          rawValue,
          hidden: hidden.has(key) || Boolean(hideMobile),
        },
      };
    });
  return { pairs: found.map(({ pair }) => pair), rows: found.map(({ row }) => row) };
}

/** Adds the drawings to their photos; photos without one stay unchanged. */
export function withMarkup(answer: CaptureAnswer, markup: RecognitionResults['markup_image'], isStitch = false): CaptureAnswer {
  const drawings = markup ? [markup].flat() : [];
  const photos = photosOf(answer).map((photo, index) => {
    if (!drawings[index]) return photo;
    const stitched = answer.multiple ? { stitchMode: isStitch, ...(isStitch && { stitch: drawings[index] }) } : {};
    return { ...photo, entry: { ...photo.entry, drawings: drawings[index], ...stitched } };
  });
  return withPhotos(answer, photos);
}

/** The rows of results that are stored with the answer. */
export const storedRows = (extraData?: CaptureExtraData | null): ResultRow[] =>
  (extraData?.imageRecognitionResults as ResultRow[] | null | undefined) ?? [];

/**
 * Reads what was drawn and written on a photo. It is stored under several names: forms write `edit` and `texts` beside the
 * answer, viewers `drawings` and `annotations`, and older records have names of their own.
 */
import { isEmptyValue } from './objects';

const DRAWINGS = ['drawings', 'svgData', 'annotatedImgSrc', 'edit'] as const;
const ANNOTATIONS = ['annotations', 'texts'] as const;

export interface StoredNotes<Drawing = unknown, Annotations = unknown> {
  drawings?: Drawing;
  svgData?: Drawing;
  annotatedImgSrc?: Drawing;
  edit?: Drawing;
  annotations?: Annotations;
  texts?: Annotations;
}

export const storedNotes = <Drawing, Annotations>(record: StoredNotes<Drawing, Annotations> | null | undefined) => ({
  drawings: DRAWINGS.map((name) => record?.[name]).find(Boolean),
  annotations: ANNOTATIONS.map((name) => record?.[name]).find(Boolean),
});

/** Whether somebody has drawn or written something on a photo. */
export const isAnnotated = (photo: unknown): boolean =>
  [...DRAWINGS, ...ANNOTATIONS].some((name) => !isEmptyValue((photo as StoredNotes | undefined)?.[name]));

/** Removes all notes, before new ones are stored: old ones under another name would otherwise come back one day. */
export function withoutNotes<Stored extends object>(record: Stored): Omit<Stored, keyof StoredNotes> {
  const names: readonly string[] = [...DRAWINGS, ...ANNOTATIONS];
  return Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name))) as Omit<Stored, keyof StoredNotes>;
}

/**
 * Remembers for which question a photo is being taken. The system may end the app while the camera is open: then the
 * question gets its photo when its form is opened again.
 */
import { keyValueStore } from '@core/platform/key-value-store';
import { once } from '@helpers/async';
import { generateUniqueId } from '@helpers/ids';
import type { CaptureItem } from './photo-answer';

export interface CapturePlace {
  /** The id of the record that the form fills in. */
  form: string;
  field: string;
  index?: number;
}

interface Note extends CapturePlace {
  start: string;
  /** Photos that were taken, but are not yet part of the answer. */
  items: CaptureItem[];
}

const KEY = 'capture.open';
/** Changes with each start of the client. */
const start = generateUniqueId();
const readLeft = once(() => keyValueStore.get<Note>(KEY));
let isTaken = false;

export const noteCapture = (place: CapturePlace, items: readonly CaptureItem[] = []): Promise<void> =>
  // Photos can be taken without the browser's database, too.
  keyValueStore.set(KEY, { ...place, start, items: [...items] }).catch(() => undefined);

export const endCapture = (): Promise<void> => keyValueStore.remove(KEY).catch(() => undefined);

/** Gives a question the photos from before the last start of the client; only once. */
export async function resumeCapture(form: string, field: string): Promise<Note | undefined> {
  const note = isTaken ? null : await readLeft().catch(() => null);
  if (!note || note.start === start || note.form !== form || note.field !== field) return undefined;
  isTaken = true;
  // Photos are noted until they are in the answer. An interrupted camera is reported only once.
  if (!note.items.length) void endCapture();
  return note;
}

/**
 * Where a photo belongs while the camera is open or the photo is still being worked on. The system may end the app
 * meanwhile: then the question finds its photo when its form is opened again.
 */
import { keyValueStore } from '@core/platform/key-value-store';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { CaptureItem } from './photo-answer';

export interface CapturePlace {
  /** The record that the form fills in. */
  form: string;
  field: string;
  index?: number;
}

interface Note extends CapturePlace {
  start: string;
  /** What has been taken, but not yet stored. */
  items: CaptureItem[];
}

const KEY = 'capture.open';
/** Names this start of the client. */
const start = generateUniqueId();
let left: Promise<Note | null> | undefined;

export const noteCapture = (place: CapturePlace, items: readonly CaptureItem[] = []): Promise<void> =>
  // Without a database photos are taken all the same.
  keyValueStore.set(KEY, { ...place, start, items: [...items] }).catch(() => undefined);

export const endCapture = (): Promise<void> => keyValueStore.remove(KEY).catch(() => undefined);

/** What an earlier start has left for the question, once. */
export async function resumeCapture(form: string, field: string): Promise<Note | undefined> {
  left ??= keyValueStore.get<Note>(KEY).catch(() => null);
  const note = await left;
  if (!note || note.start === start || note.form !== form || note.field !== field) return undefined;
  left = Promise.resolve(null);
  return note;
}

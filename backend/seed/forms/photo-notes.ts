/** What belongs to the demo's photos: where they were taken, what they show, and what managers have drawn and written on some. */
import { fileAddress } from '../../media/addresses';
import { drawingName } from '../drawings/drawing-names';
import type { Answering, FormField } from './form-fields';

/** One photo out of this many has notes. */
const NOTED = 10;
/** These photos were taken far from their store. */
const FAR = [2, 41, 87];
const REMARKS = ['Empty since Monday', 'The price is missing', 'Very good!'];

/** About a hundred metres of latitude. */
const STEP = 0.0009;

export function photoNotes(
  field: FormField,
  number: number,
  { context, store }: Pick<Answering, 'context' | 'store'>,
): Record<string, unknown> {
  const tags = field['tags'] as string[] | undefined;
  const [longitude, latitude] = store.position;
  const away = FAR.includes(number) ? 50 : ((number % 5) - 2) / 2;
  return {
    ...(tags && { tags: [tags[number % tags.length]] }),
    ...(field['saveGeoloc'] === true && { _geoloc: [longitude, latitude + away * STEP] }),
    ...(number % NOTED === 0 && {
      drawings: fileAddress(context.tenant._id, `${drawingName('pen', 'd94030', String(number))}.png`),
      annotations: [
        {
          _id: `note${number}`,
          type: 'dot',
          text: REMARKS[(number / NOTED) % REMARKS.length],
          isNewVersion: true,
          coords: { percentX: 24, percentY: 30, middleX: 27, middleY: 34 },
          styles: { backgroundColor: '#3aa76d' },
        },
      ],
    }),
  };
}

/** The notes as the question stores them: by the number of each photo, with the places in a list of their own. */
export function asExtraData(notes: Record<string, unknown>[]): object | undefined {
  const entries = notes.flatMap(({ _geoloc: _, ...entry }, index) => (Object.keys(entry).length ? [[index, entry]] : []));
  const places = notes.map(({ _geoloc }) => _geoloc ?? null);
  if (!entries.length && !places.some(Boolean)) return undefined;
  return { ...Object.fromEntries(entries), ...(places.some(Boolean) && { _geoloc: places }) };
}

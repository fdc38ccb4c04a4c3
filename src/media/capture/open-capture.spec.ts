/*
 * Checks that a note from an earlier start is handed over once, even if the first read of the
 * store fails. The three calls depend on their order, because the imported module keeps its state
 * between them.
 */
import { keyValueStore } from '@core/platform/key-value-store';
import { resumeCapture } from './open-capture';

it('gives a question its photos also when the database of the device did not open at first, and only once', async () => {
  const note = { form: 'mission', field: 'shelf', start: 'before', items: [{ file: 'photo.jpg' }] };
  // The first read rejects and later ones would all return the note, so the last undefined can't
  // come from an emptied store. It comes from the module remembering that the note was taken.
  const get = vi
    .spyOn(keyValueStore, 'get')
    .mockRejectedValueOnce(new Error('The database does not open'))
    .mockResolvedValue(note);
  // A failed read counts as no note, but must not mark the note as taken, or the next call would
  // find nothing.
  expect(await resumeCapture('mission', 'shelf')).toBeUndefined();
  expect(await resumeCapture('mission', 'shelf')).toEqual(note);
  expect(await resumeCapture('mission', 'shelf')).toBeUndefined();
  get.mockRestore();
});

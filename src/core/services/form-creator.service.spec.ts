/*
 * Runs the real service against a fake backend that answers by method and path and records the
 * calls, so the tests can check both results and requests. Each test must call `start` first,
 * since it fills the `backend` that `afterEach` stops.
 */
import { TestBed } from '@angular/core/testing';
import { type Call, FakeBackend } from '@core/data/testing/fake-backend';
import { FormCreatorService } from './form-creator.service';

describe('Forms that are stored', () => {
  let backend: FakeBackend;
  const start = (answers: Record<string, unknown> = {}) => {
    backend = new FakeBackend().start(answers);
    return TestBed.inject(FormCreatorService);
  };
  afterEach(() => backend.stop());

  it.each([
    ['not since', '2030-03-12T13:00:00Z', false],
    ['later', '2030-03-12T13:00:01Z', true],
    ['earlier', '2030-03-12T12:00:00Z', false],
    ['never, it is gone', null, false],
  ])('say whether somebody else changed them: %s', async (_, stored, expected) => {
    // A null time stands for a deleted form: the backend then finds no record at all.
    const records = stored ? [{ _id: 'form', _lmt: stored }] : [];
    // Both routes give the same records, so the result does not depend on which one the broker
    // uses.
    const forms = start({ 'GET missiondescriptions': records, 'POST missiondescriptions/query': records });
    expect(await forms.hasMissionBeenModified('missiondescriptions', 'form', new Date('2030-03-12T13:00:00Z'))).toBe(expected);
  });

  it('send their translations by the hundred, and ask for nothing when nothing is to be deleted', async () => {
    const forms = start({ 'POST translations': ({ body }: Call) => body });
    await forms.saveAllTranslations(Array.from({ length: 250 }, (_, number) => ({ key: `KEY_${number}` })));
    expect(backend.calls.map(({ body }) => (body as unknown[]).length)).toEqual([100, 100, 50]);
    await forms.deleteAllSelectedCustomFormFields([]);
    expect(backend.calls).toHaveLength(3);
  });
});

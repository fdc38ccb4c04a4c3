/*
 * Pins down the rules behind the record helpers: what counts as empty, how copies and comparisons
 * treat files, dates and cycles, and which changes are told.
 */
import { changedValues, compactList, deepCopy, isDeepEqual, isEmptyValue, setAtPath } from './objects';

describe('records', () => {
  it('calls nothing, "", [] and {} empty, but no value', () => {
    expect([null, undefined, '', [], {}].every(isEmptyValue)).toBe(true);
    expect([0, false, new Date(), new File([], 'a'), ' '].some(isEmptyValue)).toBe(false);
    expect(compactList([0, null, false, '', 'a'])).toEqual([0, false, 'a']);
  });

  it('copies deeply, also what refers to itself, and compares by content', () => {
    const file = new File([], 'a');
    const record: Record<string, unknown> = { list: [{ date: new Date(5) }], file, gone: undefined };
    // The cycle ends because deepCopy notes a copy before it fills in the members.
    record['self'] = record;
    const copy = deepCopy(record);
    expect([copy['self'] === copy, copy['file'] === file, copy['list'] === record['list']]).toEqual([true, true, false]);
    expect(isDeepEqual(copy['list'], [{ date: new Date(5), more: undefined }])).toBe(true);
    expect(isDeepEqual({ a: [1, 2] }, { a: [2, 1] })).toBe(false);
  });

  it('writes at paths, but never into the prototype', () => {
    const record: Record<string, unknown> = {};
    // The digits in the step "0" make the missing "answers" a list; another name would make it a
    // record.
    setAtPath(record, 'answers.0.value', 5);
    setAtPath(record, '__proto__.hit', 5);
    expect(record).toEqual({ answers: [{ value: 5 }] });
    expect(({} as { hit?: number }).hit).toBeUndefined();
  });
});

it('tells what was emptied as empty, and nothing of what is as empty as before', () => {
  const before = { title: 'Audit', scoring: [{ title: 'Score' }], text: 'What for' };
  const now: Record<string, unknown> = { title: 'Audit', scoring: [], languages: [] };
  const members = ['title', 'scoring', 'text', 'languages', 'workflow'];
  // The missing text becomes null, while languages ([] against nothing) and workflow (nothing
  // twice) count as unchanged.
  expect(changedValues(now, before, members)).toEqual({ scoring: [], text: null });
  // Without names, only the fields of now are compared, so the missing text goes untold.
  expect(changedValues(now, before)).toEqual({ scoring: [] });
});

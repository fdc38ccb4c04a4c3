/*
 * Runs `afterImport` once for each outcome of an upload and checks what it answers, what the user
 * is told and that the progress toast was closed. The upload and the dialogs are stubbed, while
 * the flow between them is the real one.
 */
import { TestBed } from '@angular/core/testing';
import { JobFailed } from '@core/data/long-running-jobs';
import { DialogService } from '@core/ui/dialog.service';
import { setTranslations } from '@helpers/texts';
import { MappingService } from '@forms/exchange/mapping.service';
import { ImportFlows } from './import.flows';

/**
 * Row 7 stands before row 3, so the expected text also proves the sorting. The semicolon in the
 * second message becomes a line break.
 */
const rows = [
  { row_number: 7, message: 'Late' },
  { row_number: 3, message: 'Bad <b>;worse' },
];
const lines = 'L3: Bad <b>\nworse\nL7: Late';
/**
 * The error travels as JSON text, because the flow parses only rejections that are strings.
 */
const refused = (error: object): Promise<never> => Promise.reject(JSON.stringify({ error }));

// prettier-ignore
it.each<[string, () => Promise<unknown>, string | undefined, boolean, string?]>([
  ['nothing, when all is well', () => Promise.resolve([]), undefined, true],
  ['the refused rows in their order', () => Promise.resolve(rows), `IMPORTPARTLY\n${lines}`, true],
  ['that no row was stored', () => Promise.resolve([...rows, { row_number: 4, message: 'Late' }]), 'IMPORTNOTHING\nL3: Bad <b>\nworse\nL4: Late\nL7: Late', false],
  ['which column a sheet cannot do without', () => Promise.resolve([{ row_number: 1, message: 'IMPORTNOCOLUMN' }]), 'IMPORTNOTHING\nL1: IMPORTNOCOLUMN', false],
  ['where the refused rows are', () => Promise.resolve('https://a.test/r.csv'), 'See https://a.test/r.csv', true],
  ['the same when all were refused', () => Promise.reject('https://a.test/r.csv'), 'See https://a.test/r.csv', false],
  ['the rows for which a file was refused', () => refused({ name: 'Bad', errors: rows }), lines, false],
  ['the reason of the server', () => refused({ name: 'Forbidden', message: 'Not yours' }), 'Not yours', false],
  ['what the job has reported', () => Promise.reject(new JobFailed('Locked <i>')), 'Locked <i>', false],
  ['that nothing arrived', () => Promise.reject(new ProgressEvent('error')), 'MAPPINGNOTAVAILABLE', false],
  ['new people how they get in', () => Promise.resolve([]), 'IMPORTPEOPLE', true, 'user'],
])('An import tells %s', async (_, upload, text, isTaken, collectionName = 'locations') => {
  // The other expected texts are the bare keys, such as IMPORTPARTLY.
  setTranslations({ ERRORMAPPINGLINK: 'See %{link}' });
  const dismiss = vi.fn();
  const alert = vi.fn();
  // The total is 3 in each case: two refused rows leave one stored, while a third refused row
  // leaves none and turns the answer to false.
  TestBed.configureTestingModule({
    providers: [
      { provide: MappingService, useValue: { getTotal: () => Promise.resolve(3), upload } },
      { provide: DialogService, useValue: { createToast: () => Promise.resolve({ dismiss }), alert } },
    ],
  });
  expect(await TestBed.inject(ImportFlows).afterImport({ data: {}, collectionName })).toBe(isTaken);
  // An alert takes one text or a list of lines, and `flat` brings both to one form. Without an
  // expected text, no alert may appear at all.
  expect(alert.mock.calls.map(([, message]) => [message].flat().join('\n'))).toEqual(text ? [text] : []);
  // This holds for failed uploads too, as the toast is dismissed in a `finally`.
  expect(dismiss).toHaveBeenCalledOnce();
});

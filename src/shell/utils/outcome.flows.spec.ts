/*
 * Checks which text `OutcomeFlows` puts into its alert for different failures. Each row of the
 * table names a method, a failure and the expected text; a spy replaces the dialog, so the
 * arguments of `alert` are the result. The last test covers code that did not load, which ends in
 * a document event instead of an alert.
 */
import { TestBed } from '@angular/core/testing';
import { DialogService } from '@core/ui/dialog.service';
import { setTranslations } from '@helpers/texts';
import { OutcomeFlows } from './outcome.flows';

/**
 * The backend's error sits two `error` levels deep, where `serverErrorOf` reads it.
 */
const from = (error: object) => ({ message: 'Http failure', error: { error } });
const inUse = { key: 'INUSE', params: { name: 'Lyon' } };

it.each([
  ['showGenericError', from({ name: 'HASCHILD', parent: 'Lyon', child: '<b>', message: 'no' }), 'Lyon has <b>'],
  ['showGenericError', from({ name: 'Odd', message: 'Full <img>' }), 'Full <img>'],
  ['showGenericError', from({ name: 'Odd' }), 'Odd'],
  ['showGenericError', from({ name: 'Odd', message: '%UNKNOWN_ERROR%' }), 'Unknown'],
  ['showGenericError', null, 'Unknown'],
  ['showGenericError', { status: 0, error: new ProgressEvent('error') }, 'No connection'],
  ['showGenericArchivingError', from({ errors: [inUse, inUse] }), 'Lyon is in use\nLyon is in use'],
  ['showGenericArchivingError', from({ details: inUse }), 'Lyon is in use'],
  ['showGenericArchivingError', from({ message: 'no' }), 'no'],
] as const)('%s says why of %j', async (flow, failure, text) => {
  // `Odd` has no text here, so its rows fall back to the message, then to the name.
  setTranslations({
    HASCHILD: '%{parent} has %{child}',
    INUSE: '%{name} is in use',
    UNKNOWN_ERROR: 'Unknown',
    NOTSENTOFFLINE: 'No connection',
  });
  const alert = vi.spyOn(TestBed.inject(DialogService), 'alert').mockResolvedValue(true);
  await TestBed.inject(OutcomeFlows)[flow](failure);
  // The dialog gets one line per reason, and equal reasons are not merged: two `inUse` give two
  // lines.
  expect(alert).toHaveBeenCalledWith('ERROR', text.split('\n'), 'rejected', 'danger');
});

it('A part of the client that did not load is told by the shell alone', async () => {
  const alert = vi.spyOn(TestBed.inject(DialogService), 'alert').mockResolvedValue(true);
  const told = vi.fn();
  document.addEventListener('codeMissing', told, { once: true });
  await TestBed.inject(OutcomeFlows).showGenericError(new TypeError('Failed to fetch dynamically imported module: a.js'));
  expect([told.mock.calls.length, alert.mock.calls.length]).toEqual([1, 0]);
});

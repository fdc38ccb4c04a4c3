/*
 * Checks that what a user entered survives a failed save or the end of a session. The first test
 * drives the rename loop through three failures, and the other two put work into `KeptForms` over
 * a fake `KeptWork` that stores it in memory. The dialogs are fakes too, so each test answers its
 * own questions.
 */
import { TestBed } from '@angular/core/testing';
import { NoConnection } from '@core/data/failures';
import { LogService } from '@core/services/log.service';
import { DialogService } from '@core/ui/dialog.service';
import { HttpErrorResponse, provideHttpClient } from '@angular/common/http';
import { provideRouter } from '@angular/router';
import { KeptWork } from '../pages/kept-work';
import { FormThenSave } from './form-then-save';
import { KeptForms } from './kept-forms';

it('A name that could not be saved is asked for again as it was typed', async () => {
  const asked: unknown[] = [];
  const told: unknown[] = [];
  const dialog = {
    // Records the name each question starts with. The first two answers have spaces around them,
    // to show that they are trimmed; later ones return the suggestion unchanged.
    rename: async (_: string, __: string, name: string) => (asked.push(name), asked.length > 2 ? name : ' Window team '),
    alert: async (...words: unknown[]) => told.push(words[1]),
  };
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([]), { provide: DialogService, useValue: dialog }],
  });
  TestBed.inject(LogService).error = () => undefined;
  // The number of questions asked so far picks the outcome: offline, too many requests, record
  // gone, then success.
  const save = async (name: string): Promise<string> => {
    if (asked.length === 1) throw new NoConnection('channels');
    const error = { message: 'This is too much at once, and goes on in 86383 s', seconds: 86_383 };
    if (asked.length === 2) throw new HttpErrorResponse({ status: 429, error: { error } });
    if (asked.length === 3) throw Object.assign(new Error('NotFound'), { status: 404 });
    return name;
  };
  expect(await TestBed.inject(FormThenSave).rename(['GROUPCHAT', 'TITLE', 'Team'], save)).toBe('Window team');
  // Four questions for three failures: the first shows the old name, the others the trimmed one
  // that was typed.
  expect([asked, told]).toEqual([
    ['Team', 'Window team', 'Window team', 'Window team'],
    ['NOTSAVEDOFFLINE', expect.stringMatching(/GOESONAT|It goes on from /), 'RECORDISGONE'],
  ]);
});

it('What was entered for one store when the session ended waits for the form that is opened there again', async () => {
  const kept = new Map<string, object>();
  const at = (name: string) => ({ keep: async (work: object) => kept.set(name, work) });
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([]), { provide: KeptWork, useValue: { at } }],
  });
  // The third form has the same record as the first, so its work replaces that entry and two
  // remain. The reference equals the form's own data and is not kept.
  for (const notableRef of ['lyon', 'nice', 'lyon']) {
    const form = { data: { notableRef }, options: { collectionName: 'notes', title: 'NOTE' } };
    await TestBed.inject(KeptForms).placeOf(form).keep({ notableRef, text: 'The lamp flickers' });
  }
  expect([...kept.values()]).toEqual([{ text: 'The lamp flickers' }, { text: 'The lamp flickers' }]);
});

it('A list that was being changed when the session ended keeps what others have done to it since', async () => {
  // One variable stands for the whole store, whatever name is asked for.
  let kept: object | undefined;
  const place = { keep: async (work: object) => (kept = work), resume: async () => kept };
  const work = { at: () => place, names: async () => ['forms/notes/a/NOTE'] };
  TestBed.configureTestingModule({
    providers: [
      ...[provideHttpClient(), provideRouter([]), { provide: KeptWork, useValue: work }],
      { provide: DialogService, useValue: { confirm: async () => true } },
    ],
  });
  const forms = TestBed.inject(KeptForms);
  const formOf = (...tags: string[]) => ({ data: { _id: 'a', tags }, options: { collectionName: 'notes', title: 'NOTE' } });
  await forms.placeOf(formOf('old', 'kept')).keep({ _id: 'a', tags: ['kept', 'mine'], text: 'Mine' });
  await forms.tellKeptForms();
  // Against the first form, "old" was removed and "mine" added. Both changes are applied to the
  // newer list, so "hers" stays: old, kept, hers becomes kept, hers, mine.
  expect(await forms.placeOf(formOf('old', 'kept', 'hers')).resume()).toEqual({ tags: ['kept', 'hers', 'mine'], text: 'Mine' });
});

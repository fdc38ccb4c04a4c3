import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/no-connection';
import { LogService } from '@core/services/log.service';
import { DialogService } from '@core/ui/dialog.service';
import { of } from 'rxjs';
import { HttpErrorResponse, provideHttpClient } from '@angular/common/http';
import { provideRouter } from '@angular/router';
import { KeptWork } from '../pages/kept-work';
import { FormThenSave } from './form-then-save';
import { KeptForms } from './kept-forms';

it('What a colleague has changed while a form was open stays', async () => {
  let record: object = { _id: 'ada', title: 'Ada', phone: '1', location: { title: 'Lyon' } };
  const sent: object[] = [];
  const save = (_: string, changes: object) => {
    sent.push(changes);
    return of((record = { ...record, ...changes }));
  };
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([]), { provide: BrokerService, useValue: { upsert: save, patch: save } }],
  });
  const forms = TestBed.inject(FormThenSave);
  const before = { ...record, _id: 'ada' };
  record = { ...record, phone: '2' };
  const saved = await forms.saveChanges('contacts', { ...before, title: 'Ada Roux' }, before);
  expect(saved).toEqual({ ...before, title: 'Ada Roux', phone: '2' });
  expect(await forms.saveChanges('contacts', { ...before }, before)).toBe(before);
  expect(sent).toEqual([{ _id: 'ada', title: 'Ada Roux' }]);
});

it('A name that could not be saved is asked for again as it was typed', async () => {
  const asked: unknown[] = [];
  const told: unknown[] = [];
  const dialog = {
    rename: async (_: string, __: string, name: string) => (asked.push(name), asked.length > 2 ? name : ' Window team '),
    alert: async (...words: unknown[]) => told.push(words[1]),
  };
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([]), { provide: DialogService, useValue: dialog }],
  });
  TestBed.inject(LogService).error = () => undefined;
  const save = async (name: string): Promise<string> => {
    if (asked.length === 1) throw new NoConnection('channels');
    const error = { message: 'This is too much at once, and goes on in 86383 s', seconds: 86_383 };
    if (asked.length === 2) throw new HttpErrorResponse({ status: 429, error: { error } });
    return name;
  };
  expect(await TestBed.inject(FormThenSave).rename(['GROUPCHAT', 'TITLE', 'Team'], save)).toBe('Window team');
  expect([asked, told]).toEqual([
    ['Team', 'Window team', 'Window team'],
    ['NOTSAVEDOFFLINE', expect.stringMatching(/GOESONAT|It goes on from /)],
  ]);
});

it('What was entered for one store when the session ended goes to the store for which the form is opened again', async () => {
  let kept: object | undefined;
  const place = { keep: async (work: object) => (kept = work) };
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([]), { provide: KeptWork, useValue: { at: () => place } }],
  });
  const form = { data: { notableRef: 'lyon' }, options: { collectionName: 'notes', title: 'NOTE' } };
  await TestBed.inject(KeptForms)
    .placeOf(form)
    .keep({ ...form.data, text: 'The lamp flickers' });
  expect(kept).toEqual({ text: 'The lamp flickers' });
});

/*
 * Opens a record whose title is a token, closes it with a new title, and checks which languages
 * the saved change contains.
 */
import { TestBed } from '@angular/core/testing';
import { FormCreatorService } from './form-creator.service';
import { StoredTexts } from './stored-texts';
import { TranslateService } from './translate.service';

it('gives the new title of a copy to languages that still call it one, and keeps other translations', async () => {
  const stored = {
    _id: 'title',
    key: 'TITLE',
    value: 'Copy: Christmas',
    fr: 'Copy: Noël',
    de: 'Weihnachten',
    en: 'Copy: Christmas',
  };
  const patchAllLanguages = vi.fn(() => Promise.resolve());
  const getAllTranslations = () => Promise.resolve({ data: [stored] });
  TestBed.overrideProvider(FormCreatorService, { useValue: { getAllTranslations, patchAllLanguages } });
  // The mocked word makes `close` look for texts that begin with 'Copy: '. 'Copy: Noël' does and
  // is replaced; 'Weihnachten' neither does nor equals the original value, so `de` is left out of
  // the change.
  vi.spyOn(TestBed.inject(TranslateService), 'get').mockReturnValue('Copy' as string & { said: true });
  const texts = await TestBed.inject(StoredTexts).open({ title: '%TITLE%' }, ['title']);
  await texts.close({ title: 'Christmas 2026' });
  const [[change]] = patchAllLanguages.mock.calls as unknown as [[Record<string, string>[]]];
  expect(change[0]).toMatchObject({ value: 'Christmas 2026', fr: 'Christmas 2026', en: 'Christmas 2026' });
  expect(change[0]).not.toHaveProperty('de');
});

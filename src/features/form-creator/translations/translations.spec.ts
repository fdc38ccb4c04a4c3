/*
 * Runs the texts of forms, the sheet, the machine translator and the translation service against
 * small forms in memory. Opening a form swaps tokens such as %ROUND% for texts, and closing it
 * puts tokens back and returns the records, so several tests compare a form before and after that
 * round trip. Both steps change the form they are given, which is why the shared form is copied
 * before it is opened. Services that the tests do not exercise are replaced by stubs through
 * TestBed.
 */
import { TestBed } from '@angular/core/testing';
import { RequestService } from '@core/data/request.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LogService } from '@core/services/log.service';
import type { SheetRow } from '@core/services/spreadsheets';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import { CreatorDraft } from '@forms/creator/creator-draft';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import type { FormDefinition } from '@models/form-definition/definition';
import { renameTitle } from '@models/form-definition/titles';
import type { TranslationEntry } from '@models/form-definition/translations';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { Observable, throwError } from 'rxjs';
import { FormTexts, type KeptForm } from './form-texts';
import { FormTranslations } from './form-translations';
import { changesOfSheet, textSheet } from './text-sheet';
import { TextTranslator } from './text-translator';
import { renewPart } from './translated-course';
import { TranslatedForm } from './translated-work';
import { TranslationDialogs } from './translation-dialogs';

const { selectbuttons, text } = FormFieldType;
/**
 * A stored record: the `_id` marks it as stored, and `missionDescriptionRef` ties it to the form
 * whose `_id` is 'form'. The original stands twice, as `value` and under its language `en`. `more`
 * comes last and can override any of this.
 */
const entry = (key: string, value: string, fr: string, more: object = {}): TranslationEntry => ({
  _id: key.toLowerCase(),
  key,
  value,
  language: 'en',
  en: value,
  fr,
  missionDescriptionRef: 'form',
  ...more,
});

describe('The texts of a form', () => {
  // The options stand in both `values` and `opValues`, so tokens have to be exchanged in both
  // places.
  const question = (name: string, title: string, ...options: string[]) => ({
    name,
    title,
    type: selectbuttons,
    values: options,
    opValues: [options],
  });
  // This question and the next offer the same words, Yes and No, under different tokens and with
  // different French. Text alone therefore cannot tell which record an option belongs to.
  const clean = question('clean', '%IS_CLEAN%', '%YES_1%', '%NO_1%');
  const open = question('open', '%IS_OPEN%', '%YES_2%', '%NO_2%');
  // Its condition repeats the title and options of `open`, so one token stands in several places
  // of the form.
  const why = {
    name: 'why',
    title: '%WHY%',
    type: text,
    condition: [
      {
        _id: 'c',
        type: 'field',
        operator: 'in',
        values: ['%NO_2%'],
        field: { name: 'open', title: '%IS_OPEN%', type: selectbuttons, values: ['%YES_2%', '%NO_2%'] },
      },
    ],
  };
  const form: FormDefinition = {
    _id: 'form',
    title: '%ROUND%',
    baseLanguage: 'en',
    languages: ['fr'],
    slides: [{ _id: 'page', title: '%PAGE_1%', items: [clean, open, why] }],
  };
  // A function, so that each test gets fresh records: the tests edit them, and shared ones would
  // carry changes from one test to the next.
  const records = () => [
    ...[entry('ROUND', 'Round', 'Tour'), entry('PAGE_1', 'Doors', 'Portes'), entry('WHY', 'Why?', 'Pourquoi ?')],
    ...[entry('IS_CLEAN', 'Clean?', 'Propre ?'), entry('YES_1', 'Yes', 'Oui, propre'), entry('NO_1', 'No', 'Non')],
    ...[entry('IS_OPEN', 'Open?', 'Ouvert ?'), entry('YES_2', 'Yes', 'Oui, ouvert'), entry('NO_2', 'No', 'Non')],
  ];
  // Opens a copy, which leaves `form` with its tokens as the value to compare with.
  const opened = (found = records(), definition = form) => {
    const [texts, draft] = [new FormTexts(), deepCopy(definition)];
    texts.open(draft, found);
    return { texts, draft };
  };

  it('return to their own tokens, though two questions offer the same', () => {
    const { texts, draft } = opened();
    expect(draft.slides?.[0]?.items[1]).toMatchObject({ title: 'Open?', values: ['Yes', 'No'] });
    texts.close(draft);
    expect(draft).toEqual(form);
  });

  // The title typed here equals the original of IS_CLEAN, so the new record takes over its French,
  // 'Propre ?', but gets a key of its own and no `_id`.
  it('get a record when they are new, with the words for what says the same', () => {
    const { texts, draft } = opened();
    draft.slides![0]!.items[2]!.title = 'Clean?';
    const added = texts.close(draft).filter(({ _id }) => !_id);
    expect(added).toEqual([expect.objectContaining({ value: 'Clean?', fr: 'Propre ?' })]);
    expect(draft.slides![0]!.items[2]!.title).toBe(`%${added[0]?.key}%`);
  });

  it('are translated in a copied question as in its original', () => {
    const { texts, draft } = opened();
    const form = new CreatorDraft(draft);
    // Has to be set before duplicating, so that the texts can look up which question a copy came
    // from. Without it, a copied 'Yes' could belong to either question.
    texts.originals = form.originals;
    form.duplicatePage(0);
    form.duplicate(['clean']);
    const fr = texts.close(draft).flatMap((record) => (record.value === 'Yes' ? [record['fr']] : []));
    // In the order of the form: on the first page `clean`, its copy and `open`, then on the copied
    // page `clean` and `open`.
    expect(fr).toEqual(['Oui, propre', 'Oui, propre', 'Oui, ouvert', 'Oui, propre', 'Oui, ouvert']);
  });

  it('change wherever they stand, also in the conditions of others', () => {
    const { texts, draft } = opened();
    // Only NO_2 changes. The 'No' of the first question has its own record, NO_1, and must stay.
    texts.rewrite(draft, (all) =>
      Object.assign(
        all.find(({ key }) => key === 'NO_2')!,
        { value: 'Closed' },
      ),
    );
    const [first, second, third] = draft.slides![0]!.items;
    expect([first?.values, second?.values]).toEqual([
      ['Yes', 'No'],
      ['Yes', 'Closed'],
    ]);
    // The condition holds a copy of the option, not a reference to it. If it kept the old word, it
    // would no longer match any option of `open`.
    expect(third?.condition).toEqual([expect.objectContaining({ values: ['Closed'] })]);
    texts.close(draft);
    expect(draft).toEqual(form);
  });

  it('are the same after they have waited on the device, with what was changed', () => {
    const { texts, draft } = opened();
    draft.slides![0]!.items[2]!.title = 'New?';
    texts.changed.add(texts.records.find(({ key }) => key === 'NO_2')!);
    texts.removed = [entry('GONE', 'Gone', 'Parti')];
    // The trip through JSON stands for storage on the device: a Set or a shared reference would
    // not survive it, so `keep` has to return plain data.
    const kept = JSON.parse(JSON.stringify(texts.keep(deepCopy(draft)))) as KeptForm;
    const later = new FormTexts();
    const resumed = later.resume(kept);
    expect(resumed).toEqual(draft);
    expect([...later.changed, ...later.removed].map(({ key }) => key)).toEqual(['NO_2', 'GONE']);
    later.close(resumed);
    // The third question is left out, because its title 'New?' is a new text and gets a token that
    // the original form does not have.
    expect(resumed.slides?.[0]?.items.slice(0, 2)).toEqual(form.slides?.[0]?.items.slice(0, 2));
  });

  it('are named by formulas, which go on when a title is translated, rewritten or retyped', () => {
    const number = (name: string, title: string) => ({ name, title, type: FormFieldType.number });
    // 'Price' is also the beginning of 'Price per kilo', so exchanging the shorter title blindly
    // would damage the longer one.
    const total = { name: 'total', title: 'Total', type: FormFieldType.formula, formula: 'max(Price, 2) * Price per kilo' };
    const shop: FormDefinition = {
      baseLanguage: 'en',
      slides: [{ _id: 'page', items: [number('a', 'Price'), number('b', 'Price per kilo'), total] }],
    };
    const texts = new FormTexts();
    const formula = () => shop.slides![0]!.items[2]!.formula;
    // Nothing was opened before, so this makes the first records and puts their tokens into the
    // titles and the formula alike.
    texts.close(shop);
    const [price, perKilo] = shop.slides![0]!.items.map(({ title }) => title);
    expect(formula()).toBe(`max(${price}, 2) * ${perKilo}`);
    texts.rewrite(shop, (all) =>
      Object.assign(
        all.find(({ value }) => value === 'Price')!,
        { value: 'Cost' },
      ),
    );
    expect(formula()).toBe('max(Cost, 2) * Price per kilo');
    let known = 'Cost';
    // Titles as they appear while somebody types. Among them are the name of the function in the
    // formula, an empty title and the title of the other question, and none of these may spoil the
    // formula for good.
    for (const typed of ['Cos', 'm', 'ma', 'max', 'maxi', '', 'Price per kilo', 'Unit cost']) {
      shop.slides![0]!.items[0]!.title = typed;
      // `known` moves on only when `renameTitle` returns true, so the next attempt still starts
      // from the last title that was taken over.
      if (renameTitle(shop.slides, known, typed)) known = typed;
    }
    expect(formula()).toBe('max(Unit cost, 2) * Price per kilo');

    // The new title of a copy is not that of the question which the formula names.
    const copy = number('c', 'Price per kilo');
    shop.slides![0]!.items.push(copy);
    known = copy.title;
    for (const typed of ['Price per kilo ', 'Price per kilo 2']) {
      copy.title = typed;
      if (renameTitle(shop.slides, known, typed)) known = typed;
    }
    expect(formula()).toBe('max(Unit cost, 2) * Price per kilo');
  });

  // The records refer to 'form', but this form is called 'template'. Its texts must get new
  // records and tokens, with the translations copied.
  it('stay with the form that they belong to: another one gets copies', () => {
    const { texts, draft } = opened(records(), { ...form, _id: 'template' });
    const copies = texts.close(draft);
    expect(copies.every(({ _id, fr }) => !_id && fr)).toBe(true);
    expect(draft.title).not.toBe('%ROUND%');
    texts.clear();
    // The records found belong to the other form, so clearing this one must not mark them for
    // removal.
    expect(texts.removed).toEqual([]);
  });

  it('stay with a form that its author has changed while somebody translated it', () => {
    const texts = new FormTexts();
    const stored: FormDefinition = { ...deepCopy(form), slides: [{ _id: 'page', title: 'Doors', items: [clean] }] };
    const read = deepCopy(stored);
    texts.open(read, records());
    // Closes a copy, because `read` must keep its texts for the rest of the test. Records without
    // an `_id` are not stored yet, so the French given to them exists only in `texts`.
    for (const record of texts.close(deepCopy(read))) if (!record._id) record['fr'] = 'Portes';
    const part = { form: read, before: deepCopy(stored), texts };
    const later = deepCopy(stored);
    later.slides![0]!.items.push(open);
    // `renewPart` turns the tokens of the form it receives into texts, so it gets a copy and
    // `later` stays fit for comparison.
    renewPart(part, deepCopy(later), records());
    const sent = deepCopy(part.form);
    expect(texts.close(sent).find(({ value }) => value === 'Doors')).toMatchObject({ fr: 'Portes' });
    // `before` must be the newly stored form with its tokens, and the question added meanwhile
    // must be sent back unchanged.
    expect([part.before, sent.slides![0]!.items]).toEqual([later, later.slides![0]!.items]);
  });
});

it('The former default language stays a language of the form, and keeps its texts', async () => {
  const stored = vi.fn(() => Promise.resolve());
  const provided = [
    ...[LogService, TextTranslator, TranslationDialogs, DialogService, FormThenSave, TranslateService, XlsxService],
    ...[UtilsService, FormCreatorService],
  ];
  // Each service is an empty object of its own. The few methods that are needed are added to the
  // injected instances below.
  TestBed.configureTestingModule({
    providers: [FormTranslations, ...provided.map((provide) => ({ provide, useValue: {} }))],
  });
  Object.assign(TestBed.inject(FormCreatorService), { patchAllLanguages: stored });
  Object.assign(TestBed.inject(DialogService), { toast: () => Promise.resolve() });
  Object.assign(TestBed.inject(UtilsService), { syncTranslations: () => Promise.resolve() });
  const form: FormDefinition = { _id: 'form', title: '%ROUND%', baseLanguage: 'en', languages: ['fr'], slides: [] };
  const texts = new FormTexts();
  texts.open(form, [entry('ROUND', 'Round', 'Tour')]);
  const page = { changed: () => undefined, rewritten: () => undefined, storeLanguages: () => Promise.resolve([]) };
  const translations = TestBed.inject(FormTranslations);
  translations.open(new TranslatedForm(new CreatorDraft(form), texts, false, page));
  translations.chooseBase('fr');
  // The two languages change places: 'fr' becomes the base and leaves the list, and 'en' enters
  // it.
  expect([translations.languages(), form.languages]).toEqual([['en'], ['en']]);
  await translations.save({ record: texts.records[0]!, texts: { fr: 'Visite' } });
  // French is now the original, so a new French text also becomes `value`, while the English one
  // stays under `en`.
  expect(texts.records).toMatchObject([{ value: 'Visite', fr: 'Visite', en: 'Round' }]);
});

describe('A sheet of texts', () => {
  const records = [entry('A_1', 'Hello, you', 'Salut'), entry('B_1', 'Bye', 'Adieu')];
  const languages = ['en', 'fr', 'us'];
  const { columns, data } = textSheet(records, languages, 'texts');
  const heads = columns.map(({ name }) => name);
  const rows = data.map((row) => heads.map((name) => row[name])) as SheetRow[];
  // The languages are the last three columns, in the order en, fr, us, so French is the last but
  // one.
  const french = heads.length - 2;
  // `with` returns a new row, so `rows` keeps the exported texts for the other cases.
  const changed = rows.map((row, index) => (index ? row : row.with(french, 'Bonjour, toi')) as SheetRow);
  const reversed = (row: SheetRow) => row.toReversed() as SheetRow;

  // Swapped columns are found by their headings. Headings that are all '?' match nothing, so the
  // position of each column decides. The row of 'x' has neither a known id nor a known key and is
  // skipped. The empty cells for 'us' never count as changes.
  it.each<[string, SheetRow[], object]>([
    ['as it was exported', [heads, ...rows], []],
    ['with another text', [heads, ...changed], [{ record: records[0], texts: { fr: 'Bonjour, toi' } }]],
    ['with swapped columns', [heads, ...changed].map(reversed), [{ record: records[0], texts: { fr: 'Bonjour, toi' } }]],
    ['with heads of its own', [heads.map(() => '?'), ...changed], [{ record: records[0], texts: { fr: 'Bonjour, toi' } }]],
    ['with a row of another form', [heads, rows[0]!.map(() => 'x')], []],
  ])('comes back %s', (_, sheet, expected) => {
    expect(changesOfSheet(sheet, records, languages)).toEqual(expected);
  });
});

describe('The machine', () => {
  it('has eight texts at a time, goes on after a failure, and leaves alone what somebody has written', async () => {
    let [running, most] = [0, 0];
    const post = ({ body }: { body: { query: string } }) => {
      if (body.query === 'Text 7') return throwError(() => new Error('Out of order'));
      // The count rises on subscription and falls in a timer. Without that delay each request
      // would end before the next began, and `most` would never exceed 1.
      return new Observable<string>((observer) => {
        most = Math.max(most, ++running);
        setTimeout(() => {
          running--;
          observer.next(`FR ${body.query}`);
          observer.complete();
        });
      });
    };
    TestBed.configureTestingModule({ providers: [{ provide: RequestService, useValue: { post } }] });
    const texts = Array.from({ length: 100 }, (_, index) => ({ key: `T_${index}`, value: `Text ${index}` }) as TranslationEntry);
    texts[3]!['fr'] = 'Trois';
    // Equal to the original, but marked as copied for 'fr', so it counts as translated.
    Object.assign(texts[4]!, { fr: 'Text 4', copied: ['en', 'fr'] });
    // Equals the original, so it still has to be translated.
    texts[5]!['fr'] = 'Text 5';
    const progress = vi.fn();
    const { changes, failed } = await TestBed.inject(TextTranslator).translateAll({
      records: texts,
      from: 'en',
      languages: ['fr'],
      progress,
    });
    // Of 100 texts, 3 and 4 need no work, which leaves 98 jobs. Text 7 fails, so 97 changes
    // remain. Failed jobs count towards progress too, so it still ends at 98 / 98 * 100 = 100.
    expect([most, changes.length, progress.mock.lastCall]).toEqual([8, 97, [100]]);
    expect(failed).toEqual([texts[7]]);
    expect(changes[0]).toEqual({ record: texts[0], texts: { fr: 'FR Text 0' } });
  });
});

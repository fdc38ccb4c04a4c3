/*
 * Checks how the settings of a question follow each other and what hangs on them: conditions,
 * points, icons, the types and templates on offer. The simpler tests work on a draft directly,
 * taking an editor, changing the field and then calling `followSettings`. Those with several
 * questions go through FieldSection, with its other services replaced by empty objects that a test
 * fills when it needs a method. Choices are mostly changed as a series of lists, one for each
 * state while an author types, because the result depends on the states in between.
 */
import { TestBed } from '@angular/core/testing';
import { ProceduresService } from '@core/data/procedures.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { CreatorDraft } from '@forms/creator/creator-draft';
import { formState } from '@forms/rules/form-state';
import { ModelRegistry } from '@models';
import type { CustomFormField } from '@models/custom-form-field.model';
import type { FormCondition, FormField } from '@models/form-definition/definition';
import { FieldCategory } from '@models/shared/field-catalogue';
import { UtilsService } from '@shell/utils/utils.service';
import { of } from 'rxjs';
import { DefinitionStore } from './definition-store';
import { editorOf, followSettings, settingsFor } from './field-settings';
import { OpenForm } from './open-form';
import { FieldSection } from './sections/field-section';
import { TemplateSection } from './sections/template-section';

const T = FormFieldType;
const PICTURE = 'https://media.example/shelf.jpg';

/**
 * Applies changes to a field that is alone in its draft, and returns that same item after the
 * other settings have followed.
 */
function edit(field: Partial<FormField>, changes: Partial<FormField>): FormField {
  const items = [{ name: 'field', title: 'Field', category: FieldCategory.select, ...field }];
  const draft = new CreatorDraft({ slides: [{ items }] });
  // Taken from the draft and not from `items`, because `followSettings` works on what the draft
  // holds.
  const [edited] = draft.slides[0].items;
  // Has to come before the changes: the editor knows the field as it was, which is what the new
  // settings are compared with.
  const editor = editorOf(edited);
  Object.assign(edited, changes);
  followSettings(draft, editor, true);
  return edited;
}

it('shows the pictures that an author has chosen, also as choices', () => {
  expect(edit({ type: T.image }, { imagesCarousel: [PICTURE] }).image).toEqual({ _downloadURL: PICTURE });
  const known = { text: 'Full', image: PICTURE };
  // The third cell has neither text nor picture and gives no choice, so three cells become two
  // choices.
  const cells = [[{ text: 'Full', file: PICTURE }, { text: 'Empty', file: PICTURE }, { text: '' }]];
  const choice = edit({ type: T.selectimage, values: [known] as never }, { complexSelectImageValues: cells });
  expect(choice.values).toEqual([known, { text: 'Empty', image: PICTURE }]);
  // In older forms pictures may have no text. Their address is none.
  const { field: older } = editorOf({ name: 'field', type: T.selectimage, values: [{ text: '', image: PICTURE }] as never });
  // The text of the cell has to stay empty and must not be filled with the address of the picture.
  expect(older.complexSelectImageValues).toEqual([[{ text: '', file: PICTURE }]]);
});

it('gives a field of another type its icon, and one answer or several', () => {
  const field = { type: T.select, icon: 'single-choice', values: ['Yes'], multiple: false };
  expect(edit(field, { type: T.selectbuttonsmulti })).toMatchObject({ icon: 'buttons-single-choice', multiple: true });
});

// Each row holds the type that has been answered and the types still on offer, in the order of
// `offered`. That is why datetime stands before date.
it.each([
  [T.number, [T.number, T.numberpicker]],
  [T.date, [T.datetime, T.date]],
  [T.address, [T.address]],
])('offers for an answered %s only what reads its answers as they were meant', (type, expected) => {
  const field = { name: 'a', type, category: FieldCategory.text } as FormField;
  const offered = [T.text, T.number, T.numberpicker, T.datetime, T.date, T.time, T.address];
  const pages = [{ items: [{ name: 'type', values: offered.map((_id) => ({ _id })) }] }] as never;
  // The map holds the fields that already have answers, by name. With an empty map nothing narrows
  // the choice, and all seven types come back.
  const typesOf = (answered: FormField[]) => {
    // The set allows every type in the list, so that only the existing answers can take one away.
    const [page] = settingsFor(pages, [field], new Set(offered), new Map(answered.map((each) => [each.name, each])));
    return page!.items[0]!.values!.map((choice) => (choice as { _id: FormFieldType })._id);
  };
  expect([typesOf([field]), typesOf([])]).toEqual([expected, offered]);
});

describe('A choice', () => {
  /** "No" gives points, and shows another question. */
  function begin() {
    // Compares with the text "No" itself, so a renamed choice has to be renamed here too.
    const condition = { _id: 'c', type: 'field', operator: 'in', values: ['No'], field: { name: 'q', values: ['Yes', 'No'] } };
    const items = [
      { name: 'q', title: 'Tidy?', type: T.select, category: FieldCategory.select, values: ['Yes', 'No'] },
      { name: 'why', title: 'Why not', type: T.text, condition: [condition] },
    ] as FormField[];
    // Points are stored under the name of the field followed by the choice: "q" and "No" give
    // `qNo`. Renaming the choice has to move the 5 to a new key.
    const draft = new CreatorDraft({ slides: [{ items }], scoring: [{ title: 'Score', selectedFields: [items[0]!], qNo: 5 }] });
    const [field, why] = draft.slides[0].items as [FormField, FormField];
    const editor = editorOf(field);
    // Each list is one moment while the author types. The draft is followed and committed after
    // each, so that a later state builds on what the earlier one has left.
    const type = (...lists: string[][]): void =>
      lists.forEach((values) => {
        field.values = values;
        followSettings(draft, editor, true);
        draft.commit();
      });
    // Finds the points by their value, 5, and returns the keys that hold it. A key left behind by
    // a half-typed choice would show up as a second entry.
    const hangsOn = () => ({
      compared: (why.condition as FormCondition[])[0]?.values,
      points: Object.entries(draft.scoring[0] ?? {}).flatMap(([key, value]) => (key.startsWith('q') && value === 5 ? key : [])),
    });
    return { draft, editor, type, hangsOn };
  }

  // In the first row "No" shrinks to "N", disappears, and comes back as "G" and then "Gaps". The
  // shorter list in between is not a removal, because `hasLostOption` is not set, so condition and
  // points wait for the new text. In the last row the second choice equals the first for a moment,
  // and must not be mixed up with it.
  it.each([
    ['erased and written anew', [['Yes', 'N'], ['Yes'], ['Yes', 'G'], ['Yes', 'Gaps']]],
    [
      'written anew as the first one',
      [
        ['No', 'Yes'],
        ['N', 'Yes'],
        ['', 'Yes'],
        ['Gaps', 'Yes'],
      ],
    ],
    [
      'in whose place stands for a moment what another one says',
      [
        ['Yes', 'Ye'],
        ['Yes', 'Yes'],
        ['Yes', 'Yest'],
        ['Yes', 'Gaps'],
      ],
    ],
  ])('%s keeps its points and what it shows', (_, lists) => {
    const { type, hangsOn } = begin();
    type(...lists);
    expect(hangsOn()).toEqual({ compared: ['Gaps'], points: ['qGaps'] });
  });

  it('that was taken away is no longer compared with, and the form says so', () => {
    const { draft, editor, type, hangsOn } = begin();
    // Says that the shorter list is a real removal. Without it "Perhaps" would be taken for "No"
    // written anew, as in the rows above.
    editor.hasLostOption = true;
    type(['Yes'], ['Yes', 'Perhaps']);
    // The condition forgets "No", but the points stay under `qNo` and do not pass to "Perhaps".
    expect(hangsOn()).toEqual({ compared: [], points: ['qNo'] });
    expect(draft.incompleteConditions).toMatchObject([{ _id: 'c' }]);
  });
});

describe('Among several questions', () => {
  /** Other settings refer to the answers of each field, and "hours" was a choice before. */
  function open() {
    const field = (name: string, type: FormFieldType, values?: string[]) =>
      ({ name, title: name, type, category: FieldCategory.select, values }) as FormField;
    const tested = [
      field('state', T.select, ['Alpha', 'Gamma', 'Delta']),
      field('colour', T.select, ['Red', 'Blue']),
      field('hours', T.range, ['One', 'Two']),
      field('open', T.toggle, ['One', 'Two']),
    ];
    // Matched with `tested` by position, so both lists have to keep the same order. The 5 and true
    // are answers to a range and a toggle, whose old choices "One" and "Two" must not matter.
    const expected = ['Gamma', 'Blue', 5, true];
    // Gives each question a follower, such as "stateWhy", whose condition compares it with one
    // expected answer.
    const dependent = tested.map(({ name, type, values }, index) => ({
      ...field(`${name}Why`, T.text),
      condition: [
        { _id: name, type: 'field', operator: 'equals', values: [expected[index]], field: { name, title: name, type, values } },
      ],
    }));
    const draft = new CreatorDraft({ slides: [{ items: [...tested, ...dependent] as FormField[] }] });
    const services = [CustomModelsService, LogService, ProceduresService, TranslateService, DialogService, UtilsService];
    TestBed.configureTestingModule({
      providers: [OpenForm, FieldSection, ...services.map((provide) => ({ provide, useValue: {} }))],
    });
    TestBed.inject(OpenForm).draft.set(draft);
    const section = TestBed.inject(FieldSection);
    draft.follow(() => section.follow(draft));
    // Opens a question as the page does when a block is expanded, and returns the first of its
    // editors. The position is looked up each time by name.
    const expand = (name: string) => {
      const itemIndex = draft.slides[0].items.findIndex((item) => item.name === name);
      section.onBlockExpanded({ detail: { pageIndex: 0, itemIndex } } as never);
      return section.editors()[0]!;
    };
    const type = (editor: ReturnType<typeof expand>, values: string[]) => {
      editor.field.values = values;
      section.onSettingsChanged(editor);
    };
    // What the four conditions compare with, in the order of `tested`. The followers are looked up
    // anew at each call.
    const compared = () =>
      tested.map(({ name }) => (draft.fieldOf(`${name}Why`)!.condition as FormCondition[])[0]?.values as unknown[]);
    return { section, expand, type, compared };
  }

  it('a choice that is taken away empties only what is compared with it', () => {
    const { section, expand, type, compared } = open();
    const colour = expand('colour');
    // "Blue" is gone from the list, but nobody has said that it was removed, so its condition
    // keeps waiting for a new text.
    type(colour, ['Red']);
    const state = expand('state');
    // Comes before the shorter list, which is then read as a removal for "state" only.
    section.onOptionRemoved(state);
    type(state, ['Alpha', 'Delta']);
    expect(compared()).toEqual([[], ['Blue'], [5], [true]]);
    // "Green" takes the place that "Blue" left, and its condition follows. The one on "state"
    // stays empty.
    type(colour, ['Red', 'Green']);
    expect(compared()).toEqual([[], ['Green'], [5], [true]]);
  });

  it('a choice that was emptied is gone when others have been opened, and the form says so', () => {
    const { section, expand, type, compared } = open();
    type(expand('state'), ['Alpha', 'Delta']);
    expand('colour');
    // Opening one other question is not enough to give the choice up: the condition still compares
    // with "Gamma", and nothing is marked yet.
    expect([compared()[0], [...section.invalid()]]).toEqual([['Gamma'], []]);
    // After a second question has been opened, "Gamma" counts as removed, so its condition is
    // emptied and the question is marked.
    expand('hours');
    expect([compared()[0], [...section.invalid()]]).toEqual([[], ['state']]);
  });

  it('pictures to choose from become texts when the type of several changes', async () => {
    const { section, expand } = open();
    const { field } = expand('colour');
    const pictures = ['Red', 'Blue'].map((text) => ({ text, image: PICTURE }));
    // `opValues` holds the choices once more, in a group. Both have to turn into texts, or the two
    // would no longer agree.
    Object.assign(field, { type: T.selectimage, values: pictures, opValues: [pictures] });
    // Plays an author who changes only the type in the form for several questions.
    Object.assign(TestBed.inject(UtilsService), { showFormDynamic: async () => ({ data: { type: T.select } }) });
    await section.onEditSelected({ detail: ['colour'] } as never);
    expect(field).toMatchObject({ type: T.select, values: ['Red', 'Blue'], opValues: [['Red', 'Blue']] });
  });

  it('a list without choices is incomplete also when nobody has opened it', async () => {
    const { section, expand } = open();
    // Empties both lists directly on the field and does not tell the section, so the mark has to
    // come from the change of type below.
    Object.assign(expand('hours').field, { values: [], opValues: [] });
    Object.assign(TestBed.inject(UtilsService), { showFormDynamic: async () => ({ data: { type: T.select } }) });
    await section.onEditSelected({ detail: ['hours'] } as never);
    expect([...section.invalid()]).toEqual(['hours']);
  });

  it('equal choices are marked, and the retyped one stays the same', () => {
    const { section, expand, type, compared } = open();
    const state = expand('state');
    // The second choice was "Gamma" and ends as "Alpha", equal to the first one.
    for (const text of ['Alph', 'Alpha']) type(state, ['Alpha', text, 'Delta']);
    section.settleOptions();
    expect([...section.invalid()]).toEqual(['state']);
    // The condition on "Gamma" has to follow the second choice to "Beta". Had it been tied to the
    // text "Alpha" in between, it would now point to the first choice.
    type(state, ['Alpha', 'Beta', 'Delta']);
    expect([compared()[0], [...section.invalid()]]).toEqual([['Beta'], []]);
  });
});

// Each row holds the collection, whether the user may ask who learns, and the ids of the templates
// expected for both together.
it.each([
  ['missiondescriptions', true, ['plain', 'mail', 'learners']],
  ['missiondescriptions', false, ['plain', 'mail']],
  ['custommodels', true, ['plain']],
])('offers for %s (may ask who learns: %s) the templates that can be saved there', async (name, canAskWhoLearns, expected) => {
  const services = [CustomModelsService, LogService, ProceduresService, TranslateService, DialogService, UtilsService];
  const others = [FormCreatorService, DefinitionStore, SessionService];
  TestBed.configureTestingModule({
    providers: [
      ...[OpenForm, FieldSection, TemplateSection],
      ...[...services, ...others].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  Object.assign(TestBed.inject(UtilsService), { getPermissions: () => ({ canAskWhoLearns }) });
  Object.assign(TestBed.inject(ProceduresService), { call: () => of([]) });
  const templates = TestBed.inject(TemplateSection);
  // Each template has a single field, so its type alone decides whether the template is offered.
  const types = { plain: T.text, mail: T.emailreport, learners: T.planassign };
  templates.all.set(Object.entries(types).map(([_id, type]) => ({ _id, fields: [{ name: 'a', type }] }) as CustomFormField));
  // Has to finish before the offered templates are read, because it works out what this collection
  // and these permissions allow.
  await TestBed.inject(FieldSection).findOffered(name, {});
  expect(templates.offered().map(({ _id }) => _id)).toEqual(expected);
});

// Each row holds the settings a field has so far, and the names of the settings then shown,
// separated by spaces. An empty text means that none of them is shown.
it.each([
  ['a question that people answer', { type: T.text }, 'isComputed'],
  ['a title', { type: T.information }, ''],
  ['a table without a dataset', { type: T.table }, 'collectionName'],
  ['a table', { type: T.table, collectionName: 'stock' }, 'collectionName datasetFilters'],
  [
    'a copy of another answer',
    { type: T.text, isComputed: true, computationType: 'field' },
    'isComputed computationType computationField computationAdvancedEntityAttributePath computationAdvancedMode',
  ],
  [
    'a text that is filled in',
    { type: T.text, isComputed: true, computationType: 'advanced' },
    'isComputed computationType computationValue computationAdvancedMode',
  ],
  [
    'a field of the linked record',
    { type: T.number, isComputed: true, computationType: 'link' },
    'isComputed computationType computation computationLinkMode',
  ],
  [
    'what is looked up',
    { type: T.number, isComputed: true, computationType: 'lookup' },
    'isComputed computationType lookupSource computationRemoteField computationWhere computationLookupMode',
  ],
])('asks where the answer comes from: %s', (_title, field, expected) => {
  const items = ModelRegistry.getModel('FieldDefinitionForm')?.formFields ?? [];
  // Keeps only the settings that say where an answer comes from, by the start of their names. A
  // new setting with such a name takes part in these rows at once.
  const asked = items.filter(({ name }) => /^(isComputed|computation|lookup|collectionName|datasetFilters)/.test(name));
  // Puts these settings on one page and uses the field as the answers to them, so that their own
  // conditions decide what is visible.
  const { fields } = formState({ slides: [{ items: asked }] }, field, {});
  const shown = asked.filter(({ name }) => fields.get(name)?.visible);
  // The names come in the order of the model, so moving a setting there changes the expected text
  // too.
  expect(shown.map(({ name }) => name).join(' ')).toBe(expected);
});

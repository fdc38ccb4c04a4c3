/** The demo holds nothing that people could not make: each field of its records is written by a form, a sheet or a rule. */
import { COLLECTION_RULES } from '@contract/collections';
import { titleOfRecord } from '@helpers/text';
import type { FormDefinition, FormField, WorkflowStep } from '@models/form-definition/definition';
import { lessonFieldPages } from '@models/shared/lesson-fields';
import { rightsOf } from '../rights/collection-rights';
import { DEMO_TENANTS, seedsOf } from '../testing/demo-records';
import { type TestBackend, startTestBackend } from '../testing/test-backend';
import { type WrittenNames, writtenNames } from '../testing/written-names';
import { LEASE } from './locations';

/** Fields that none of them writes, and why they may be in the demo all the same. */
const LEFT: Record<string, string> = {
  'It comes with the system, or from a service beside it': `
    currencies.code currencies.rate currencies.symbol deep_learning_json_files.content salesaihistory.firstDay salesaihistory.price
    salesaihistory.sku salesaihistory.stores
    salesairecommandation.pattern_without_underperforming_stores_sales_quantities
    salesairecommandation.stores_in_pattern_without_underperforming_stores
    salesairecommandation.underperforming_sku_histogram_global salesairecommandation.underperforming_sku_histogram_in_cluster
    salesairecommandation.underperforming_stores_sales_quantities`,
  'It is changed by its name, or written by a guard': `
    channel.archivesRef missiondescriptions.backlogGroups missiondescriptions.withoutValidation missions.workflowAssignedFieldUsers
    missions.workflowAssignedManagerGroups missions.workflowHistory photos.userDisplayname waitlistZuvexaVisits.customerRef waitlistZuvexaVisits.queueRef step.editableFields step.readonlyFields`,
  'What forms share writes it along with the people who are chosen': `
    geofilters.username memos.group`,
  'A dataset of the company adds it to its stores': Object.values(LEASE)
    .map((name) => `locations.${name}`)
    .join(' '),
};

const listed = Object.values(LEFT).flatMap((names) => names.trim().split(/\s+/));

/** Models read the address at which the client runs. */
vi.stubGlobal('location', new URL('http://demo.localhost/'));
const { ModelRegistry } = await import('@models');
vi.unstubAllGlobals();

const files = writtenNames();
const isEntered = ({ visible, readonly, type }: FormField): boolean =>
  visible !== false && readonly !== true && String(type) !== 'json';
const namesInForm = (model = ''): string[] =>
  (ModelRegistry.getModel(model)?.formFields ?? [])
    .filter(isEntered)
    .flatMap(({ name, filterName = name }) => [name.split('.')[0]!, filterName]);
const madeIn = (sources: readonly WrittenNames[]): string[] => sources.flatMap(({ made }) => [...made]);

/** These hold what people answer, and the fields of a company's own datasets. */
const ANSWERS = ['missiondatas', 'lessondatas', 'custommodelinstances'];
/** Collections whose records are copies of campaigns. */
const COPIES: Record<string, string> = {
  missiondescriptiontemplates: 'missiondescriptions',
  missiondescription_archive: 'missiondescriptions',
};

const models = [...ModelRegistry._models.values()];
const everMade = new Set([...madeIn(files), ...models.flatMap(({ className }) => namesInForm(className))]);

/** The fields that the forms of a collection ask for, and those that are written by code that names the collection. */
function writtenFor(collection: string): Set<string> {
  const model = ModelRegistry.getModelByCollectionName(collection);
  const about = files.filter(({ words }) => words.has(collection) || (model && words.has(model.className)));
  const opened = models.filter(({ className, collectionName }) => !collectionName && about.some(({ words }) => words.has(className))); // prettier-ignore
  const copied = about.flatMap((file) => [...file.copied].filter((name) => everMade.has(name)));
  return new Set([...[model, ...opened].flatMap((each) => namesInForm(each?.className)), ...madeIn(about), ...copied]);
}

/** The code of the form creator, and the fields that it and its settings write into a form. */
const CREATOR =
  /^src\/(features\/form-creator|forms\/(creator|app\/audit)|models\/(form-definition|shared)|core\/services\/missions\/creation)/;
const settingsOfLessons = lessonFieldPages([{ items: [] }]).flatMap(({ items }) => items.map(({ name }) => name));
const creator = [...madeIn(files.filter(({ file }) => CREATOR.test(file))), ...settingsOfLessons];

/** The model with the settings for each part of a form. */
const PARTS = { question: 'FieldDefinitionForm', page: 'Slide', score: 'Scoring', step: 'WorkflowStepForm' };

function partsOfForm({ slides = [], scoring = [], workflow }: Partial<FormDefinition>): Record<keyof typeof PARTS, object[]> {
  const question = slides.flatMap(({ items }) => items);
  // A score also has the points for each answer, by the name of the question.
  const settingsOf = (score: object): object =>
    Object.fromEntries(Object.entries(score).filter(([key]) => !question.some(({ name }) => key.startsWith(name))));
  const step = workflow?.steps.flatMap((step: WorkflowStep) => [step, ...(step.steps ?? []).flat()]) ?? [];
  return { question, page: slides, score: scoring.map(settingsOf), step };
}

/** What administrators make by its form alone. Editors, calls or the backend write these others, too. */
const WITH_EDITORS = `
  aclRole armodel arexperience customapps custommodels deep_learning_json_files groups pointtransactions tenants translations user`;
const masterData = models.flatMap(({ collectionName: name = '', formFields }) =>
  formFields.some(isEntered) && rightsOf(name).write === 'administrators' && !WITH_EDITORS.split(/\s+/).includes(name)
    ? name
    : [],
);

it('Master data of the demo are whole records as their forms make them, with nothing beside', async () => {
  const others = new Set<string>();
  for (const tenant of DEMO_TENANTS) {
    const seeds = await seedsOf(tenant);
    for (const collection of masterData) {
      const known = namesInForm(ModelRegistry.getModelByCollectionName(collection)?.className);
      for (const name of (seeds[collection] ?? []).flatMap((record) => Object.keys(record)))
        if (!name.startsWith('_') && !known.includes(name)) others.add(`${collection}.${name}`);
    }
  }
  expect([...others].filter((name) => !listed.includes(name))).toEqual([]);
});

describe('What an administrator has made', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  const isAsked = (field: FormField): boolean => isEntered(field) && field.required === true && !field.condition;
  /** What somebody enters who fills in no more than he has to. */
  const entered = ({ type, collectionName, multiple }: FormField): unknown =>
    collectionName === 'groups' ? ['all'] : type === 'autocomplete' && multiple ? ['by hand'] : 'By hand';

  // What others choose from in forms and lists.
  it.each(['badges', 'catalogs', 'coursecategories', 'locationtypes', 'tagGroups', 'translations'])(
    'is found by his colleagues, by its name: %s',
    async (collection) => {
      const fields = ModelRegistry.getModelByCollectionName(collection)!.formFields.filter(isAsked);
      const record = Object.fromEntries(fields.map((field) => [field.filterName ?? field.name, entered(field)]));
      await backend.records.create(backend.caller('admin'), collection, [record]);
      const found = backend.records.find(backend.caller('seller'), collection, {});
      expect(found.map((made) => made['key'] ?? titleOfRecord(made))).toEqual(['By hand']);
    },
  );
});

it('The demo holds nothing that people cannot make', async () => {
  const found = new Map<string, Set<string>>();
  const look = (kind: string, parts: readonly object[]): void => {
    const names = found.get(kind) ?? new Set<string>();
    for (const part of parts) for (const name of Object.keys(part)) names.add(name);
    found.set(kind, names);
  };
  for (const tenant of DEMO_TENANTS) {
    for (const [collection, records] of Object.entries(await seedsOf(tenant))) {
      // Collections without rules hold what other services answer.
      const name = COPIES[collection] ?? collection;
      if (!COLLECTION_RULES.has(name) || ANSWERS.includes(name)) continue;
      look(name, records);
      for (const form of records.filter((record) => record['slides']))
        for (const [kind, parts] of Object.entries(partsOfForm(form as FormDefinition))) look(kind, parts);
    }
  }
  const others = [...found].flatMap(([kind, names]) => {
    const model = (PARTS as Record<string, string | undefined>)[kind];
    const known = model ? new Set([...namesInForm(model), ...creator]) : writtenFor(kind);
    return [...names].filter((name) => !name.startsWith('_') && !known.has(name)).map((name) => `${kind}.${name}`);
  });
  expect(others.filter((name) => !listed.includes(name)).sort()).toEqual([]);
});

/** The demo holds nothing that people could not make: each field of its records is written by a form, a sheet or a rule. */
import { COLLECTION_RULES } from '@contract/collections';
import type { FormDefinition, FormField, WorkflowStep } from '@models/form-definition/definition';
import { lessonFieldPages } from '@models/shared/lesson-fields';
import { DEMO_TENANTS, seedsOf } from '../testing/demo-records';
import { type WrittenNames, writtenNames } from '../testing/written-names';

/** Fields that none of them writes, and why they may be in the demo all the same. */
const LEFT: Record<string, string> = {
  'It comes with the system, or from a service beside it': `
    currencies.code currencies.rate currencies.symbol deep_learning_json_files.content salesaihistory.firstDay salesaihistory.price
    salesairecommandation.pattern_without_underperforming_stores_sales_quantities
    salesairecommandation.stores_in_pattern_without_underperforming_stores
    salesairecommandation.underperforming_sku_histogram_global salesairecommandation.underperforming_sku_histogram_in_cluster
    salesairecommandation.underperforming_stores_sales_quantities`,
  'It is changed by its name, or written by a guard': `
    channel.archivesRef missiondescriptions.backlogGroups missiondescriptions.withoutValidation missions.workflowAssignedFieldUsers
    missions.workflowAssignedManagerGroups missions.workflowHistory photos.userDisplayname waitlistZuvexaVisits.customerRef waitlistZuvexaVisits.queueRef step.editableFields step.readonlyFields`,
  'What forms share writes it along with the people who are chosen': `
    geofilters.username memos.group`,
  'A dataset of the company adds it to its stores': `
    locations.leaseArea locations.leaseEnd locations.leaseLandlord locations.leaseNotes`,
};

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

function partsOf({ slides = [], scoring = [], workflow }: Partial<FormDefinition>): Record<keyof typeof PARTS, object[]> {
  const question = slides.flatMap(({ items }) => items);
  // A score also has the points for each answer, by the name of the question.
  const settingsOf = (score: object): object =>
    Object.fromEntries(Object.entries(score).filter(([key]) => !question.some(({ name }) => key.startsWith(name))));
  const step = workflow?.steps.flatMap((step: WorkflowStep) => [step, ...(step.steps ?? []).flat()]) ?? [];
  return { question, page: slides, score: scoring.map(settingsOf), step };
}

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
        for (const [kind, parts] of Object.entries(partsOf(form as FormDefinition))) look(kind, parts);
    }
  }
  const listed = Object.values(LEFT).flatMap((names) => names.trim().split(/\s+/));
  const others = [...found].flatMap(([kind, names]) => {
    const model = (PARTS as Record<string, string | undefined>)[kind];
    const known = model ? new Set([...namesInForm(model), ...creator]) : writtenFor(kind);
    return [...names].filter((name) => !name.startsWith('_') && !known.has(name)).map((name) => `${kind}.${name}`);
  });
  expect(others.filter((name) => !listed.includes(name)).sort()).toEqual([]);
});

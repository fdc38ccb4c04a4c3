/**
 * When a campaign or a dataset is translated, or no longer is, everything that repeats its words is changed to the same words: the answers
 * to it, its missions or rows, and the charts, views and tiles that somebody has made.
 */
import type { EntityBase, Where } from '@contract/wire';
import { mapTexts } from '@helpers/objects';
import { getSlideFields } from '@helpers/conditions/field-value';
import type { FormDefinition, FormField } from '@models/form-definition/definition';
import { choicesIn } from '@models/form-definition/texts';
import {
  answersAsNow,
  type ChoicesNow,
  choicesNow,
  mentionsAsNow,
  scoresAsNow,
  titlesNow,
} from '@models/form-definition/same-answers';
import type { Backend, Database, EntityInput } from '../../backend';
import { sizeOf } from '../../work/size-limits';
import { type Say, sayIn } from '../../outbox/dictionary';
import { changeEach } from '../../records/change-each';
import { workOff } from '../../records/noted-work';
import { oncePer } from '../../work/once-per';

const APP_PAGES = ['pages', 'topPages', 'modalPages'];

/** A record that would grow by more letters keeps its words: a long choice may stand in it thousands of times. */
const MOST_ADDED = 400_000;

/** A device may have been without a network for so many versions of a dataset. */
const MOST_VERSIONS = 20;

/** These changes don't count as edits: the date of a record stays, and no user is named for them. */
const BY = { operation: 'translate', isSilent: true };

/** Puts answers into the words that the form has now: they may come from a device that knows the form as it was. */
export const sayAsForm = <Answers extends EntityBase | EntityInput>(
  database: Database,
  answers: Answers,
  form: EntityBase | undefined,
): Answers => (form ? answersAsNow(answers, choicesNow(form as FormDefinition, sayIn(database, form._tenantRef))) : answers);

type Renew = <Part>(part: Part) => Part;

/** How a dataset called its choices in its latest versions, as its present ones. */
const renamedIn = oncePer((database: Database) =>
  oncePer((dataset: EntityBase) => {
    const say = sayIn(database, dataset._tenantRef);
    const renamings: ChoicesNow[] = [];
    const choices = new Set<string>();
    for (const { doc } of database.collection('custommodels').history(dataset._id)) {
      for (const field of getSlideFields<FormField>((doc as FormDefinition).slides))
        for (const choice of choicesIn(field)) choices.add(say(choice));
      if (renamings.push(choicesNow(dataset as FormDefinition, say, doc as FormDefinition)) === MOST_VERSIONS) break;
    }
    const names = new Set(renamings.flatMap((each) => [...each.keys()]));
    // All at once, and only for choices: rows may hold thousands of other texts.
    return new Map(
      [...names].map((name) => {
        const says = renamings.flatMap((each) => each.get(name) ?? []);
        return [name, (text: string) => (choices.has(say(text)) ? says.reduce((said, now) => now(said), text) : text)] as const;
      }),
    );
  }),
);

/** The same for a row of a dataset, which follows choices that were renamed. */
export const sayAsDataset = <Row extends EntityBase | EntityInput>(database: Database, row: Row, dataset: EntityBase): Row =>
  answersAsNow(sayAsForm(database, row, dataset), renamedIn(database)(dataset));

/**
 * How each kind of record is changed after its form; nothing when the form says all as before. `written` gives back what was translated.
 * With `followsRenamed`, answers follow choices that were renamed.
 */
export function renewalsOf(
  before: EntityBase,
  after: EntityBase,
  written: Say,
  followsRenamed = false,
): Record<'answers' | 'mission' | 'mention' | 'filters', Renew> | undefined {
  const form = after as EntityBase & FormDefinition;
  const former = followsRenamed ? (before as EntityBase & FormDefinition) : undefined;
  const [choices, titles] = [choicesNow(form, written, former), titlesNow(form, written)];
  const { title, slides, scoring } = before as EntityBase & FormDefinition;
  const isRenamed = title !== form.title && written(title ?? '') === written(form.title ?? '');
  if (!isRenamed && mentionsAsNow(slides, choices) === slides && mapTexts(scoring, titles) === scoring) return undefined;
  const answers: Renew = (record) => scoresAsNow(answersAsNow(record as object, choices), titles) as typeof record;
  return {
    answers,
    mission: (record) => {
      const { serviceData, ...mission } = record as { serviceData?: object; title?: string };
      const given = serviceData && answersAsNow(serviceData, choices);
      const isNamed = isRenamed && mission.title === title;
      const named = { ...record, ...(isNamed && { title: form.title }), ...(given && { serviceData: given }) };
      return scoresAsNow(isNamed || given !== serviceData ? named : (record as object), titles) as typeof record;
    },
    filters: (filters) => mentionsAsNow(filters, choices),
    mention: (part) => (JSON.stringify(part)?.includes(form._id) ? mapTexts(mentionsAsNow(part, choices), titles) : part),
  };
}

/** A form with other filters in the questions that offer the rows of a dataset. */
function withFilters(form: EntityBase, dataset: unknown, renew: Renew): EntityBase {
  let isChanged = false;
  const slides = ((form as FormDefinition).slides ?? []).map((page) => ({
    ...page,
    items: (page.items ?? []).map((field) => {
      const datasetFilters = field.collectionName === dataset ? renew(field.datasetFilters) : field.datasetFilters;
      if (datasetFilters === field.datasetFilters) return field;
      isChanged = true;
      return { ...field, datasetFilters };
    }),
  }));
  return isChanged ? { ...form, slides } : form;
}

/** What follows from changed forms and is still to be done. */
const CHANGES = 'changesOfForms';

interface FormChange extends EntityBase {
  former: EntityBase;
  form: EntityBase;
  followsRenamed: boolean;
  userRef?: string | undefined;
}

/**
 * Changes what repeats the words of a form after them. The cards of a board stay in their columns, which are choices, and the rows of a
 * dataset keep their choices, when these are renamed. What missions were answered with stays.
 */
export function followForms(backend: Backend): void {
  const { database } = backend;
  for (const name of ['missiondescriptions', 'custommodels']) {
    database.noteChanges(name, CHANGES, ({ before: former, after: form, by }) => {
      if (!former || !form || former['slides'] === form['slides']) return undefined;
      const followsRenamed = name === 'custommodels' || form['type'] === 'kanban';
      const follows = renewalsOf(former, form, sayIn(database, form._tenantRef), followsRenamed);
      return follows && { _tenantRef: form._tenantRef, former, form, followsRenamed, userRef: by.userId };
    });
  }
  workOff(backend, CHANGES, 'forms', (change: FormChange) => followForm(backend, change));
}

async function followForm({ database }: Backend, { former, form, followsRenamed, userRef }: FormChange): Promise<void> {
  const { _id, _tenantRef } = form;
  const renewals = renewalsOf(former, form, sayIn(database, _tenantRef), followsRenamed);
  if (!renewals) return;
  const renew = (name: string, change: (record: EntityBase) => EntityBase, where: Where = {}): Promise<void> => {
    const collection = database.collection(name);
    const changed = (record: EntityBase) => {
      const renewed = change(record);
      return renewed !== record && sizeOf(renewed) - sizeOf(record) < MOST_ADDED && renewed;
    };
    return changeEach(collection, collection.parts(where, _tenantRef), BY, changed, userRef);
  };
  // They go on beside each other. Only what thousands have answered is still being changed when the form is answered next.
  const underWay = [
    renew('missiondatas', renewals.answers, { missiondescriptionRef: _id }),
    renew('missions', renewals.mission, { descriptionRef: _id }),
    renew('custommodelinstances', renewals.answers, { custommodelRef: _id }),
    renew('customviews', renewals.mention),
  ];
  const dataset = form['name'];
  if (dataset) underWay.push(renew('missiondescriptions', (other) => withFilters(other, dataset, renewals.filters)));
  // Each chart and tile is looked at for itself: the one beside it may ask the same of another form.
  for (const [name, lists, member] of [
    ['dashboards', ['tabs'], 'items'],
    ['customapps', APP_PAGES, 'tiles'],
  ] as const) {
    const renewLists = (record: EntityBase): EntityBase => {
      const renewed = lists.flatMap((list) => {
        const before = (record[list] ?? []) as Partial<Record<string, unknown[]>>[];
        // A button in an app's header has steps of its own.
        const after: typeof before = before.map((page) => ({
          ...page,
          ...(page['flow'] && { flow: renewals.mention(page['flow']) }),
          [member]: page[member]?.map(renewals.mention),
        }));
        const isSame = after.every(
          (page, at) =>
            page['flow'] === before[at]!['flow'] &&
            (page[member]?.every((part, place) => part === before[at]![member]![place]) ?? true),
        );
        return isSame ? [] : [[list, after]];
      });
      return renewed.length ? { ...record, ...Object.fromEntries(renewed) } : record;
    };
    underWay.push(renew(name, renewLists));
  }
  await Promise.all(underWay);
}

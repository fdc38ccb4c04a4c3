/** Campaigns with their forms, missions and answers. */
import type { EntityBase } from '@contract/wire';
import type { FormDefinition } from '@models/form-definition/definition';
import { normalizeFormDefinition, pageStorageForm } from '@models/form-definition/normal-form';
import { workflowGroups } from '@models/form-definition/workflow';
import type { Seed, SeedContext } from '../backend';
import { stableUuid } from '../database/ids';
import { renewalsOf } from '../features/campaigns/same-answers';
import type { Campaign, CampaignPlan } from './forms/campaign-plan';
import { campaignPlansOf } from './forms/campaigns';
import { inForm } from './forms/form-fields';
import { returnedAndShared, todosOf, visitsOf } from './forms/further-missions';
import { missionsOf } from './forms/mission-records';
import { translated } from './forms/translated';
import { commentsOf } from './forms/mission-comments';
import { pastAuditsOf, pastRoundsOf } from './forms/past-rounds';
import { requestsOf } from './forms/process-requests';
import { organisationOf } from './organisation';
import { daysFrom } from './times';
import { FRENCH } from './texts/french';
import { SPANISH } from './texts/spanish';
import { OPEN_CAMPAIGNS } from './visitors';

/**
 * Makes the campaigns first, then the missions and answers that hang on them, and in the end puts
 * the translated form and its matching answers in place. Later steps look at the missions gathered
 * so far, so their order matters.
 */
export const seed: Seed = (context) => {
  const campaigns = campaignPlansOf(context).map((plan, number) => campaignOf(context, plan, number));
  const missions: EntityBase[] = [];
  const answers: EntityBase[] = [];
  const photos: EntityBase[] = [];
  for (const campaign of campaigns) {
    // Lessons get no missions, answers or photos here. Their records are still among the campaigns
    // below.
    if (campaign.record['type'] === 'lesson') continue;
    const made = campaign.record['type'] === 'process' ? requestsOf(context, campaign) : missionsOf(context, campaign);
    // Past rounds build on what was just made for this campaign, so this has to come after it.
    const past = pastRoundsOf(context, campaign, made);
    missions.push(...made.missions, ...past.missions);
    answers.push(...made.answers, ...past.answers);
    photos.push(...made.photos);
  }
  // The arguments are worked out before anything is added, so returnedAndShared sees the missions
  // of the campaigns but neither the to-dos nor the visits.
  missions.push(...returnedAndShared(context, missions), ...todosOf(context), ...visitsOf(context));
  // Kept apart from the missions: past audits get no aisles and no comments, and their answers are
  // not renewed. They join only in the result.
  const audits = campaigns.map((campaign) => pastAuditsOf(context, campaign));
  // Changes the missions in place, so it has to wait until the list is complete.
  putInAisles(context, missions);
  const records = campaigns.map(({ record }) => record);
  // Compares the title of the plan, because the record already has the real season in place of
  // {season}. Without such a campaign there are no translations, and all records stay as they are.
  const campaign = campaigns.find(({ plan }) => plan.title === TRANSLATED)?.record;
  const { form, texts } = campaign ? translated(context, campaign, { fr: FRENCH, es: SPANISH }) : { texts: [] };
  // From the placeholder to the wording: a text with the key k is found under %k%. Renewing the
  // answers needs the words; a text that is no placeholder is used as it is.
  const written = new Map(texts.map(({ key, value }) => [`%${String(key)}%`, String(value)]));
  const renewals = form && renewalsOf(campaign!, form, (text) => written.get(text) ?? text);
  // From the name of a field to its title in the translated form, for the titles of the photos.
  // Without a form the map is empty.
  const asked = new Map(
    (form as FormDefinition | undefined)?.slides?.flatMap(({ items }) => items.map((item) => [item.name, item.title])),
  );
  // Changes only the records that point to the translated campaign, by the reference that this
  // kind of record uses. Without a change the records pass through as they are.
  const renewed = (list: EntityBase[], ref: string, change?: (record: EntityBase) => EntityBase): EntityBase[] =>
    list.map((record) => (change && record[ref] === campaign?._id ? change(record) : record));
  // The translated form takes the place of its campaign under missiondescriptions. The first three
  // campaigns also serve as templates, and the first two lend their forms to the archived ones.
  return {
    translations: texts,
    missiondescriptions: records.map((record) => (record === campaign ? form! : record)),
    missiondescriptiontemplates: records.slice(0, TEMPLATES).map((record) => templateOf(context, record)),
    missiondescription_archive: ARCHIVED.map((title, number) => archivedOf(context, records[number]!, title)),
    missions: [...renewed(missions, 'descriptionRef', renewals?.mission), ...audits.flatMap((made) => made.missions)],
    missiondatas: [...renewed(answers, 'missiondescriptionRef', renewals?.answers), ...audits.flatMap((made) => made.answers)],
    comments: commentsOf(context, missions),
    photos: renewed(photos, 'missiondescriptionRef', (photo) => ({ ...photo, title: asked.get(String(photo['name'])) })),
  };
};

/** Head office has translated this campaign. */
const TRANSLATED = '{season} window display';

/** The number of the aisle in which the missions of a campaign are done, by its title. */
const AISLES: Record<string, number> = {
  'Weekly cold-chain check': 0,
  'Honey tasting table': 1,
  'Shelf share: coffee': 1,
  'Signed copies count': 0,
  'Notebook wall': 2,
};

/** Puts missions that belong to one part of the store into that aisle. */
function putInAisles(context: SeedContext, missions: EntityBase[]): void {
  // Missions know their store by id, but the ids of aisles are made from the number of the store.
  const numbers = new Map(organisationOf(context).stores.map(({ _id, number }) => [_id, number]));
  for (const mission of missions) {
    const aisle = AISLES[String(mission['title'])];
    const store = numbers.get(String(mission['locationRef']));
    // Aisle 0 and store 0 are valid, so the check asks for undefined and not for a falsy value.
    // Missions with another title or without a known store get no aisle.
    if (aisle !== undefined && store !== undefined) mission['aisleRef'] = context.id('aisle', store, aisle);
  }
}

const ANSWER = 'Answer';
const TEMPLATES = 3;
/**
 * Each title stands for the campaign at the same position, whose content it takes over.
 */
const ARCHIVED = ['Summer sale signs', 'Back to school'];

/** A campaign as a template, without its stores, dates and people. */
function templateOf(context: SeedContext, campaign: EntityBase): EntityBase {
  // The names made of underscores only take the unwanted values out, so that the rest can be
  // copied. What is set below comes after the copy: the template of a weekly campaign becomes a
  // one-off.
  const { validFrom: _, duedate: __, storesQuery: ___, recurrence: ____, publishedDate: _____, ...form } = campaign;
  return { ...form, _id: context.id('template', campaign._id), recurring: false, recurrenceType: 'oneoff' };
}

function archivedOf({ id, today }: SeedContext, campaign: EntityBase, title: string): EntityBase {
  // Ran for forty days and ended 120 days ago. The creation lies ten days before the start, so the
  // dates stay in order.
  const dates = { validFrom: daysFrom(today, -160), duedate: daysFrom(today, -120, 20) };
  return { ...campaign, _id: id('archived', title), title, ...dates, _ect: daysFrom(today, -170) };
}

/** The recurrence as the client's field stores it. */
const EACH_MONDAY = { options: { frequency: 'ZUVEXAWEEK', interval: 1, byhour: 7, weekOptions: { byweekday: ['MONDAY'] } } };
/**
 * Starts with winter, because the calculation in campaignOf counts the quarters from December.
 */
const SEASONS = ['Winter', 'Spring', 'Summer', 'Autumn'];

/**
 * Turns a plan into the stored record. The number is the position of the plan and goes into the
 * ids of campaign, pages and fields, so moving a plan gives it other ids.
 */
function campaignOf(context: SeedContext, plan: CampaignPlan, number: number): Campaign {
  const { id, today } = context;
  const { companyGroupId, officeGroupId, developmentGroupId, signIns, stores } = organisationOf(context);
  // Only the first campaign also goes to the development group.
  const group = [companyGroupId, ...(number ? [] : [developmentGroupId])];
  const creator = signIns.office;
  // Months count from 0, so one is added to let December begin the year: 11 becomes 12 % 12 = 0,
  // winter; March is 3 / 3 = 1, spring; November is 11 / 3, rounded down to 3, autumn.
  const season = SEASONS[Math.floor(((today.getMonth() + 1) % 12) / 3)]!;
  // A field's name comes from the positions of campaign, page and field, so it stays the same as
  // long as these do. A field that brings its own name keeps it, because its values are spread
  // last.
  const pages = Object.entries(plan.pages).map(([title, fields], page) => ({
    _id: id('page', number, page),
    title,
    // Whoever makes a request fills in all pages but the answer.
    ...(plan.type === 'service' && title !== ANSWER && { service: true }),
    ...(plan.conditions?.[title] && { condition: plan.conditions[title] }),
    items: fields.map((field, at) => ({ name: stableUuid(id('field', number, page, at)), ...field })),
  }));
  const type = plan.type ?? 'mission';
  // The readers follow from the workflow in the plan's form together with the campaign's groups,
  // and then go into the rights of the record.
  const readers = workflowGroups({ ...plan.form, group } as FormDefinition);
  // The order of the entries matters: the plan's form replaces values above it, such as the colour
  // or the recurrence type, but not those below it, such as slides, dates, group and rights.
  const record: EntityBase = {
    _id: id('campaign', number),
    title: plan.title.replace('{season}', season),
    text: type === 'lesson' || plan.text.startsWith('<') ? plan.text : `<p>${plan.text}</p>`,
    type,
    processIcon: plan.icon,
    color: plan.colour,
    active: true,
    recurring: plan.recurring ?? false,
    ...(OPEN_CAMPAIGNS.includes(plan.title) && { isExternal: true }),
    ...(plan.recurring && { recurrence: EACH_MONDAY }),
    recurrenceType: type === 'service' || type === 'process' ? 'permanent' : plan.recurring ? 'recurring' : 'oneoff',
    ...plan.form,
    slides: pages.map((page) => ({ ...page, items: page.items.map(inForm) })),
    language: plan.language ?? 'all',
    baseLanguage: plan.language ?? 'en',
    languages: [],
    validFrom: daysFrom(today, plan.days[0], 0),
    // A recurring campaign has no end.
    ...(!plan.recurring && { duedate: daysFrom(today, plan.days[1], 20) }),
    storesQuery: { mode: 'query', query: { where: {} }, total: stores.length },
    group,
    ...(type === 'service' ? { serviceGroups: [officeGroupId], isService: true } : {}),
    creatorRef: creator._id,
    ownerRef: creator._id,
    editorsRef: [],
    publishersRef: [],
    viewersRef: [],
    _acl: { groups: { r: readers, w: [officeGroupId] }, creator: creator._id },
    _ect: daysFrom(today, plan.days[0] - 7, 11),
    publishedDate: daysFrom(today, plan.days[0] - 6, 9),
  };
  const form = normalizeFormDefinition(record as FormDefinition);
  form.slides = pageStorageForm(form.slides ?? []);
  // The pages hand on the fields as planned, while the slides of the record hold them after
  // inForm.
  return { number, plan, record, pages: pages.map((page) => page.items) };
}

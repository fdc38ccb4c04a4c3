/** The answers to a mission, with a row for each photo. */
import type { EntityBase } from '@contract/wire';
import { isFieldVisible } from '@helpers/conditions/field-visibility';
import { calculateScoring } from '@forms/rules/scoring';
import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import type { SeedContext } from '../../backend';
import { fileAddress } from '../../media/addresses';
import { drawingName } from '../drawings/drawing-names';
import type { Campaign } from './campaign-plan';
import { answerTo, type Answering, type FormField } from './form-fields';
import { asExtraData, photoNotes } from './photo-notes';

/**
 * What the caller knows about a mission. The two omitted parts are added for each field in
 * addAnswers: the language from the plan, and a picture function that starts its count anew.
 */
type Situation = Omit<Answering, 'picture' | 'language'>;

/**
 * Collects records over many missions. addAnswers appends to answers and photos, and the number of
 * photos so far feeds the photo notes, so the notes depend on the order of the calls.
 */
export interface Made {
  missions: EntityBase[];
  answers: EntityBase[];
  photos: EntityBase[];
}

/** The verdict on a mission; missing while nobody has checked it. */
const verdictOf = ({ validated }: EntityBase) => (validated === undefined ? {} : { validated });

/** Adds the answers to the pages that are done, and their score. */
export function addAnswers(campaign: Campaign, mission: EntityBase, made: Made, answering: Situation): void {
  const { context, store } = answering;
  // The duration is spread by store number and stays between 240 and 899: store 7 gives 7 × 97 =
  // 679, the remainder by 660 is 19, and the result 259.
  const record: EntityBase = {
    _id: context.id('answers', mission._id),
    missionRef: mission._id,
    missiondescriptionRef: campaign.record._id,
    locationRef: store._id,
    address: mission['address'],
    userRef: mission['ownerRef'] ?? answering.worker._id,
    userDisplayname: mission['ownerDisplayName'],
    ...(mission['status'] === 'finished' ? { status: 'finished', date: mission['finishedDate'] } : {}),
    _duration: 240 + ((store.number * 97) % 660),
    ...verdictOf(mission),
    _geolocSave: store.position,
    _acl: mission._acl!,
    _ect: (mission['finishedDate'] ?? mission._ect) as Date,
  };
  // Added while still without answers; the code below fills this same object, so it must not be
  // replaced by a copy.
  made.answers.push(record);
  const form = campaign.record as FormDefinition;
  // Conditions are checked against the answers given so far, so a question has to come after those
  // it depends on.
  const isShown = (item: FormSlide | FormField) => isFieldVisible(item, false, record, record, '.value');
  // Each step of a process has a page of its own.
  const steps = mission['workflowHistory'] as unknown[] | undefined;
  const { history: branches = [] } = (mission['workflowState'] ?? {}) as { history?: unknown[][] };
  const isRequest = mission['isService'] === true;
  const isAnswered = !isRequest || mission['status'] === 'finished';
  // Without a history all pages count. With two steps and branches of one and two entries, the
  // first five do; an empty history without branches gives none. The index links each slide to its
  // questions, so both lists need the same order.
  for (const [page, slide] of (form.slides ?? []).slice(0, steps && steps.length + branches.flat().length).entries()) {
    if (isShown(slide) && (slide.service || isAnswered))
      for (const field of campaign.pages[page]!) if (isShown(field)) answer(field);
  }
  // Has to follow the loop, since it copies finished answers; questions without one are left out.
  if (isRequest) {
    const asked = (form.slides ?? []).flatMap(({ service, items = [] }) => (service ? items.map(({ name }) => name) : []));
    mission['serviceData'] = Object.fromEntries(asked.flatMap((name) => (name in record ? [[name, record[name]]] : [])));
  }
  if (mission['status'] === 'finished' && form.scoring) {
    const scored = { description: form, score: {}, extraScores: {} };
    calculateScoring(scored, record, {});
    Object.assign(mission, { score: scored.score, extraScores: scored.extraScores });
  }

  function answer(field: FormField): void {
    const value = answerTo(field, {
      ...answering,
      language: campaign.plan.language ?? 'en',
      picture: drawingsFor(field, campaign, answering),
    });
    // Only undefined means no answer; false, 0 and null are stored.
    if (value === undefined) return;
    record[field.name] = { value, fieldType: field.type };
    if (field.type !== 'multiphotos' && field.type !== 'photo') return;
    const urls = [value].flat() as string[];
    // Must run before the new rows are added below, because it counts on from the photos already
    // there.
    const notes = urls.map((_, index) =>
      field.type === 'photo' ? {} : photoNotes(field, made.photos.length + index, answering),
    );
    const extraData = asExtraData(notes);
    if (extraData) Object.assign(record[field.name] as object, { extraData });
    made.photos.push(...photoRows(context, record, field, urls, mission).map((photo, index) => ({ ...photo, ...notes[index] })));
  }
}

/** Answers a function that gives another drawing with each call. */
function drawingsFor(field: FormField, { record }: Campaign, { context, store }: Situation): Answering['picture'] {
  const colour = String(record['color']).slice(1);
  // Some stores send the same pictures as their neighbour, as if these were copied.
  const number = store.number % 7 ? store.number : Math.max(store.number - 1, 0);
  // Lives as long as the returned function, so each call gets a new name: for store 3 and the
  // field "all_photo", "s3p0oto" and then "s3p1oto".
  let pictures = 0;
  return (kind) => {
    const name = `s${number}p${pictures++}${field.name.slice(-3).replace('_', '')}`;
    return fileAddress(context.tenant._id, `${drawingName(kind, colour, name)}.jpg`);
  };
}

function photoRows(
  { id }: SeedContext,
  answers: EntityBase,
  { name, title, type }: FormField,
  urls: string[],
  mission: EntityBase,
): EntityBase[] {
  // The position is part of the id, so a picture given twice still makes two rows. When a mission
  // is rejected, only the first photo of each question is flagged.
  return urls.map((value, multiIndex) => ({
    _id: id('photo', answers._id, name, multiIndex),
    value,
    name,
    title,
    ...(type === 'multiphotos' && { isMulti: true, multiIndex }),
    mediaType: 'photo',
    missionRef: mission._id,
    missiondataRef: answers._id,
    missiondescriptionRef: mission['descriptionRef'],
    locationRef: mission['locationRef'],
    address: mission['address'],
    userRef: mission['ownerRef'],
    userDisplayname: mission['ownerDisplayName'],
    date: mission['finishedDate'],
    ...verdictOf(mission),
    tags: [],
    flagged: mission['validated'] === false && multiIndex === 0,
    _acl: mission._acl!,
    _ect: (mission['finishedDate'] ?? mission._ect) as Date,
  }));
}

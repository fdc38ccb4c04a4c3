/** Makes the missions of a campaign, one for each of its stores, and tells how far it is. */
import type { GenerationProgress, MissionGenerate } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import { performance } from 'node:perf_hooks';
import { setTimeout as pause } from 'node:timers/promises';
import type { Backend, Caller, EntityInput, WriteOrigin } from '../backend';
import { pricersOf } from '../missions/mission-form';
import { displayNameOf } from '../missions/mission-rights';
import { textsIn } from '../query/values';
import { withReaders } from '../rights/readers';
import { type Audience, announce } from './announcements';
import type { Place } from './audience';
import { datesOfRound } from './rounds';

/** How many missions are written at once, so that other requests get their turn in between. */
const SLICE = 50;
/** After so many missions the user hears how far it is. */
const BATCH = 500;

export interface Publication {
  campaign: EntityBase;
  settings: MissionGenerate;
  /** Missing for a poll, which belongs to everybody. */
  places?: Place[];
}

/** The settings of a publication that its missions keep. */
// prettier-ignore
const KEPT = [
  'multiple', 'autoRenewOnBooking', 'duration', 'bookingDuration', 'priority', 'autoRenew', 'public', 'count',
];
/** The fields that missions copy from the campaign itself. What is paid is among them, because only administrators can set it there. */
// prettier-ignore
const OF_CAMPAIGN = [
  'language', 'roles', 'skipValidation', 'versionmin', 'skipLocation', 'hasWorkflow', 'isExternal', 'publishOnUsers', 'price',
];

const pick = (record: Record<string, unknown>, names: readonly string[]): Record<string, unknown> =>
  Object.fromEntries(
    names.flatMap((name) => (record[name] === undefined || record[name] === null ? [] : [[name, record[name]]])),
  );

/** Publishes a campaign. `tell` is called after each batch, and in any case after the last mission. */
export async function publish(
  backend: Backend,
  { userId }: Pick<Caller, 'userId'>,
  { campaign, settings, places: chosen }: Publication,
  tell: (progress: GenerationProgress) => void,
): Promise<number> {
  const { database } = backend;
  const missions = database.collection('missions');
  const by = { userId, operation: 'generateMissions' };
  const places = chosen ?? [undefined];
  const total = places.length;
  const common = commonPart(backend, campaign, settings, userId);
  const earlier = chosen ? [] : openPolls(backend, campaign);
  const groups = [...new Set(chosen?.flatMap(peopleOf) ?? groupsOf(campaign, settings))];
  await openTo(backend, campaign._id, groups, by);
  let number = campaign['uniqueKeyPrefix'] ? lastNumber(backend, campaign) : undefined;
  for (let count = 0; count < total; count += SLICE) {
    const slice = places.slice(count, count + SLICE).map((place): EntityInput => ({
      ...common,
      ...(number !== undefined && { uniqueKeySuffix: ++number }),
      ...(place
        ? ofPlace(backend, place, userId)
        : { _acl: { groups: { r: groupsOf(campaign, settings), w: [] }, creator: userId } }),
    }));
    const before = performance.eventLoopUtilization();
    await missions.put(slice, by);
    // The pause is half as long as the work before it: others get a third of the time, and all that the disk takes.
    await pause(performance.eventLoopUtilization(before).active / 2);
    const done = count + SLICE;
    if (done < total && done % BATCH === 0) tell({ count: done, total });
  }
  // A poll stands there once, however often it is published: the earlier ones are archived.
  if (earlier.length) await missions.put(earlier.map((poll) => ({ ...poll, status: 'archived' })), by); // prettier-ignore
  // Somebody may have changed the campaign meanwhile.
  const current = database.collection('missiondescriptions').get(campaign._id);
  if (current)
    await database.collection('missiondescriptions').put([{ ...current, active: true, publishedDate: new Date() }], by);
  if (settings['notify'] && total) await announce(backend, campaign, settings, chosen ? audienceOf(chosen) : { groups }, userId);
  tell({ count: total, total });
  return total;
}

function commonPart(
  { database }: Backend,
  campaign: EntityBase,
  settings: MissionGenerate,
  userId: string,
): Record<string, unknown> {
  const dates = datesOfRound(campaign, settings);
  const from = new Date(String(dates['validFrom'] ?? ''));
  return {
    type: campaign['type'],
    descriptionRef: campaign._id,
    _tenantRef: campaign._tenantRef,
    creatorRef: userId,
    ...pick(campaign, OF_CAMPAIGN),
    ...pick(settings, KEPT),
    pricedByRef: pricersOf(database, campaign),
    title: settings.title || campaign['title'],
    tags: campaign['missionTags'] ?? [],
    progress: { value: 0 },
    ...dates,
    // A scheduled mission opens by itself on its day.
    ...(from.getTime() > Date.now() && { status: 'scheduled' }),
  };
}

/** What a mission takes from its place. The people of a store see its work, and nobody else's. */
function ofPlace({ database }: Backend, { store, aisle, person }: Place, userId: string): Record<string, unknown> {
  const { _id, title, address, _geoloc, typeRef, vip, _acl } = store;
  return {
    locationRef: _id,
    locationTypeRef: typeRef,
    address: [title, address].filter(Boolean).join(' - '),
    _geoloc,
    ...(vip === true && { vip }),
    ...(aisle && { aisleRef: aisle._id }),
    ...(person && { ownerRef: person._id, ownerDisplayName: displayNameOf(database, person._id) }),
    _acl: { groups: { r: [...new Set([...(_acl?.groups.r ?? []), ...(person ? [person._id] : [])])], w: [] }, creator: userId },
  };
}

const peopleOf = ({ store: { group, _acl }, person }: Place): string[] =>
  person ? [person._id] : textsIn(group).length ? textsIn(group) : (_acl?.groups.r ?? []);

const audienceOf = (places: readonly Place[]): Audience => ({
  stores: [...new Set(places.flatMap(({ store, person }) => (person ? [] : store._id)))],
  groups: [...new Set(places.flatMap(({ person }) => person?._id ?? []))],
});

/** Lets everybody who gets a mission read its form, also where its author has kept that to his own people. */
async function openTo({ accounts, database }: Backend, id: string, groups: string[], by: WriteOrigin): Promise<void> {
  const forms = database.collection('missiondescriptions');
  const form = forms.get(id);
  if (!form?._acl) return;
  const readers = new Set(accounts.usersOfGroups(form._tenantRef ?? '', form._acl.groups.r));
  const isOpen = accounts.usersOfGroups(form._tenantRef ?? '', groups).every((person) => readers.has(person));
  if (!isOpen) await forms.put([withReaders(form, [], groups)], by);
}

/** The campaign's polls that are open to people. The copies that begin with somebody's answers are left out. */
const openPolls = ({ database }: Backend, { _id, _tenantRef }: EntityBase): EntityBase[] =>
  database
    .collection('missions')
    .find({ descriptionRef: _id, status: { inq: [null, '', 'scheduled'] } }, _tenantRef)
    .filter(({ bookedFromRef }) => !bookedFromRef);

const groupsOf = (campaign: EntityBase, settings: MissionGenerate): string[] => {
  const groups = [...textsIn(settings['group']), ...textsIn(campaign['group'])];
  return groups.length ? [...new Set(groups)] : (campaign._acl?.groups.r ?? []);
};

const lastNumber = ({ database }: Backend, { _id, _tenantRef }: EntityBase): number =>
  database
    .collection('missions')
    .find({ descriptionRef: _id }, _tenantRef)
    .reduce((last, mission) => Math.max(last, Number(mission['uniqueKeySuffix'] ?? 0)), 0);

/** The number by which the next mission of a form is called: nothing where the form counts none. */
export const nextNumber = (backend: Backend, campaign: EntityBase | undefined): { uniqueKeySuffix?: number } =>
  campaign?.['uniqueKeyPrefix'] ? { uniqueKeySuffix: lastNumber(backend, campaign) + 1 } : {};

/** Makes the missions of a campaign, one for each of its stores, and tells how far it is. A restart only interrupts it. */
import type { GenerationProgress, MissionGenerate } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import { performance } from 'node:perf_hooks';
import { setTimeout as pause } from 'node:timers/promises';
import type { Backend, Caller, Database, EntityInput, WriteOrigin } from '../../backend';
import { newId } from '../../database/ids';
import { timeOf } from '../../database/times';
import { sizeOf, tooMuch } from '../../work/size-limits';
import { Refusal } from '../../http/errors';
import { pricersOf } from '../missions/mission-form';
import { placeOf } from '../missions/mission-place';
import { displayNameOf } from '../missions/mission-rights';
import { instantOf, textsIn } from '../../query/values';
import { withReaders } from '../../rights/readers';
import { takeDatabase } from '../../work/disk-room';
import { asBackend } from '../../work/usage';
import { announceDue, type Audience, planNotice } from './announcements';
import { type Place, missionsOf } from './audience';
import { guestsAmong, namedFirst } from './first-step';
import { datesOfRound } from './rounds';

/** How many missions are written at once, so that other requests get their turn in between. */
const SLICE = 50;
/** After so many missions the user hears how far it is. */
const BATCH = 500;
/** The most letters that go from a campaign into each of its missions, and the longest notice of them. */
const [MOST_COPIED, LONGEST_NOTICE] = [20_000, 200_000];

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

/** A publication as it is kept until it has come to its end. Its id is that of the campaign, which is published only once at a time. */
interface Plan extends EntityBase {
  userRef: string;
  settings: MissionGenerate;
  /** What all its missions hold. */
  common: Record<string, unknown>;
  /** Missing for a poll. */
  places?: Spot[];
  /** The polls that it replaces. */
  earlier: string[];
  noticeRef: string;
  /** Whether it had begun before: then it is over once it is no longer active. */
  wasActive: boolean;
  /** Whoever follows the publication hears how far all the campaigns are that were published together: `before` are made before this one. */
  followed?: { channel: string; before: number; total: number };
}
/** A place by the ids of its records. */
type Spot = { [Part in keyof Place]: string };

const PLANS = 'publications';
/** How many missions of a plan are made. It is written together with them, so that no restart makes one twice or leaves one out. */
const STEPS = 'publicationSteps';
/** The plans that somebody works at. */
const underWay = new Set<string>();
/** In milliseconds: a publication that still fails after so long is given up. */
const LONGEST = 7 * 24 * 60 * 60 * 1000;

export const isBeingPublished = ({ database }: Backend, campaignId: string): boolean =>
  database.collection(PLANS).get(campaignId) !== undefined;

/**
 * Writes down which campaigns to publish, in the same moment as `together`, and resolves. From then on they are published one after the
 * other, to the end, whatever happens to the backend; `done` resolves after the last mission.
 */
export async function publish(
  backend: Backend,
  { userId }: Pick<Caller, 'userId'>,
  publications: Publication[],
  { channel, together }: { channel?: string; together?: Record<string, EntityInput[]> } = {},
): Promise<{ total: number; done: Promise<void> }> {
  const total = publications.reduce((sum, { places }) => sum + (places?.length ?? 1), 0);
  let before = 0;
  const plans: Plan[] = [];
  for (const { campaign, settings, places } of publications) {
    const common = commonPart(backend, campaign, settings, userId);
    const size = sizeOf(common);
    if (size > MOST_COPIED || sizeOf(settings['notifyBody']) > LONGEST_NOTICE) throw tooMuch('What each mission holds is');
    // The history keeps each mission as well.
    takeDatabase(backend.settings, 2 * size * (places?.length ?? 1));
    plans.push({
      _id: campaign._id,
      _tenantRef: campaign._tenantRef,
      userRef: userId,
      settings,
      common,
      places: places?.map(({ store, aisle, person }) => ({ store: store._id, aisle: aisle?._id, person: person?._id })),
      earlier: places ? [] : (await openPolls(backend, campaign)).map(({ _id }) => _id),
      noticeRef: newId(),
      wasActive: campaign['active'] === true,
      ...(channel && { followed: { channel, before, total } }),
    });
    before += places?.length ?? 1;
  }
  const ids = plans.map(({ _id }) => _id);
  const steps = plans.map(({ _id, _tenantRef }) => ({ _id, _tenantRef, count: 0 }));
  for (const id of ids) underWay.add(id);
  try {
    await asBackend(() => backend.database.putTogether({ [PLANS]: plans, [STEPS]: steps, ...together }, {}));
  } catch (error) {
    for (const id of ids) underWay.delete(id);
    throw error;
  }
  // The answer goes out before the work begins.
  return { total, done: pause().then(() => asBackend(() => carryOut(backend, ids))) };
}

/** Goes on with what a restart or a full disk has broken off. Paused campaigns wait. */
export async function publishOn(backend: Backend): Promise<void> {
  const { database } = backend;
  const forms = database.collection('missiondescriptions');
  const left = database.collection(PLANS).all().filter(({ _id }) => !underWay.has(_id) && !isPaused(forms.get(_id))); // prettier-ignore
  const ids = left.map(({ _id }) => _id);
  for (const id of ids) underWay.add(id);
  await carryOut(backend, ids);
}

const isPaused = (campaign: EntityBase | undefined): boolean => campaign?.['archived'] === true;

async function carryOut(backend: Backend, ids: string[]): Promise<void> {
  const plans = backend.database.collection(PLANS);
  for (const id of ids) {
    const plan = plans.get(id) as Plan | undefined;
    const { channel, before = 0, total = 0 } = plan?.followed ?? {};
    const tell = (progress: GenerationProgress): void => {
      if (channel) backend.realtime.publish(plan?._tenantRef ?? '', channel, progress);
    };
    try {
      if (!plan) continue;
      await makeMissions(backend, plan, (count) => {
        if (before + count < total) tell({ count: before + count, total });
      });
      const isOfSame = ({ followed }: EntityBase) => (followed as Plan['followed'])?.channel === channel;
      if (plans.get(id)) tell({ error: 'CAMPAIGNISPAUSED' });
      else if (!plans.all(plan._tenantRef).some(isOfSame)) tell({ count: total, total });
    } catch (error) {
      backend.app.log.error(error);
      tell({ error: 'CAMPAIGNNOTPUBLISHED' });
      const isHopeless = error instanceof Refusal || Date.now() - (instantOf(plan?._ect) ?? 0) > LONGEST;
      if (isHopeless) await forget(backend, id).catch(() => undefined);
    } finally {
      underWay.delete(id);
    }
  }
}

/** Makes the missions that are still missing, and tells how many there are after each batch. Leaves the plan when the campaign is paused. */
async function makeMissions(backend: Backend, plan: Plan, tell: (count: number) => void): Promise<void> {
  const { database } = backend;
  const { _id, _tenantRef, userRef, settings, common, earlier } = plan;
  const [missions, forms] = [database.collection('missions'), database.collection('missiondescriptions')];
  const by = { userId: userRef, operation: 'generateMissions' };
  const isOver = (form: EntityBase | undefined): boolean => !form || (plan.wasActive && form['active'] !== true);
  const campaign = forms.get(_id);
  if (!campaign || isOver(campaign)) return forget(backend, _id);
  const spots = plan.places ?? [undefined];
  const placesOf = (some: (Spot | undefined)[]): Place[] => some.flatMap((spot) => (spot && placeAt(database, spot)) ?? []);
  const places = plan.places && placesOf(plan.places);
  const groups = places ? [...new Set(places.flatMap(peopleOf))] : groupsOf(campaign, settings);
  const guests = guestsAmong(backend, namedFirst(campaign), places?.map(({ store }) => store) ?? []);
  await openTo(backend, _id, groups, by);
  let number = campaign['uniqueKeyPrefix'] ? lastNumber(backend, campaign) : undefined;
  for (let count = Number(database.collection(STEPS).get(_id)?.['count'] ?? 0); count < spots.length;) {
    // Somebody may have paused the campaign, or ended it, and the company may be gone.
    if (isOver(forms.get(_id))) return forget(backend, _id);
    if (isPaused(forms.get(_id))) return;
    const some = spots.slice(count, count + SLICE);
    const own = plan.places
      ? placesOf(some).map((place) => ofPlace(backend, place, guests, userRef))
      : [{ _acl: { groups: { r: groups, w: [] }, creator: userRef } }];
    const slice = own.map((more): EntityInput => ({
      ...common,
      ...(number !== undefined && { uniqueKeySuffix: ++number }),
      ...more,
    }));
    count += some.length;
    const before = performance.eventLoopUtilization();
    await database.putTogether({ missions: slice, [STEPS]: [{ _id, _tenantRef, count }] }, by);
    // The pause is half as long as the work before it. So others get a third of the time, and all of it while the disk is writing.
    await pause(performance.eventLoopUtilization(before).active / 2);
    if (count < spots.length && count % BATCH === 0) tell(count);
  }
  // A poll stands there once, however often it is published: the earlier ones are archived.
  const replaced = earlier.flatMap((id) => missions.get(id) ?? []);
  if (replaced.length) await missions.put(replaced.map((poll) => ({ ...poll, status: 'archived' })), by); // prettier-ignore
  // Somebody may have changed the campaign meanwhile.
  const current = forms.get(_id);
  if (current && !isOver(current)) await forms.put([{ ...current, active: true, publishedDate: new Date() }], by);
  const isTold = settings['notify'] && spots.length > 0;
  // The notice is kept before the plan is gone, and sent afterwards: so it is sent, and once.
  if (isTold)
    await planNotice(
      backend,
      plan.noticeRef,
      campaign,
      settings,
      plan.places ? audienceOf(plan.places, guests) : { groups },
      userRef,
    );
  await forget(backend, _id);
  if (isTold) await announceDue(backend, new Date());
}

async function forget({ database }: Backend, id: string): Promise<void> {
  await database.collection(PLANS).delete([id]);
  await database.collection(STEPS).delete([id]);
}

/** Nothing where the store, the aisle or the person has gone. */
function placeAt(database: Database, spot: Spot): Place | undefined {
  const store = database.collection('locations').get(spot.store);
  const aisle = spot.aisle ? database.collection('aisles').get(spot.aisle) : undefined;
  const person = spot.person ? database.collection('user').get(spot.person) : undefined;
  return store && (aisle || !spot.aisle) && (person || !spot.person) ? { store, aisle, person } : undefined;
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

/** What a mission takes from its place. The people of a store see its work, and nobody else but `guests`. */
function ofPlace(
  { database }: Backend,
  { store, aisle, person }: Place,
  guests: readonly string[],
  userId: string,
): Record<string, unknown> {
  const { _id, _acl } = store;
  const others = person ? [person._id] : guests;
  return {
    locationRef: _id,
    ...placeOf(store),
    ...(aisle && { aisleRef: aisle._id }),
    ...(person && { ownerRef: person._id, ownerDisplayName: displayNameOf(database, person._id) }),
    _acl: { groups: { r: [...new Set([...(_acl?.groups.r ?? []), ...others])], w: [] }, creator: userId },
  };
}

const peopleOf = ({ store: { group, _acl }, person }: Place): string[] =>
  person ? [person._id] : textsIn(group).length ? textsIn(group) : (_acl?.groups.r ?? []);

const audienceOf = (places: readonly Spot[], guests: readonly string[]): Audience => ({
  stores: [...new Set(places.flatMap(({ store, person }) => (person ? [] : store)))],
  groups: [...new Set(places.flatMap(({ person }) => person ?? guests))],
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
async function openPolls({ database }: Backend, campaign: EntityBase): Promise<EntityBase[]> {
  const open = await missionsOf(database, campaign, { status: { inq: [null, '', 'scheduled'] } });
  return open.filter(({ bookedFromRef }) => !bookedFromRef);
}

const groupsOf = (campaign: EntityBase, settings: MissionGenerate): string[] => {
  const groups = [...textsIn(settings['group']), ...textsIn(campaign['group'])];
  return groups.length ? [...new Set(groups)] : (campaign._acl?.groups.r ?? []);
};

/** Numbers count up, so that the last one belongs to the mission that was made last. Those of some years are not read for it. */
function lastNumber({ database }: Pick<Backend, 'database'>, { _id, _tenantRef }: EntityBase): number {
  for (let count = 100; ; count *= 10) {
    const latest = database.collection('missions').latest({ descriptionRef: _id }, _tenantRef, count);
    const numberOf = (mission?: EntityBase): number => Number(mission?.['uniqueKeySuffix'] ?? 0);
    const last = latest.reduce<EntityBase | undefined>(
      (one, other) => (numberOf(other) > numberOf(one) ? other : one),
      undefined,
    );
    const [oldest] = latest.slice(-1);
    // What was changed for the last time before that mission was made has a lower number.
    if (!oldest || latest.length < count || timeOf(oldest) < (instantOf(last?._ect) ?? 0)) return numberOf(last);
  }
}

/** The number by which the next mission of a form is called: nothing where the form counts none. */
export const nextNumber = (backend: Pick<Backend, 'database'>, campaign: EntityBase | undefined): { uniqueKeySuffix?: number } =>
  campaign?.['uniqueKeyPrefix'] ? { uniqueKeySuffix: lastNumber(backend, campaign) + 1 } : {};

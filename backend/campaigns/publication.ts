/** Makes the missions of a campaign, one for each of its stores, and tells how far it is. */
import type { GenerationProgress, MissionGenerate } from '@contract/campaign.procedures';
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import { setTimeout as pause } from 'node:timers/promises';
import type { Backend, Caller, EntityInput } from '../backend';
import { notify } from '../outbox/notify';

/** So many are written at once: others read and write in between. */
const SLICE = 50;
/** After so many the user hears of it. */
const BATCH = 500;

export interface Publication {
  campaign: EntityBase;
  settings: MissionGenerate;
  /** None for a poll, which belongs to everybody. */
  stores?: EntityBase[];
}

/** The settings of a publication that its missions keep. */
// prettier-ignore
const KEPT = [
  'multiple', 'autoRenewOnBooking', 'validFrom', 'validUntil', 'duration', 'bookingDuration', 'price', 'priority', 'autoRenew',
  'public', 'count',
];
/** What they take from the campaign itself. */
const OF_CAMPAIGN = ['language', 'roles', 'skipValidation', 'versionmin', 'skipLocation', 'hasWorkflow', 'isExternal', 'duedate'];

const pick = (record: Record<string, unknown>, names: readonly string[]): Record<string, unknown> =>
  Object.fromEntries(
    names.flatMap((name) => (record[name] === undefined || record[name] === null ? [] : [[name, record[name]]])),
  );

/** The stores that get a mission: all of them, or those where the campaign has none open, or never had one. */
export function chooseStores({ database }: Backend, campaign: EntityBase, stores: EntityBase[], option?: string): EntityBase[] {
  if (option !== 'REPUBLISHONAVAILABLESTORES' && option !== 'REPUBLISHONSELECTEDSTORES') return stores;
  const missions = database.collection('missions').find({ descriptionRef: campaign._id }, campaign._tenantRef);
  const counts = (mission: EntityBase) => option === 'REPUBLISHONSELECTEDSTORES' || mission['status'] !== 'finished';
  const taken = new Set(missions.filter(counts).map((mission) => mission['locationRef']));
  return stores.filter(({ _id }) => !taken.has(_id));
}

/** `tell` hears of each batch, and in any case of the last mission. */
export async function publish(
  backend: Backend,
  { userId }: Pick<Caller, 'userId'>,
  { campaign, settings, stores }: Publication,
  tell: (progress: GenerationProgress) => void,
): Promise<number> {
  const { database } = backend;
  const missions = database.collection('missions');
  const by = { userId, operation: 'generateMissions' };
  const places = stores ?? [undefined];
  const total = places.length;
  const common = commonPart(campaign, settings, userId);
  let number = campaign['uniqueKeyPrefix'] ? lastNumber(backend, campaign) : undefined;
  for (let count = 0; count < total; count += SLICE) {
    const slice = places.slice(count, count + SLICE).map((store): EntityInput => ({
      ...common,
      ...(store ? ofStore(store, userId) : { _acl: { groups: { r: groupsOf(campaign, settings), w: [] }, creator: userId } }),
      ...(number !== undefined && { uniqueKeySuffix: ++number }),
    }));
    const started = performance.now();
    await missions.put(slice, by);
    // Others get a third of the time.
    await pause((performance.now() - started) / 2);
    const done = count + SLICE;
    if (done < total && done % BATCH === 0) tell({ count: done, total });
  }
  // Somebody may have changed it meanwhile.
  const current = database.collection('missiondescriptions').get(campaign._id);
  if (current)
    await database.collection('missiondescriptions').put([{ ...current, active: true, publishedDate: new Date() }], by);
  if (settings['notify'] && total) await announce(backend, campaign, settings, stores, userId);
  tell({ count: total, total });
  return total;
}

function commonPart(campaign: EntityBase, settings: MissionGenerate, userId: string): Record<string, unknown> {
  const from = new Date(String(settings['validFrom'] ?? ''));
  return {
    type: campaign['type'],
    descriptionRef: campaign._id,
    _tenantRef: campaign._tenantRef,
    creatorRef: userId,
    ...pick(campaign, OF_CAMPAIGN),
    ...pick(settings, KEPT),
    title: settings.title || campaign['title'],
    tags: campaign['missionTags'] ?? [],
    progress: { value: 0 },
    ...(campaign['type'] === 'todo' && { todo: settings['todo'] ?? campaign['todo'] }),
    // It opens by itself on its day.
    ...(from.getTime() > Date.now() && { status: 'scheduled' }),
  };
}

/** The people of a store see its work, and nobody else's. */
function ofStore({ _id, title, address, _geoloc, typeRef, vip, _acl }: EntityBase, userId: string): Record<string, unknown> {
  return {
    locationRef: _id,
    locationTypeRef: typeRef,
    address: [title, address].filter(Boolean).join(' - '),
    _geoloc,
    ...(vip === true && { vip }),
    _acl: { groups: { r: _acl?.groups.r ?? [], w: [] }, creator: userId },
  };
}

const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);
const groupsOf = (campaign: EntityBase, settings: MissionGenerate): string[] => {
  const groups = [...textsOf(settings['group']), ...textsOf(campaign['group'])];
  return groups.length ? [...new Set(groups)] : (campaign._acl?.groups.r ?? []);
};

const lastNumber = ({ database }: Backend, { _id, _tenantRef }: EntityBase): number =>
  database
    .collection('missions')
    .find({ descriptionRef: _id }, _tenantRef)
    .reduce((last, mission) => Math.max(last, Number(mission['uniqueKeySuffix'] ?? 0)), 0);

/** What one more mission of a form is called by: nothing where the form counts none. */
export const nextNumber = (backend: Backend, campaign: EntityBase | undefined): { uniqueKeySuffix?: number } =>
  campaign?.['uniqueKeyPrefix'] ? { uniqueKeySuffix: lastNumber(backend, campaign) + 1 } : {};

async function announce(
  backend: Backend,
  campaign: EntityBase,
  settings: MissionGenerate,
  stores: EntityBase[] | undefined,
  senderId: string,
): Promise<void> {
  const groups = stores ? stores.flatMap(({ group, _acl }) => (textsOf(group).length ? textsOf(group) : (_acl?.groups.r ?? []))) : groupsOf(campaign, settings); // prettier-ignore
  const tenantId = campaign._tenantRef ?? '';
  const userIds = backend.accounts.usersOfGroups(tenantId, [...new Set(groups)]).filter((id) => id !== senderId);
  const notification: PushNotification = {
    title: String(settings.title ?? campaign['title'] ?? ''),
    body: String(settings['notifyBody'] ?? ''),
    data: { entityType: 'missiondescriptions', entityId: campaign._id, iconName: 'mission' },
    pendingBadgePath: 'pendingBadges.activity',
    notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
  };
  await notify(backend, { tenantId, userIds, notification, params: {}, senderId });
}

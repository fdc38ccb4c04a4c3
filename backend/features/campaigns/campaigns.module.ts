/** What happens to campaigns without anybody asking: their numbers, missions that open on their day, and those that come again. */
import type { EntityBase } from '@contract/wire';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { Backend, BackendModule, Caller } from '../../backend';
import { every, forEach } from '../../work/clocks';
import { settersSince, writersSince } from '../../database/setters';
import { Refusal } from '../../http/errors';
import { notify } from '../../outbox/notify';
import { makeUpFor } from '../missions/renewal';
import { instantOf } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { readTest } from '../../rights/rights';
import { announceDue } from './announcements';
import { placesIn } from './audience';
import { tellOfMissions } from './campaign-news';
import { keepersOf, publishableCampaigns } from './campaign-rights';
import { followFirstSteps } from './first-step';
import { followPause, pauseAfter, PAUSES } from './pauses';
import { isBeingPublished, publish, type Publication, publishOn } from './publication';
import { comesAgain, dateAfter, DATES, isTooLate, nextDateOf, type RoundDate, ruleOf } from './rounds';
import { followForms } from './same-answers';
import { statisticsOf } from './statistics';
import { EVERY_COMPANY } from '../../database/companies';

const SYSTEM = { userId: '', operation: 'calendar' };

export const campaignsModule: BackendModule = {
  name: 'campaigns',
  start(backend) {
    const { database, records } = backend;
    const statistics = statisticsOf(database);
    records.compute('missiondescriptions', ['campaignStats'], function* (campaign, reader) {
      return { campaignStats: yield* statistics.of(campaign, { reader }) };
    });
    tellOfMissions(backend);
    database.noteChanges('missiondescriptions', DATES, (change) => dateAfter(database, change));
    database.noteChanges('missiondescriptions', PAUSES, pauseAfter);
    followForms(backend);
    followFirstSteps(backend);
    // A campaign that comes back from a pause or from the archive gets its missions back. Those of a copied company were copied with it.
    database.onChange('missiondescriptions', async ({ before, after, by }) => {
      if (!after || after['archived'] === true || by.operation === 'copyTenant') return;
      // "Resume" does so itself, since somebody waits for it.
      if (before?.['archived'] === true && by.operation !== 'pause') await followPause(backend, after._id);
      if (!before || before['archived'] === true) await makeUpFor(backend, after);
    });
    every(backend, 'calendar', () => lookAtCalendar(backend));
  },
};

export async function lookAtCalendar(backend: Backend, now = new Date()): Promise<void> {
  await openDueMissions(backend, now);
  await forEach(backend, backend.database.collection(PAUSES).all(), ({ _id }) => followPause(backend, _id));
  await publishOn(backend);
  await announceDue(backend, now);
  const campaigns = backend.database.collection('missiondescriptions').all();
  const recurring = campaigns.filter(({ recurrenceType, recurrence }) => recurrenceType === 'recurring' && recurrence);
  await forEach(backend, recurring, ({ _id }) => comeAgain(backend, _id, now));
}

/** Publishes a recurring campaign on its next date. */
async function comeAgain(backend: Backend, id: string, now: Date): Promise<void> {
  const dates = backend.database.collection(DATES);
  const known = dates.get(id) as RoundDate | undefined;
  // Read anew: somebody may have changed it while those before it were published.
  const forms = backend.database.collection('missiondescriptions');
  const campaign = forms.get(id);
  if (!campaign || !comesAgain(campaign)) {
    // Rounds that would have come meanwhile are not made up for.
    if (known) await dates.delete([id], SYSTEM);
    return;
  }
  const due = known?.rule === ruleOf(campaign) ? known.next : undefined;
  if (due === null || (due && due > now)) return;
  const next = nextDateOf(campaign, now);
  const round = due && !isTooLate(campaign, due, next.next, now) && (await nextRound(backend, campaign));
  // Somebody has just changed the campaign, or the round before is still on its way to its stores: the next look sees to it.
  if (forms.get(id) !== campaign || (round && isBeingPublished(backend, id))) return;
  if (!round) return void (await dates.put([next], SYSTEM));
  // Both are stored in one moment: a restart neither leaves a round out nor sends it twice.
  await (
    await publish(backend, round.caller, [round], { together: { [DATES]: [next] } })
  ).done;
}

async function openDueMissions({ database }: Backend, now: Date): Promise<void> {
  const missions = database.collection('missions');
  const isDue = ({ status, validFrom }: EntityBase) => status === 'scheduled' && (instantOf(validFrom) ?? 0) <= now.getTime();
  const scheduled = missions.parts({ status: 'scheduled' }, EVERY_COMPANY);
  await changeEach(missions, scheduled, SYSTEM, (mission) => isDue(mission) && { ...mission, status: undefined });
}

/** Fields that decide whether and when a campaign comes again. Whoever changes one of them is responsible for the whole campaign. */
const ASKED_BY = ['recurrence', 'recurrenceType', 'recurring', 'active'];
/** Fields that are not seen in a round: nobody becomes responsible by changing them. */
const BESIDE = ['_lmt', 'publishedDate', 'recurrenceStopped', 'archived', 'tags', 'editorsRef', 'publishersRef', 'viewersRef'];

/**
 * What is published as a round, in the name of whoever asked for it, whose rights decide which stores it reaches. Whoever has changed since
 * then what the campaign says, or where it goes, has asked for it, too.
 */
async function nextRound(backend: Backend, campaign: EntityBase): Promise<(Publication & { caller: Caller }) | undefined> {
  const { accounts, database, records } = backend;
  const { author, setters, since } = settersSince(database.collection('missiondescriptions'), campaign, ASKED_BY);
  const changers = [...setters].filter(([, fields]) => fields.some((field) => !BESIDE.includes(field)));
  // The texts of a translated campaign are records of their own.
  const texts = database.collection('translations');
  const writers = texts
    .find({ missionDescriptionRef: campaign._id }, campaign._tenantRef)
    .flatMap((text) => writersSince(texts, text, ['value', ...TEXT_LANGUAGES], since).filter(Boolean));
  const ids = [...new Set([author, ...changers.map(([id]) => id), ...writers])];
  const callers = ids.flatMap((id) => accounts.callerOfUser(id, campaign._tenantRef) ?? []);
  // Nobody can act now, though the author may still be there.
  if (database.collection('tenants').get(String(campaign._tenantRef))?.['isBlocked'] === true) return undefined;
  const isAsked = callers.length === ids.length && callers.every((caller) => mayComeAgain(backend, caller, campaign));
  const [caller] = callers;
  if (!caller || !isAsked) return void (await stop(backend, campaign));
  const { hasStores } = traitsOf(campaign as { type?: string });
  const query = (campaign['storesQuery'] as { query?: object } | undefined)?.query;
  // Nobody has said yet which stores get the campaign.
  if (hasStores && !query) return undefined;
  const choosers = callers.filter(({ userId }) => setters.get(userId)?.includes('storesQuery'));
  const mayChoose = choosers.map((chooser) => readTest(database, chooser, 'locations'));
  const stores = hasStores
    ? (await records.findInTurns(caller, 'locations', query!)).filter((store) => mayChoose.every((may) => may(store)))
    : [];
  const places = hasStores ? placesIn(backend, campaign, stores) : undefined;
  return { caller, campaign, settings: campaign, places };
}

function mayComeAgain(backend: Backend, caller: Caller, { _id }: EntityBase): boolean {
  try {
    return publishableCampaigns(backend, caller, [_id]).length > 0;
  } catch (error) {
    if (error instanceof Refusal) return false;
    throw error;
  }
}

/** Ends the rounds of a campaign: they never go on in the name of somebody who did not ask for them. Whoever activates it takes it over. */
async function stop(backend: Backend, campaign: EntityBase): Promise<void> {
  const { _id, title } = campaign;
  const tenantId = String(campaign._tenantRef);
  await backend.database
    .collection('missiondescriptions')
    .put([{ ...campaign, recurring: false, recurrenceStopped: true }], SYSTEM);
  await notify(backend, {
    tenantId,
    userIds: keepersOf(backend, tenantId, campaign),
    notification: {
      title: String(title ?? ''),
      body: '%RECURRENCESTOPPEDNOTICE%',
      useServerTranslations: true,
      data: { entityType: 'campaigns', entityId: _id, iconName: 'campaign' },
      pendingBadgePath: 'pendingBadges.activity',
    },
  });
}

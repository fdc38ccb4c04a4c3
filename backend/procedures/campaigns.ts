/** Publishes campaigns, pauses them, and reminds people of them. */
import type { CampaignRefusal, MissionGenerateRequest } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, ProcedureTable } from '../backend';
import { chooseStores, placesIn } from '../features/campaigns/audience';
import { publishableCampaigns } from '../features/campaigns/campaign-rights';
import { pauseAlone, pauseCampaigns, resumeAlone } from '../features/campaigns/pauses';
import { peopleToRemind } from '../features/campaigns/people-to-remind';
import { isBeingPublished, publish, type Publication } from '../features/campaigns/publication';
import { statisticsOf } from '../features/campaigns/statistics';
import { displayNameOf } from '../features/missions/mission-rights';
import { invalid, notFound, Refusal } from '../http/errors';
import { contentOf } from '../outbox/notifications.module';
import { notify } from '../outbox/notify';
import { sendOnce } from '../outbox/sent-messages';
import { checkShape } from '../http/shapes';
import { matching } from '../records/matches';
import { inTurns } from '../work/turns';

/**
 * Only builds the refusal and leaves the `throw` to the caller. The status is 409 for each, so a
 * client tells the cases apart by the name, which must be one of `CampaignRefusal`.
 */
const refuse = (name: CampaignRefusal, message: string) => new Refusal(409, name, message);
/** The latest reminders of each campaign. */
const REMINDERS = 'reminders';
/**
 * The limit per campaign. `noteReminder` drops the oldest entry beyond it.
 */
const MOST_REMINDERS = 20;
/**
 * Maps the mode a client sends to the one a notification carries. 'all' and 'allnotification' come
 * to the same.
 */
const MODES: Record<string, 'notification' | 'email' | 'all'> = {
  notification: 'notification',
  email: 'email',
  all: 'all',
  allnotification: 'all',
};

export const procedures = {
  // The channel is taken out because `publicationsOf` expects requests without it. A single
  // request becomes a list of one, so both ways of publishing run through the same checks.
  generateMissions: ({ channel, ...request }, { backend, caller }) => startPublishing(backend, caller, [request], channel),

  generateCampaigns: (params, { backend, caller }) => startPublishing(backend, caller, params.requests, params.channel),

  campaignPause: async (params, { backend, caller }) => {
    const campaigns = publishableCampaigns(backend, caller, params.ids);
    // The last argument is what makes this a pause; `campaignResume` calls the same function
    // without it.
    await pauseCampaigns(backend, caller.userId, campaigns, true);
    return campaigns.length;
  },

  campaignResume: async (params, { backend, caller }) => {
    const campaigns = publishableCampaigns(backend, caller, params.ids);
    await pauseCampaigns(backend, caller.userId, campaigns);
    return campaigns.length;
  },

  missionPause: async (params, { backend, caller }) => {
    // Unknown ids are dropped in `ownMissions`, so the count in the answer can be lower than the
    // number of ids sent.
    const missions = ownMissions(backend, caller, params.ids);
    await pauseAlone(backend, caller.userId, missions);
    return missions.length;
  },

  missionResume: async (params, { backend, caller }) => {
    const missions = ownMissions(backend, caller, params.ids);
    await resumeAlone(backend, caller.userId, missions);
    return missions.length;
  },

  getCampaignStats: async (params, { backend, caller }) => {
    const { ids, startDate: from, endDate: until } = params;
    const statistics = statisticsOf(backend.database);
    // `records` would add the figures of all days.
    const campaigns = await inTurns(matching(backend.database, caller, 'missiondescriptions', { where: { _id: { inq: ids } } }));
    const answer = [];
    for (const campaign of campaigns) {
      // Awaited inside the loop, so one campaign is finished before the next begins, and the
      // answer keeps the order in which the campaigns were found.
      const campaignStats = await inTurns(statistics.of(campaign, { from, until, reader: caller }));
      answer.push({ _id: campaign._id, campaignStats });
    }
    return answer;
  },

  // The same question is asked again when `sendMissionReminders` runs, so the people shown here
  // and those reminded later can differ.
  getMissionReminderUserIds: (params, { backend, caller }) =>
    peopleToRemind(backend, caller, publishableCampaigns(backend, caller, [params.descriptionRef])),

  sendMissionReminders: async (params, { backend, caller }) => {
    // Without a mode the reminder goes out as 'all'.
    const mode = MODES[params.mode ?? 'all'];
    if (!mode) throw invalid('This is no way to remind somebody');
    const campaigns = publishableCampaigns(backend, caller, [params.descriptionRef]);
    // A comment by the sender becomes the body as it stands and switches server translation off.
    // An empty comment counts as none: the body is then the key '%STILLTODOREMINDER%', which needs
    // the translation.
    const notification = contentOf({
      ...params.notificationOptions,
      mode,
      title: String(campaigns[0]?.['title'] ?? ''),
      body: params.comment || '%STILLTODOREMINDER%',
      useServerTranslations: !params.comment,
    });
    return sendOnce(caller.userId, params, async () => {
      // Looked up within the callback, so the list is as fresh as the sending itself. The rights
      // were settled before, outside `sendOnce`.
      const userIds = await peopleToRemind(backend, caller, campaigns);
      const answer = await notify(backend, {
        tenantId: caller.tenantId,
        userIds,
        notification,
        params: {},
        senderId: caller.userId,
      });
      // Comes after `notify`, so a sending that fails leaves no entry, and neither does one with
      // nobody to remind.
      if (userIds.length) await noteReminder(backend, caller, params.descriptionRef);
      return answer;
    });
  },

  getMissionReminders: (params, { backend, caller }) => {
    // The `!` below relies on `publishableCampaigns` either throwing or giving back a campaign for
    // the one id.
    const [campaign] = publishableCampaigns(backend, caller, [params.descriptionRef]);
    return remindersOf(backend, campaign!._id).map(({ date, senderRef }) => ({
      date,
      sender: displayNameOf(backend.database, senderRef),
    }));
  },
} satisfies ProcedureTable;

/**
 * Newest first, as `noteReminder` stores them, and an empty list for a campaign nobody was
 * reminded of yet.
 */
const remindersOf = ({ database }: Backend, campaignId: string) =>
  (database.collection(REMINDERS).get(campaignId)?.['sent'] ?? []) as { date: Date; senderRef: string }[];

/** Colleagues see it before they remind the same people again. */
async function noteReminder(backend: Backend, { userId, tenantId }: Caller, _id: string): Promise<void> {
  // The new entry goes to the front, so the cut takes the oldest: with 20 stored the list grows to
  // 21 and the last one falls out.
  const sent = [{ date: new Date(), senderRef: userId }, ...remindersOf(backend, _id)].slice(0, MOST_REMINDERS);
  // The record bears the id of the campaign itself, which is how `remindersOf` finds it again.
  await backend.database.collection(REMINDERS).put([{ _id, _tenantRef: tenantId, sent }], { userId, operation: 'remind' });
}

/**
 * Prepares all requests before anything is published, so one refused campaign stops the whole call
 * and not just its own part.
 */
async function startPublishing(
  backend: Backend,
  caller: Caller,
  requests: Omit<MissionGenerateRequest, 'channel'>[],
  channel: string,
): Promise<{ total: number }> {
  // At least one letter, digit, underscore or hyphen must follow the prefix:
  // 'missiongeneratenowait_a-1' passes, the bare prefix does not.
  if (!/^missiongeneratenowait_[\w-]+$/.test(channel)) throw invalid('This is no channel for a publication');
  const publications: Publication[] = [];
  for (const request of requests) publications.push(...(await publicationsOf(backend, caller, request)));
  const ids = publications.map(({ campaign }) => campaign._id);
  // Counts across all requests: the ids a, b, a make a set of 2 against a list of 3 and are
  // refused, even if the two a's came in different requests.
  if (new Set(ids).size < ids.length) throw invalid('A campaign is published once at a time');
  // No `await` may come between this check and the call of `publish`, or another request could
  // start the same campaign in the gap.
  if (ids.some((id) => isBeingPublished(backend, id)))
    throw refuse('CAMPAIGNISBEINGPUBLISHED', 'This campaign is being published already');
  return { total: (await publish(backend, caller, publications, { channel })).total };
}

/**
 * Stores are searched once per request and shared by its campaigns; each campaign then makes its
 * own choice among them.
 */
async function publicationsOf(
  backend: Backend,
  caller: Caller,
  request: Omit<MissionGenerateRequest, 'channel'>,
): Promise<Publication[]> {
  // Must come before the fields are used, as the lines below rely on their kinds. Only
  // `locationQuery` may be missing.
  checkShape(request, { missionDescriptionIds: 'texts', missionGenerate: 'record', locationQuery: 'record?' });
  const { missionDescriptionIds, missionGenerate: settings, locationQuery } = request;
  const campaigns = publishableCampaigns(backend, caller, missionDescriptionIds);
  // The missions copy the readers of their stores, which only this list may show.
  const found = locationQuery && (await backend.records.findInTurns(caller, 'locations', { where: locationQuery.where ?? {} }));
  return Promise.all(
    campaigns.map(async (campaign): Promise<Publication> => {
      if (campaign['archived'] === true) throw refuse('CAMPAIGNISPAUSED', 'This campaign is paused');
      // Polls leave before the stores are asked for, so they need no `locationQuery` and get no
      // `places`.
      if (campaign['type'] === 'poll') return { campaign, settings };
      // Refuses only a request without a `locationQuery`. A query that finds no store gives an
      // empty list, which passes here and goes on to `chooseStores`.
      if (!found) throw refuse('CAMPAIGNISMISSINGLOCATIONS', 'No stores are chosen');
      const stores = await chooseStores(backend, campaign, found, settings.locationOptions);
      return { campaign, settings, places: placesIn(backend, campaign, stores) };
    }),
  );
}

/** The missions with these ids, if the caller may publish their campaigns. */
function ownMissions(backend: Backend, caller: Caller, ids: string[]): EntityBase[] {
  // An id without a mission adds nothing: three ids, one of them unknown, give two missions and no
  // error.
  const missions = ids.flatMap((id) => backend.database.collection('missions').get(id) ?? []);
  // The collection is read by id alone, without the caller, so the tenant has to be compared here.
  // One mission of another tenant refuses the whole call.
  if (missions.some(({ _tenantRef }) => _tenantRef !== caller.tenantId)) throw notFound('There is no such mission');
  // Called for its refusal only; the result is not used. The set makes ten missions of one
  // campaign a single question.
  publishableCampaigns(backend, caller, [...new Set(missions.map(({ descriptionRef }) => String(descriptionRef)))]);
  return missions;
}

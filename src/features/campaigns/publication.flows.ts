/** Publishes campaigns. The server makes a mission for each store, and reports its progress. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase, Where } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { MissionDescriptionsService } from '@core/services/missions/missiondescriptions.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { type ChannelProgress, ProgressToast } from '@core/ui/progress-toast';
import { formatDate } from '@helpers/dates';
import { formatNumber, labelled } from '@helpers/format';
import { generateUniqueId } from '@helpers/ids';
import { translateStoredText } from '@helpers/text';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';
import { MissionDescriptionRepublish } from '@models/mission-description-republish.model';
import { UtilsService } from '@shell/utils/utils.service';
import { type Observable, TimeoutError, firstValueFrom } from 'rxjs';
import { CampaignRights, missedDateOf } from './campaign-rights';
import { mainSectionsOf } from './campaign-sections';

export interface GenerateOptions {
  /**
   * The choice of stores, as a key like EVERYWHERE. It replaces the campaign's own locationOptions
   * in the request, and with DESC added it names the text that describes the choice in the
   * question.
   */
  locationOptions?: string;
  missionTitle?: string;
}

/**
 * The date known before publishing is needed by countAfterSilence, which tells a new publication
 * from an earlier one by comparing dates.
 */
type Published = MissionDescription & { publishedDate?: Date | string };

/** Settings of the campaign that its missions take over. */
// prettier-ignore
const SETTINGS = [
  'multiple', 'title', 'autoRenewOnBooking', 'validFrom', 'validUntil', 'duration', 'bookingDuration', 'group', 'price',
  'priority', 'autoRenew', 'notify', 'notifyBody', 'notifyScheduledDate', 'locationOptions', 'type', 'public', 'count', 'todo',
] as const satisfies readonly (keyof MissionDescription)[];
/** The choice for all stores; also used for the first publication. */
const EVERYWHERE = 'REPUBLISHONALLSTORES';
const TOLD = { icon: 'check', iconColor: 'app-color', position: 'top', duration: 3000, closeButtonText: 'ZUVEXAOK' };

/** Whether nobody would get the campaign. Without stores, it is for its groups, or for people with whom it is shared. */
function isForNobody({ type, group, _acl }: MissionDescription): boolean {
  // The creator does not count as a reader. With creator 'u1', the list ['u1'] reaches nobody,
  // while ['u1', 'u2'] reaches somebody.
  const readers = _acl?.groups?.r ?? [];
  return !traitsOf({ type }).hasStores && !group?.length && !readers.some((id) => id !== _acl?.creator);
}

/** The key of a text about what is missing: an empty form cannot be answered, and without stores nobody gets a mission. */
function missingIn(campaign: MissionDescription): string | undefined {
  // The order decides which text the author sees, as only the first problem is reported. Types
  // with stores are finished with the question of readers here, because isForNobody is false for
  // them.
  if (traitsOf(campaign).hasStores && !campaign.storesQuery?.query) return 'CAMPAIGNISMISSINGLOCATIONS';
  if (isForNobody(campaign)) return 'CAMPAIGNFORNOBODY';
  // Of the main parts only the content can stop a publication; other parts that are not valid do
  // not matter here.
  const isEmpty = mainSectionsOf(campaign).some(({ name, isValid }) => name === 'content' && !isValid);
  return isEmpty ? 'CAMPAIGNWITHOUTCONTENT' : undefined;
}

/**
 * Builds the request for one campaign without changing it. Both ways of publishing use it, and
 * isWanted takes its locationQuery, so the stores that are counted are found with the same
 * conditions as those that are published to.
 */
function requestOf(campaign: MissionDescription, options?: GenerateOptions | null) {
  const { _id, storesQuery, missionTitle } = campaign;
  const { query } = (storesQuery ?? {}) as { query?: { where?: object } };
  const own = Object.fromEntries(SETTINGS.flatMap((name) => (campaign[name] === undefined ? [] : [[name, campaign[name]]])));
  // Later entries win over earlier ones. If the campaign has the title 'A' and the missionTitle
  // 'B', and the form gave 'C', the missions are called 'C'; without the form 'B', and without a
  // missionTitle 'A'.
  const missionGenerate = {
    ...own,
    ...(options?.locationOptions && { locationOptions: options.locationOptions }),
    ...((options?.missionTitle || missionTitle) && { title: options?.missionTitle || missionTitle }),
    campaigns: [{ _id }],
  };
  // The conditions may lie under where or directly in the query: { where: { city: 'X' } } and {
  // city: 'X' } both end as { where: { city: 'X' } }. Callers that publish check missingIn first,
  // so an absent query does not get as far as the empty fallback.
  const locationQuery = traitsOf(campaign).hasStores ? { where: (query?.where ?? query ?? {}) as Where } : undefined;
  return { missionDescriptionIds: [_id], missionGenerate, locationQuery };
}

/**
 * One campaign goes through generateSingleCampaign, which collects the choices, and
 * generateCampaign, which checks, asks and publishes. Several go through generateCampaigns in one
 * call. Both ways meet in follow, which waits for the server and gives the number of missions.
 */
@Injectable({ providedIn: 'root' })
export class PublicationFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly rights = inject(CampaignRights);
  private readonly broker = inject(BrokerService);
  private readonly missiondescriptions = inject(MissionDescriptionsService);
  private readonly progressToast = inject(ProgressToast);
  /**
   * True from before the question until generateCampaign has ended. The service is provided in
   * root, so all its users share this flag.
   */
  private isGeneratingCampaign = false;

  filterCampaignsToPublish(campaigns: MissionDescription[]): MissionDescription[] {
    return this.rights.filterCampaignsToPublish(campaigns);
  }

  /**
   * Asks what has to be known before publishing: first whether a recurring campaign is meant to
   * run, then the choice of stores. Null stands for a refusal at any of these steps as well as for
   * a publication that did not take place.
   */
  async generateSingleCampaign(campaign: MissionDescription): Promise<number | null> {
    const { recurrenceType, recurring, active, missionTitle } = campaign;
    const question = recurring ? 'PUBLISHRECURRENCECONFIRM' : 'PUBLISHRECURRENCEONCECONFIRM';
    if (recurrenceType === 'recurring' && !(await this.ask('PUBLISH', this.translate.get(question)))) return null;
    // A campaign that is not active yet has no earlier missions to choose between, so it skips the
    // form and goes to all stores. As generateCampaign sets active, the same campaign gets the
    // form the next time.
    if (!traitsOf(campaign).hasStores || !active) return this.generateCampaign(campaign);
    const options = await this.showGenerateCampaignOptions(missionTitle);
    // A form that was closed, or answered without a choice of stores, publishes nothing.
    return options?.locationOptions ? this.generateCampaign(campaign, options) : null;
  }

  async showGenerateCampaignOptions(missionTitle?: string): Promise<GenerateOptions | null> {
    const options = { collectionName: MissionDescriptionRepublish, title: 'PUBLISH', saveText: 'CONTINUE', noTenant: true };
    const answer = await this.utils.showFormDynamic({ data: { missionTitle }, options });
    return (answer?.data as GenerateOptions | null | undefined) ?? null;
  }

  /** Whether the campaign can be used. Tells the author what is missing. */
  async isComplete(campaign: MissionDescription): Promise<boolean> {
    const missing = missingIn(campaign);
    const title = translateStoredText(campaign.title ?? '');
    if (missing) await this.dialog.alert([title], missing, 'warning', 'energized');
    return !missing;
  }

  /** Lets people begin the campaign from now on. */
  async activateCampaign(campaign: MissionDescription): Promise<void> {
    if (!(await this.isComplete(campaign))) return;
    const changes = { active: true, archived: false };
    // Comes before the change of the local object: if the server refuses, the campaign stays as it
    // was and the error goes to the caller.
    await firstValueFrom(this.broker.patch('missiondescriptions', { _id: campaign._id, ...changes }));
    // Changes the object of the caller in place and passes on that same object, so whoever holds
    // it sees the new state.
    this.utils.campaignEdited$.emit(Object.assign(campaign, changes));
    const message = this.translate.get('CAMPAIGNACTIVATED', { title: translateStoredText(campaign.title ?? '') });
    void this.dialog.toast({ message, ...TOLD });
  }

  /** Publishes a campaign. Answers the number of missions, or null when none was made. */
  async generateCampaign(
    campaign: MissionDescription,
    options?: GenerateOptions | null,
    skipConfirm = false,
  ): Promise<number | null> {
    const title = translateStoredText(campaign.title ?? '');
    // A second publication is refused while one is running. With skipConfirm the caller gets null
    // without a message.
    if (this.isGeneratingCampaign) {
      if (!skipConfirm) await this.dialog.alert([title], 'ANOTHERISBEINGPUBLISHED', 'warning', 'energized');
      return null;
    }
    if (traitsOf(campaign).start !== 'published') return null;
    if (missingIn(campaign)) {
      // The message is started in both cases, but awaited only when a single campaign is
      // published.
      const telling = this.isComplete(campaign);
      // When several campaigns are published, the others go on without waiting for this message.
      if (!skipConfirm) await telling;
      return null;
    }
    // Set before the first await of a campaign that goes on, so a second click while the question
    // is still open is refused as well.
    this.isGeneratingCampaign = true;
    try {
      // Stands inside the try, so that a failed count of the stores is reported like other errors.
      // The finally block releases the flag after a refusal too.
      if (!skipConfirm && !(await this.isWanted(campaign, title, options?.locationOptions))) return null;
      const request = requestOf(campaign, options);
      // The channel is made by follow and sent along in the request, which ties the progress
      // messages to this publication.
      const count = await this.follow(this.translate.get('PUBLISHINGCAMPAIGN', { title }), [campaign], (channel) =>
        this.missiondescriptions.generate({ ...request, channel }),
      );
      campaign.active = true;
      this.utils.campaignEdited$.emit(campaign as EntityBase);
      const message = this.translate.get('MISSIONSPUBLISHED', { count: formatNumber(count), smart_count: count, title });
      void this.dialog.toast({ message, ...TOLD });
      return count;
    } catch (error) {
      // Errors are shown here and not thrown on, so the caller sees the same null as after a
      // refusal.
      await this.utils.showGenericError(error);
      return null;
    } finally {
      this.isGeneratingCampaign = false;
    }
  }

  private async isWanted(campaign: MissionDescription, title: string, choice = EVERYWHERE): Promise<boolean> {
    // The type becomes part of a text key: 'mission' leads to GENERATEMISSIONSCONFIRM. This holds
    // for the choice of all stores; other choices share one question.
    const { type = 'mission' } = campaign;
    const missed = missedDateOf(campaign);
    // Ends with a space because the question is joined directly behind it. A late date is a
    // warning and does not prevent publishing.
    const late = missed ? `${this.translate.get('DUEDATEISOVER', { date: formatDate(missed, 'L') })} ` : '';
    const isEverywhere = choice === EVERYWHERE;
    // Undefined for types without stores. Then no count is requested, and the question gets 0.
    const { locationQuery } = requestOf(campaign);
    // Counted again, since the author of the campaign may see more stores than this user.
    const smart_count =
      isEverywhere && locationQuery ? await firstValueFrom(this.broker.getCountQuery('locations', locationQuery)) : 0;
    // For other choices, the backend finds out how many stores are meant.
    const question = isEverywhere ? `GENERATE${type.toUpperCase()}SCONFIRM` : 'PUBLISHAGAINCONFIRM';
    const stores = this.translate.get(`${choice}DESC`);
    const params = { title, totalLocations: formatNumber(smart_count), smart_count, stores };
    return this.ask('GENERATE', late + this.translate.get(question, params));
  }

  /** Publishes several campaigns in one call. Answers those that were not ready, after the user was told. */
  async generateCampaigns(campaigns: MissionDescription[], options: GenerateOptions): Promise<MissionDescription[]> {
    const isReady = (campaign: MissionDescription) => !missingIn(campaign);
    // Splits the campaigns by one test, so each lands in exactly one of the two lists. If none is
    // ready, no request is sent and only the message about the rest appears.
    const ready = campaigns.filter(isReady);
    const left = campaigns.filter((campaign) => !isReady(campaign));
    const titleOf = ({ title = '' }: MissionDescription) => translateStoredText(title);
    if (ready.length) {
      const message = this.translate.get('PUBLISHINGCAMPAIGNS', { smart_count: ready.length });
      const requests = ready.map((campaign) => requestOf(campaign, options));
      // One channel and one count serve all requests together. An error is not caught here: it
      // goes to the caller, and the message about the campaigns left over is then not shown.
      const count = await this.follow(message, ready, (channel) => this.missiondescriptions.generateMany(requests, channel));
      // Listeners get copies with active set; unlike in generateCampaign, the given objects stay
      // unchanged.
      for (const campaign of ready) this.utils.campaignEdited$.emit({ ...campaign, active: true } as EntityBase);
      const params = { campaigns: ready.length, count, smart_count: ready.length };
      void this.dialog.toast({ message: this.translate.get('CAMPAIGNSPUBLISHED', params), ...TOLD });
    }
    if (left.length) {
      const lines = left.map((campaign) => labelled(titleOf(campaign), this.translate.get(missingIn(campaign) ?? '')));
      await this.dialog.alert('PUBLISH', lines, 'warning', 'energized');
    }
    return left;
  }

  /** Shows the progress until all is published. Answers the number of missions. */
  private async follow(
    message: string,
    campaigns: Published[],
    start: (channel: string) => Observable<unknown>,
  ): Promise<number> {
    // A channel of its own for each call keeps the messages of different publications apart.
    const channel = `missiongeneratenowait_${generateUniqueId()}`;
    const look = { message, channel, showBackdrop: false, icon: 'upload' };
    // 5 of 12 goes on and 12 of 12 ends. A message of 0 of 0 ends as well, as there is nothing to
    // make, while one without numbers counts as -1 of 0 and goes on.
    const isLast = ({ count = -1, total = 0 }: ChannelProgress) => count >= total;
    try {
      return (await this.progressToast.follow({ ...look, isLast }, () => start(channel))).count ?? 0;
    } catch (error) {
      // Only silence leads to reading the campaigns again. Other errors are real failures and are
      // thrown on.
      if (!(error instanceof TimeoutError)) throw error;
      return this.countAfterSilence(campaigns);
    }
  }

  /** The last message of the server was lost, so the campaigns themselves are read to find the result. */
  private async countAfterSilence(campaigns: Published[]): Promise<number> {
    const stored = await firstValueFrom(this.missiondescriptions.getStats(campaigns.map(({ _id }) => _id)));
    const counts = campaigns.map(({ _id, publishedDate }) => {
      const { date, storesCount = 0 } = stored.find((found) => found._id === _id)?.campaignStats ?? {};
      // Compared as times, because one side may be a Date and the other a string. A campaign
      // without a publishedDate is compared with time 0, so a stored date counts as new for a
      // first publication.
      const isNew = date && new Date(date).getTime() !== new Date(publishedDate ?? 0).getTime();
      // One campaign without a new date is enough to give up, since a sum over the others would
      // pass for the whole result. A campaign that the server did not return ends here too.
      if (!isNew) throw new Error('PUBLISHINGUNKNOWN');
      return storesCount;
    });
    return counts.reduce((sum, count) => sum + count, 0);
  }

  private async ask(header: string, question: string): Promise<boolean> {
    // Anything but a clear true, such as the value of a dialog that was dismissed, counts as no.
    return (await this.dialog.confirm({ header: this.translate.get(header), message: [question] })) === true;
  }
}

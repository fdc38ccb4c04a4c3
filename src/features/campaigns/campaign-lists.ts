/** Lists behind the figures of a campaign: its stores, and their missions. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslateService } from '@core/services/translate.service';
import { translateStoredText } from '@helpers/text';
import { type Filters, is, oneOf } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { EntityGridDialogOptions } from '@shell/dialogs/grid-dialog.options';
import { UtilsService } from '@shell/utils/utils.service';
import { type Observable, filter, map, merge } from 'rxjs';
import type { Period } from './campaign-charts';
import { STORE_STATES, type StoreState, missionsOf } from './campaign-places';

/**
 * Opens dialogs that lead from a figure down to a single mission: stores in a state, then the
 * missions of the chosen store, then the mission itself. The list methods build filters with
 * `missionsOf` and hand them to `open`, which adds the shared dialog options, while archived
 * missions use a selection dialog of their own. State, period and host are passed down from step
 * to step, so that each deeper list keeps the conditions of the figure it came from. `changesOf`
 * stands apart and reports mission events of one campaign.
 */
const AT_SIDE = 'quickview half-top large shadow';

/** The title of a mission is that of its campaign, so the lists show what differs: the store and the result. */
export const MISSION_COLUMNS = {
  hiddenFields: ['title', 'description', 'type', 'tags', 'duedate'],
  firstFields: ['location', 'owner', 'finishedDate', 'score.value', 'validated', 'status'],
};

@Injectable({ providedIn: 'root' })
export class CampaignLists {
  private readonly utils = inject(UtilsService);
  private readonly missions = inject(MissionsService);
  private readonly translate = inject(TranslateService);
  /**
   * Read once at creation; it decides for all dialogs whether they get a host and the side panel
   * classes.
   */
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /** Changes of the campaign's missions. */
  changesOf(campaignId: () => string | undefined): Observable<Mission> {
    // The finished and unbooked events wrap the mission in `item`, while the other three deliver
    // the mission itself, so only the first two are unwrapped before the common filter.
    // `campaignId` is called for each event, so one subscription follows a change of campaign.
    const { missionFinished$, missionUnbooked$, missionBooked$, missionScheduled$, missionValidationChanged$ } = this.utils;
    return merge(
      merge(missionFinished$, missionUnbooked$).pipe(map(({ item }) => item)),
      ...[missionBooked$, missionScheduled$, missionValidationChanged$],
    ).pipe(filter(({ descriptionRef }) => descriptionRef === campaignId()));
  }

  async showStores(
    campaign: MissionDescription,
    state: StoreState,
    ids: string[],
    host?: Element | null,
    period?: Period,
  ): Promise<void> {
    // With no ids, no dialog opens at all.
    if (!ids.length) return;
    await this.open(`${this.translate.get('LOCATIONPLURAL')} - ${this.translate.get(state)}`, host, {
      collectionName: 'locations',
      filters: [[oneOf('_id', ids)]],
      sorts: [{ colId: 'title', sort: 'asc' }],
      // State and period go along, so the store's missions are limited by the same conditions as
      // the figure. The host keeps the next dialog in the same place.
      itemHandler: (store: Location) => void this.showMissions(campaign, store, host, state, period),
    });
  }

  /** The missions of one store: all of them, or those that count for a figure. */
  showMissions(
    { _id }: MissionDescription,
    store: Location,
    host?: Element | null,
    state?: StoreState,
    period?: Period,
  ): Promise<void> {
    const atStore = is('locationRef', 'eq', store._id);
    // With NOTVISITED and a period, `missionsOf` returns two alternatives. The first demands both
    // finished and not finished and matches nothing; the second leaves the store's open missions,
    // whatever their dates. Without a state, only the store and the campaign limit the list.
    const filters = missionsOf(_id, [atStore, ...(state ? STORE_STATES[state] : [])], period);
    const name = translateStoredText(store.title ?? '');
    // When the title is taken by the state, the store's name moves to the subheading; otherwise it
    // is the title itself.
    const title = state ? `${this.translate.get('MISSIONS')} - ${this.translate.get(state)}` : name;
    return this.open(title, host, { ...this.missionList(filters, host), ...(state && { subheadings: [name] }) });
  }

  /** Missions sorted by score, from the best or from the worst. */
  showScores({ _id }: MissionDescription, isBestFirst: boolean, period: Period, host?: Element | null): Promise<void> {
    // Only finished missions that have a score are listed, so unscored ones cannot take the top
    // places in either direction. The sorts given here stand after the spread of `missionList` and
    // therefore replace its default ones.
    const title = this.translate.get(isBestFirst ? 'HIGHESTSCORINGMISSION' : 'LOWESTSCORINGMISSION');
    const shown = { columnDefinition: { hide: false } };
    return this.open(title, host, {
      ...this.missionList(missionsOf(_id, [is('status', 'eq', 'finished'), is('score.value', 'exists', true)], period), host),
      displayType: this.isWeb ? 'card-grid' : 'card-list',
      sorts: [{ colId: 'score.value', sort: isBestFirst ? 'desc' : 'asc' }],
      advancedFiltersFields: [
        ...this.missions.getMissionFinishedAdvancedFiltersFields(),
        ...[{ name: 'location' }, { name: 'score.value', ...shown }, { name: 'finishedDate', ...shown }],
        { name: 'owner', title: 'FINISHEDBY', ...shown },
      ] as FormField[],
    });
  }

  /** Shows archived missions. Those that the user selects come back. True when there were any. */
  async showArchived({ _id }: MissionDescription): Promise<boolean> {
    const picked = await this.utils.showEntityGrid({
      title: 'ARCHIVEDMISSIONS',
      collectionName: 'missions_archive',
      filters: missionsOf(_id),
      multiple: true,
      required: true,
      keepSelection: true,
      showSearch: true,
      displayType: 'card-list',
      emptyState: 'mission',
      saveText: 'UNARCHIVEMISSION',
    });
    // The dialog's data may be one mission or an array, and `flat` turns both into a list. A
    // dialog closed without a result gives an empty one.
    const chosen = [picked?.data ?? []].flat() as Mission[];
    // With nothing chosen, `unarchiveMission` is not called and the answer is false. Otherwise the
    // answer also depends on what that call returns, not just on the selection.
    return chosen.length > 0 && Boolean(await this.utils.unarchiveMission(chosen));
  }

  showMission(mission: Mission, host?: Element | null): Promise<unknown> {
    const shown = { mission, ...(this.isWeb && { host, modalClass: AT_SIDE }) };
    // Nobody can begin a paused mission, so only what was answered so far is shown.
    return mission.status === 'archived' ? this.utils.showMissionResult(shown) : this.utils.showMissionDetail(shown);
  }

  async showMissionById(id: string, host?: Element | null): Promise<unknown> {
    return this.isWeb ? this.utils.showMissionDetailById(id, AT_SIDE, host) : this.utils.showMissionDetailById(id);
  }

  /**
   * Gives the options that mission lists share. Callers spread them first and then put their own
   * keys after them to override.
   */
  private missionList(filters: Filters, host?: Element | null): EntityGridDialogOptions {
    return {
      collectionName: 'missions',
      filters,
      sorts: this.missions.getMissionFinishedSorts(),
      emptyState: 'mission',
      ...MISSION_COLUMNS,
      itemHandler: (mission: Mission) => void this.showMission(mission, host),
    };
  }

  private async open(title: string, host: Element | null | undefined, list: EntityGridDialogOptions): Promise<void> {
    // The order of the spreads matters: `list` comes after the defaults, so `showScores` can
    // replace the card list with a grid, and the web placement comes last, so no list can override
    // it. A null host becomes undefined.
    await this.utils.showEntityGrid({
      title,
      readonly: true,
      multiple: false,
      hideSave: true,
      showSearch: true,
      displayType: 'card-list',
      closeOnSelection: false,
      ...list,
      ...(this.isWeb && { host: host ?? undefined, cssClass: AT_SIDE }),
    });
  }
}

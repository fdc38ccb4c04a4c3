/** The lists on the tabs of a campaign: its missions, incoming requests, and answers. */
import { withPrimary } from '@models/form-definition/scorings';
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { getSlideFields } from '@helpers/conditions/field-value';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { BulkAction, LiveList } from '@shell/pages/live-list.component';
import { judgeInTurn } from '@shell/pages/judge-in-turn';
import { MissionRowActions } from '@shell/pages/mission-row-actions';
import { verdictsOnAll } from '@shell/pages/mission-verdicts';
import { UtilsService } from '@shell/utils/utils.service';
import type { Period } from './campaign-charts';
import { kindOf } from './campaign-kind';
import { CampaignLists, MISSION_COLUMNS } from './campaign-lists';
import { CampaignRights } from './campaign-rights';
import { PLACES, type Place, answersOf, missionsOf } from './campaign-places';

/**
 * The default order in listOfMissions. The received requests replace it with an order of their
 * own.
 */
const LATEST_FIRST = [{ colId: 'finishedDate', sort: 'desc' }];
/**
 * Missions in these places are not finished: they get no verdicts and no sending, and only they
 * can be paused. PAUSEDMISSION is not among them, so code that means "finished" has to exclude it
 * separately.
 */
const OPEN: Place[] = ['AVAILABLE', 'BOOKED', 'SCHEDULED'];

/** The address for exporting or importing the answers to a campaign. */
export const exchangeUrl = (way: 'export' | 'import', { _id }: MissionDescription): string =>
  `missiondatas/${way}?campaign_id=${_id}`;

/** Answers null: nothing has changed, so the selection stays. */
async function give(giving: Promise<unknown>): Promise<null> {
  // Waiting here lets a failure reach whoever runs the action, instead of being lost.
  await giving;
  return null;
}

/**
 * Each public method returns the description of a list, which the page then shows; nothing is
 * loaded here. The lists of missions go through listOfMissions, which puts shared defaults beneath
 * what the method passes. The answers come from another collection and describe their list in
 * full.
 */
@Injectable({ providedIn: 'root' })
export class CampaignTables {
  private readonly utils = inject(UtilsService);
  private readonly missions = inject(MissionsService);
  private readonly actions = inject(MissionRowActions);
  private readonly lists = inject(CampaignLists);
  private readonly rights = inject(CampaignRights);
  private readonly authentication = inject(AuthenticationService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /**
   * The place decides the filters, the bulk actions and what a click does. Views saved by the user
   * belong to one campaign, while the grid state is shared by all campaigns and differs only
   * between open and other places.
   */
  inbox(campaign: MissionDescription, place: Place, period: Period, host?: Element | null): LiveList {
    const { _id } = campaign;
    const { utils } = this;
    const permissions = this.authentication.getPermissions();
    const isOpen = OPEN.includes(place);
    // The order of the spreads matters: the fields with the aisle must come after MISSION_COLUMNS,
    // whose `firstFields` they replace. The first of the usual fields is dropped by slice(1), and
    // `location` and `aisle` stand in its place.
    return this.listOfMissions(host, {
      settings: {
        filters: missionsOf(_id, PLACES[place].filters, period),
        customViewsId: `missions-${_id}`,
        ...(this.isWeb && { ...MISSION_COLUMNS, gridStateId: `campaign-missions-${isOpen ? 'open' : 'done'}` }),
        // With several missions in a store, the column for the aisle tells them apart.
        ...(this.isWeb &&
          campaign.publishOnAisles && { firstFields: ['location', 'aisle', ...MISSION_COLUMNS.firstFields.slice(1)] }),
      },
      bulkActions: [
        ...(permissions.canValidate && !isOpen && place !== 'PAUSEDMISSION'
          ? verdictsOnAll(utils, place === 'TOBEVALIDATED' ? '' : undefined)
          : []),
        ...(permissions.canEditOrPauseMissions && this.rights.canUserPublishOrEdit(campaign) ? this.pausing(place) : []),
        ...(isOpen ? [] : this.sending()),
      ],
      // A function, so the actions are looked up when the rows ask for them and not when the list
      // is described.
      rowActions: () => this.actions.get('assign', 'schedule', 'unbook') as GridSettings['secondaryActions'],
      ...(place === 'TOBEVALIDATED' && {
        // Replaces the click handler of listOfMissions. A single mission starts the judging in
        // turn, with showMission as the way to open the next one. An array, meaning several
        // selected rows, does nothing.
        onSelected: (mission: Mission | Mission[], list) =>
          !Array.isArray(mission) && judgeInTurn(utils, mission, list, (next) => this.lists.showMission(next, host)),
      }),
    });
  }

  /** Requests that others have made with this form. */
  received({ _id }: MissionDescription, host?: Element | null): LiveList {
    // No period is passed, so requests of any date are listed. The sort order and the empty state
    // given here win over the defaults.
    return this.listOfMissions(host, {
      settings: {
        filters: missionsOf(_id),
        sorts: [{ colId: '_ect', sort: 'desc' }],
        gridStateId: 'campaign-requests',
        advancedFiltersFields: this.missions.getRequestAdvancedFiltersFields(),
        hiddenFields: ['description', 'type', 'tags'],
        emptyState: 'request',
        emptyStateDescription: 'REQUESTEMPTY',
      },
      rowActions: () => this.actions.get('assign', 'schedule', 'unbook', 'delete') as GridSettings['secondaryActions'],
      bulkActions: this.sending(),
    });
  }

  /** Finished to-do lists: their tasks are ticked, so there are no answers to show. */
  doneTodos({ _id, title }: MissionDescription, host?: Element | null): LiveList {
    // Narrowed to the finished status but not to a period. The export takes its file name from the
    // title of the campaign.
    return this.listOfMissions(host, {
      settings: {
        filters: missionsOf(_id, [is('status', 'eq', 'finished')]),
        customViewsId: `missions-${_id}`,
        showExport: true,
        exportFileName: title,
        ...(this.isWeb && { ...MISSION_COLUMNS, gridStateId: 'campaign-todos' }),
      },
      bulkActions: this.sending(),
    });
  }

  /** Answers, with a column for each question. An exported sheet can be corrected and imported again. */
  answers(campaign: MissionDescription, period: Period, host?: Element | null): LiveList {
    // Slides may be missing, in which case there are no question columns and only the first fields
    // remain visible.
    const { _id, slides = [], scoring, hasWorkflow, workflow } = campaign;
    const kind = kindOf(campaign);
    const isBoard = kind === 'kanban';
    // Becomes part of each column name: a question named `q1` is read from `q1.value`, but on a
    // board from `q1` itself. The visible fields must use the same suffix as the grid.
    const suffix = isBoard ? '' : '.value';
    const campaignFields = getSlideFields<FormField>(slides);
    const firstFields = isBoard ? ['title', 'user', 'date'] : ['location', 'user', 'date', 'validated'];
    // Jumps and ends of conditions are steps of the workflow but no columns of a board.
    const steps = workflow?.steps?.filter(({ type }) => type !== 'goto' && type !== 'endif');
    // Undefined when no step remains, which adds nothing to the settings and also keeps `kanban`
    // out of the display types. The workflow is spread into a new object, so the campaign keeps
    // its full list of steps.
    const board = hasWorkflow && steps?.length ? { workflow: { ...workflow, steps }, boardReadonly: true } : undefined;
    return {
      settings: {
        collectionName: 'missiondatas',
        filters: answersOf(_id, period),
        sorts: [{ colId: 'date', sort: 'desc' }],
        ...this.tableOrCards(board ? ['kanban'] : []),
        campaignFields,
        suffix,
        campaignScorings: withPrimary(scoring),
        includeDistance: kind !== 'poll' && !isBoard,
        ...board,
        hiddenFields: ['missiondescription', 'mission'],
        firstFields,
        // The list begins with a column for every answer.
        visibleFields: [...firstFields, ...campaignFields.map(({ name }) => `${name}${suffix}`)],
        showSearch: true,
        showFilters: true,
        showAdvancedQueryBuilder: true,
        customViewsId: `missiondatas-${_id}`,
        showExport: true,
        exportUrl: exchangeUrl('export', campaign),
        exportFileName: campaign.title,
        gridStateId: `campaign-answers-${_id}`,
        multiple: true,
        keepSelection: true,
        editable: false,
        hideRefreshButton: true,
        scrollable: this.isWeb,
        emptyState: 'mission',
      },
      // The rows are answers, so the mission is opened through its reference. An answer without
      // one opens nothing.
      onSelected: ({ missionRef }: MissionData) => missionRef && this.lists.showMissionById(missionRef, host),
    };
  }

  /**
   * Settings of the caller come after the defaults and so replace them, field by field. The same
   * holds for the rest of the list: `...list` stands last, so that a handler such as the one for
   * judging takes the place of the default.
   */
  private listOfMissions(host: Element | null | undefined, { settings, ...list }: LiveList): LiveList {
    return {
      settings: {
        collectionName: 'missions',
        sorts: LATEST_FIRST,
        ...this.tableOrCards(),
        showSearch: true,
        showFilters: true,
        showAdvancedQueryBuilder: true,
        hideRefreshButton: true,
        editable: false,
        multiple: true,
        keepSelection: true,
        showGlobalActions: true,
        scrollable: this.isWeb,
        emptyState: 'mission',
        ...settings,
      },
      // With `multiple` on, a selection can be an array. Only a single mission is opened.
      onSelected: (mission: Mission | Mission[]) => !Array.isArray(mission) && this.lists.showMission(mission, host),
      ...list,
    };
  }

  /**
   * Views can be switched only on the web. Elsewhere `more` is ignored, so the board of the
   * answers is not offered there.
   */
  private tableOrCards(more: string[] = []): GridSettings {
    return this.isWeb
      ? { displayType: 'card-grid', displayTypes: ['card-grid', 'card-list', ...more] }
      : { displayType: 'card-list' };
  }

  /**
   * Paused missions can only be resumed, open ones can be paused or archived, and all others can
   * only be archived.
   */
  private pausing(place: Place): BulkAction[] {
    const { utils } = this;
    // Anything truthy means that missions were changed and gives an empty array. Otherwise the
    // answer is null, as in `give`, and the selection stays, for instance to try again.
    const done = (changed: unknown) => (changed ? [] : null);
    if (place === 'PAUSEDMISSION') {
      const work: BulkAction['work'] = async (chosen) => done(await utils.resumeMission(await chosen.records()));
      return [{ text: 'RESUMEMISSION', icon: 'play', work }];
    }
    const pause: BulkAction['work'] = async (chosen) => done(await utils.pauseMission(await chosen.records()));
    const archive: BulkAction['work'] = async (chosen) => done(await utils.archiveMission(await chosen.records()));
    return [
      ...(OPEN.includes(place) ? [{ text: 'PAUSEMISSION', icon: 'pause', work: pause }] : []),
      { text: 'ARCHIVEMISSION', icon: 'archive', work: archive },
    ];
  }

  /**
   * Printing first loads the chosen records, while mailing hands over the selection itself.
   * Neither changes a mission, so both end in `give`.
   */
  private sending(): BulkAction[] {
    const { utils } = this;
    return [
      { text: 'PRINTPDF', icon: 'print', work: async (chosen) => give(utils.sendMissionsPDF(await chosen.records())) },
      { text: 'SENDBYMAIL', icon: 'mail', work: (chosen) => give(utils.sendMissionsEmail(chosen)) },
    ];
  }
}

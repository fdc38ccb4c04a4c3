/** Which missions each list shows. Pages with the same list use the same filters. */
import { inject } from '@angular/core';
import type { EntityBase, PipelineStage, SubQuery, Where } from '@contract/wire';
import type { PagedResult, SortModel } from '@core/data/broker-options';
import { selectRecords } from '@core/data/offline/offline-evaluator';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { Permissions } from '@contract/permissions';
import { SessionService } from '@core/session/session.service';
import { type DateInput, endOfUnit, startOfUnit } from '@helpers/dates';
import { getDistance } from '@helpers/distance';
import { isDeepEqual } from '@helpers/objects';
import { readLanguages } from '@helpers/read-languages';
import { RECORD_STATES } from '@helpers/record-states';
import type { FilterField, Filters, FormField } from '@models';
import { inState, is, oneOf } from '@models/filters';
import type { Mission } from '@models/mission.model';
import { storeFields } from '@models/shared/relations';
import * as fields from './mission-fields';

export const between = (field: string, range: unknown): FilterField => ({
  ...is(field, 'between', range),
  operator: { _id: 'between', interval: true } as FilterField['operator'],
});
const when = (condition: unknown, ...entries: FilterField[]): FilterField[] => (condition ? entries : []);
const by = (colId: string, sort: 'asc' | 'desc') => ({ colId, sort });

const FARTHEST_METRES = 400_000;
const METRES_OF_DEGREE = 111_195;
/** Greater than any distance in squared degrees. */
const NOWHERE = 1e6;
/** The fields that a search without a network looks into. */
const SEARCHED = ['title', 'address', 'uniqueKeySuffix'];
const LATEST = '9999';
const FORM_ON_CARD = ['_id', 'workflow', 'uniqueKeyPrefix', 'processIcon', 'color'];

const AISLE_SECTIONS: Record<string, string> = {
  booked: 'INPROGRESS',
  draft: 'INPROGRESS',
  pending: 'PENDING',
  finished: 'FINISHED',
  archived: 'ARCHIVED',
};

type Range = readonly [DateInput, DateInput] | readonly DateInput[];
type Sorts = { colId: string; sort: string }[];

export abstract class MissionFilters {
  protected readonly session = inject(SessionService);
  protected readonly authentication = inject(AuthenticationService);
  protected readonly translate = inject(TranslateService);

  private get me(): string | null {
    return this.session.userId;
  }

  private get myLocation(): string | undefined {
    return this.session.user?.locationRef;
  }

  /** Missions and campaigns for everybody, and those for the user's role. */
  forMyRole(): FilterField {
    return is('roles', 'inq', [this.session.user?.['role'] ?? null, null]);
  }

  // The filters of each list

  getMissionOngoingFilters(userId = this.me): Filters {
    const mission = is('type', 'inq', ['mission']);
    return [
      [is('status', 'inq', ['booked']), is('ownerRef', 'inq', [userId, null]), mission],
      // A mission may be reserved for one person before he has booked it.
      [is('status', 'inq', [null]), is('ownerRef', 'inq', [userId, null]), mission, this.forMyRole()],
      [is('status', 'inq', ['booked']), is('sharedWithUsersRef', 'inq', [userId]), mission],
    ];
  }

  /**
   * Missions in the user's store that nobody has begun. Later steps of a process are not among them, as they are for certain
   * people.
   */
  getMissionFreeFilters(): Filters {
    return [[is('type', 'inq', ['mission']), ...this.freeForMe()]];
  }

  /**
   * Finds the mission that a user means when he opens a campaign: his own, else one that waits for him with a later step, else one that nobody
   * has begun, else any.
   */
  getMeantFilters(): Filters[] {
    const own = is('ownerRef', 'inq', [this.me]);
    const sent = is('status', 'eq', 'finished');
    const answeredOnce = [is('type', 'eq', 'poll'), is('allowMultiple', 'neq', true)];
    return [
      [
        [own, is('status', 'nin', ['archived', 'finished'])],
        [own, sent, ...answeredOnce],
      ],
      this.stepsForMe(is('status', 'inq', [null])),
      [this.freeForMe()],
      [[own, sent]],
      [[is('status', 'nin', ['archived'])]],
    ];
  }

  /**
   * Finds the missions that a later round of the campaign has brought to the same place. They replace this one, even if it
   * is unfinished.
   */
  getLaterFilters({ _ect, locationRef, aisleRef }: Pick<Mission, '_ect' | 'locationRef' | 'aisleRef'>): Filters {
    const samePlace = [is('locationRef', 'inq', [locationRef ?? null]), is('aisleRef', 'inq', [aisleRef ?? null])];
    const isOpenToMe = [is('status', 'inq', [null]), is('ownerRef', 'inq', [this.me, null]), this.forMyRole()];
    return [[...isOpenToMe, ...samePlace, is('_ect', 'gt', _ect)]];
  }

  private freeForMe(): FilterField[] {
    const inStore = when(this.myLocation, is('locationRef', 'inq', [this.myLocation, null]));
    const isNew = is('workflowState.stepId', 'inq', [null]);
    return [is('status', 'inq', [null]), is('ownerRef', 'inq', [null]), ...inStore, isNew, this.forMyRole()];
  }

  private stepsForMe(...open: FilterField[]): Filters {
    return [
      [...open, oneOf('workflowState.group', this.session.accessEntries)],
      [...open, is('workflowState.userRefs', 'inq', [this.me])],
    ];
  }

  getPollFilters(): Filters {
    const common = [is('type', 'inq', ['poll']), is('language', 'inq', readLanguages(this.translate.getCurrentLanguage()))];
    return [
      [is('status', 'nin', ['finished', 'booked', 'archived', 'scheduled']), ...common, this.forMyRole()],
      [is('ownerRef', 'inq', [this.me]), is('status', 'inq', ['booked']), ...common],
    ];
  }

  /** Shows each poll once: the user's own answer when he has begun one, otherwise the open poll. */
  getPollMapTransform(): <T extends PagedResult<Mission>>(page: T) => T {
    return (page) => {
      const isBegun = ({ status }: Mission): boolean => status === 'booked' || status === 'pending';
      const begun = new Map(page.data.filter(isBegun).map((poll) => [poll.descriptionRef, poll]));
      const data = page.data.filter((poll) => {
        const own = begun.get(poll.descriptionRef);
        return !own || own === poll || poll.description?.allowMultiple === true;
      });
      return { ...page, data, count: page.count - (page.data.length - data.length) };
    };
  }

  /** Leaves out campaigns that the user has already answered, unless they allow several answers. */
  getPollSubquery(): SubQuery {
    return {
      collectionName: 'missions',
      where: { type: 'poll', status: 'finished', ownerRef: this.me, allowMultiple: { neq: true } },
      field: 'descriptionRef',
      values: 'descriptionRef',
      exclude: true,
    } as SubQuery;
  }

  getActionPlanOngoingFilters(userId = this.me): Filters {
    const common = [is('status', 'inq', ['booked', null]), is('type', 'inq', ['todo'])];
    return [
      [...common, is('ownerRef', 'inq', [userId])],
      [...common, is('ownerRef', 'inq', [null]), this.forMyRole()],
      [...common, is('creatorRef', 'inq', [userId])],
      [...common, is('creatorRefs', 'inq', [userId])],
      // To-dos of others in which somebody has given him a task.
      [...common, is('todo.values.user.value._id', 'inq', [userId])],
    ];
  }

  getMissionTodoFilters(
    options: { showCreated?: boolean; showScheduled?: boolean; dates?: Range; userRef?: string } = {},
  ): Filters {
    const { showCreated, showScheduled, dates, userRef = this.me } = options;
    const common = [is('type', 'inq', ['mission', 'todo']), ...when(dates?.length, between('duedate', dates))];
    const open = is('status', 'nin', ['finished', 'archived']);
    return [
      // To-dos belong to their owner without being booked.
      [...common, is('status', 'inq', ['booked', null]), is('ownerRef', 'inq', [userRef])],
      ...(showScheduled ? [[...common, open, is('scheduledByRef', 'inq', [userRef])]] : []),
      ...(showCreated ? [[...common, open, is('creatorRef', 'inq', [userRef])]] : []),
    ];
  }

  /** Steps of processes whose turn has come and that are assigned to the user or to one of his groups. */
  getMissionStepFilters(): Filters {
    return this.stepsForMe(is('status', 'inq', [null]), is('type', 'inq', ['mission', 'todo']));
  }

  getMissionToValidateFilters(locationId?: string | null, restrict = false, noRequests = false, noPolls = false): Filters {
    const types = ['todo', 'mission', ...(noRequests ? [] : ['service']), ...(noPolls ? [] : ['poll'])];
    const group = [
      ...inState(RECORD_STATES.verdict.tobevalidated),
      oneOf('type', types),
      ...when(locationId, is('locationRef', 'inq', [locationId])),
    ];
    return this.updateRestrictToUser([group], restrict);
  }

  /** Leaves out missions that need no validation, and those that go through a process instead. */
  getMissionToValidateCustomFilter(): Where {
    return { skipValidation: { neq: true }, hasWorkflow: { neq: true } };
  }

  /** With `restrict`, people who work in a store see only missions of their own store. */
  updateRestrictToUser(filters: Filters, restrict = false): Filters {
    const isOfStore = this.authentication.isStore() || this.authentication.isStoreManager();
    if (!restrict || !isOfStore || this.authentication.isAdmin() || !this.myLocation) return filters;
    return filters.map((group) => [...group, is('locationRef', 'inq', [this.myLocation])]);
  }

  getMissionFinishedFilters(locationId?: string | null, byUser = false, withoutStore = false, noRequests = false): Filters {
    const base = [
      is('status', 'inq', ['finished']),
      is('type', 'nin', ['visit', 'kanban', ...(noRequests ? ['service'] : [])]),
      is('isFeed', 'neq', true),
    ];
    const store = is('locationRef', 'inq', [locationId ?? this.myLocation, ...(withoutStore ? [null] : [])]);
    const hasStore = Boolean(locationId ?? this.myLocation);
    if (!byUser) return [[...base, ...when(hasStore, store)]];
    const runsStore = this.authentication.isStoreManager() && !this.authentication.isAdmin() && Boolean(this.myLocation);
    return [
      [...base, ...when(locationId || runsStore, store), is('ownerRef', 'inq', [this.me])],
      [...base, ...when(hasStore, store), is('validatedByRef', 'inq', [this.me])],
    ];
  }

  getMissionFinishedAllFilters({ canViewAllPolls }: Pick<Permissions, 'canViewAllPolls'>): Filters {
    const finished = is('status', 'inq', ['finished']);
    return [
      [finished, is('type', 'nin', ['poll', 'visit', 'kanban'])],
      [
        finished,
        is('isFeed', 'neq', true),
        is('type', 'inq', ['poll']),
        ...when(!canViewAllPolls, is('ownerRef', 'inq', [this.me])),
      ],
    ];
  }

  getMissionVisitFilters(
    locationId?: string | null,
    day?: DateInput | null,
    range?: Range | null,
    ownerId?: string | null,
  ): Filters {
    const period = day ? [startOfUnit(day, 'day')?.toISOString(), endOfUnit(day, 'day')?.toISOString()] : range;
    return [
      [
        is('type', 'inq', ['visit']),
        ...when(locationId, is('locationRef', 'inq', [locationId])),
        is('status', 'inq', ['finished']),
        ...when(period?.length, between('finishedDate', period)),
        ...when(ownerId, is('ownerRef', 'inq', [ownerId])),
      ],
    ];
  }

  getVisitToValidateFilters(): Filters {
    return [[is('type', 'inq', ['visit']), ...inState(RECORD_STATES.verdict.tobevalidated)]];
  }

  /**
   * With `raised` true, the requests that the user has made, in any store. With false, those that his groups have to answer,
   * including requests without a store.
   */
  getRequestFilters(
    range?: Range | null,
    raised?: boolean | null,
    locationId?: string | null,
    userId = this.me,
    campaignId?: string | null,
  ): Filters {
    const isAnywhere = raised === true || locationId === null || !this.myLocation;
    const stores = locationId ? [locationId] : isAnywhere ? [] : [this.myLocation, null];
    return [
      [
        ...when(raised === true, is('creatorRef', 'inq', [userId])),
        ...when(
          raised === false,
          is('creatorRef', 'nin', [userId]),
          is('serviceGroups', 'inq', [null, ...this.session.accessEntries]),
        ),
        ...[is('status', 'nin', ['finished', 'archived']), is('type', 'inq', ['service'])],
        ...when(stores.length, oneOf('locationRef', stores)),
        ...when(campaignId, is('descriptionRef', 'inq', [campaignId])),
        ...when(range?.length, between('_ect', range)),
      ],
    ];
  }

  // Campaigns

  getServiceFilters(): Filters {
    return [[is('type', 'inq', ['service']), is('active', 'eq', true), is('archived', 'neq', true)]];
  }

  getServiceAisleFilters(tags?: readonly string[] | null): Filters {
    const base = [is('type', 'inq', ['service']), is('active', 'eq', true), is('forceAisle', 'eq', true)];
    if (!tags?.length) return [base];
    return [
      [...base, oneOf('aislesTags', tags)],
      [...base, is('aislesTags', 'exists', false)],
      [...base, is('aislesTags', 'size', 0)],
    ];
  }

  /** The headings of an aisle's missions: open, in progress, done. */
  getAisleHeaderFn =
    () =>
    ({ status }: Partial<Mission>): string =>
      this.translate.get(AISLE_SECTIONS[status ?? ''] ?? 'AVAILABLE');

  getKanbanFilters(): Filters {
    const board = [is('type', 'inq', ['kanban']), is('archived', 'neq', true)];
    return [
      [...board, is('usersRef', 'inq', [this.me])],
      [...board, is('creatorRef', 'inq', [this.me])],
    ];
  }

  // Sort orders

  /** Of rounds without a due date, today's comes before those that were missed. */
  getMissionSorts = (): Sorts => [by('duedate', 'asc'), by('priority', 'desc'), by('_ect', 'desc')];
  getMissionFinishedSorts = (): Sorts => [by('finishedDate', 'desc')];
  /** New requests have no due date, so the latest come first. */
  getRequestSorts = (): Sorts => [by('_ect', 'desc')];
  getPollSorts = (): Sorts => [by('_ect', 'desc')];
  getServiceSorts = (): Sorts => [by('title', 'asc')];

  /**
   * The pipeline of a list that shows first what is due next and then what is nearest, until the user searches, filters or sorts.
   */
  getMissionAggregateOptions(aroundMe?: Filters | null, base?: Filters | null) {
    return (
      skip: number,
      limit: number,
      sortModel?: SortModel | null,
      search?: string | null,
      filters?: unknown,
    ): PipelineStage[] => {
      const chosen = (sortModel ?? []) as Sorts;
      const sorts = chosen.length ? [...chosen] : this.getMissionSorts();
      const place = aroundMe?.[0]?.[0];
      const isNear = !search && !chosen.length && place?.field === '_geoloc' && isDeepEqual(filters, base);
      if (isNear) sorts.splice(1, 0, by('distance', 'asc'));
      return [
        ...(isNear ? nearest(place) : []),
        { $sort: Object.fromEntries(sorts.map(({ colId, sort }) => [colId, sort === 'asc' ? 1 : -1])) },
        ...(skip > 0 ? [{ $skip: skip }] : []),
        ...(limit > 0 ? [{ $limit: limit }] : []),
        ...joined('locations', 'locationRef', 'location', storeFields),
        ...joined('missiondescription', 'descriptionRef', 'description', FORM_ON_CARD),
      ] as PipelineStage[];
    };
  }

  /**
   * The same list, made from the missions on the device, which hold their stores and campaigns. Missions that wait to be
   * sent are listed like booked ones.
   */
  getMissionAggregateOptionsOffline(aroundMe?: Filters | null, type?: string) {
    const isOpen = (mission: EntityBase) =>
      (!type || mission['type'] === type) && !['finished', 'archived', 'draft'].includes(mission['status'] as string);
    const [longitude, latitude] = (aroundMe?.[0]?.[0]?.value ?? []) as [number?, number?];
    const distanceOf = ({ _geoloc, distance }: EntityBase): number => {
      const place = _geoloc as [number, number] | undefined;
      if (!place || latitude === undefined || longitude === undefined) return Number(distance ?? Infinity);
      return getDistance(latitude, longitude, place[1], place[0]);
    };
    return (skip: number, limit: number, sortModel?: SortModel | null, search?: string | null, filters?: unknown) =>
      (missions: EntityBase[]): EntityBase[] => {
        const inOrder = missions.filter(isOpen).sort(
          (a, b) =>
            // Missions without a due date come last.
            String(a['duedate'] ?? LATEST).localeCompare(String(b['duedate'] ?? LATEST)) ||
            distanceOf(a) - distanceOf(b) ||
            Number(b['priority'] ?? 0) - Number(a['priority'] ?? 0) ||
            String(b._ect ?? LATEST).localeCompare(String(a._ect ?? LATEST)),
        );
        const asBooked = inOrder.map((mission) => (mission['status'] === 'pending' ? { ...mission, status: 'booked' } : mission));
        const asked = { filters: filters as Filters, sorts: sortModel, search, searchableFields: SEARCHED };
        const byId = new Map(inOrder.map((mission) => [mission._id, mission]));
        const found = selectRecords(asBooked, asked).flatMap(({ _id }) => byId.get(_id) ?? []);
        return found.slice(skip, limit > 0 ? skip + limit : undefined);
      };
  }

  // Fields to filter and sort by

  getMissionTodoAdvancedFiltersFields(withStatus = true, withType = false, types?: string[]): FormField[] {
    return fields.todoFields(this.hasStores(), withStatus, withType, types);
  }

  getMissionToValidateAdvancedFiltersFields(isStoreFixed = false): FormField[] {
    return fields.toValidateFields(!isStoreFixed && this.hasStores());
  }

  getMissionFinishedAdvancedFiltersFields(isStoreFixed = false, isUserFixed = false): FormField[] {
    return fields.finishedFields(!isStoreFixed && this.hasStores(), !isUserFixed);
  }

  getRequestAdvancedFiltersFields(isStoreFixed = false): FormField[] {
    return fields.requestFields(!isStoreFixed && !this.runsOneStore());
  }

  getVisitToValidateAdvancedFiltersFields(isStoreFixed = false): FormField[] {
    return fields.visitToValidateFields(!isStoreFixed && !this.runsOneStore());
  }

  getPollAdvancedFiltersFields = fields.pollFields;
  getVisitAdvancedFiltersFields = fields.visitFields;
  getKanbanAdvancedFiltersFields = fields.kanbanFields;

  private hasStores(): boolean {
    return !this.authentication.isStore() && !this.authentication.isStoreManager();
  }

  private runsOneStore(): boolean {
    return this.authentication.isStoreManager() && !this.authentication.isAdmin();
  }
}

/**
 * Adds the distance in squared degrees, which is enough to sort by it. Missions without a place come last. Those too far
 * away are left out only while they have no owner: to-dos belong to people without being booked.
 */
function nearest({ value, max }: FilterField) {
  const [longitude, latitude] = value as [number, number];
  const squared = (part: object) => ({ $multiply: [part, part] });
  const away = (at: number, from: number) => ({ $subtract: [{ $arrayElemAt: ['$_geoloc', at] }, from] });
  // Towards the poles, degrees of longitude get shorter.
  const east = { $multiply: [away(0, longitude), Math.cos((latitude * Math.PI) / 180)] };
  const distance = { $ifNull: [{ $add: [squared(east), squared(away(1, latitude))] }, NOWHERE] };
  const farthest = Math.min(1000 * (max ?? Infinity), FARTHEST_METRES) / METRES_OF_DEGREE;
  return [
    { $addFields: { distance } },
    { $match: { $or: [{ ownerRef: { $ne: null } }, { distance: { $lte: farthest ** 2 } }, { distance: NOWHERE }] } },
  ];
}

const joined = (from: string, localField: string, as: string, kept: string[]) => [
  {
    $lookup: {
      from,
      let: { id: `$${localField}` },
      pipeline: [
        { $match: { $expr: { $eq: ['$_id', '$$id'] } } },
        { $project: Object.fromEntries(kept.map((name) => [name, 1])) },
      ],
      as,
    },
  },
  { $unwind: { path: `$${as}`, preserveNullAndEmptyArrays: true } },
];

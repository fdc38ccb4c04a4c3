/*
 * Builds filters for lists of dashboards, reads photos through the broker and calls the procedures
 * for the home figures. The filters are only returned, so the caller has to run them. They contain
 * the user's id and depend on his rights at the time of the call, so they have to be built again
 * for another user. In all of them, the conditions of an inner list hold together, while the inner
 * lists are alternatives. The class keeps no results between calls.
 */
import { Injectable, inject } from '@angular/core';
import type { HomePeriod, homeProcedures } from '@contract/home.procedures';
import type { DataOf } from '@contract/procedures';
import type { PagedResult } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { LessonStatistics } from '@core/services/learning/lesson-statistics';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { currentTimeZone } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { latestPhotos } from '@helpers/photo-order';
import { type FilterField, type Filters, is, oneOf } from '@models/filters';
import type { Photo } from '@models/photo.model';
import type { Observable } from 'rxjs';
import { getMissionFinishedPivotDefinition, getPaymentsChartDefinition } from './definitions/campaign-charts';
import {
  getFinishedMissionByCampaignChartDefinition,
  getLocationVisitedChartDefinition,
  getMissionFinishedDelta2WeekChartDefinition,
  getUserActiveDelta2WeekChartDefinition,
  getUserInfoChartDefinition,
} from './definitions/company-charts';
import {
  getCompletedLessonsChartDefinition,
  getLessonsCompletedDelta2WeekChartDefinition,
  getSuccessRateChartDefinition,
  getUserActiveChartDefinition,
} from './definitions/learning-charts';
import { getChartDefinition } from './definitions/plain-chart';
import { withDates } from './pipelines/conditions';
import type { DateBounds } from './pipelines/date-buckets';
import { setTimescale } from './pipelines/timescale';

/**
 * Ties the result of a method to the contract: the name of a procedure gives the type of its data,
 * so a changed contract shows up here when compiling.
 */
type Answer<Name extends keyof typeof homeProcedures> = Observable<DataOf<Name>>;

/** How many photos are loaded at a time. */
const PHOTOS = 10;

/** Asks the backend for figures about the tenant, and makes definitions of charts. */
@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly procedures = inject(ProceduresService);
  private readonly broker = inject(BrokerService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  /** Figures about lessons. */
  readonly lessons = inject(LessonStatistics);
  /**
   * This field and those below are the imported functions themselves. The class adds nothing to
   * them, so a chart's definition is changed where its function is written.
   */
  readonly setTimescale = setTimescale;
  readonly getChartDefinition = getChartDefinition;
  readonly getLessonsCompletedDelta2WeekChartDefinition = getLessonsCompletedDelta2WeekChartDefinition;
  readonly getCompletedLessonsChartDefinition = getCompletedLessonsChartDefinition;
  readonly getSuccessRateChartDefinition = getSuccessRateChartDefinition;
  readonly getUserActiveChartDefinition = getUserActiveChartDefinition;
  readonly getMissionFinishedPivotDefinition = getMissionFinishedPivotDefinition;
  readonly getPaymentsChartDefinition = getPaymentsChartDefinition;
  readonly getLocationVisitedChartDefinition = getLocationVisitedChartDefinition;
  readonly getFinishedMissionByCampaignChartDefinition = getFinishedMissionByCampaignChartDefinition;
  readonly getUserInfoChartDefinition = getUserInfoChartDefinition;
  readonly getMissionFinishedDelta2WeekChartDefinition = getMissionFinishedDelta2WeekChartDefinition;
  readonly getUserActiveDelta2WeekChartDefinition = getUserActiveDelta2WeekChartDefinition;

  /**
   * Filters for the dashboards of this edition. Administrators get all except for copies, and other people get their own.
   * Everybody also gets those that are shared without a copy.
   */
  getDashboardFilters(isQuelmApp: boolean, isZuvexaApp: boolean): Filters {
    // Non-administrators are limited by creator alone, so copies that carry their id as creator
    // are included for them.
    const own = this.authentication.isAdmin()
      ? is('originalRef', 'exists', false)
      : is('creatorRef', 'inq', [this.session.userId]);
    // An empty list adds no condition, so with `isZuvexaApp` the value of `isQuelmApp` has no
    // effect.
    const edition = isZuvexaApp ? [] : [is('isQuelm', isQuelmApp ? 'eq' : 'neq', true)];
    // The second alternative has neither the creator nor the edition in it, so dashboards with
    // `isNewSharing` come for every user and in every edition. The first leaves them out, which
    // keeps the two alternatives apart.
    return [[own, ...edition, is('isNewSharing', 'exists', false)], [is('isNewSharing', 'exists', true)]];
  }

  /**
   * Unlike the filters above, this applies to administrators as well and leaves out copies for
   * everybody. The edition plays no part.
   */
  getMyDashboardFilters(): Filters {
    return [[is('creatorRef', 'inq', [this.session.userId]), is('originalRef', 'exists', false)]];
  }

  /** Filters for dashboards that others share with the user, with or without a copy. */
  getSharedDashboardFilters(): Filters {
    // The same list serves both alternatives: a copy has the user as its creator, while a
    // dashboard shared without a copy must have somebody else, or his own shared dashboards would
    // appear here.
    const me = [this.session.userId];
    return [
      [oneOf('creatorRef', me), is('originalRef', 'exists', true)],
      [is('isNewSharing', 'exists', true), is('creatorRef', 'nin', me)],
    ];
  }

  /** Reads a page of the latest photos of a campaign, or of some of its questions. */
  getPhotos(
    campaign?: { _id: string } | null,
    fields?: { name: string } | { name: string }[] | null,
    skip = 0,
    locationTags?: readonly string[] | null,
    range: DateBounds = {},
  ): Observable<PagedResult<Photo>> {
    // Spread after `oneOf` below, so these values win over fields of the same name that it sets.
    const tagged = { type: FormFieldType.autocomplete, collectionName: 'locations' };
    // Everything stands in one group, so each condition narrows the result further. A missing
    // campaign, missing fields or an empty list of tags adds nothing. Questions may be given
    // singly or as a list, and their names lose `.value`: `front.value` is searched as `front`.
    // Tags belong to locations and not to photos, so they are resolved by a subquery that compares
    // `locationRef` with the `_id` of the locations.
    const conditions: FilterField[] = [
      oneOf('mediaType', ['photo']),
      is('isUncounted', 'neq', true),
      ...(campaign?._id ? [oneOf('missiondescriptionRef', [campaign._id])] : []),
      ...(fields
        ? [
            oneOf(
              'name',
              [fields].flat().map(({ name }) => name.replace('.value', '')),
            ),
          ]
        : []),
      ...(locationTags?.length
        ? [{ ...oneOf('tags', locationTags), ...tagged, subQuery: { field: 'locationRef', values: '_id', withArchived: true } }]
        : []),
    ];
    // `skip` counts photos and not pages: with 10 per page, the third page needs a `skip` of 20.
    // The order has to be the same for each page, or photos would be repeated or left out.
    return this.broker.getAll<Photo>({
      collectionName: 'photos',
      filters: withDates([conditions], range, { dateField: 'date', withUndated: false }),
      sorts: latestPhotos('date'),
      skip,
      limit: PHOTOS,
    });
  }

  getHomeActiveUsersData(period: HomePeriod): Answer<'getHomeActiveUsersData'> {
    return this.procedures.call('getHomeActiveUsersData', this.asked(period));
  }

  getHomeOperationExcellenceData(period: HomePeriod): Answer<'getHomeOperationExcellenceData'> {
    return this.procedures.call('getHomeOperationExcellenceData', this.asked(period));
  }

  getHomeCollaborativeLearningData(period: HomePeriod): Answer<'getHomeCollaborativeLearningData'> {
    return this.procedures.call('getHomeCollaborativeLearningData', this.asked(period));
  }

  getHomeEmployeeEngagementData(period: HomePeriod, limit: number): Answer<'getHomeEmployeeEngagementData'> {
    // Only this procedure gets a limit, next to the period and the time zone that all four send.
    return this.procedures.call('getHomeEmployeeEngagementData', { ...this.asked(period), limit });
  }

  /**
   * The time zone is read again for each call, so a change while the page is open counts from the
   * next request.
   */
  private readonly asked = (period: HomePeriod) => ({ period, timezone: currentTimeZone() });
}

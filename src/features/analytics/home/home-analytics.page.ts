/*
 * Drives the tabs of the home page: it loads the selected tab again, opens records from the lists
 * below the series, and turns a click on a chart column into a grid of the records counted there.
 * The base class holds the selected tab, the series and their loading. The constants above the
 * class tie a series to its list and a kind of column to a collection, a date field and filters.
 * `onPointSelected` joins these with the time span of the column.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { ChartPoint } from '@design-system/charts/chart-options';
import '@design-system/charts/zux-chart';
import '@design-system/figures/zux-home-chart-widget';
import type { HomeChartPeriod } from '@design-system/figures/zux-home-chart-widget';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/foundation/components/zux-loader';
import { endOfUnit, formatDate, formatDay } from '@helpers/dates';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { OutsideViewComponent } from '@kpis/outside-view.component';
import type { FilterField } from '@models';
import { is } from '@models/filters';
import type { TabChange } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import type { Back } from '@shell/pages/standing-pages';
import { AnalyticsOverviewPageBase, type HomeSeries } from './analytics-overview.page';
import { CustomHomeComponent } from './custom-home.component';
import { FirstStepsComponent } from './first-steps.component';
import { type RecentColumn, RecentListComponent } from './recent-list.component';

/** The list of records below a series. */
interface SeriesList {
  heading: string;
  icon: string;
  entityType: string;
  /** The page of the menu that shows the whole list. */
  path: string;
  columns: RecentColumn[];
}

/**
 * Shared by the lists of campaigns and courses; the type `date` makes the list write it as a
 * relative time.
 */
const changed: RecentColumn = { title: 'CHANGED', path: '_lmt', type: 'date' };

/**
 * Keyed by the name of the series. It is partial, so whoever looks up a series must expect to find
 * no list.
 */
const LISTS: Partial<Record<HomeSeries['name'], SeriesList>> = {
  OPERATIONALEXCELLENCE: {
    heading: 'RECENTCAMPAIGNS',
    icon: 'campaign',
    entityType: 'missiondescriptions',
    path: 'campaigns',
    columns: [
      { title: 'STORES', path: 'campaignStats.storesCount' },
      { title: 'FINISHED', path: 'campaignStats.finishedMissionsCount' },
      { title: 'COMPLETION', path: 'campaignStats.completionRate', type: 'percent' },
      { title: 'COMPLIANCE', path: 'campaignStats.complianceRate', type: 'percent' },
      changed,
    ],
  },
  COLLABORATIVELEARNING: { heading: 'RECENTCOURSES', icon: 'courses', entityType: 'plans', path: 'courses', columns: [changed] },
  EMPLOYEEENGAGEMENT: {
    heading: 'TOPUSERS',
    icon: 'user',
    entityType: 'users',
    path: 'users',
    columns: [
      { title: 'FEEDS', path: 'stats.feedsCount' },
      { title: 'COMMENTS', path: 'stats.commentsCount' },
      { title: 'LIKESHEADER', path: 'stats.likesCount' },
      { title: 'VIEWS', path: 'stats.viewsCount' },
    ],
  },
};

/**
 * Says how to find the records that a column has counted. Collection, date field and filters have
 * to match the way of counting, or the grid shows other records than the figure promises.
 */
interface Behind {
  collectionName: string;
  /** The field with the date by which the records were counted. */
  dateField: string;
  filters?: FilterField[];
}

/**
 * For kinds that are counted by `_ect`; missions go by `finishedDate` instead. Without further
 * arguments `filters` is an empty list.
 */
const madeIn = (collectionName: string, ...filters: FilterField[]): Behind => ({ collectionName, dateField: '_ect', filters });

/** The records behind a column, by the kind of the column. */
const BEHIND: Partial<Record<string, Behind>> = {
  feeds: madeIn('feeds'),
  comments: madeIn('feedsComments'),
  questions: madeIn('questions'),
  answers: madeIn('questionsAnswers'),
  lessons: madeIn('lessondatas'),
  battles: madeIn('plans', is('type', 'eq', 'battle')),
};

/**
 * Builds the entry from the kind, since a mission's kind is also its stored type. The exception is
 * `pollfeed`, which is stored as type `poll` with `isFeed` true.
 */
const missionsOf = (kind: string): Behind => {
  const isFeed = kind === 'pollfeed';
  // Keeps the two sorts of poll apart: `pollfeed` asks for `isFeed` equal to true, `poll` for not
  // equal to true, so no record falls under both. Other kinds, such as `visit`, get no condition
  // on `isFeed`.
  const own = kind === 'poll' || isFeed ? [is('isFeed', isFeed ? 'eq' : 'neq', true)] : [];
  const filters = [is('status', 'eq', 'finished'), is('type', 'eq', isFeed ? 'poll' : kind), ...own];
  return { collectionName: 'missions', dateField: 'finishedDate', filters };
};

/** The first page for head office and managers. */
@Component({
  selector: 'app-home-analytics-page',
  imports: [
    CustomHomeComponent,
    FirstStepsComponent,
    FullscreenButtonComponent,
    OutsideViewComponent,
    RecentListComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './home-analytics.page.html',
  styleUrl: './home-analytics.page.css',
})
export class HomeAnalyticsPageComponent extends AnalyticsOverviewPageBase {
  protected readonly lists = LISTS;

  /**
   * This and `details` are undefined while their component isn't in the view, hence the `?.` in
   * `refresh`.
   */
  private readonly customHome = viewChild(CustomHomeComponent);
  private readonly details = viewChild(OutsideViewComponent);

  /** Loads the shown tab again. */
  protected refresh(): void {
    // Two tabs load themselves through their component and `analytics` has its own loader.
    // Anything else, also no selected tab at all, falls through to `initAll`.
    const { value } = this.selectedTab() ?? {};
    if (value === 'customhome') void this.customHome()?.refresh();
    else if (value === 'details') void this.details()?.show();
    else void (value === 'analytics' ? this.refreshMixpanel() : this.initAll());
  }

  protected override onBack(back: Back): void {
    super.onBack(back);
    // Only the overview is read again on the way back, and only if `back.isOld` is set; the other
    // tabs keep what they show.
    if (back.isOld && this.selectedTab()?.value === 'overview') void this.initAll();
  }

  protected onSorted(series: HomeSeries, period: HomeChartPeriod): void {
    void series.refresh(period);
  }

  override onTabSelected(event: TabChange): void {
    super.onTabSelected(event);
    // Asks `selectedTab` after the base class has handled the event. The usage charts are fetched
    // only while there are none, so coming back to the tab doesn't load them again; `refresh` does
    // so in any case.
    if (this.selectedTab()?.value === 'analytics' && !this.usageCharts().length) void this.refreshMixpanel();
  }

  /**
   * Decides for a whole list, before a record is chosen. The 1 in `campaign/1` is therefore just a
   * sample id, used to ask whether the client has such a page.
   */
  protected canOpen({ entityType }: SeriesList): boolean {
    return (
      Boolean(this.utils.openerOf(entityType)) || (entityType === 'missiondescriptions' && this.directory.hasPage('campaign/1'))
    );
  }

  protected onRecordSelected({ entityType }: SeriesList, record: EntityBase): void {
    const path = `campaign/${record._id}`;
    // Campaigns open on their own page where the client has one. All other records, and campaigns
    // without that page, open through `showEntityDetail`.
    if (entityType === 'missiondescriptions' && this.directory.hasPage(path)) return this.goTo(path);
    void this.utils.showEntityDetail(entityType, record);
  }

  /** Lists the records that were counted in a column. */
  protected async onPointSelected(
    series: HomeSeries,
    { kind, date, series: { name } = { name: '' } }: ChartPoint & { series?: { name: string } },
  ): Promise<void> {
    // Points without a kind in text or without a real `Date` can't be traced to records, so a
    // click on them does nothing.
    if (typeof kind !== 'string' || !(date instanceof Date)) return;
    // Only the operational series has mission types as kinds, so it is recognised by identity. The
    // other series look their kind up in `BEHIND`; `likes` has no entry there, and its columns
    // don't open anything.
    const behind = series === this.operationalExcellence ? missionsOf(kind) : BEHIND[kind];
    if (!behind) return;
    const { collectionName, dateField, filters = [] } = behind;
    // Has to agree with `customDateGrouping` in the chart's definition, or the span would not fit
    // the width of the column.
    const unit = series.sort() === '30days' ? 'day' : 'month';
    const between = { _id: 'between', interval: true };
    // From the date of the column to the end of its day or month. A monthly column that starts on
    // 1 March thus covers the whole of March.
    const span = [date.toISOString(), endOfUnit(date, unit)?.toISOString()];
    // The span and the filters of the kind go into one inner list. The title joins the series'
    // name with the day or the month. For kinds other than `battles`, spreading `false` adds no
    // `itemHandler`.
    await this.utils.showEntityGrid({
      collectionName,
      title: `${name} · ${unit === 'day' ? formatDay(date) : formatDate(date, 'MMMM YYYY')}`,
      filters: [[{ field: dateField, operator: between, value: span }, ...filters]],
      sorts: [{ colId: dateField, sort: 'desc' }],
      showSearch: true,
      hideSave: true,
      cssClass: this.getWebQuickviewModalClass(),
      // Battles have no page of their own.
      ...(kind === 'battles' && { itemHandler: () => undefined }),
    });
  }
}

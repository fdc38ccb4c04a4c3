import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { ChartPoint } from '@design-system/charts/chart-options';
import '@design-system/charts/zux-chart';
import '@design-system/figures/zux-home-chart-widget';
import type { HomeChartPeriod } from '@design-system/figures/zux-home-chart-widget';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { endOfUnit, formatDate } from '@design-system/foundation/helpers/dates';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { OutsideViewComponent } from '@kpis/outside-view.component';
import type { TabChange } from '@shell/pages/base.page';
import { AnalyticsOverviewPageBase, type HomeSeries } from './analytics-overview.page';
import { type RecentColumn, RecentListComponent } from './recent-list.component';

/** The records below a series, and where all of them are. */
interface SeriesList {
  heading: string;
  entityType: string;
  /** The page of the menu with the whole list. */
  path: string;
  columns: RecentColumn[];
}

const changed: RecentColumn = { title: 'CHANGED', path: '_lmt', type: 'date' };

const LISTS: Partial<Record<HomeSeries['name'], SeriesList>> = {
  OPERATIONALEXCELLENCE: {
    ...{ heading: 'RECENTCAMPAIGNS', entityType: 'missiondescriptions', path: 'campaigns' },
    columns: [
      { title: 'STORES', path: 'campaignStats.storesCount' },
      { title: 'FINISHED', path: 'campaignStats.finishedMissionsCount' },
      { title: 'COMPLETION', path: 'campaignStats.completionRate', type: 'percent' },
      { title: 'COMPLIANCE', path: 'campaignStats.complianceRate', type: 'percent' },
      changed,
    ],
  },
  COLLABORATIVELEARNING: { heading: 'RECENTCOURSES', entityType: 'plans', path: 'courses', columns: [changed] },
  EMPLOYEEENGAGEMENT: {
    ...{ heading: 'TOPUSERS', entityType: 'users', path: 'users' },
    columns: [
      { title: 'FEEDS', path: 'stats.feedsCount' },
      { title: 'COMMENTS', path: 'stats.commentsCount' },
      { title: 'LIKESHEADER', path: 'stats.likesCount' },
      { title: 'VIEWS', path: 'stats.viewsCount' },
    ],
  },
};

/** What stands behind a column, by its kind: the collection and the field with the date. Missions are known by their type. */
const BEHIND: Partial<Record<string, [collectionName: string, dateField: string]>> = {
  ...{ feeds: ['feeds', '_ect'], comments: ['feedsComments', '_ect'], questions: ['questions', '_ect'] },
  ...{ answers: ['questionsAnswers', '_ect'], lessons: ['lessondatas', '_ect'], battles: ['battles', '_ect'] },
};

/** The first page of the head office and of managers. */
@Component({
  selector: 'app-home-analytics-page',
  imports: [OutsideViewComponent, RecentListComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './home-analytics.page.html',
  styleUrl: './home-analytics.page.css',
})
export class HomeAnalyticsPageComponent extends AnalyticsOverviewPageBase {
  protected readonly lists = LISTS;

  protected refresh(): void {
    void (this.selectedTab()?.value === 'analytics' ? this.refreshMixpanel() : this.initAll());
  }

  protected onSorted(series: HomeSeries, period: HomeChartPeriod): void {
    void series.refresh(period);
  }

  override onTabSelected(event: TabChange): void {
    super.onTabSelected(event);
    if (this.selectedTab()?.value === 'analytics' && !this.usageCharts().length) void this.refreshMixpanel();
  }

  protected onRecordSelected({ entityType }: SeriesList, record: EntityBase): void {
    const path = `campaign/${record._id}`;
    if (entityType === 'missiondescriptions' && this.directory.hasPage(path)) return this.goTo(path);
    void this.utils.showEntityDetail(entityType, record);
  }

  /** Lists what was counted in a column. */
  protected async onPointSelected(
    series: HomeSeries,
    { kind, date, series: { name } = { name: '' } }: ChartPoint & { series?: { name: string } },
  ): Promise<void> {
    if (typeof kind !== 'string' || !(date instanceof Date)) return;
    const isMission = series === this.operationalExcellence;
    const [collectionName, dateField] = isMission ? ['missions', 'finishedDate'] : (BEHIND[kind] ?? []);
    if (!collectionName || !dateField) return;
    const unit = series.sort() === '30days' ? 'day' : 'month';
    const until = endOfUnit(date, unit);
    const between = { _id: 'between', interval: true };
    const isFeed = kind === 'pollfeed';
    const ofKind = [
      { field: 'status', operator: { _id: 'eq' }, value: 'finished' },
      { field: 'type', operator: { _id: 'eq' }, value: isFeed ? 'poll' : kind },
      ...(kind === 'poll' || isFeed ? [{ field: 'isFeed', operator: { _id: isFeed ? 'eq' : 'neq' }, value: true }] : []),
    ];
    await this.utils.showEntityGrid({
      ...{ collectionName, title: `${name} · ${formatDate(date, unit === 'day' ? 'dddd L' : 'MMMM YYYY')}` },
      filters: [
        [
          { field: dateField, operator: between, value: [date.toISOString(), until?.toISOString()] },
          ...(isMission ? ofKind : []),
        ],
      ],
      sorts: [{ colId: dateField, sort: 'desc' }],
      ...{ showSearch: true, hideSave: true, cssClass: this.getWebQuickviewModalClass() },
    });
  }
}

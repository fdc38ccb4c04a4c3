/** Dashboards of head office, and the groups of tags by which their charts compare stores. */
import { OUTSIDE_VIEW_PATHS } from '@contract/outside-views';
import type { EntityBase } from '@contract/wire';
import { stableId } from '../database/ids';
import type { Seed } from '../backend';
import { organisationOf } from './organisation';
import { daysAgo } from './times';

/**
 * What dashboard turns into one item of a tab. With a kpiType the chart gets form values; without
 * one, as for headings and the photo carousel, the definition rests on more alone.
 */
interface Chart {
  /** In English, the language of the demo company. */
  title: string;
  kpiType?: string;
  /**
   * Goes into the form values after title and kpiType, and is ignored when there is no kpiType.
   */
  values?: object;
  /**
   * Goes onto the definition itself, beside the form values and not into them.
   */
  more?: object;
  /** In pixels, where the chart needs less height than others. */
  customHeight?: number;
  /** The width: 1 is a third of the dashboard, 2 a half, 3 all of it. */
  size?: number;
  /** Column, row, width and height on the dashboard's grid. */
  place?: [x: number, y: number, w: number, h: number];
}

/**
 * All of it may be left out: dashboard then takes its own icon, the office sign-in as owner, and
 * empty lists.
 */
interface Shared {
  /** The icon of the first chart. */
  icon?: string;
  owner?: { _id: string };
  editors?: string[];
  viewers?: string[];
}

/** Copies of the dashboard, one for each of these people. */
function handedOut(
  { isNewSharing: _isShared, editorsRef: _editors, viewersRef: _viewers, ...dashboard }: EntityBase,
  ...people: string[]
): EntityBase[] {
  // The parameter list has already dropped the three sharing fields, so neither the original nor
  // the copies carry them. The date of the last change becomes the date of publishing.
  const { _id, _lmt: lastPublishedDate, _acl } = dashboard;
  // Each copy belongs to one person, who alone is in its group of readers, and points back by
  // originalRef. The undefined clears the list of readers that the spread would bring along. The
  // tabs are shared with the original, not copied.
  const copies = people.map((person) => ({
    ...dashboard,
    _id: stableId(_id, person),
    originalRef: _id,
    lastPublishedDate,
    creatorRef: person,
    ownerRef: person,
    publishedUsersRef: undefined,
    _acl: { groups: { r: [person], w: [] }, creator: _acl?.creator ?? null },
  }));
  // The original comes first and now lists those who got a copy, while its own rights stay as they
  // were.
  return [{ ...dashboard, published: true, lastPublishedDate, publishedUsersRef: people }, ...copies];
}

/**
 * The given values come last and win over the default of a year: "Missions finished" on the Monday
 * dashboard asks for months.
 */
const overTime = (title: string, kpiType: string, values: object = {}, size = 2): Chart => ({
  title,
  kpiType,
  size,
  values: { groupBySlider: 'year', ...values },
});
const heading = (title: string): Chart => ({ title, more: { type: 'header' } });

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { signIns, regions, companyGroupId, people } = organisationOf(context);
  // Leaves out the person who signs in for that job, by comparing objects and not ids. Callers add
  // that person themselves, so nobody stands twice in a list. With too few people the slice is
  // simply shorter.
  const ids = (job: string, from: number, to: number): string[] =>
    people
      .filter((person) => person.job === job && signIns[person.job] !== person)
      .slice(from, to)
      .map(({ _id }) => _id);
  // Decides two things: the isQuelm mark on each dashboard, and whether the handed-out dashboard
  // exists at all.
  const isWithCopies = context.tenant.edition === 'quelm';
  const readers = { group: [companyGroupId], _acl: { groups: { r: [companyGroupId], w: [] }, creator: null } };
  // The same object is stored as a tag group and placed inside the charts, which keeps id, title
  // and tags equal in both.
  const regionTags = { _id: id('tags', 'regions'), title: 'Regions', tags: regions };
  const openingTags = { _id: id('tags', 'opening'), title: 'Opening times', tags: ['open on Sunday'] };
  const byRegion = { groupBy: 'LOCATIONTAGS', tagGroup1: regionTags, tagGroup2: openingTags, levelSlider: 1 };

  /** The columns of the table, which has a row for each region and store. */
  const shown = ['title', 'count', 'progress', 'conformityprogress', 'score'];
  // The last two are hidden as columns because the table groups its rows by them.
  const hidden = ['status', 'validated', 'finishedDate', 'tagGroup1', 'locationTitle'];
  // For score this gives an average and no grouping; for tagGroup1 it gives hide and group index
  // 0. The ?? matters there: with || the 0 would turn into null and the outer grouping would be
  // lost.
  const tableState = [...shown, ...hidden].map((colId) => ({
    colId,
    hide: hidden.includes(colId),
    aggFunc: colId === 'score' ? 'avg' : null,
    rowGroupIndex: { tagGroup1: 0, locationTitle: 1 }[colId] ?? null,
  }));

  // The keys are the titles of the tabs, shown in the order written here. In the tables, the
  // places fit together: one chart 7 wide and 16 high, and beside it two that are 5 wide and 8
  // high.
  const monday: Record<string, Chart[]> = {
    'This week': [
      overTime('Missions finished', 'CampaignsTemporalProgressKpi', { groupBySlider: 'month' }),
      { title: 'State of all missions', kpiType: 'CampaignsProgressKpi', values: { chartType: 'doughnut', showValues: true } },
      overTime('People who took part', 'CampaignsTemporalUserKpi', { chartType: 'areaspline' }),
      { title: 'By region', kpiType: 'CampaignsProgressKpi', values: { ...byRegion, chartType: 'bar', stacked: 'percent' } },
      heading('Quality'),
      { title: 'How missions were judged', kpiType: 'CampaignsConformityProgressKpi', values: { groupBy: 'CAMPAIGN' }, size: 3 },
    ],
    Quality: [
      overTime('Well done at once', 'CampaignsTemporalLearningCurveKpi', { showValues: true }),
      {
        title: 'Conformity by region',
        kpiType: 'CampaignsConformityRelativeProgressKpi',
        values: { ...byRegion, showValues: true },
      },
      {
        title: 'Days until a mission is done',
        kpiType: 'CampaignsDurationKpi',
        values: { groupBy: 'CAMPAIGN', chartType: 'bar' },
        size: 3,
      },
    ],
    Tables: [
      {
        title: 'All missions',
        kpiType: 'CampaignsPivotTableKpi',
        place: [0, 0, 7, 16],
        values: { tagGroup1: regionTags },
        more: { gridState: tableState },
      },
      {
        title: 'Visits and score',
        kpiType: 'CampaignsCorrelationPOSKpi',
        place: [7, 0, 5, 8],
        values: { yfield: 'SCORE' },
      },
      {
        title: 'Visits per store',
        kpiType: 'CampaignsFreqencyPOSKpi',
        place: [7, 8, 5, 8],
        values: { showValues: true, dates: { mode: 'dynamic', amount: 2, timescale: 'week' } },
        more: { description: 'In the last two weeks.' },
      },
      { title: 'Stores', kpiType: 'CampaignsProgressKpi', values: { groupBy: 'LOCATION', showAs: 'grid' }, size: 3 },
    ],
  };
  // Used by two dashboards, stores and copies. Their charts still get different ids, because the
  // dashboard's name is part of each.
  const stores: Record<string, Chart[]> = {
    GENERAL: [
      { title: 'Stores that took part', kpiType: 'CampaignsActivePOSKpi', values: { chartType: 'pie', showValues: true } },
      overTime('Stores with finished missions', 'CampaignsTemporalPOSKpi'),
      {
        title: 'Missions finished, day by day',
        kpiType: 'CampaignsTemporalProgressKpi',
        size: 3,
        customHeight: 280,
        values: { showAs: 'calendar', dates: { mode: 'dynamic', amount: 12, timescale: 'month' } },
      },
      { title: 'Latest photos', more: { showAs: 'carousel', collectionName: 'photos' }, size: 3, customHeight: 280 },
    ],
  };

  const outside: Record<string, Chart[]> = {
    GENERAL: [
      {
        title: 'Tasks',
        kpiType: 'ChartIOKpi',
        place: [0, 0, 12, 15],
        values: { provider: 'Tableau', dashboardId: OUTSIDE_VIEW_PATHS.tasks, showAs: 'chartio' },
      },
      { title: 'State of all missions', kpiType: 'CampaignsProgressKpi', values: { chartType: 'bar' }, size: 3 },
    ],
  };

  // Turns the short chart notes above into a stored record. The name makes the id, and other seeds
  // may rely on it: the app's tile for the week asks for monday.
  const dashboard = (
    name: string,
    title: string,
    description: string,
    tabs: Record<string, Chart[]>,
    { icon = 'stats', owner = signIns.office, editors = [], viewers = [] }: Shared = {},
  ): EntityBase => {
    const made = daysAgo(today, 40, 9, 0);
    // The owner is added here, so callers leave the owner out of editors and viewers. Inside this
    // function the name hides the outer readers, which belongs to the tag group.
    const readers = [...editors, ...viewers, owner._id];
    // A chart's id holds its position in the tab, so putting one in front changes the ids of those
    // behind it. A chart without a place gets no grid fields, only its size, which is 2 unless
    // given. Editors stand in editorsRef, but the group of writers stays empty.
    return {
      _id: id('dashboard', name),
      title,
      description,
      icon,
      creatorRef: owner._id,
      tags: [],
      isQuelm: isWithCopies,
      filters: [],
      isNewSharing: true,
      ownerRef: owner._id,
      editorsRef: editors,
      viewersRef: viewers,
      publishedUsersRef: readers,
      _ect: made,
      _lmt: made,
      _acl: { groups: { r: readers, w: [] }, creator: owner._id },
      tabs: Object.entries(tabs).map(([tab, charts]) => ({
        title: tab,
        items: charts.map(({ title: chart, kpiType, values, more, customHeight, place, size = 2 }, at) => ({
          size,
          customHeight,
          ...(place && { isGridstack: true, x: place[0], y: place[1], w: place[2], h: place[3] }),
          definition: {
            _id: id('chart', name, tab, at),
            title: chart,
            ...more,
            ...(kpiType && { kpi: true, kpiType, kpiFormValues: { title: chart, kpiType, ...values } }),
          },
        })),
      })),
    };
  };

  // The handed-out dashboard gives two records, the original and one copy for the region sign-in;
  // in other editions the spread adds nothing.
  return {
    tagGroups: [{ ...regionTags, ...readers }],
    dashboards: [
      dashboard('monday', 'Monday meeting', 'What we look at together every Monday.', monday, {
        icon: 'chart',
        editors: ids('office', 0, 2),
        viewers: [signIns.region._id, signIns.store._id, ...ids('region', 0, 3)],
      }),
      dashboard('stores', 'Stores', 'Which stores take part, and how.', stores, {
        owner: signIns.region,
        editors: [signIns.office._id],
        viewers: [signIns.store._id],
      }),
      dashboard('outside', 'Seen from outside', 'All tasks, as another service sees them.', outside, {
        icon: 'tableau',
        viewers: [signIns.region._id],
      }),
      ...(isWithCopies
        ? handedOut(dashboard('copies', 'How we learn', 'For those who lead others.', stores), signIns.region._id)
        : []),
    ],
  };
};

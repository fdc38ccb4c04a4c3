/*
 * Checks the pure functions behind dashboards: they take tabs, charts and filters as plain objects
 * and return new values, so no page or server is needed. One group concerns the draft of a
 * dashboard, where charts are placed, copied, changed and moved. The other follows a filter into
 * the settings of a chart and out again; there, the result of one step is often the input of the
 * next, so the order of the lines inside a test matters. Charts are drawn with the real catalogue,
 * which ties some expectations to the chart types.
 */
import { DateFilterOperator } from '@helpers/date-filters';
import { prepareCard, withForm } from '@kpis/card-controls';
import { getKpiClass } from '@kpis/kpi-catalogue';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';
import { timeOf } from '@kpis/pipelines/date-buckets';
import type { DashboardItem } from '@models/dashboard.model';
import { addCharts, changeChart, copyTab, moveChart, replaceChart, withStoredWords } from './dashboard-draft';
import { type DashboardFilter, filtered, filteredTab, keepTime, unheededBy, withOwnFilters } from './filters';
import { placesOf, stacked } from './places';

/**
 * Builds the smallest chart the functions accept. A definition in the second argument replaces the
 * whole first one, so it has to repeat the id.
 */
const item = (_id: string, more: object = {}): DashboardItem => ({ definition: { _id }, ...more });

describe('dashboards', () => {
  it('place charts that nobody has placed, below the heading before them', () => {
    const items = [
      item('a', { size: 2 }),
      { definition: { _id: 'heading', type: 'header' } },
      item('b', { size: 1 }),
      item('c', { size: 1 }),
      item('d', { isGridstack: true, x: 6, y: 0, w: 6, h: 10 }),
    ];
    // The first four items have no coordinates, so theirs are worked out from size and type. Size
    // 2 gives 6 columns and 10 rows, size 1 gives 4 columns and 8 rows, and a heading takes all 12
    // columns and one row.
    const places = placesOf(items);
    expect(places.map(({ x, y, w, h }) => [x, y, w, h])).toEqual([
      [0, 0, 6, 10],
      [0, 10, 12, 1],
      [0, 11, 4, 8],
      [4, 11, 4, 8],
      [6, 0, 6, 10],
    ]);
    // In a single column the order is by row and then by column, so d, at the right of a, comes
    // before the heading. Each y is the sum of the heights above it: 0, 10, 10 + 10 = 20, 20 + 1 =
    // 21, 21 + 8 = 29.
    expect(stacked(places).map(({ id, y }) => [id, y])).toEqual([
      ...[
        ['a', 0],
        ['d', 10],
        ['heading', 20],
        ['b', 21],
        ['c', 29],
      ],
    ]);
  });

  it('give every copy an id of its own, and leave the other charts alone', () => {
    const tabs = [{ title: 'One', items: [item('a'), item('b')] }];
    const [copy] = copyTab(tabs, 0, 'Two').slice(1);
    const ids = [...(copy.items ?? []), ...(addCharts(tabs, 0, [{ _id: 'a' }])[0].items ?? [])].map(
      ({ definition }) => definition._id,
    );
    // Two charts in the copied tab, and three in the first tab after one was added. The added
    // chart came in with the id of an existing one, so five different ids mean that both functions
    // gave out new ones.
    expect(new Set(ids).size).toBe(5);
    const [changed] = changeChart(tabs, 'a', { type: 'pie' });
    expect([changed.items?.[0].definition.type, changed.items?.[1]]).toEqual(['pie', tabs[0].items[1]]);
    expect(moveChart(tabs, 0, { id: 'b', x: 6, y: 0, w: 6, h: 8 })[0].items?.[1]).toMatchObject({ isGridstack: true, x: 6 });
  });

  it('take over a choice that was renamed in a stored chart, also when the user is changing that chart', () => {
    const tabsWith = (choice: string, type: string) => [
      { items: [item('a', { definition: { _id: 'a', type, filters: [choice] } })] },
    ];
    // The first argument has the user's change to a pie, the second is the state both sides began
    // with, and the third has the renamed choice. The result must combine both changes.
    const renewed = withStoredWords(tabsWith('Open', 'pie'), tabsWith('Open', 'line'), tabsWith('To do', 'line'));
    expect(renewed).toEqual(tabsWith('To do', 'pie'));
  });

  it('keep the filter of their reader on its tab when somebody else adds one before it', () => {
    const tab = (title: string) => ({ title, items: [item(title)] });
    const [sales, stock] = [tab('Sales'), tab('Stock')];
    const own = { campaignTags: ['Spring'] };
    const opened = { _id: 'd', tabs: [sales, stock] };
    const shown = { ...opened, filters: [{}, own] };
    // With three tabs against two, tabs are matched by title. News finds no match and Sales has no
    // filter, so both get an empty one, while the filter at index 1 moves to index 2 along with
    // Stock.
    expect(withOwnFilters({ _id: 'd', tabs: [tab('News'), sales, stock] }, shown, opened).filters).toEqual([{}, {}, own]);
  });

  it('narrow charts by a filter, and give them back what they had', () => {
    const campaigns = [{ _id: 'own' }];
    const chart: DashboardItem = {
      definition: { kpiType: 'CampaignsProgressKpi', kpiFormValues: { title: 'A', campaigns, groupBySlider: 'week' } },
    };
    const dates = { operator: DateFilterOperator.relativeDay, value: 3 };
    // The second filter starts from the chart's own settings and not from the result of the first.
    // That is why the week is back, although the dates of the first filter had cleared it.
    const narrowed = filtered(filtered(chart, { campaigns: [{ _id: 'x' }], dates }), { campaignTags: ['spring'] });
    expect(narrowed.definition.kpiFormValues).toMatchObject({ campaigns: null, campaignTags: ['spring'], groupBySlider: 'week' });
    expect(filtered(narrowed, {})).toEqual(chart);
    // A period that is chosen under a filter becomes the chart's own, unless the filter has a period itself.
    const chosen = filtered(chart, { campaignTags: ['spring'] });
    // Plays the part of the user, who picks another period on the card while the chart is
    // filtered.
    chosen.definition.kpiFormValues!.groupBySlider = 'year';
    keepTime(chosen, { campaignTags: ['spring'] });
    expect(filtered(chosen, {}).definition.kpiFormValues).toMatchObject({ campaigns, groupBySlider: 'year' });
    chosen.definition.kpiFormValues!.groupBySlider = 'day';
    // This filter has dates, so the choice of a day is not taken over and the year from the step
    // before is still what comes back.
    keepTime(chosen, { dates });
    expect(filtered(chosen, {}).definition.kpiFormValues).toMatchObject({ groupBySlider: 'year' });
    const tabs = [{ title: 'A', items: [{ ...narrowed, definition: { ...narrowed.definition, _id: 'a' } }] }];
    // A copied tab has no filter. A new chart gets the filter of its tab, and so does one that was edited.
    const valuesOf = (item?: DashboardItem) => item?.definition.kpiFormValues;
    expect(valuesOf(copyTab(tabs, 0, 'B')[1].items?.[0])).toMatchObject({ campaigns });
    const added = addCharts(tabs, 0, [chart.definition], { campaignTags: ['spring'] })[0].items?.[1];
    // Under the filter the campaigns are null because tags take their place; an empty filter
    // brings the chart's own campaigns back.
    expect([valuesOf(added)?.campaigns, valuesOf(added && filtered(added, {}))?.campaigns]).toEqual([null, campaigns]);
    const edited = { ...chart.definition, _id: 'a', kpiFormValues: { campaigns: [{ _id: 'new' }] } };
    const [replaced] = replaceChart(tabs, edited, [{ campaignTags: ['spring'] }])[0].items ?? [];
    expect(valuesOf(replaced)).toEqual({ campaigns: null, campaignTags: ['spring'] });
    // What comes back is the edited campaign, so an edit must also replace the settings that were
    // set aside under the old filter.
    expect(valuesOf(filtered(replaced, {}))).toEqual({ campaigns: [{ _id: 'new' }] });
    // One that somebody makes for another campaign than that of the tab stays with its own.
    const ofTab = { campaigns: [{ _id: 'x' }], locationTags: ['north'] };
    const [tab] = addCharts([{ title: 'A' }], 0, [chart.definition], ofTab);
    const valuesWith = (filter: DashboardFilter) => valuesOf(filteredTab(tab, filter, ofTab).items?.[0]);
    expect(valuesOf(tab.items?.[0])).toMatchObject({ campaigns, locationTags: ['north'] });
    // The campaigns of the tab are the same as before, so the chart keeps its own and takes over
    // just the new location tag. In the next line they change from x to y, and then the chart
    // follows.
    expect(valuesWith({ ...ofTab, locationTags: ['south'] })).toMatchObject({ campaigns, locationTags: ['south'] });
    expect(valuesWith({ campaigns: [{ _id: 'y' }] })).toMatchObject({ campaigns: [{ _id: 'y' }] });
    const locked = { definition: { ...chart.definition, kpiFormValues: { locked: true } } };
    // Compares by identity: a locked chart is handed back as the same object, which unheededBy
    // relies on to notice that a filter had no effect.
    expect(filtered(locked, { campaignTags: ['spring'] })).toBe(locked);
  });

  it('draw a chart anew that is grouped by something else, and no longer for the period of its tab', () => {
    // Draws like a card does. Both calls write into the definition they are given, so the returned
    // object is the argument itself.
    const drawn = (definition: ChartDefinition): ChartDefinition => {
      getKpiClass('MissionDatasKpi')?.getChartDefinition(definition.kpiFormValues ?? {}, definition);
      prepareCard(definition);
      return definition;
    };
    const sold = { missionfields: { fields: { name: 'sold', type: 'select' } }, groupBySlider: 'day' } as KpiFormValues;
    const byDate = drawn({ kpiType: 'MissionDatasKpi', kpiFormValues: { ...sold, groupBy: 'DATE' } });
    expect([byDate.type, timeOf(byDate.kpiFormValues!)?.timescale]).toEqual(['areaspline', 'day']);
    // The definition has already been drawn as an areaspline with a time scale. Both must go when
    // the grouping changes, or the chart by store would keep the look of the one by date.
    const byStore = filtered(filtered({ definition: byDate }, { groupBy: 'GLOBAL' }), { groupBy: 'LOCATION' });
    expect(drawn(byStore.definition).type).toBe('column');
    expect(timeOf(byStore.definition.kpiFormValues!)).toBeUndefined();
    const again = drawn(filtered(byStore, {}).definition);
    expect([again.type, timeOf(again.kpiFormValues!)?.timescale]).toEqual(['areaspline', 'day']);
    const edited = withForm(byDate, { ...byDate.kpiFormValues, groupBy: 'GLOBAL' });
    const [replaced] = replaceChart([{ title: 'A', items: [{ definition: byDate }] }], edited)[0].items ?? [];
    expect(drawn(replaced.definition).type).toBe('pie');
  });

  it('say which charts a filter does not reach', () => {
    const filter = {
      campaigns: [{ _id: 'x' }],
      locationTags: ['north'],
      dates: { operator: DateFilterOperator.relativeDay, value: 7 },
    };
    const all = Object.keys(filter);
    const question = { fields: { name: 'sold', type: 'number' } };
    // Each case has the type of the chart, its settings and the names of the conditions that
    // should be reported as having no effect, in the order in which unheededBy checks them.
    const cases: [string | undefined, KpiFormValues | undefined, string[]][] = [
      ['CampaignsProgressKpi', {}, []],
      ['CampaignsTemporalProgressKpi', { groupBySlider: 'year' }, []],
      ['CampaignsTemporalProgressKpi', { lockedDate: true }, ['dates']],
      ['CampaignsTemporalProgressKpi', { locked: true }, all],
      ['MissionDatasKpi', { missionfields: question }, []],
      ['MissionDatasKpi', { missionscores: { scores: { title: 'Main' } } }, ['campaigns']],
      // This chart is about one campaign only, so a filter for that campaign changes nothing.
      ['MissionDatasKpi', { missionscores: { scores: { title: 'Main' }, selectedDescription: { _id: 'x' } } }, []],
      ['CampaignsTemporalProgressKpi', { locked: true, campaigns: [{ _id: 'x' }] }, ['locationTags', 'dates']],
      ['CampaignsTemporalProgressKpi', { locked: true, campaigns: [{ _id: 'x' }, { _id: 'y' }] }, all],
      ['MissionPhotosKpi', { missionfields: question }, []],
      // This chart has tabs for its period, and follows no other condition.
      ['SalesDatasKpi', { category: 'sales' }, ['campaigns', 'dates']],
      ['ProductBatchDailyKpi', {}, all],
      [undefined, undefined, all],
    ];
    const unheeded = cases.map(([kpiType, kpiFormValues]) => unheededBy({ definition: { kpiType, kpiFormValues } }, filter));
    expect(unheeded).toEqual(cases.map(([, , names]) => names));
    // A grouping is not among the conditions that get probed, so it is not reported, even for a
    // chart without a type.
    expect(unheededBy({ definition: {} }, { groupBy: 'LOCATION' })).toEqual([]);
  });
});

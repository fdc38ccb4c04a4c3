/*
 * Checks how rows of figures become charts, tables and points, mostly by passing small handmade
 * rows to the functions that build a display and comparing the result with figures worked out by
 * hand. The tests of missions and campaigns go one step further back and run the transformation of
 * a kind first, as its result is what the display receives. Other tests cover the periods and
 * groupings worked out from form values, and the way a table's arrangement is stored and restored.
 * No records are loaded: the rows stand in the tests themselves.
 */
import { DateFilterOperator } from '@helpers/date-filters';
import { dateDifference } from '@helpers/dates';
import { createColumnDefs } from '@grid/table/columns';
import { sheetOf } from '@grid/table/sheet';
import { addTranslations } from '@helpers/texts';
import { getChartConfig } from './display/chart';
import { getMissionTable } from './display/mission-table';
import { getPointsConfig } from './display/points';
import { getGridConfig } from './display/table';
import { gridStateOf, storedState } from './elements/table-state';
import type { ChartDefinition, KpiDataRow, KpiFormValues } from './kpi-type';
import { type DateBounds, getDates, groupingOf } from './pipelines/date-buckets';
import { CampaignsPivotTableKpi, type MissionTable } from './types/answers/mission-table';
import { CampaignsProgressKpi } from './types/progress/campaigns-progress';

describe('charts over time', () => {
  const perMonth = { groupByDate: true, customDateGrouping: 'month' } as const;
  // Takes just the heights of the points, with one list for each series.
  const ys = (definition: ChartDefinition, rows: KpiDataRow[]) =>
    getChartConfig(definition, rows).series.map(({ data }) => data.map((point) => (point as { y: number | null }).y));
  // February is left out on purpose, as the tests are about the gap.
  const rows = [
    { _id: '2026-01', value: 3 },
    { _id: '2026-03', value: 1 },
  ];

  it('count nothing where there is nothing, and leave gaps in averages', () => {
    expect(ys(perMonth, rows)).toEqual([[3, 0, 1]]);
    // A sum over no records is 0, but an average of none is unknown. Drawing it as 0 would look
    // like a very bad month.
    expect(ys({ ...perMonth, legendValue: 'avg' }, rows)).toEqual([[3, null, 1]]);
  });

  it('show the year before in a pale colour, also where it begins without records', () => {
    // The year before has rows for February and March, while the axis starts in January. Its first
    // moment therefore has no row that could say `isPreviousYear`, and the colour must not depend
    // on that moment.
    const before = { _id: { title: 'N-1', date: '2026-02' }, value: 2, isPreviousYear: true };
    const { series } = getChartConfig(perMonth, [...rows, before, { ...before, _id: { title: 'N-1', date: '2026-03' } }]);
    expect(series.map(({ color }) => color)).toEqual(['var(--app-color)', 'var(--stable)']);
  });

  it('place weeks at their Monday, by the clock of the reader', () => {
    const weeks = [
      { _id: '2024-01', value: 1 },
      { _id: '2024-10', value: 1 },
    ];
    const { series } = getChartConfig({ groupByDate: true, customDateGrouping: 'week' }, weeks);
    const moments = series[0].data.map((point) => (point as { x: number }).x);
    // The first week of 2024 starts on 1 January, a Monday, and the tenth 63 days later, on 4
    // March. Months count from 0 in `Date.UTC`, so 2 is March. The expected moments don't depend
    // on the time zone in which the test runs.
    expect([moments[0], moments.at(-1)]).toEqual([Date.UTC(2024, 0, 1), Date.UTC(2024, 2, 4)]);
  });

  it('take titles for categories, whatever the definition has kept', () => {
    // `North` is no month, so the keys of the rows count more than the grouping by date that is
    // still in the definition.
    expect(getChartConfig({ ...perMonth, type: 'column' }, [{ _id: 'North', value: 2 }]).xAxis?.categories).toEqual(['North']);
  });
});

describe('charts of several series by category', () => {
  const row = (_id: string, serie: string, value: number, color: string): KpiDataRow => ({ _id, serie, value, color });
  // Here the colour belongs to the series: `Done` is green in both stores. One category thus has
  // rows of different colours.
  const states = [
    ...[row('Flagship', 'Done', 8, 'green'), row('Flagship', 'Late', 1, 'red')],
    ...[row('Corner', 'Done', 5, 'green'), row('Corner', 'Late', 2, 'red')],
  ];
  // Here the colour belongs to the category: `Yes` is green in both series. `Corner` has no row
  // for `No`, so the series differ in length.
  const answers = [
    ...[row('Yes', 'Flagship', 20, 'green'), row('No', 'Flagship', 2, 'red')],
    ...[row('Yes', 'Corner', 5, 'green')],
  ];
  // Gives a list for each series: first its own colour, then the name, the height and the colour
  // of each point.
  const drawn = (type: string, rows: KpiDataRow[]) =>
    getChartConfig({ type }, rows).series.map(({ data, color }) => [
      color,
      ...data.map((datum) => {
        const { name, y, color } = datum as { name: string; y: number; color?: string };
        return [name, y, color];
      }),
    ]);

  it.each(['pie', 'doughnut', 'treemap'])('add them up in a %s, in colours that tell its parts apart', (type) => {
    // The first list is the only series expected, without its colour; `covered` would contain any
    // further ones, which a pie would draw over the first.
    const [[, ...ofStates], ...covered] = drawn(type, states);
    // Flagship has 8 + 1 = 9 and Corner 5 + 2 = 7. Their rows are green and red, so neither colour
    // fits the sum. The answers below keep theirs, as both rows of `Yes` (20 + 5 = 25) are green.
    expect([ofStates, covered]).toEqual([[['Flagship', 9, undefined], ['Corner', 7, undefined]], []]); // prettier-ignore
    expect(drawn(type, answers)[0].slice(1)).toEqual([['Yes', 25, 'green'], ['No', 2, 'red']]); // prettier-ignore
  });

  it('have the colours of their series in columns, and not those of the answers', () => {
    expect(drawn('column', states).map(([color]) => color)).toEqual(['green', 'red']);
    // The series are stores here, so they get colours of the theme. This also holds for `Corner`,
    // although its only row is green.
    expect(drawn('column', answers).map(([color]) => color)).toEqual(['var(--app-color)', 'var(--danger)']);
    const isByPoint = (rows: KpiDataRow[]) => getChartConfig({ type: 'column', colorByPoint: true }, rows).series[0].colorByPoint;
    // All rows make two series, where a colour for each point would hide which series it belongs
    // to. The first two rows are of `Flagship` alone, so the setting is kept.
    expect([answers, answers.slice(0, 2)].map(isByPoint)).toEqual([false, true]);
  });
});

it('a table says what its chart does: decimals where there are some, and months as months', () => {
  const definition = { groupByDate: true, customDateGrouping: 'month' } as const;
  const { fields, items } = getGridConfig(definition, [{ _id: '2026-12', value: 0.21931 }]);
  const [written] = createColumnDefs(fields).map(({ textOf }) => textOf(items[0]));
  const sheet = sheetOf(createColumnDefs(fields), items);
  // The text of the cell and the key in the sheet are both the written month. The value is rounded
  // from 0.21931 to 0.22, but stays a number in the sheet.
  expect([written, sheet.data]).toEqual(['Dec 2026', [{ key: 'Dec 2026', serie0: 0.22 }]]);
});

it('a time that moves with today is worked out when it is asked for, whatever was stored beside it', () => {
  // A fixed period that lies far in the past, so that it shows at once if it is used instead of
  // the relative one.
  const dates = { mode: 'calendar' as const, startDate: '2020-01-01', endDate: '2020-01-08' };
  // Gives the number of days from the start until now, and whether the end comes after the start.
  // Comparing the dates as texts works because the year comes first, then the month and the day.
  const days = ({ startDate = '', endDate = '' }: DateBounds) => [
    dateDifference(new Date(), startDate, 'day'),
    endDate > startDate,
  ];
  const customDates = { operator: DateFilterOperator.relativeDay, value: 7 };
  expect(days(getDates({ dates, customDates }))).toEqual([7, true]);
  // The slider takes precedence over the seven days: grouped by day, the period starts one day
  // ago.
  expect(days(getDates({ dates, customDates, groupBySlider: 'day' }))).toEqual([1, true]);
  // Without a relative period, the stored dates are used as they are.
  expect(getDates({ dates })).toEqual({ startDate: '2020-01-01', endDate: '2020-01-08' });
  // Each period has its own grouping, but a calendar always has days.
  const last = (operator: DateFilterOperator, value: number) => ({ customDates: { operator, value } });
  const { relativeDay, relativeMonth, relativeYear } = DateFilterOperator;
  const times = [last(relativeDay, 3), last(relativeMonth, 3), last(relativeYear, 1)];
  expect(times.map((values) => groupingOf(values))).toEqual(['day', 'week', 'month']);
  // The calendar prevails even over a grouping that was chosen explicitly.
  expect(groupingOf({ ...times[2], customDateGrouping: 'month', showAs: 'calendar' })).toBe('day');
});

describe('the table of missions', () => {
  const tagGroup1 = { _id: 'r', title: 'Regions', tags: ['North'] };
  const finished = { status: 'finished', ownerDisplayName: 'Ada', value: null };
  // The four rows stand for the cases to tell apart: accepted, rejected, not judged yet, and
  // archived. The last one is also marked as validated and has an owner, and neither may show up
  // in the result.
  const rows: KpiDataRow[] = [
    { _id: 'a', ...finished, validated: true, locationTags: ['open', 'North'] },
    { _id: 'b', ...finished, validated: false },
    { _id: 'c', ...finished, finishedDate: '2026-03-31T10:00:00' },
    { _id: 'd', status: 'archived', ownerDisplayName: 'Ada', validated: true, value: null },
  ];
  const make = async (values: KpiFormValues) => (await CampaignsPivotTableKpi.getMapTransform(values)(rows, {})) as MissionTable;

  it('says of each how far it is and where it belongs', async () => {
    // `North` is the only tag of the group, so the first mission belongs there and the others fall
    // under `OTHER1`. The archived mission becomes `pausedmission` and loses its owner and its
    // judgement.
    const { missions } = await make({ tagGroup1, customDateGrouping: 'month' });
    expect(
      missions.map(({ status, validated, ownerDisplayName, tagGroup1: level }) => [status, validated, ownerDisplayName, level]),
    ).toEqual([
      ['finished', 'validated', 'Ada', 'North'],
      ['finished', 'rejected', 'Ada', 'OTHER1'],
      ['finished', 'tobevalidated', 'Ada', 'OTHER1'],
      ['pausedmission', undefined, undefined, 'OTHER1'],
    ]);
    // The date of the third row is cut to its month, as the form asks for that grouping.
    expect(missions[2]['finishedDate']).toBe('2026-03');
  });

  it('has the progress and the conformity of each group', async () => {
    const { fields, items } = getMissionTable({ kpiFormValues: { tagGroup1 } }, await make({ tagGroup1 }));
    // Columns without a figure for groups, or whose figure is undefined here, are left out, so the
    // list below also says that no other column has one.
    const figures = fields.flatMap(({ name, columnDefinition }) => {
      const figure = columnDefinition?.ofGroup?.(items);
      return figure === undefined ? [] : [`${name} ${figure}`];
    });
    // Three of four missions are finished (75), two of these three are judged (67), and one of the
    // two is accepted (50). The last figure agrees with 75% of 50%, which is 37.5 and rounds to
    // 38. The archived mission counts in the total, but its judgement does not.
    expect(figures).toEqual([
      ...['count 4', 'progress 75', 'validationprogress 67', 'conformityprogress 50', 'conformityrelativeprogress 38'],
    ]);
  });

  it('comes back as somebody has left it, filters and groups included', () => {
    const state = {
      columns: [
        { colId: 'title', hide: false },
        { colId: 'score', hide: true },
      ],
      groups: ['tagGroup1', 'locationTitle'],
      figures: { score: 'avg' as const },
      pivot: null,
      filters: { status: { type: 'contains' as const, filter: 'fin' } },
    };
    // Neither grouped column was among the stored ones, so both are expected behind them, without
    // a setting for `hide`.
    const columns = [...state.columns, { colId: 'tagGroup1' }, { colId: 'locationTitle' }];
    // Groups can be of columns that came after the table was arranged.
    expect(gridStateOf(storedState(state))).toMatchObject({ ...state, columns });
    const usual = { columns: [], groups: ['tagGroup1', 'tagGroup2'], figures: {}, filters: {} };
    // The groups that somebody chose come first. `tagGroup1` is in both lists and is not doubled,
    // while `tagGroup2` is added from the usual arrangement.
    expect(gridStateOf(storedState(state), usual)?.groups).toEqual([...state.groups, 'tagGroup2']);
  });
});

it('a line goes through points as near to all of them as it can, and none through a single one', () => {
  const points = [
    [1, 2],
    [2, 4],
    [3, 3],
  ].map(([x, value], at): KpiDataRow => ({ _id: `${at}`, x, value }));
  // The first series contains the points and the second the line. The means are 2 and 3, and the
  // slope is 0.5, so the line runs from 2.5 at x = 1 to 3.5 at x = 3. Its two ends are enough to
  // draw it.
  const [, line] = getPointsConfig({}, points).series;
  expect(line.data).toEqual([
    [1, 2.5],
    [3, 3.5],
  ]);
  // A single point has no spread in x, so no slope can be worked out.
  expect(getPointsConfig({}, points.slice(0, 1)).series).toHaveLength(1);
});

it('sorts campaigns by their titles as the reader reads them', async () => {
  addTranslations({ WINDOW_A1B2C3D4E: 'Vitrine' });
  const rows = ['%WINDOW_A1B2C3D4E%', 'Prix', 'Éclairage'].map((_id) => ({ _id, serie: 'finished', value: 1 }));
  const shown = await CampaignsProgressKpi.getMapTransform({})(rows, {});
  // The first title is a key between percent signs and has to be translated before sorting, or it
  // would not stand at the V of `Vitrine`. A plain comparison of characters would put `É` behind
  // all unaccented letters, so the order has to follow the rules of a language.
  expect((shown as KpiDataRow[]).map(({ _id }) => _id)).toEqual(['Éclairage', 'Prix', 'Vitrine']);
});

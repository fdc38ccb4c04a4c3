/** The charts for one sales rule. */
import { SALES_CLASSES, type SalesRule } from '@contract/sales';
import { formatDate, parseDate } from '@helpers/dates';
import { formatNumber, roundTo } from '@helpers/format';
import { storeNameOf } from '@helpers/sales-labels';
import { translateKey } from '@helpers/texts';
import { getChartConfig } from '@kpis/display/chart';
import type { ChartDefinition, KpiDataRow } from '@kpis/kpi-type';

/**
 * `day` is sorted as text in `getPatternData`, so it needs a form in which the order of the text
 * is that of time, such as YYYY-MM-DD.
 */
export interface DailySales {
  day: string;
  qty: number;
}
/** Sales that could not be read are missing. */
export interface RuleSales {
  pattern?: DailySales[];
  anomaly?: DailySales[];
  comparison?: { store: string; qty: number }[];
  patternOther?: DailySales[];
  anomalyOther?: DailySales[];
}
/**
 * A point of a curve: `x` is the day in milliseconds, `y` the quantity sold up to and including
 * that day.
 */
interface Point {
  x: number;
  y: number;
}

const [OTHERS, OWN] = ['var(--stable)', 'var(--app-color)'];

/** The product that the store sells best, to compare with that of the rule. */
export const getSkuOther = ({ underperforming_sku, underperforming_stores_sales_quantities: sold }: SalesRule) =>
  sold.filter(({ sku }) => sku !== underperforming_sku).sort((one, other) => other.quantity - one.quantity)[0]?.sku;

/** Two curves that add up the quantities day by day, for the same days. */
export function getPatternData(pattern: readonly DailySales[], anomaly: readonly DailySales[]): { d1: Point[]; d2: Point[] } {
  // Both curves get every day that occurs in either list, once and in order, so that they have
  // equally many points.
  const days = [...new Set([...pattern, ...anomaly].map(({ day }) => day))].sort();
  const summed = (list: readonly DailySales[]): Point[] => {
    // Holds one quantity per day: if a day occurs twice in a list, the last entry counts and they
    // are not added up.
    const quantities = new Map(list.map(({ day, qty }) => [day, qty]));
    let sum = 0;
    // A day without sales repeats the sum so far. With 2 on the first day and 1 on the third in
    // `pattern`, and 4 on the second in `anomaly`, `d1` is 2, 2, 3 and `d2` is 0, 4, 4. Only the
    // point is rounded, not the running sum, so rounding errors do not pile up.
    return days.map((day) => {
      sum += quantities.get(day) ?? 0;
      return { x: parseDate(day).getTime(), y: roundTo(sum, 2) };
    });
  };
  return { d1: summed(pattern), d2: summed(anomaly) };
}

/** How many stores there are in each class, from the worst to the best. */
export function getDistribution(rule: SalesRule, scope: 'all' | 'cluster'): number[] {
  const { underperforming_sku_histogram_global: all, underperforming_sku_histogram_in_cluster: cluster } = rule;
  const histogram = scope === 'all' ? all : cluster;
  // The result has one number for each entry of `SALES_CLASSES`, in that order. A class that the
  // histogram lacks counts as 0, which keeps the positions fixed for `demandOf`.
  return SALES_CLASSES.map((name) => histogram[name] ?? 0);
}

/**
 * Names the series of the other stores in the curves and in the comparison, so both charts use the
 * same label.
 */
const othersOf = ({ stores_in_pattern_without_underperforming_stores: { length } }: SalesRule): string =>
  translateKey('AIOTHERSTORES', { smart_count: length });

/**
 * Gives one chart or none, as an array that `chartsOf` can spread.
 */
function curvesOf(rule: SalesRule, sku: string, pattern?: DailySales[], anomaly?: DailySales[]): ChartDefinition[] {
  // Both lists are needed for a comparison. The check also guarantees that `d1[0]` exists for the
  // date in the description.
  if (!pattern?.length || !anomaly?.length) return [];
  const { d1, d2 } = getPatternData(pattern, anomaly);
  const curve = (points: Point[], serie: string, color: string): KpiDataRow[] =>
    points.map(({ x, y }) => ({ _id: formatDate(x, 'YYYY-MM-DD'), value: y, serie, color }));
  // The last point of a running sum is the total. The order matters: `d1` belongs to the other
  // stores, `d2` to the store of the rule.
  const [others, own] = [d1, d2].map((points) => formatNumber(Math.round(points.at(-1)?.y ?? 0)));
  return [
    {
      title: sku,
      description: translateKey('AISOLDSINCE', { date: formatDate(d1[0].x, 'D MMM'), own, others }),
      type: 'line',
      groupByDate: true,
      customDateGrouping: 'day',
      legendValue: 'avg',
      data: [...curve(d1, othersOf(rule), OTHERS), ...curve(d2, storeNameOf(rule.underperforming_store), OWN)],
    },
  ];
}

function comparisonOf(rule: SalesRule, comparison?: RuleSales['comparison']): ChartDefinition[] {
  if (!comparison?.length) return [];
  const own = rule.underperforming_store;
  // Sorts a copy, so the given sales keep their order. The store of the rule goes last whatever it
  // sold, the others from high to low: own 9, A 3 and B 5 become B, A, own.
  const rows = [...comparison].sort(
    (one, other) => Number(one.store === own) - Number(other.store === own) || other.qty - one.qty,
  );
  const data = rows.map(({ store, qty: value }): KpiDataRow => {
    const isOwn = store === own;
    return { _id: storeNameOf(store), value, serie: isOwn ? storeNameOf(own) : othersOf(rule), color: isOwn ? OWN : OTHERS };
  });
  const title = translateKey('AISTOREBYSTORE', { product: rule.underperforming_sku });
  const definition: ChartDefinition = { title, type: 'column', stacked: 'normal', showLegend: true };
  // The configuration is built here so that its x axis can be changed below. The spreads keep all
  // other settings of the chart and the axis.
  const config = getChartConfig(definition, data);
  // There is no room for so many names below the chart.
  return [{ ...definition, chartConfig: { ...config, xAxis: { ...config.xAxis, labels: { enabled: false } } } }];
}

/**
 * Matched by position with the numbers from `getDistribution`, so the order has to follow
 * `SALES_CLASSES`.
 */
const DEMAND = ['AINODEMAND', 'AILOWDEMAND', 'AIMEDIUMDEMAND', 'AIHIGHDEMAND'];

/**
 * Needs only the rule itself and no sales, so this chart is there for every rule. It sets the
 * similar stores beside all stores, class by class.
 */
function demandOf(rule: SalesRule): ChartDefinition {
  const series = (scope: 'all' | 'cluster', title: string, color: string): KpiDataRow[] =>
    getDistribution(rule, scope).map((value, at) => ({
      _id: translateKey(DEMAND[at]),
      value,
      serie: translateKey(title),
      color,
    }));
  return {
    title: 'AIDEMAND',
    type: 'column',
    showValues: true,
    data: [...series('cluster', 'AISIMILARSTORES', OWN), ...series('all', 'ALLSTORES', OTHERS)],
  };
}

/** All charts for a rule. When some sales are missing, only their own chart is left out. */
export function chartsOf(rule: SalesRule, sales: RuleSales): ChartDefinition[] {
  // Undefined if the store has no other product in its list; the second pair of curves is then
  // left out. In the mapping at the end each definition is spread last, so its own settings win
  // over the common ones.
  const other = getSkuOther(rule);
  return [
    ...curvesOf(rule, rule.underperforming_sku, sales.pattern, sales.anomaly),
    ...(other ? curvesOf(rule, other, sales.patternOther, sales.anomalyOther) : []),
    ...comparisonOf(rule, sales.comparison),
    demandOf(rule),
  ].map((definition) => ({ showAs: 'chart', showLegend: true, ...definition }));
}

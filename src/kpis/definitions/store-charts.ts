/** Charts of the figures that a tenant keeps about its stores. */
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { translateKey } from '@helpers/texts';
import { is } from '@models/filters';
import type { LocationKpiDefinition } from '@models/location-kpi.model';
import type { ChartDefinition, TimeTab } from '../kpi-type';

/** Finds out which figures a store has: there is a row for each category. */
export const figuresOfStore = (locationId: string): ChartDefinition => ({
  _id: `figures-${locationId}`,
  collectionName: 'salesdata',
  filters: [[is('locationRef', 'inq', [locationId])]],
  aggregateOptions: [{ $group: { _id: '$category' } }],
});

/** The tab that shows the same period. */
const TABS: Partial<Record<string, TimeTab>> = { week: 'week', month: 'month', quarter: '3months', year: 'year' };

/**
 * A figure of the given stores, or of all. The id is always the same for the same figure and stores, so that kept rows are
 * found without a network.
 */
export function getLocationKpiChartDefinition(
  { title, category, accumulator, numberPrecision, timescale, timescalesliding }: LocationKpiDefinition,
  locations?: readonly { _id: string }[],
): ChartDefinition {
  const ids = locations?.map(({ _id }) => ({ _id }));
  // Calendar periods, such as this month, have no tab: all tabs count back from today.
  const isCurrent = Boolean(timescale) && timescalesliding === false;
  return {
    _id: ['sales', category, accumulator, timescale, timescalesliding, ...(ids ?? []).map(({ _id }) => _id)].join('-'),
    title: titleOfChoice(title || category, true),
    kpi: true,
    kpiType: 'SalesDatasKpi',
    showAs: 'chart',
    collectionName: 'salesdata',
    legendValue: accumulator ?? 'avg',
    numberPrecision,
    legendName: translateKey((accumulator ?? 'average').toUpperCase()),
    kpiFormValues: {
      locations: ids,
      category,
      accumulator,
      showValues: false,
      showTimeSlider: !isCurrent,
      groupBySlider: timescale && !isCurrent ? TABS[timescale] : null,
      dates: timescale ? { mode: 'dynamic', amount: 1, timescale, notsliding: isCurrent } : null,
    },
  };
}

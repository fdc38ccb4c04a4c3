/*
 * Reduces each category to one percentage and its colour. `getInitialProject` packs the state and
 * the verdict of a mission into one `status` object, so that the inherited grouping counts each
 * combination. `getMapTransform` takes the combinations apart again and adds them up for each
 * group, and `getProgress` turns the four sums into the value.
 */
import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { BaseKpi, TOTAL, nameOfCategory, percentOf, sortedByName } from '../base-kpi';
import { CampaignsProgressKpi, MISSION, isEqual, stateBy } from './campaigns-progress';

interface Counts {
  finished: number;
  available: number;
  validated: number;
  rejected: number;
  keys: Set<string>;
}
type State = { status: 'finished' | 'available'; validation: '' | 'validated' | 'rejected' };

/** A single percentage: the share of missions that were finished, multiplied by the share of judged ones that were validated. */
export class CampaignsConformityRelativeProgressKpi extends CampaignsProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    // Skips the parent class, so its defaults do not apply: without a chosen chart type this is
    // 'bar', even if the definition already has a type.
    BaseKpi.getChartDefinition(values, definition);
    Object.assign(definition, {
      type: values.chartType ?? 'bar',
      stacked: 'normal',
      palette: 'palette2',
      maxY: 100,
      legendValue: 'avg',
      unit: '%',
      showAs: values.showAs ?? 'chart',
      collectionName: 'missions',
      showLegend: false,
      groupByDate: false,
    });
  }

  static override getInitialProject(): PipelineStage[] {
    // Every status other than 'finished' counts as available.
    const status = stateBy([[isEqual('status', 'finished'), 'finished']], 'available');
    const validation = stateBy(
      [
        [isEqual('validated', true), 'validated'],
        [isEqual('validated', false), 'rejected'],
      ],
      '',
    );
    // The first stage still reads the mission's own `status` and keeps the result as `judged`. The
    // second puts the pair in its place.
    return [
      { $project: { ...MISSION, judged: status, validation } },
      { $project: { ...MISSION, status: { status: '$judged', validation: '$validation' } } },
    ];
  }

  static getProgress({ validated, rejected, finished, available }: Omit<Counts, 'keys'>): { value: number; color: string } {
    // Equals the product of both shares with a single division. With 8 finished, 2 available, 6
    // validated and 2 rejected, it is 48 of 80, or 60%, which is 75% of 80%.
    const value = percentOf(validated * finished, (validated + rejected) * (finished + available));
    return { value, color: BaseKpi.getColor(value) };
  }

  static override getMapTransform(): KpiMapTransform {
    return (rows) => {
      const groups = new Map<string, Counts>();
      for (const row of rows) {
        // With categories, the pair is in `serie` and the category in `_id`. Without them the pair
        // itself is the `_id`, and all rows add up under `TOTAL`.
        const { status, validation } = (row.serie ?? row._id) as State;
        const name = row.serie ? String(row._id) : TOTAL;
        const counts = groups.get(name) ?? { finished: 0, available: 0, validated: 0, rejected: 0, keys: new Set<string>() };
        counts[status] += row.value ?? 0;
        // A mission without a verdict has an empty string here, and counts only by its state.
        if (validation) counts[validation] += row.value ?? 0;
        for (const key of row.keys ?? []) counts.keys.add(key);
        groups.set(name, counts);
      }
      // Leaves out groups with finished missions of which none was judged, as nobody knows how good they were.
      const known = [...groups].filter(([, { finished, validated, rejected }]) => !finished || validated + rejected);
      const shown = known.map(([name, { keys, ...counts }]): KpiDataRow => ({
        _id: nameOfCategory(name),
        ...this.getProgress(counts),
        keys: [...keys],
      }));
      return sortedByName(shown);
    };
  }
}

/*
 * Draws a scatter chart from two answers in the same record. `chosenIn` reads each question from
 * the form values, once for the axis titles and once for the pipeline, which runs on
 * `missiondatas` and returns the records that have both answers. The row transform then keeps only
 * the pairs of numbers, because the pipeline tests no more than that the answers are not null.
 */
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { momentOf } from '../../pipelines/date-buckets';
import { MOST_POINTS, latest } from '../../pipelines/latest';
import { RECORD_DATES } from '../../pipelines/record-dates';
import { lookUpRecord } from '../../pipelines/with-archive';
import { type Chosen, answerPath, firstFieldOf } from '../answers/asked';
import { BaseKpi } from '../base-kpi';

const chosenIn = (values: KpiFormValues, name: 'xfield' | 'yfield') => {
  const chosen = values[name] as Chosen | undefined;
  return { campaign: chosen?.selectedDescription, field: firstFieldOf(chosen) };
};

/** Compares the answers to two questions for a number, with a point for each mission. */
export class CampaignsCorrelationDataKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    const titleOf = (name: 'xfield' | 'yfield'): string => chosenIn(values, name).field?.title ?? '';
    Object.assign(values, { xAxisTitle: titleOf('xfield'), yAxisTitle: titleOf('yfield') });
    Object.assign(definition, { type: 'scatter', collectionName: 'missions', groupByDate: false, showLegend: false });
  }

  /**
   * Returns null until a campaign and both questions are chosen. The campaign is the one in
   * `xfield`; the one in `yfield` is not read.
   */
  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate | null {
    const [{ campaign, field: x }, { field: y }] = [chosenIn(values, 'xfield'), chosenIn(values, 'yfield')];
    if (!campaign || !x || !y) return null;
    const { dates, customDates, groupBySlider, locations, locationTags, userTags } = values;
    // The filter runs on answer records instead of missions, so it is told which of their fields
    // hold the campaign, the user and the dates.
    const rules = { campaignRef: 'missiondescriptionRef', userRef: 'userRef', ...RECORD_DATES.missiondatas };
    // Each path is used bare as a key in `$match`, and with a `$` in front to read the value in
    // `$project`.
    const [across, up] = [answerPath(x.name), answerPath(y.name)];
    return {
      collectionName: 'missiondatas',
      filters: missionFilters(
        { campaigns: [campaign], dates, customDates, groupBySlider, locations, locationTags, userTags },
        { ...rules, isPreviousYear },
      ),
      aggregateOptions: [
        { $match: { [across]: { $ne: null }, [up]: { $ne: null } } },
        { $addFields: { moment: momentOf(RECORD_DATES.missiondatas) } },
        ...latest('moment', MOST_POINTS),
        ...lookUpRecord('locations', 'locationRef', 'location'),
        {
          $project: {
            _id: '$missionRef',
            x: `$${across}`,
            value: `$${up}`,
            name: { $arrayElemAt: ['$location.title', 0] },
          },
        },
      ],
      mapTransform: this.getMapTransform(),
    };
  }

  /** Leaves out old answers that are texts. */
  static getMapTransform(): KpiMapTransform {
    // A row with x '4' and value 7 is dropped. The name is empty if no location was found.
    return (rows) =>
      rows
        .filter(({ x, value }) => typeof x === 'number' && typeof value === 'number')
        .map((row) => ({ ...row, name: row['name'] ?? '', keys: [String(row._id)] }));
  }
}

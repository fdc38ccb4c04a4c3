/*
 * Builds a map of missions that have a position, returned as plain records without grouping. The
 * form values decide which date field the filter uses and which states pass, while the display and
 * the collection are fixed in the definition.
 */
import type { ChartDefinition, KpiAggregate, KpiFormValues } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { MOST_RECORDS, latest } from '../../pipelines/latest';
import { dateFieldOf, inStates } from '../answers/states';
import { BaseKpi } from '../base-kpi';
import { countedOnly } from '../progress/campaigns-progress';

/** Missions on a map. */
export class CampaignsMapKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    // Set in both objects, so another display chosen in the form does not survive.
    values.showAs = definition.showAs = 'map';
    definition.collectionName = 'missions';
  }

  /**
   * `$ne: null` also drops missions that lack `_geoloc` altogether, and it runs before `latest`
   * picks its records.
   */
  static getAggregate(values: KpiFormValues): KpiAggregate {
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { dateField: dateFieldOf(values) }),
      aggregateOptions: [
        { $match: { _geoloc: { $ne: null }, ...inStates(values) } },
        ...countedOnly(values),
        ...latest('_ect', MOST_RECORDS),
        { $project: { title: 1, address: 1, status: 1, validated: 1, locationRef: 1, _geoloc: 1 } },
      ],
    };
  }
}

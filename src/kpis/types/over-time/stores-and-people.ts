import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiFormValues } from '../../kpi-type';
import { SEEN_STORES } from '../progress/active-stores';
import { countedOnly } from '../progress/campaigns-progress';
import { CampaignsTemporalProgressKpi, bucketOf, hasDate, isByCampaign } from './temporal-progress';

/** How many missions were validated, over time. */
export class CampaignsTemporalValidationKpi extends CampaignsTemporalProgressKpi {
  protected static override readonly dateField = 'validatedDate';
}

/**
 * How many stores have finished missions, over time. A store counts once in each bucket or, with `countStoreOnlyOnce`,
 * only for its first mission.
 */
export class CampaignsTemporalPOSKpi extends CampaignsTemporalProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.collectionName = 'locations';
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const head = [{ $match: { status: 'finished', ...hasDate('finishedDate') } }, ...countedOnly(values)];
    return [
      ...head,
      ...(values['countStoreOnlyOnce'] ? onceAtAll('$min', 'finishedDate', values) : oncePerBucket('locationRef', values)),
      ...SEEN_STORES,
    ];
  }
}

/** How many stores were validated, over time. Each counts only once, for its latest validation. */
export class CampaignsTemporalValidationPOSKpi extends CampaignsTemporalPOSKpi {
  protected static override readonly dateField = 'validatedDate';

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const isValidated = { $match: { validated: true, ...hasDate('validatedDate') } };
    return [isValidated, ...onceAtAll('$max', 'validatedDate', values), ...SEEN_STORES];
  }
}

/** How many people have finished missions, over time. */
export class CampaignsTemporalUserKpi extends CampaignsTemporalProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.collectionName = 'user';
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    const head = [{ $match: { status: 'finished', ...hasDate('finishedDate') } }, ...countedOnly(values)];
    return [...head, ...oncePerBucket('ownerRef', values)];
  }
}

/** In charts by campaign, each store or person counts once for each campaign. */
const ofCampaign = (values: KpiFormValues): object => (isByCampaign(values) ? { title: '$title' } : {});
const PARTS = { _id: '$_id.of', date: '$_id.date', title: '$_id.title' };

const oncePerBucket = (ref: string, values: KpiFormValues): PipelineStage[] => [
  { $match: { [ref]: { $ne: null } } },
  { $group: { _id: { of: `$${ref}`, date: bucketOf('finishedDate', values), ...ofCampaign(values) } } },
  { $project: PARTS },
];

const onceAtAll = (edge: '$min' | '$max', field: string, values: KpiFormValues): PipelineStage[] => [
  { $match: { locationRef: { $ne: null } } },
  { $group: { _id: { of: '$locationRef', ...ofCampaign(values) }, [field]: { [edge]: `$${field}` } } },
  { $project: { ...PARTS, date: bucketOf(field, values) } },
];

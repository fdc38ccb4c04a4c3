import type { PipelineStage } from '@contract/wire';

/** Where `lookUpRecord` leaves what it has found in the archive. */
export const ARCHIVED = 'archivedRecord';

/**
 * Looks up the record behind a reference, as a list with one entry. Archived ones are included: what was done for a campaign or in a
 * store still counts after it has ended.
 */
export const lookUpRecord = (from: string, localField: string, as: string): PipelineStage[] => [
  { $lookup: { from, localField, foreignField: '_id', as } },
  { $lookup: { from: `${from}_archive`, localField, foreignField: '_id', as: ARCHIVED } },
  { $addFields: { [as]: { $concatArrays: [`$${as}`, `$${ARCHIVED}`] } } },
];
export const lookUpCampaign = (ref: string, as: string): PipelineStage[] => lookUpRecord('missiondescription', ref, as);

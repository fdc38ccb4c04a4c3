import type { PipelineStage } from '@contract/wire';

const ARCHIVED = 'archivedCampaign';

/** Looks up the campaign of a record, as a list with one entry. Archived campaigns are included, as their missions still count. */
export const lookUpCampaign = (ref: string, as: string): PipelineStage[] => [
  { $lookup: { from: 'missiondescription', localField: ref, foreignField: '_id', as } },
  { $lookup: { from: 'missiondescription_archive', localField: ref, foreignField: '_id', as: ARCHIVED } },
  { $addFields: { [as]: { $concatArrays: [`$${as}`, `$${ARCHIVED}`] } } },
];

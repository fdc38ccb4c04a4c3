import type { PipelineStage } from '@contract/wire';

const ARCHIVED = 'archivedCampaign';

/** The campaign behind a reference, as a list of one. What was done for it counts also after it was archived. */
export const lookUpCampaign = (ref: string, as: string): PipelineStage[] => [
  { $lookup: { from: 'missiondescription', localField: ref, foreignField: '_id', as } },
  { $lookup: { from: 'missiondescription_archive', localField: ref, foreignField: '_id', as: ARCHIVED } },
  { $addFields: { [as]: { $concatArrays: [`$${as}`, `$${ARCHIVED}`] } } },
];

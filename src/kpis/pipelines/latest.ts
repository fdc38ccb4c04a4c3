/** Limits for displays with a row or a mark for each record. Nobody could read more, and the memory of a phone might not be enough. */
import type { PipelineStage } from '@contract/wire';

export const MOST_RECORDS = 20_000;
/** Lower than for other records, as each point is drawn separately. */
export const MOST_POINTS = 5000;

export const latest = (field: string, most: number): PipelineStage[] => [{ $sort: { [field]: -1 } }, { $limit: most }];

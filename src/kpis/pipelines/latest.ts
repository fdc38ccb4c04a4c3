/** Some displays have a row or a mark for each record. So many are enough for a reader, and for the memory of a phone. */
import type { PipelineStage } from '@contract/wire';

export const MOST_RECORDS = 20_000;
/** Each is a drawing of its own. */
export const MOST_POINTS = 5000;

export const latest = (field: string, most: number): PipelineStage[] => [{ $sort: { [field]: -1 } }, { $limit: most }];

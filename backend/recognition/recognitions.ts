/** What the authors of a company's forms can have recognised. */
import type { RecognitionOffer } from '@contract/recognition';
import type { Backend, Caller } from '../backend';
import { ALGORITHMS, SHELF_FILES } from '../seed/recognition';

/** A device works alone when its company has the files that tell the meaning of what is seen. */
export function recognitionsFor({ database }: Backend, { tenantId }: Caller): RecognitionOffer[] {
  const hasFiles = database.collection('deep_learning_json_files').find({}, tenantId).length > 0;
  const figures = SHELF_FILES.postprocessing?.rules?.map(({ name }) => name) ?? [];
  return [{ algorithm: { ...ALGORITHMS.both, offline: hasFiles }, figures }];
}

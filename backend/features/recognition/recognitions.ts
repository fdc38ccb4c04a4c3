/** The recognitions that authors can choose for the forms of their company. */
import type { RecognitionOffer } from '@contract/recognition';
import type { Backend, Caller } from '../../backend';
import { ALGORITHMS, SHELF_FILES } from '../../seed/recognition';

/** A device can work without the server when its company has the files that say what the recognised goods mean. */
export function recognitionsFor({ database }: Backend, { tenantId }: Caller): RecognitionOffer[] {
  const hasFiles = database.collection('deep_learning_json_files').find({}, tenantId).length > 0;
  const figures = SHELF_FILES.postprocessing?.rules?.map(({ name }) => name) ?? [];
  return [{ algorithm: { ...ALGORITHMS.both, offline: hasFiles }, figures }];
}

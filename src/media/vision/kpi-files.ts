/** The files of an algorithm, which say what its boxes mean. */
import type { ImageRecognitionAlgorithm } from '@contract/recognition';

type NamedAlgorithm = Pick<ImageRecognitionAlgorithm, 'model_name' | 'model_version'>;

export const getKpiFilenames = (_algorithm: NamedAlgorithm) => ({
  postprocessing: 'postprocessing.json',
  relations: 'relations.json',
  groups: 'groups.json',
  classes: 'classes.json',
});

/** The ids of the records that contain these files. */
export const fileIdsOf = (algorithm: NamedAlgorithm): Record<keyof ReturnType<typeof getKpiFilenames>, string> => {
  const { model_name, model_version } = algorithm;
  const entries = Object.entries(getKpiFilenames(algorithm)).map(([entry, file]) => [
    entry,
    [model_name, model_version, file].join('/'),
  ]);
  return Object.fromEntries(entries) as ReturnType<typeof getKpiFilenames>;
};

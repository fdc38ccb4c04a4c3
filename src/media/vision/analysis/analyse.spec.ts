/*
 * Removes one file of an algorithm at a time and expects analysePhoto to reject, with a stub in
 * place of the models.
 */
import { analysePhoto } from './analyse';
import type { Detectors } from './detectors';
import type { AlgorithmKpiFiles } from './front-line';

/**
 * The class is a bare number that no relation names, so the case without classes fails after
 * detection.
 */
const found = { class: '0', score: 1, xmin: 0, xmax: 10, ymin: 0, ymax: 10 };
const detectors = { keepOnly: () => undefined, predictFCOS: async () => [[found], undefined] } as unknown as Detectors;
const files: AlgorithmKpiFiles = {
  classes: ['tea'],
  groups: [{ name: 'drinks' }],
  postprocessing: {},
  relations: [{ source: 'tea', destination: 'drinks' }],
};

it.each(Object.keys(files))('An algorithm without its file of %s does not pass for an empty shelf', async (file) => {
  const photo = { data: new Uint8Array(), width: 100, height: 100 };
  await expect(analysePhoto(detectors, photo, { model_json: 'a' }, { ...files, [file]: undefined }, 0)).rejects.toThrow();
});

/** Analyses photos with the same models and rules as the devices. It runs in a process of its own, since a photo takes seconds. */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import { once } from '@helpers/async';
import { type AnalysedPhoto, analysePhoto } from '@media/vision/analysis/analyse';
import type { Detectors, ModelFiles } from '@media/vision/analysis/detectors';
import type { AlgorithmKpiFiles } from '@media/vision/analysis/front-line';
import { drawMarkup } from '@media/vision/analysis/markup';
import { calculateRules } from '@media/vision/analysis/rules';
import sharp from 'sharp';
import { SvgContext } from './svg-context';

/**
 * The models belong to the client; their locations are resolved from its source folder.
 */
const CLIENT = join(import.meta.dirname, '../../../src');
/**
 * In pixels: a photo of 4000 × 3000 shrinks to 2048 × 1536, a smaller one keeps its size.
 */
const LONGEST_SIDE = 2048;

export interface Analysis {
  paths: string[];
  algorithm: ImageRecognitionAlgorithm;
  files: AlgorithmKpiFiles;
}

export interface Analysed {
  figures: object;
  /** A picture for each photo, on which the goods that were found are marked. */
  markups: Uint8Array[];
}

// Answers a message with either a result or an error, the latter as text. The reply does not tell
// which message it belongs to, so the sender has to keep track of that.
process.on('message', (analysis: Analysis) => {
  analyse(analysis).then(
    (result) => process.send!({ result }),
    (error: unknown) => process.send!({ error: String(error) }),
  );
});

async function analyse({ paths, algorithm, files }: Analysis): Promise<Analysed> {
  const found: AnalysedPhoto[] = [];
  const markups: Uint8Array[] = [];
  // One photo after the other: as raw pixels, a photo can take 2048 × 2048 × 4 bytes, about 16 MB.
  // The markups thereby keep the order of the paths.
  for (const [position, path] of paths.entries()) {
    const size = { width: LONGEST_SIDE, height: LONGEST_SIDE, fit: 'inside', withoutEnlargement: true } as const;
    // Without an angle, `rotate` turns the photo as its EXIF data says; otherwise photos taken
    // upright could lie on their side. The alpha channel makes four bytes per pixel, on which the
    // stitched picture below relies.
    const picture = sharp(path).rotate().resize(size).ensureAlpha().raw();
    const { data, info } = await picture.toBuffer({ resolveWithObject: true });
    const photo = { data, width: info.width, height: info.height };
    const result = await analysePhoto(await getDetectors(), photo, algorithm, files, position);
    found.push(result);
    const boxes = Buffer.from(markupOf(result));
    // The marked picture replaces the photo when the algorithm stitches; otherwise it is a layer to lay over it.
    const { width, height } = info;
    // Raw pixels have no header, so their size and channels must be told.
    const layer = algorithm.stitch
      ? sharp(data, { raw: { width, height, channels: 4 } })
          .composite([{ input: boxes }])
          .jpeg()
      : sharp(boxes).png();
    markups.push(await layer.toBuffer());
  }
  const boxes = found.flatMap((photo) => photo.boxes);
  const isEmpty = !boxes.length;
  // Only an explicit `false` leaves out the figures; a missing setting means that they are wanted.
  // The boxes are then returned regardless of `return_bbox`, as there is nothing else to tell.
  if (algorithm.return_kpis === false) return { figures: { bbox: boxes, isEmpty }, markups };
  const images = found.map(({ height, width }) => ({ height, shape: [width, height] as [number, number] }));
  const figures = calculateRules({}, { ...files, boxes, images, rules: files.postprocessing?.rules });
  return { figures: { ...figures, ...(algorithm.return_bbox && { bbox: boxes }), isEmpty }, markups };
}

function markupOf(photo: AnalysedPhoto): string {
  const context = new SvgContext();
  drawMarkup(context, photo);
  return context.toSvg(photo.width, photo.height);
}

/** The library takes half a second to load, and most backends never need it. */
const getDetectors = once(async (): Promise<Detectors> => {
  // Loaded at the first call and kept by `once`. The import of the type `Detectors` at the top
  // loads nothing, since types vanish at run time.
  const [tf, wasm, { Detectors: Loaded }] = await Promise.all([
    import('@tensorflow/tfjs-core'),
    import('@tensorflow/tfjs-backend-wasm'),
    import('@media/vision/analysis/detectors'),
  ]);
  // Finds the folder of the package wherever it is installed; its WebAssembly files lie in there.
  // Their path must be set before the backend starts, because starting it loads them.
  const library = createRequire(import.meta.url).resolve('@tensorflow/tfjs-backend-wasm/package.json');
  wasm.setWasmPaths(`${join(dirname(library), 'wasm-out')}/`);
  await tf.setBackend('wasm');
  return new Loaded(readModel);
});

/**
 * What is read of a model's JSON file. Just the first weights file of the first group is loaded,
 * so a model must keep its weights in one file.
 */
interface StoredModel {
  modelTopology: object;
  weightsManifest: [{ paths: [string]; weights: ModelFiles['weightSpecs'] }];
}

async function readModel(location: string): Promise<ModelFiles> {
  const path = join(CLIENT, location);
  const { modelTopology, weightsManifest } = JSON.parse(await readFile(path, 'utf8')) as StoredModel;
  const [{ paths, weights }] = weightsManifest;
  // The weights are named relative to the JSON file, not to the client.
  const content = await readFile(join(dirname(path), paths[0]));
  // The copy matters: a Buffer may be a section of a larger block of memory, and its `buffer`
  // would then hold foreign bytes as well.
  return { modelTopology, weightSpecs: weights, weightData: new Uint8Array(content).buffer };
}

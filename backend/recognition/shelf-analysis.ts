/** Analyses stored photos with the same models and rules as the devices, so that both come to the same figures. */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { Readable } from 'node:stream';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import { type AnalysedPhoto, analysePhoto } from '@media/vision/analysis/analyse';
import type { Detectors, ModelFiles } from '@media/vision/analysis/detectors';
import type { AlgorithmKpiFiles } from '@media/vision/analysis/front-line';
import { drawMarkup } from '@media/vision/analysis/markup';
import { calculateRules } from '@media/vision/analysis/rules';
import sharp from 'sharp';
import type { FileStore } from '../media/file-store';
import { originalOf } from '../media/originals';
import { keepUpload } from '../media/receive';
import { SvgContext } from './svg-context';

const CLIENT = join(import.meta.dirname, '../../src');
const LONGEST_SIDE = 2048;
let detectors: Promise<Detectors> | undefined;

export async function analyse(
  store: FileStore,
  tenantId: string,
  photos: readonly unknown[],
  algorithm: ImageRecognitionAlgorithm,
  files: AlgorithmKpiFiles,
): Promise<{ results: object } | { error: string }> {
  const originals = await Promise.all(photos.map((photo) => originalOf(store, tenantId, photo)));
  if (originals.includes(undefined)) return { error: 'A photo is not stored here' };
  const found: AnalysedPhoto[] = [];
  const markups: string[] = [];
  for (const [position, original] of originals.entries()) {
    const size = { width: LONGEST_SIDE, height: LONGEST_SIDE, fit: 'inside', withoutEnlargement: true } as const;
    const picture = sharp(original!.path).rotate().resize(size).ensureAlpha().raw();
    const { data, info } = await picture.toBuffer({ resolveWithObject: true });
    const photo = { data, width: info.width, height: info.height };
    const result = await analysePhoto(await getDetectors(), photo, algorithm, files, position);
    found.push(result);
    const boxes = Buffer.from(markupOf(result));
    // Stitched, it takes the place of the photo.
    const { width, height } = info;
    const layer = algorithm.stitch
      ? sharp(data, { raw: { width, height, channels: 4 } })
          .composite([{ input: boxes }])
          .jpeg()
      : sharp(boxes).png();
    const name = algorithm.stitch ? 'markup.jpg' : 'markup.png';
    markups.push((await keepUpload(store, tenantId, Readable.from([await layer.toBuffer()]), name)).url);
  }
  const boxes = found.flatMap((photo) => photo.boxes);
  if (algorithm.return_kpis === false) return { results: { bbox: boxes, markup_image: markups, isEmpty: !boxes.length } };
  const images = found.map(({ height, width }) => ({ height, shape: [width, height] as [number, number] }));
  const figures = calculateRules({}, { ...files, boxes, images, rules: files.postprocessing?.rules });
  const all = { ...figures, ...(algorithm.return_bbox && { bbox: boxes }) };
  return { results: { ...all, markup_image: markups, isEmpty: !boxes.length } };
}

function markupOf(photo: AnalysedPhoto): string {
  const context = new SvgContext();
  drawMarkup(context, photo);
  return context.toSvg(photo.width, photo.height);
}

/** A start that failed is tried again with the next photo. */
function getDetectors(): Promise<Detectors> {
  return (detectors ??= startDetectors().catch((error: unknown) => {
    detectors = undefined;
    throw error;
  }));
}

/** The library takes half a second to load, and most backends never need it. */
async function startDetectors(): Promise<Detectors> {
  const [tf, wasm, { Detectors: Loaded }] = await Promise.all([
    import('@tensorflow/tfjs-core'),
    import('@tensorflow/tfjs-backend-wasm'),
    import('@media/vision/analysis/detectors'),
  ]);
  const library = createRequire(import.meta.url).resolve('@tensorflow/tfjs-backend-wasm/package.json');
  wasm.setWasmPaths(`${join(dirname(library), 'wasm-out')}/`);
  await tf.setBackend('wasm');
  return new Loaded(readModel);
}

interface StoredModel {
  modelTopology: object;
  weightsManifest: [{ paths: [string]; weights: ModelFiles['weightSpecs'] }];
}

async function readModel(location: string): Promise<ModelFiles> {
  const path = join(CLIENT, location);
  const { modelTopology, weightsManifest } = JSON.parse(await readFile(path, 'utf8')) as StoredModel;
  const [{ paths, weights }] = weightsManifest;
  const content = await readFile(join(dirname(path), paths[0]));
  return { modelTopology, weightSpecs: weights, weightData: new Uint8Array(content).buffer };
}

/** Analyses photos in a worker, so that the page is not blocked. */
import type { RecognitionModels } from '@contract/recognition';
import { once } from '@helpers/async';
import * as tf from '@tensorflow/tfjs-core';
import { type AnalysedPhoto, analysePhoto } from './analysis/analyse';
import { Detectors, type ModelFiles } from './analysis/detectors';
import type { AlgorithmKpiFiles } from './analysis/front-line';
import { drawMarkup } from './analysis/markup';

export interface AnalysisRequest {
  id: number;
  photo: Blob;
  algorithm: RecognitionModels & { stitch?: boolean };
  files: AlgorithmKpiFiles;
  position: number;
  /** Models that were not sent to the worker before. */
  models: Record<string, ModelFiles>;
  /** The address of the folder with the library's files. */
  assets: string;
}
export interface AnalysisAnswer {
  id: number;
  result?: AnalysedPhoto & { markup: Blob };
  error?: string;
}

/** The longest side of a photo in pixels; with more, no further products are found. */
const LONGEST_SIDE = 2048;
const scope = self;

const models = new Map<string, ModelFiles>();
const detectors = new Detectors((location) => {
  const files = models.get(location);
  if (!files) throw new Error(`The model ${location} is missing`);
  return files;
});
let queue: Promise<unknown> = Promise.resolve();

scope.onmessage = ({ data }: MessageEvent<AnalysisRequest>): void => {
  const answer = (outcome: Omit<AnalysisAnswer, 'id'>): void => scope.postMessage({ id: data.id, ...outcome });
  const run = async (): Promise<void> => {
    try {
      answer({ result: await analyse(data) });
    } catch (error) {
      answer({ error: String(error) });
    }
  };
  queue = queue.then(run);
};

async function analyse({ photo, algorithm, files, position, models: sent, assets }: AnalysisRequest) {
  for (const [location, model] of Object.entries(sent)) models.set(location, model);
  await prepareBackend(assets);
  const whole = await createImageBitmap(photo);
  const scale = Math.min(1, LONGEST_SIDE / Math.max(whole.width, whole.height));
  const [width, height] = [Math.round(whole.width * scale), Math.round(whole.height * scale)];
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d', { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;
  context.drawImage(whole, 0, 0, width, height);
  whole.close();
  const data = new Uint8Array(context.getImageData(0, 0, width, height).data.buffer);
  const result = await analysePhoto(detectors, { data, width, height }, algorithm, files, position);
  // Normally the drawing is a transparent layer over the photo. For a photo that was joined from several, it replaces the photo.
  if (!algorithm.stitch) context.clearRect(0, 0, width, height);
  drawMarkup(context, result);
  return { ...result, markup: await canvas.convertToBlob({ type: algorithm.stitch ? 'image/jpeg' : 'image/png' }) };
}

/**
 * Chooses how the library calculates. A real graphics card is fastest, but one that is only imitated by software is slower
 * than the processor.
 */
const prepareBackend = once(async (assets: string): Promise<void> => {
  if (hasGraphicsCard()) {
    await import('@tensorflow/tfjs-backend-webgl');
    if (await tf.setBackend('webgl').catch(() => false)) return;
  }
  const { setWasmPaths } = await import('@tensorflow/tfjs-backend-wasm');
  setWasmPaths(assets);
  if (!(await tf.setBackend('wasm'))) throw new Error('Nothing here can run a model');
});

function hasGraphicsCard(): boolean {
  const gl = new OffscreenCanvas(1, 1).getContext('webgl2');
  const info = gl?.getExtension('WEBGL_debug_renderer_info');
  const renderer = info ? String(gl?.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return Boolean(gl) && !/swiftshader|llvmpipe|software/i.test(renderer);
}

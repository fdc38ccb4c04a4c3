/** The models with which forms recognise pictures on the device, fetched while there is a network. */
import type { Injector } from '@angular/core';
import { type ImageRecognitionAlgorithm, STOCK_DETECTOR } from '@contract/recognition';
import { keepCode } from '@core/platform/kept-code';

export interface FormWithSlides {
  slides?: { items?: { imageRecognitionAlgorithm?: ImageRecognitionAlgorithm }[] }[] | null;
}

/** Where models are kept. The feature that runs the models provides it. */
export interface ModelCache {
  getCachedDetectionModel(location: string, kind: string, options: object): Promise<unknown>;
  /** Fetches the files that say what the model has recognised. */
  keepFiles(algorithm: ImageRecognitionAlgorithm): Promise<void>;
}

type LoadModelCache = (injector: Injector) => Promise<ModelCache>;

const SHELF_DETECTOR = 'shelf_v1';
let loadModelCache: LoadModelCache | undefined;

export const useModelCache = (load: LoadModelCache): void => void (loadModelCache = load);

export const algorithmsOf = (form: FormWithSlides | null | undefined): ImageRecognitionAlgorithm[] =>
  (form?.slides ?? [])
    .flatMap((slide) => slide?.items ?? [])
    .flatMap((item) => (item?.imageRecognitionAlgorithm?.offline === true ? [item.imageRecognitionAlgorithm] : []));

/** A form has its pages itself; other records have their form as `description`. */
export const formOf = (entity: FormWithSlides & { description?: FormWithSlides | null }): FormWithSlides | null | undefined =>
  entity.slides ? entity : entity.description;

export async function fetchAlgorithm(
  algorithm: ImageRecognitionAlgorithm,
  shelfDetector: string,
  injector: Injector,
): Promise<void> {
  const { offline, model_json: model, model_type: kind } = algorithm;
  if (offline !== true) return;
  const cache = await loadModelCache?.(injector);
  await keepCode('recognition');
  await cache?.getCachedDetectionModel(model || STOCK_DETECTOR, kind ?? '', {});
  const detector = algorithm.shelf_detector_url || shelfDetector;
  if (detector) await cache?.getCachedDetectionModel(detector, SHELF_DETECTOR, {});
  await cache?.keepFiles(algorithm);
}

/** Analyses photos on this device, in a worker. The worker keeps its models for the next photo. */
import { assetUrl } from '@design-system/foundation/asset-url';
import type { ModelFiles } from './analysis/detectors';
import type { AnalysisAnswer, AnalysisRequest } from './vision.worker';

export type DeviceRequest = Omit<AnalysisRequest, 'id' | 'models' | 'assets'>;
type Result = NonNullable<AnalysisAnswer['result']>;

let worker: Worker | undefined;
/**
 * The models that the current worker already holds. This set must be emptied whenever the worker
 * is replaced, as a new one starts without models.
 */
let sent = new Set<string>();
let asked = 0;

export async function analyseHere(
  request: DeviceRequest,
  locations: readonly string[],
  load: (location: string) => Promise<ModelFiles>,
): Promise<Result> {
  const missing = locations.filter((location) => !sent.has(location));
  const models = Object.fromEntries(
    await Promise.all(missing.map(async (location) => [location, await load(location)] as const)),
  );
  const runner = (worker ??= new Worker(new URL('./vision.worker', import.meta.url), { type: 'module' }));
  const id = ++asked;
  return new Promise((resolve, reject) => {
    // One signal removes both listeners as soon as the request has ended either way.
    const end = new AbortController();
    const { signal } = end;
    const fail = (error: string): void => {
      end.abort();
      reject(new Error(error));
    };
    const onMessage = ({ data }: MessageEvent<AnalysisAnswer>): void => {
      // All requests share one worker, so each waiting request sees every answer and picks its own
      // by the id.
      if (data.id !== id) return;
      if (!data.result) return fail(data.error ?? 'The photo is not analysed');
      end.abort();
      resolve(data.result);
    };
    runner.addEventListener('message', onMessage, { signal });
    const onError = (): void => {
      // The worker's code could not be loaded: the next photo tries again.
      if (worker === runner) {
        worker = undefined;
        sent = new Set();
      }
      fail('The analysis of photos cannot start');
    };
    runner.addEventListener('error', onError, { signal });
    runner.postMessage({ ...request, id, models, assets: assetUrl('./assets/vision/') } satisfies AnalysisRequest);
    // Noted only after sending, because `postMessage` throws if the data cannot be copied, and the
    // models would then wrongly count as delivered.
    for (const location of missing) sent.add(location);
  });
}

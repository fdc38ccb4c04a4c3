/** Keeps the models for image recognition on the device: either with all files, or not at all. */
import { Injectable, inject } from '@angular/core';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import type { ModelCache } from '@core/data/offline/offline-algorithms';
import { KeyValueStore } from '@core/platform/key-value-store';
import { firstValueFrom } from 'rxjs';
import type { ModelFiles } from './analysis/detectors';
import { fileIdsOf } from './kpi-files';

const KPI_FILES = 'deep_learning_json_files';

interface StoredModel {
  format?: string;
  modelTopology: object;
  weightsManifest: { paths: string[]; weights: ModelFiles['weightSpecs'] }[];
}

@Injectable({ providedIn: 'root' })
export class TensorflowCacheService implements ModelCache {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly store = new KeyValueStore('models');

  /** Models are found by their address alone, as the same model may be requested as another kind later. */
  async getCachedDetectionModel(location: string, kind: string, _options: object = {}): Promise<ModelFiles> {
    // A store that cannot be read is treated like an empty one, so the model is fetched again.
    const kept = await this.store.get<ModelFiles>(location).catch(() => null);
    if (kept) return kept;
    const files = await fetchModel(location, kind);
    // When there is no room to store it, the model is used all the same.
    await this.store.set(location, files).catch(() => undefined);
    return files;
  }

  /**
   * Copies the files one after the other into the local collection. The first missing file ends
   * the run with an error, and those copied before it remain.
   */
  async keepFiles(algorithm: ImageRecognitionAlgorithm): Promise<void> {
    for (const id of Object.values(fileIdsOf(algorithm))) {
      const file = await firstValueFrom(this.broker.getById(KPI_FILES, id));
      if (!file) throw new Error(`The file ${id} is missing`);
      await this.cache.upsertInDatabaseCollection(KPI_FILES, file);
    }
  }
}

async function fetchModel(location: string, kind: string): Promise<ModelFiles> {
  // The other files are found relative to the model's own address: "weights.bin" beside
  // "models/a/model.json" becomes "models/a/weights.bin".
  const base = new URL(location, document.baseURI);
  const get = async (path: string): Promise<Response> => {
    const answer = await fetch(new URL(path, base));
    // `fetch` also succeeds for answers such as 404, so the status has to be checked, or an error
    // page would be stored as part of the model.
    if (!answer.ok) throw new Error(`The model's file ${path} does not come: ${answer.status}`);
    return answer;
  };
  const { format, modelTopology, weightsManifest } = (await (await get(base.href)).json()) as StoredModel;
  const paths = weightsManifest.flatMap((group) => group.paths);
  // The parts load at the same time, but `Promise.all` keeps them in the order of the paths. That
  // order matters, as the joined bytes must match the order of `weightSpecs`.
  const parts = await Promise.all(paths.map(async (path) => (await get(path)).blob()));
  const weightSpecs = weightsManifest.flatMap(({ weights }) => weights);
  // Only this kind has its class names in a separate file, one per line. They are trimmed below,
  // so that a final line break does not add an empty class.
  const names = kind === 'automl' ? await (await get('dict.txt')).text() : undefined;
  return {
    format,
    modelTopology,
    weightSpecs,
    weightData: await new Blob(parts).arrayBuffer(),
    ...(names !== undefined && { classes: names.trim().split(/\r?\n/) }),
  };
}

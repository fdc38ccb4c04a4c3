/**
 * Has photos analysed, by the backend or on this device. The backend needs a while, so its answer arrives on a realtime
 * channel that is opened for it.
 */
import { Injectable, inject } from '@angular/core';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import type { AnalysisRequest } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { RequestService } from '@core/data/request.service';
import { orWithoutNetwork } from '@core/data/failures';
import { toDataUrl } from '@core/platform/data-url';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@helpers/ids';
import {
  EMPTY,
  type Observable,
  catchError,
  concatAll,
  defaultIfEmpty,
  firstValueFrom,
  ignoreElements,
  merge,
  switchMap,
  timer,
} from 'rxjs';
import type { CaptureItem } from '../capture/photo-answer';
import type { RecognitionResults } from '../capture/recognition';
import { contentOf } from '../capture/thumbnails';
import { modelsOf } from './analysis/analyse';
import { type DetectionBox, type Timings, convertServerBoxes, timed } from './analysis/boxes';
import type { AlgorithmKpiFiles, AnalysisImage } from './analysis/front-line';
import { type RuleResults, type RulesInput, calculateRules } from './analysis/rules';
import { analyseHere } from './device-analysis';
import { fileIdsOf } from './kpi-files';
import { TensorflowCacheService } from './tensorflow-cache.service';

/** The part of a photo's analysis that the rules need. */
type MeasuredImage = Pick<AnalysisImage, 'height' | 'shape' | 'markupImageUrl'>;

const KPI_FILES = 'deep_learning_json_files';

export interface AlgorithmResult {
  /** Results by their names, and a drawing for each photo. */
  results: RecognitionResults;
  price_results: object;
}

interface KpiFile extends EntityBase {
  content?: unknown;
}

/** The answer, or the reason for a failure. */
interface StoredAnswer {
  results?: RecognitionResults & { price_results?: object };
  error?: unknown;
}
/** A long answer is sent as the id of the record that contains it. */
type Answer = StoredAnswer | string | number;

/** Milliseconds after which the answer is not expected any more. */
const LONGEST = 600_000;

@Injectable({ providedIn: 'root' })
export class AlgorithmsService {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private readonly cache = inject(CacheService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly models = inject(TensorflowCacheService);

  /** `photos` are the addresses of uploaded photos. */
  async processQueue(
    photos: string | string[],
    algorithm: ImageRecognitionAlgorithm,
    missionId: string | undefined,
    fieldName: string,
    startedAt?: Date | null,
  ): Promise<AlgorithmResult> {
    const channel = `algorithmprocess_${generateUniqueId()}`;
    const body: AnalysisRequest = {
      image_url: photos,
      algorithm_id: algorithm._id,
      mission_id: missionId,
      tenant_id: this.session.tenant?._id ?? '',
      question_id: fieldName,
      channel,
      buttonPushDate: startedAt?.toISOString() ?? null,
    };
    const ask = this.rq.post({ url: 'algorithm/publishQueue', partialUrl: true, body }).pipe(ignoreElements());
    // The request is sent only after the client listens for the answer. Answers that were sent while the connection was
    // down are read from the record.
    const answers = merge(
      this.realtime.join(channel) as Observable<Answer>,
      this.realtime.connected$.pipe(switchMap(() => this.find(channel).pipe(catchError(() => EMPTY)))),
      timer(LONGEST).pipe(
        switchMap(() => this.find(channel).pipe(defaultIfEmpty<StoredAnswer, StoredAnswer>({ error: 'It takes too long' }))),
      ),
      ask,
    );
    const answer = await firstValueFrom(answers);
    const found = typeof answer === 'object' ? answer : await firstValueFrom(this.read(String(answer)));
    if (!found?.results) throw new Error(`The photos are not analysed: ${String(found?.error ?? 'no result')}`);
    const { price_results = {}, ...results } = found.results;
    return { results: await this.withOwnFigures(results, algorithm), price_results };
  }

  /** Analyses the photos one after the other, and then calculates the figures for all together. If one fails, the whole analysis fails. */
  async processOfflineMultiplePhotos(
    photos: readonly CaptureItem[],
    algorithm: ImageRecognitionAlgorithm,
  ): Promise<AlgorithmResult> {
    const start = Date.now();
    const files = await this.getKpiFiles(algorithm);
    const boxes: DetectionBox[] = [];
    const images: MeasuredImage[] = [];
    const timings: Timings = {};
    for (const [position, photo] of photos.entries()) {
      const { preprocessedBoxes, imageObj, delays } = await this.processOffline(photo, algorithm, files, position);
      boxes.push(...preprocessedBoxes);
      images.push(imageObj);
      for (const [key, seconds] of Object.entries(delays)) timings[`${key}_${position}`] = seconds;
    }
    const figures = await timed(timings, 'delay_calculate_rules_offline_ir', () => this.treatBoxes({}, boxes, images, files));
    const results = {
      ...figures,
      ...timings,
      markup_image: images.map(({ markupImageUrl }) => markupImageUrl ?? ''),
      original_image: photos,
      isEmpty: !boxes.length,
      delay_total_process_offline: (Date.now() - start) / 1000,
    };
    return { results, price_results: {} };
  }

  async processOffline(
    photo: CaptureItem,
    algorithm: ImageRecognitionAlgorithm,
    files: AlgorithmKpiFiles,
    position: number,
  ): Promise<{ preprocessedBoxes: DetectionBox[]; imageObj: MeasuredImage; delays: Timings }> {
    const shelf_detector_url = algorithm.shelf_detector_url || this.coreConfig.getKey('shelfDetectorUrl') || undefined;
    const { model_json, model_type = '', stitch } = algorithm;
    const request = { photo: await contentOf(photo), algorithm: { model_json, model_type, shelf_detector_url, stitch } };
    // Only models for products have a file with the names of their classes.
    const load = (location: string) =>
      this.models.getCachedDetectionModel(location, location === shelf_detector_url ? 'shelf' : model_type);
    const found = await analyseHere({ ...request, files, position }, modelsOf(request.algorithm), load);
    const { boxes, height, width, delays, markup } = found;
    // A data address stays valid when the page is closed, as the mission may be sent another day.
    const imageObj: MeasuredImage = { height, shape: [width, height], markupImageUrl: await toDataUrl(markup) };
    return { preprocessedBoxes: boxes, imageObj, delays };
  }

  treatBoxes(
    results: RuleResults,
    boxes: readonly DetectionBox[],
    images: RulesInput['images'],
    { postprocessing, relations = [], groups = [] }: AlgorithmKpiFiles,
  ): RuleResults {
    const warn = (message: string): void => this.log.error(message);
    return calculateRules(results, { boxes, rules: postprocessing?.rules ?? [], images, relations, groups, warn });
  }

  /** Reads the copy on this device first, which also exists without a network. */
  async getKpiFiles(algorithm: ImageRecognitionAlgorithm): Promise<AlgorithmKpiFiles> {
    const files: Record<string, unknown> = {};
    for (const [entry, id] of Object.entries(fileIdsOf(algorithm))) {
      const kept = await this.cache.getByIdFromDatabaseCollection<KpiFile>(KPI_FILES, id).catch(() => undefined);
      files[entry] = (kept ?? (await firstValueFrom(this.broker.getById<KpiFile>(KPI_FILES, id).pipe(orWithoutNetwork(null)))))
        ?.content;
    }
    return files;
  }

  /**
   * Calculates the figures from the boxes that the backend has found, for algorithms that leave this to the client. If
   * that fails, the backend's answer is used as it is.
   */
  private async withOwnFigures(results: RecognitionResults, algorithm: ImageRecognitionAlgorithm): Promise<RecognitionResults> {
    if (!algorithm.return_bbox || algorithm.return_kpis !== false) return results;
    try {
      const boxes = convertServerBoxes(results['bbox']);
      return { ...results, ...this.treatBoxes({}, boxes, undefined, await this.getKpiFiles(algorithm)) };
    } catch {
      return results;
    }
  }

  private find(channel: string): Observable<StoredAnswer> {
    const filters = [[{ field: 'channel', operator: { _id: 'eq' }, value: channel }]];
    const options = { collectionName: 'algorithmResults', filters, fields: ['*'], limit: 1, noCount: true as const };
    return this.broker.getAll<StoredAnswer & EntityBase>(options).pipe(concatAll());
  }

  private read(id: string): Observable<StoredAnswer | null> {
    return this.broker.getById<StoredAnswer>('algorithmResults', id);
  }
}

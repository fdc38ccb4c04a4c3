/** Has photos analysed. The backend takes its time, so its answer comes on a channel that was opened for it. */
import { Injectable, inject } from '@angular/core';
import type { AnalysisRequest } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { RequestService } from '@core/data/request.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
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
import type { Algorithm, RecognitionResults } from '../capture/recognition';

/** How photos are recognised, as it stands in the question that asks for them. */
export interface ImageRecognitionAlgorithm extends Algorithm {
  _id: string;
}

export interface AlgorithmResult {
  /** Values by key, with a drawing for each photo. */
  results: RecognitionResults;
  price_results: object;
}

/** The answer, or why there is none. */
interface StoredAnswer {
  results?: RecognitionResults & { price_results?: object };
  error?: unknown;
}
/** A long one comes as the id of the record that holds it. */
type Answer = StoredAnswer | string | number;

/** Milliseconds after which nobody waits any more. */
const LONGEST = 600_000;

@Injectable({ providedIn: 'root' })
export class AlgorithmsService {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);

  /** `photos` are the addresses of uploaded ones. */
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
    // Whoever asks listens already. What was said while the connection was down stands in a record.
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
    return { results, price_results };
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

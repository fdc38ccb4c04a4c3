/** What becomes of photos that are to be recognised: they are uploaded and analysed, and the results go into the form. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { UploadProgress } from '@core/data/request-options';
import { ErrorHandlerService } from '@core/services/error-handler.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import { type AlgorithmResult, AlgorithmsService, type ImageRecognitionAlgorithm } from '@media/vision/algorithms.service';

/** What a form tells when the photos of a question are complete. */
export interface RecognitionRequest {
  field: FormQuestion & { imageRecognitionAlgorithm?: ImageRecognitionAlgorithm };
  value: unknown;
}

@Injectable({ providedIn: 'root' })
export class Recognition {
  private readonly broker = inject(BrokerService);
  private readonly algorithms = inject(AlgorithmsService);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  private readonly errors = inject(ErrorHandlerService);

  async recognise(form: ZuxFormDynamic, { field, value }: RecognitionRequest): Promise<void> {
    const algorithm = field.imageRecognitionAlgorithm;
    if (!algorithm) return form.forceFieldUpdate(field, {});
    const startedAt = new Date();
    const isList = Array.isArray(value);
    let photos: string | string[] | undefined;
    try {
      const uploaded = await Promise.all([value].flat().map((photo, index) => this.upload(form, field, photo, index)));
      photos = isList ? uploaded : (uploaded[0] ?? '');
      await form.onPhotoUploadingComplete(field);
      const missionId = (this.session.selectedMission as { _id?: string } | null | undefined)?._id;
      const result = await this.algorithms.processQueue(photos, algorithm, missionId, field.name, startedAt);
      await form.forceFieldUpdate(field, { value: photos, ...toAnswer(result, isList, Boolean(algorithm.stitch)) });
    } catch (error) {
      this.errors.handleError(error);
      void this.dialog.alert('ERROR', 'IMAGERECOGNITIONERROR', 'rejected', 'danger');
      await form.onImageRecognitionFailed(field);
      // The photos stay, and those that were sent are not sent again.
      await form.forceFieldUpdate(field, { ...(photos && { value: photos }), imageRecognitionResults: null });
    }
  }

  private async upload(form: ZuxFormDynamic, field: FormQuestion, photo: unknown, index: number): Promise<string> {
    if (typeof photo === 'string' && /^https?:/.test(photo)) return photo;
    const emit = (progress: UploadProgress): void => {
      const percentage = typeof progress === 'number' ? progress : progress.percentage;
      void form.onPhotoUploadingProgressUpdate(field, percentage, index);
    };
    return this.broker.upload({ file: await this.broker.prepareUpload(photo), progressEmitter: { emit } });
  }
}

/** Each photo gets its drawing. */
function toAnswer({ results, price_results }: AlgorithmResult, isList: boolean, stitchMode: boolean) {
  const markups = [results.markup_image ?? []].flat();
  const entries = markups.map((markup) => ({ [stitchMode ? 'stitch' : 'drawings']: markup, stitchMode }));
  const extraData = isList ? Object.fromEntries(entries.entries()) : { drawings: markups[0] };
  return { extraData, imageRecognitionResults: results, priceRecognitionResults: price_results };
}

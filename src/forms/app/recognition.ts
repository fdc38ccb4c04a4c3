/** Recognises the photos of a question: uploads them, has them analysed, and writes the results into the form. */
import { Injectable, inject } from '@angular/core';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import { BrokerService } from '@core/data/broker.service';
import type { UploadProgress } from '@core/data/request-options';
import { ErrorHandlerService } from '@core/services/error-handler.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { isAppOffline } from '@helpers/host-bridge';
import type { FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import type { CaptureItem } from '@media/capture/photo-answer';
import { type AlgorithmResult, AlgorithmsService } from '@media/vision/algorithms.service';

/** The detail of the event that a form sends when the photos of a question are complete. */
export interface RecognitionRequest {
  field: FormQuestion & { imageRecognitionAlgorithm?: ImageRecognitionAlgorithm };
  value: unknown;
}

@Injectable({ providedIn: 'root' })
export class Recognition {
  private readonly broker = inject(BrokerService);
  private readonly algorithms = inject(AlgorithmsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly errors = inject(ErrorHandlerService);

  async recognise(form: ZuxFormDynamic, { field, value }: RecognitionRequest): Promise<void> {
    const algorithm = field.imageRecognitionAlgorithm;
    if (!algorithm) return form.forceFieldUpdate(field, {});
    const startedAt = new Date();
    const isList = Array.isArray(value);
    const asked = [value].flat();
    let photos: string | string[] | undefined;
    /** Assigns the results to the photos that the answer has now: the user may have deleted or added some while the analysis ran. */
    const place = () => {
      const now = [form.answers.valueOf(field)].flat().filter(Boolean);
      const places = placesOf(asked, now);
      const sent = now.map((photo, index) => [photos ?? []].flat()[places[index]] ?? photo);
      return { places, isWhole: now.length === asked.length && !places.includes(-1), value: isList ? sent : (sent[0] ?? null) };
    };
    try {
      const isHere = await this.isForThisDevice(algorithm);
      if (isHere === undefined) return await form.onImageRecognitionCancelled(field);
      if (isHere) {
        await form.onPhotoUploadingComplete(field);
        const result = await this.algorithms.processOfflineMultiplePhotos(asked as CaptureItem[], algorithm);
        await this.answer(form, field, result, place(), isList);
        return;
      }
      const uploaded = await Promise.all(asked.map((photo, index) => this.upload(form, field, photo, index)));
      photos = isList ? uploaded : (uploaded[0] ?? '');
      await form.onPhotoUploadingComplete(field);
      // The mission of this form: another one may be open beside it, or in another tab.
      const missionId = (form.session?.selectedMission as { _id?: string } | null | undefined)?._id;
      const result = await this.algorithms.processQueue(photos, algorithm, missionId, field.name, startedAt);
      await this.answer(form, field, result, place(), isList);
    } catch (error) {
      this.errors.handleError(error);
      void this.dialog.alert('ERROR', 'IMAGERECOGNITIONERROR', 'rejected', 'danger');
      await form.onImageRecognitionFailed(field);
      // The answer keeps its photos. Those that were uploaded keep their addresses, so they are not uploaded again.
      await form.forceFieldUpdate(field, { ...(photos && { value: place().value }), imageRecognitionResults: null });
    }
  }

  private async answer(
    form: ZuxFormDynamic,
    field: RecognitionRequest['field'],
    result: AlgorithmResult,
    placed: Placed,
    isList: boolean,
  ): Promise<void> {
    if (!result.results.isEmpty) {
      const stitches = Boolean(field.imageRecognitionAlgorithm?.stitch);
      return form.forceFieldUpdate(field, toAnswer(result, placed, isList, stitches));
    }
    await form.onImageRecognitionCancelled(field);
    await form.forceFieldUpdate(field, { value: placed.value, imageRecognitionResults: null });
    void this.dialog.alert('NOPRODUCTSONPHOTO', 'NOPRODUCTSONPHOTOHELP', 'warning', 'warning');
  }

  /**
   * Whether to recognise the photos on this device. If the backend can do it, too, the user chooses; undefined when he
   * closes the question.
   */
  private async isForThisDevice({ offline, server }: ImageRecognitionAlgorithm): Promise<boolean | undefined> {
    if (!offline || !server || isAppOffline()) return Boolean(offline);
    let isHere: boolean | undefined;
    const entry = (name: string, icon: string, value: boolean) => ({
      text: this.translate.get(name),
      description: this.translate.get(`${name}RECOGNITION`),
      icon,
      handler: () => void (isHere = value),
    });
    const buttons = [entry('OFFLINE', 'iphone', true), entry('ONLINE', 'wifi-status-bar', false)];
    await this.dialog.actionsheet({ heading: 'STARTIMAGERECO', buttons });
    return isHere;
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

/** For each photo that the answer has now, its place among the analysed photos; -1 for a new photo. */
function placesOf(asked: readonly unknown[], now: readonly unknown[]): number[] {
  const free = new Set(asked.keys());
  return now.map((photo) => {
    const place = [...free].find((index) => asked[index] === photo) ?? -1;
    free.delete(place);
    return place;
  });
}

interface Placed {
  places: number[];
  /** The answer still has exactly the photos that were analysed. */
  isWhole: boolean;
  value: unknown;
}

/**
 * Turns the results into an answer. Each photo gets the drawing that belongs to it. Figures count all photos together, so
 * they are dropped when the photos have changed.
 */
function toAnswer({ results: all, price_results }: AlgorithmResult, placed: Placed, isList: boolean, stitchMode: boolean) {
  // The results repeat the photos, which the answer has already.
  const { original_image: _, ...results } = all;
  const found = [results.markup_image ?? []].flat();
  const markups = placed.places.map((place) => found[place]);
  const entries = markups.flatMap((markup, index) =>
    markup ? [[index, { [stitchMode ? 'stitch' : 'drawings']: markup, stitchMode }] as const] : [],
  );
  return {
    value: placed.value,
    extraData: isList ? Object.fromEntries(entries) : markups[0] ? { drawings: markups[0] } : {},
    imageRecognitionResults: { ...(placed.isWhole && results), markup_image: isList ? markups : markups[0] },
    priceRecognitionResults: placed.isWhole ? price_results : null,
  };
}

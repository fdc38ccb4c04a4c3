/*
 * Turns local files into addresses at the server, either for one file or for each local file
 * inside a record. For a record, the paths of its local files are listed first; then one step per
 * path prepares the file, uploads it and writes the result back into that same record object. A
 * form's document upload takes a detour: a record is saved through the callback that the caller
 * hands in, and takes the place of the address. Callers therefore have to wait for the steps
 * before they send the record on.
 */
import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { type EntityBase, HEADERS, type UploadAnswer } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { PromiseService } from '@core/services/promise.service';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import { type UploadedMedia, mediaUrlWithDimensions } from '@helpers/media-url';
import { compactList } from '@helpers/objects';
import { getFieldsFromSlides } from '@models/registry/field-kinds';
import { type Observable, lastValueFrom, map } from 'rxjs';
import { BoxService } from './box.service';
import type { EntityFilesOptions, UploadStep } from './broker-options';
import { localFilePaths, setValueAt, valueAt } from './entity-files';
import { isLocalFile } from './local-file';
import { FileUploader } from './file-uploader';
import { CacheService } from './offline/cache.service';
import { prepareUpload } from './prepare-upload';
import { type UploadOptions, batchProgress } from './request-options';
import { ProceduresService } from './procedures.service';
import { RequestService } from './request.service';

/** Saves a document as a record in "files" and answers that record. */
type SaveDocument = (document: object) => Promise<EntityBase>;

/** Uploads single files, and the local files that records hold. */
@Injectable({ providedIn: 'root' })
export class EntityUploads {
  private readonly http = inject(HttpClient);
  private readonly rq = inject(RequestService);
  private readonly procedures = inject(ProceduresService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly box = inject(BoxService);
  private readonly cache = inject(CacheService);
  private readonly promise = inject(PromiseService);
  private readonly log = inject(LogService);
  readonly prepareUpload = prepareUpload;

  readonly _getFileProperties = localFilePaths;

  _hasFiles(entity: object): boolean {
    return localFilePaths(entity).length > 0;
  }

  /**
   * Uploads the local files of a record one after another and puts each address in its file's place at once. Stops at the
   * first failure.
   */
  uploadEntityFiles(options: EntityFilesOptions, saveDocument: SaveDocument): Promise<unknown[]> {
    const { entity, promisesOnly } = options;
    // The list is fixed before the first upload, because each step replaces a value in the record
    // and needs the total from the start.
    const paths = localFilePaths(entity);
    const steps = paths.map(
      (path, index): UploadStep =>
        () =>
          this.uploadAt(path, { ...options, offsetIndex: index, total: paths.length }, saveDocument),
    );
    // The steps are handed out unstarted, so nothing is uploaded until the caller runs them.
    // Without files the list still holds one step, which answers 'empty'.
    if (promisesOnly) return Promise.resolve(steps.length ? steps : [() => Promise.resolve('empty')]);
    return this.promise.sequential(steps);
  }

  async upload(options: UploadOptions): Promise<string | UploadedMedia> {
    const { file, tags = [], progressEmitter, withDimensions } = options;
    const parts = { tags: JSON.stringify(compactList([this.session.userId, ...tags])), size: String(file.size) };
    const report = (percentage: number): void => progressEmitter?.emit(batchProgress(percentage, options));
    this.log.log('upload begin');
    // `fail` always rejects, so the lines below run only after a successful upload.
    const answer = await this.getFileUploader(null)
      .upload(file, parts, report)
      .catch((cause: unknown) => this.fail(cause));
    this.log.log('upload finish');
    const media = await mediaUrlWithDimensions(answer);
    // The caller's flag decides the shape of the answer: `uploadData` leaves it out and may cast
    // to a string, `uploadAt` sets it and gets the object.
    return withDimensions ? media : media.url;
  }

  /**
   * Builds a new uploader at each call, so that it carries the session's present token.
   */
  getFileUploader(maxFileSize: number | null): FileUploader {
    const { coreConfig } = this;
    return new FileUploader(this.http, {
      url: this.config.uploadUrl,
      authToken: `Bearer ${this.session.token}`,
      headers: {
        [HEADERS.app]: coreConfig.getAppType(),
        [HEADERS.appName]: coreConfig.getAppDisplayName(),
        [HEADERS.clientVersion]: coreConfig.getAppVersion(),
        [HEADERS.platform]: coreConfig.getPlatform(),
      },
      additionalParameter: { apiUrl: this.config.apiUrl, serverName: this.config.serverName },
      maxFileSize,
    });
  }

  /** Uploads the data and answers its address. An address is answered as it is, and "" for no data. */
  async uploadData(data: unknown): Promise<string> {
    if (!data) return '';
    // A local file can have an http address too, so the prefix alone does not prove that the file
    // is already at the server.
    if (typeof data === 'string' && /^https?:/.test(data) && !isLocalFile(data)) return data;
    return (await this.upload({ file: await prepareUpload(data) })) as string;
  }

  copyRemoteFile(url: string): Observable<string> {
    return this.procedures.call('copyRemoteFile', { url }).pipe(map((copy) => copy.url));
  }

  private async uploadAt(
    path: string,
    options: EntityFilesOptions & Pick<UploadOptions, 'offsetIndex' | 'total'>,
    saveDocument: SaveDocument,
  ): Promise<unknown> {
    const { entity, withDimensions, preventCreate } = options;
    const value = valueAt(entity, path);
    // With `preventCreate` the place gets a plain address. `EntityWriter` sets it for "files", as
    // a record there must not create another one for its own file.
    const isDocument = !preventCreate && isDocumentAnswer(entity, path, value);
    const file = await prepareUpload(value);
    // Dimensions are requested here whatever the caller chose, as `media` must be an object; the
    // caller's own choice counts only below.
    const media = (await this.upload({ ...options, file, withDimensions: true })) as UploadedMedia;
    const result = isDocument ? await this.saveDocument(media.url, file, saveDocument) : media.url;
    setValueAt(entity, path, result);
    // Not awaited: if this note fails, the error is logged and the upload still counts as done.
    // `value` is the local file that was read before its place was overwritten.
    void this.cache.noteSent(value, media.url).catch((error: unknown) => this.log.error('A photo stays on the device', error));
    if (withDimensions) rememberDimensions(entity, path, media);
    // With dimensions, the answer is the media object even for a document, while the entity holds
    // the saved record.
    return withDimensions ? media : result;
  }

  private async saveDocument(_downloadURL: string, file: Blob, save: SaveDocument): Promise<EntityBase> {
    const document = await save({
      _downloadURL,
      _filename: (file as Partial<File>).name,
      group: this.session.getCreationGroups(),
      mimeType: file.type,
      size: file.size,
      _tenantRef: this.session.tenant?._id,
      origin: 'all',
    });
    if (!document['boxId']) {
      // The id is added to the object in memory, which `uploadAt` then puts into the entity.
      const boxId = await lastValueFrom(this.box.upload(_downloadURL));
      if (boxId) document['boxId'] = boxId;
    }
    return document;
  }

  /** An upload that fails is treated like any other request: the shell is told when the session has ended or the file was too big. */
  private async fail(cause: unknown): Promise<UploadAnswer> {
    // Subscribed only for its side effects. Its own error is swallowed, because the caller gets
    // the one thrown below, with the original as `cause`.
    this.rq.errorHandler(cause, this.config.uploadUrl).subscribe({ error: () => undefined });
    throw new Error('upload error', { cause });
  }
}

/** Documents that people add to an answer get records in "files", which the answer names. */
function isDocumentAnswer(entity: object, path: string, value: unknown): boolean {
  // A tag on the value settles it; otherwise the form's field definitions are searched.
  if ((value as { tag?: unknown })?.tag === FormFieldType.documentuploader) return true;
  const { slides, description } = entity as FormRecord;
  // Fields are compared by the top-level name: `photos[2].src` gives `photos`.
  const [name] = path.split(/[.[]/);
  const fields = getFieldsFromSlides(description?.slides ?? slides);
  return fields.some((field) => field.name === name && field.type === FormFieldType.documentuploader);
}

type Slides = Parameters<typeof getFieldsFromSlides>[0];
interface FormRecord {
  slides?: Slides;
  description?: { slides?: Slides };
}

/** Notes the size of a picture or video in `mediaDimension`, at the place that the file has in its list. */
function rememberDimensions(entity: object, path: string, { dimensionData }: UploadedMedia): void {
  const record = entity as { mediaDimension?: unknown[] };
  // The first index in the path counts: `photos[2]` gives 2, and `photo`, which has none, gives 0.
  const place = Number(/\[(\d+)\]/.exec(path)?.[1] ?? 0);
  // The list is copied, so that others who hold the old array don't see it change. Anything that
  // is not an array is replaced by an empty list.
  record.mediaDimension = Array.isArray(record.mediaDimension) ? [...record.mediaDimension] : [];
  // Places before this one may stay empty: writing place 2 of an empty list makes its length 3.
  record.mediaDimension[place] = dimensionData;
}

import { type HttpClient, HttpEventType, HttpResponse } from '@angular/common/http';
import type { UploadAnswer } from '@contract/wire';
import { filter, lastValueFrom, tap } from 'rxjs';

export interface FileUploaderOptions {
  url: string;
  authToken: string;
  headers: Record<string, string>;
  /** Form fields that are sent with every file. */
  additionalParameter: Record<string, string>;
  /** In bytes; null allows any size. */
  maxFileSize: number | null;
}

/** Sends files one by one and tells how far each has come. The browser reads a file piece by piece while it is sent. */
export class FileUploader {
  private last: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly http: HttpClient,
    readonly options: FileUploaderOptions,
  ) {}

  /** `onProgress` is told the percentage of this file. */
  upload(file: Blob, parts: Record<string, string>, onProgress?: (percentage: number) => void): Promise<UploadAnswer> {
    const upload = this.last.then(() => this.send(file, parts, onProgress));
    this.last = upload.catch(() => undefined);
    return upload;
  }

  private async send(
    file: Blob,
    parts: Record<string, string>,
    onProgress?: (percentage: number) => void,
  ): Promise<UploadAnswer> {
    const { url, authToken, headers, additionalParameter, maxFileSize } = this.options;
    if (maxFileSize !== null && file.size > maxFileSize) throw new Error(`A file has more than ${maxFileSize} bytes`);
    const form = new FormData();
    for (const [name, value] of Object.entries({ ...additionalParameter, ...parts })) form.append(name, value);
    form.append('undefined', file);
    const events = this.http.post<UploadAnswer>(url, form, {
      headers: { ...headers, Authorization: authToken },
      observe: 'events',
      reportProgress: true,
    });
    const answers = events.pipe(
      tap((event) => {
        if (event.type === HttpEventType.UploadProgress && event.total) {
          onProgress?.(Math.round((event.loaded / event.total) * 100));
        }
      }),
      filter((event) => event instanceof HttpResponse),
    );
    const { status, body } = await lastValueFrom(answers);
    if (status !== 200 || !body) throw new Error(`Status ${status}`);
    return body;
  }
}

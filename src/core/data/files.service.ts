import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { SessionService } from '@core/session/session.service';
import { type FileReference, fileIconFromExtension, mediaKindOf } from '@helpers/file-types';
import { getDeviceDirectory, safeFileName } from '@helpers/files';
import { type Filters, oneOf } from '@models/filters';
import type { FormField } from '@models/form-field';
import { type Observable, of } from 'rxjs';
import type { PagedResult, SortModel } from './broker-options';
import { isLocalFile } from './local-file';

/** Tells the kind of a file, and how lists show documents. */
@Injectable({ providedIn: 'root' })
export class FilesService {
  private readonly session = inject(SessionService);

  readonly isImageFile = isLocalFile;

  isImage(url: FileReference): boolean {
    return mediaKindOf(url) === 'image';
  }

  isVideo(url: FileReference): boolean {
    return mediaKindOf(url) === 'video';
  }

  /** Opens a file in the viewer of the device, or in a new tab. */
  async openBlob(content: Blob, fileName: string, mimeType: string): Promise<void> {
    if (runtime.native) {
      const { files } = nativeBridge();
      const address = (await getDeviceDirectory('caches', false)) + safeFileName(fileName);
      return files.open(await files.write(address, content), mimeType);
    }
    const address = URL.createObjectURL(new Blob([content], { type: mimeType }));
    window.open(address, '_blank', 'noopener');
    // The new tab reads the content only after this call has returned.
    setTimeout(() => URL.revokeObjectURL(address), 60_000);
  }

  /** Documents, but no files from chats; with `isOwn` only those that the user has added. */
  getDocumentFilters(isOwn = false): Filters {
    const origins = oneOf('origin', ['document', 'all']);
    const creator = { field: '_acl.creator', operator: { _id: 'eq' }, value: this.session.userId };
    const hidden = { field: 'hideMobile', operator: { _id: 'neq' }, value: true };
    return [[origins, ...(isOwn ? [creator] : []), ...(runtime.layout === 'mobile' ? [hidden] : [])]];
  }

  getDocumentSorts(): SortModel {
    return [{ colId: '_lmt', sort: 'desc' }];
  }

  getDocumentAdvancedFiltersFields(): Partial<FormField>[] {
    return ['mimeType', 'tags', 'group', '_ect'].map((name) => ({ name, filterable: true }));
  }

  /** For lists of files: gives each row the file's name as its title, and an icon. */
  getFilesTransform<T extends PagedResult>(): (page: T) => T {
    return (page) => ({ ...page, data: page.data.map(withTitle) });
  }

  /** The same as a stream, for lists of files and folders. */
  getFilesFoldersTransformAsync<T extends PagedResult>(): (page: T) => Observable<T> {
    const transform = this.getFilesTransform<T>();
    return (page) => of(transform(page));
  }
}

const withTitle = (row: EntityBase): EntityBase => ({
  ...row,
  title: row['_filename'] ?? row['name'],
  icon: row['fftype'] === 'folder' ? 'folder' : fileIconFromExtension(row as FileReference),
});

import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { whenNew, whenSaved } from './shared/form-hooks';
import { creationDate, groupPicker, tagPicker, timestamp } from './shared/pickers';

const { text, number, autocomplete, toggle, documentuploader } = FormFieldType;

/** A document as the uploader answers it. */
export interface UploadedDocument {
  name?: string;
  size?: number;
  type?: string;
  [attribute: string]: unknown;
}

/** A new document brings its own name, size and type. */
export function describeDocument(value: unknown, data: Partial<FileInterface>): void {
  const { name, size, type } = (value ?? {}) as UploadedDocument;
  if (name) Object.assign(data, { _filename: name, size, mimeType: type });
}

/** A file of the tenant's documents. Each uploaded document becomes a record of its own. */
@Model({ className: 'FileInterface', collectionName: 'files', icon: 'file', fields: ['*'], include: ['container'] })
export class FileInterface extends Entity {
  @Field('FileInterface', creationDate)
  override _ect?: string | Date;

  @Searchable('FileInterface')
  @Field('FileInterface', { type: text, title: 'TITLE', required: true, condition: whenSaved, sortable: true })
  _filename?: string;

  /** In bytes. */
  @Field('FileInterface', { type: number, visible: false, sortable: true })
  size?: number;

  @Searchable('FileInterface')
  @Field('FileInterface', { type: autocomplete, visible: false, filterable: true })
  mimeType?: string;

  @Field('FileInterface', { type: toggle })
  hideMobile?: boolean;

  @Field('FileInterface', { ...groupPicker, title: 'GROUPS', required: true, filterable: true })
  group?: string[];

  @Searchable('FileInterface')
  @Field('FileInterface', { ...tagPicker('files'), subQuery: { field: 'fileRef', values: '_id' }, filterable: true })
  tags?: string[];

  @Field('FileInterface', {
    type: documentuploader,
    title: 'DOCUMENT',
    required: true,
    condition: whenSaved,
    onChange: describeDocument,
    filterable: false,
    columnDefinition: { hide: true, forceExport: true },
  })
  _downloadURL?: string;

  @Field('FileInterface', {
    type: documentuploader,
    title: 'DOCUMENTS',
    multiple: true,
    required: true,
    condition: whenNew,
    filterable: false,
    columnDefinition: { hide: true },
  })
  _downloadURLs?: UploadedDocument[];

  @Field('FileInterface', {
    ...timestamp,
    title: 'LASTMODIFICATIONDATE',
    filterable: true,
    columnDefinition: { hide: false, width: 180 },
  })
  override _lmt?: string | Date;

  /** Where the searched text stands in it. */
  @CalculatedField('FileInterface')
  highlight?: unknown[];

  /** "document" for those that people have put among the documents. */
  origin?: string;
  folder?: string;
  /** Its id at the viewing service. */
  boxId?: string;
}

import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { whenNew, whenSaved } from './shared/form-hooks';
import { creationDate, groupPicker, tagPicker, timestamp } from './shared/pickers';

const { text, number, autocomplete, toggle, documentuploader } = FormFieldType;

/** An uploaded document, as the upload field returns it. */
export interface UploadedDocument {
  name?: string;
  size?: number;
  type?: string;
  [attribute: string]: unknown;
}

/** Takes over the name, size and type of a newly uploaded document. */
export function describeDocument(value: unknown, data: Partial<FileInterface>): void {
  const { name, size, type } = (value ?? {}) as UploadedDocument;
  if (name) Object.assign(data, { _filename: name, size, mimeType: type });
}

/** A file among the company's documents. Each uploaded document becomes a record. */
@Model({ className: 'FileInterface', collectionName: 'files', icon: 'file', fields: ['*'], include: ['container'] })
export class FileInterface extends Entity {
  @Field(creationDate)
  override _ect?: string | Date;

  @Searchable()
  @Field({ type: text, title: 'TITLE', required: true, condition: whenSaved, sortable: true })
  _filename?: string;

  /** The size in bytes. */
  @Field({ type: number, visible: false, sortable: true })
  size?: number;

  @Searchable()
  @Field({ type: autocomplete, visible: false, filterable: true })
  mimeType?: string;

  @Field({ type: toggle })
  hideMobile?: boolean;

  @Field({ ...groupPicker, title: 'GROUPS', required: true, filterable: true })
  group?: string[];

  @Searchable()
  @Field({ ...tagPicker('files'), subQuery: { field: 'fileRef', values: '_id' }, filterable: true })
  tags?: string[];

  @Field({
    type: documentuploader,
    title: 'DOCUMENT',
    required: true,
    // Articles stand among the documents, and have no file.
    condition: `${whenSaved} and not (mimeType == "wiki")`,
    onChange: describeDocument,
    filterable: false,
    columnDefinition: { hide: true, forceExport: true },
  })
  _downloadURL?: string;

  @Field({
    type: documentuploader,
    title: 'DOCUMENTS',
    multiple: true,
    required: true,
    condition: whenNew,
    filterable: false,
    columnDefinition: { hide: true },
  })
  _downloadURLs?: UploadedDocument[];

  @Field({
    ...timestamp,
    title: 'LASTMODIFICATIONDATE',
    filterable: true,
    columnDefinition: { hide: false, width: 180 },
  })
  override _lmt?: string | Date;

  /** The places in the file that contain the searched text. */
  @CalculatedField()
  highlight?: unknown[];

  /** "document" for files that people have added to the documents page. */
  origin?: string;
  folder?: string;
  /** The file's id in the service that shows documents. */
  boxId?: string;
}

import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { UploadedDocument } from './file.model';
import { Entity } from './shared/entity';
import { whenNew } from './shared/form-hooks';
import { groupPicker, tagPicker } from './shared/pickers';

const { text, toggle, number, documentuploader } = FormFieldType;

/** A folder among the company's documents. Files that are uploaded with a new folder are put into it. */
@Model({ className: 'Folder', collectionName: 'folders', icon: 'folder', fields: ['*'], include: ['container'] })
export class Folder extends Entity {
  @Searchable()
  @Field({ type: text, title: 'TITLE', required: true })
  name?: string;

  @Field({ ...groupPicker, title: 'GROUPS', required: true })
  group?: string[];

  @Searchable()
  @Field(tagPicker('folders'))
  tags?: string[];

  @Field({ type: toggle, condition: whenNew, columnDefinition: { hide: true } })
  hideMobile?: boolean;

  @Field({
    type: documentuploader,
    title: 'FILES',
    multiple: true,
    condition: whenNew,
    filterable: false,
    columnDefinition: { hide: true },
  })
  _downloadURLs?: UploadedDocument[];

  /** Counted by the backend. */
  @Field({ type: number, title: 'SUBFOLDERS', readonly: true, columnDefinition: { width: 150 } })
  subfolderCount?: number;

  /** The id of the folder that contains this one. */
  parent?: string;
}

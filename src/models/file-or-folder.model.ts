import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker, timestamp } from './shared/pickers';

/** A row of the documents page, which lists files and folders together. */
@Model({ className: 'FileOrFolder', collectionName: 'filesFolders', fields: ['*'], include: ['container'] })
export class FileOrFolder extends Entity {
  @Field({
    type: FormFieldType.text,
    readonly: true,
    sortable: false,
    columnDefinition: { width: 80, cellRenderer: 'iconRenderer' },
  })
  icon?: string;

  @Searchable()
  @Field({ type: FormFieldType.text, title: 'TITLE', required: true, readonly: true })
  name?: string;

  @Field({
    ...groupPicker,
    title: 'GROUPS',
    required: true,
    columnDefinition: { width: 200, cellRenderer: 'groupRenderer' },
  })
  group?: string[];

  @Field({ ...timestamp, title: 'LASTMODIFICATIONDATE', columnDefinition: { hide: false, width: 180 } })
  override _lmt?: string | Date;

  /**
   * Searched without having a column. A search for "x" looks for it in `name`, `_filename` and
   * `mimeType`, and one match is enough.
   */
  @Searchable()
  _filename?: string;

  @Searchable()
  mimeType?: string;

  fftype?: 'file' | 'folder';
}

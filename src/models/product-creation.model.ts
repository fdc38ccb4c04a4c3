/*
 * Describes the form for a product whose code was scanned: the user picks a catalogue and types a
 * title, while the code itself is read-only.
 */
import { FormFieldType } from '@helpers/field-types';
import type { Catalog } from './catalog.model';
import { Field, Model } from './decorators';
import { picture } from './shared/pickers';
import type { StoredFile } from './shared/entity';

const { autocomplete, text } = FormFieldType;
/**
 * Spread last in the fields below, so these flags win over any that a field sets before them.
 */
const column = { filterable: true, sortable: true } as const;

/** A scanned product that is in no catalogue yet. */
@Model({ className: 'ProductCreation', icon: 'product', fields: ['*'], include: ['catalog'] })
export class ProductCreation {
  @Field({
    type: autocomplete,
    collectionName: 'catalogs',
    required: true,
    autoselect: true,
    forceExport: true,
    exportOrder: 2,
    filterable: false,
    columnDefinition: { name: 'title', hide: true },
  })
  catalog?: Catalog;
  catalogRef?: string;

  @Field({ type: text, required: true, exportOrder: 3, placeholder: 'PRODUCTTITLEPLACEHOLDER', ...column })
  title?: string;

  /** The scanned code. */
  @Field({ type: text, readonly: true, exportOrder: 4, ...column })
  reference?: string;

  /**
   * Typed `never` because it only carries the form field, whose `name` leads into `image`.
   */
  @Field({ ...picture, name: 'image._downloadURL', title: 'PHOTO' })
  photo?: never;
  image?: StoredFile;

  tags?: string[];
}

/*
 * Defines the product record and, through its decorators, how its fields appear in forms, tables,
 * filters and exports. Along with a product, the query loads just the id and title of its
 * catalogue. Fields with `subQuery` play a second part: `getFilterableFields` offers them as
 * filters on batches too, where the `_id` of a product is matched with the `productRef` of a
 * batch.
 */
import { FormFieldType } from '@helpers/field-types';
import type { Catalog } from './catalog.model';
import { Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { picture, recordGroups, tagPicker } from './shared/pickers';
import { part, query } from './shared/relations';

const { text, textarea, number, toggle } = FormFieldType;

/** How filters on the product of a batch reach the product's record. */
const subQuery = { field: 'productRef', values: '_id' };

/** A product that stores sell. */
@Model({ className: 'Product', collectionName: 'products', icon: 'product', ...query(part('catalog', ['_id', 'title'])) })
export class Product extends Entity {
  /** The fields that are loaded for a product within another record. */
  static readonly simplifiedFields = ['_id', 'title', 'price', 'image', 'tags', 'reference', 'color', 'description'];

  @Field({
    type: FormFieldType.autocomplete,
    collectionName: 'catalogs',
    required: true,
    autoselect: true,
    filterable: true,
    forceExport: true,
    exportOrder: 2,
    icon: 'catalogue',
    columnDefinition: { name: 'title', hide: true },
  })
  catalog?: Catalog;
  catalogRef?: string;

  /**
   * Without `subQuery` this field would be missing from the filters of a batch, since the batch's
   * `product` field has none to fall back on.
   */
  @Searchable()
  @Field({
    type: text,
    required: true,
    filterable: true,
    sortable: true,
    exportOrder: 3,
    placeholder: 'PRODUCTTITLEPLACEHOLDER',
    subQuery,
  })
  title?: string;

  /** The code in the product's barcode. */
  @Searchable()
  @Field({ type: text, filterable: true, sortable: true, exportOrder: 4, icon: 'barcode', subQuery })
  reference?: string;

  /**
   * Text search covers these codes as well as `reference`, but filter panels leave them out.
   */
  @Searchable()
  @Field({
    type: FormFieldType.multiinput,
    isSimpleArray: true,
    columns: [{ label: 'REFERENCE' }],
    exportOrder: 5,
    filterable: false,
  })
  extraReferences?: string[];

  /**
   * Nothing is stored under this name: the field's `name` leads into `image`, which holds the
   * value.
   */
  @Field({ ...picture, name: 'image._downloadURL', title: 'PHOTO' })
  imageAddress?: never;
  image?: StoredFile;

  @Field({
    type: number,
    min: 0,
    filterable: true,
    sortable: true,
    exportOrder: 6,
    textSuffix: 'CURRENCY',
    columnDefinition: { type: 'rightAligned', width: 100 },
  })
  price?: number;

  /** The smallest quantity that can be ordered; larger ones are multiples of it. */
  @Field({ type: number, min: 1, title: 'QUANTITYSTEP', section: 'ADVANCED', exportOrder: 7 })
  step?: number;

  @Field({ type: toggle, filterable: true, exportOrder: 8, icon: 'out-of-stock-product' })
  outofstock?: boolean;

  @Field({ type: FormFieldType.color, section: 'ADVANCED', filterable: false })
  color?: string;

  @Field({ type: textarea, section: 'ADVANCED', exportOrder: 9, filterable: false })
  shortdescription?: string;

  @Field({ type: textarea, language: 'html', section: 'ADVANCED', exportOrder: 10, filterable: false })
  description?: string;

  /**
   * The inner spread keeps the column settings of `recordGroups`; `{ hide: true }` alone would
   * replace them all.
   */
  @Field({
    ...recordGroups,
    title: 'GROUPS',
    required: true,
    columnDefinition: { ...recordGroups.columnDefinition, hide: true },
  })
  group?: string[];

  @Searchable()
  @Field({ ...tagPicker('products'), exportOrder: 11, filterable: true, subQuery })
  tags?: string[];
}

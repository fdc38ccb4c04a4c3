import { FormFieldType } from '@helpers/field-types';
import type { Aisle } from './aisle.model';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import type { Product } from './product.model';
import { Entity } from './shared/entity';
import { aislePicker, userPicker } from './shared/pickers';
import { part, person, query, storeWithShelves } from './shared/relations';
import type { User } from './user.model';

const { autocomplete, catalog, date, datetime, number, toggle } = FormFieldType;

/** Products in one aisle that come from one delivery and expire on the same day. */
@Model({
  className: 'ProductBatch',
  collectionName: 'productbatch',
  icon: 'search-product',
  ...query(person('user'), part('product', ['*']), storeWithShelves(), part('aisle', ['*'])),
})
export class ProductBatch extends Entity {
  @Searchable()
  @Field({ ...aislePicker, required: true })
  aisle?: Aisle;
  aisleRef?: string;

  @Field({
    type: autocomplete,
    collectionName: 'locations',
    required: true,
    visible: false,
    advanced: true,
    filterable: true,
    icon: 'store',
    columnDefinition: { name: 'title' },
  })
  location?: Location;
  locationRef?: string;

  @Field({ ...userPicker, required: true, advanced: true })
  user?: User;
  userRef?: string;

  @Field({
    type: catalog,
    filterName: 'productRef',
    collectionName: 'products',
    required: true,
    check: true,
    filterable: true,
    showSubQueryFilters: true,
    icon: 'product',
    columnDefinition: { name: 'reference' },
  })
  product?: Product;
  productRef?: string;

  /** The day on which the products expire. */
  @Field({
    type: date,
    title: 'PRODUCTBATCHDATE',
    required: true,
    sortable: true,
    filterable: true,
    icon: 'calendar',
  })
  date?: string | Date;

  @Field({ type: toggle })
  archived?: boolean;

  @Field({ type: datetime, filterable: true, icon: 'calendar' })
  treatedDate?: string | Date;

  /** How many minutes the check of the batch took. */
  timeSpent?: number;

  @Field({ type: number })
  removedCount?: number;

  @Field({ type: toggle, filterable: true, icon: 'out-of-stock-product' })
  isOutOfStock?: boolean;

  /** The place of the batch when the aisle is counted. */
  inventoryOrder?: number;

  // Copies of the product's fields, for the text search
  @Searchable()
  productTitle?: string;
  @Searchable()
  productReference?: string;
}

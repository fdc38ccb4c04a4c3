import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { storePicker, tagPicker } from './shared/pickers';
import { query, storeWithShelves } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';

const { text, textarea, toggle, number } = FormFieldType;
const { hasProductBatch, hasAisle } = RoleCondition;

const forBatches = { section: 'ADVANCED', condition: hasProductBatch, deleteOnHidden: false } as const;
const forOthers = { tab: 'EXTERNAL', condition: hasAisle, deleteOnHidden: false } as const;

/** A part of a store. Its delays, in days, say what has to happen to products before they expire. */
@Model({ className: 'Aisle', collectionName: 'aisles', icon: 'aisles', ...query(storeWithShelves()) })
export class Aisle extends Entity {
  @Searchable()
  @Field({ type: text, required: true })
  title?: string;

  @Field({ type: toggle })
  isPromotion?: boolean;

  @Searchable()
  @Field({
    ...tagPicker('aisles'),
    subQuery: { field: 'aisleRef', values: '_id' },
    exportOrder: 10,
    filterable: true,
    section: 'ADVANCED',
  })
  tags?: string[];

  @Field({
    type: toggle,
    title: 'PRODUCTBATCHQUICKINVENTORY',
    help: 'PRODUCTBATCHQUICKINVENTORYHELP',
    ...forBatches,
  })
  quickInventory?: boolean;

  /** How many days before it expires a product is taken off the shelf. */
  @Field({
    type: number,
    required: true,
    externalValidators: [{ externalFieldName: 'markdownDelay', rule: 'lower' }],
    invalidMessage: 'WITHDRAWALDELAYWRONG',
    help: 'PRODUCTBATCHWITHDRAWALDELAYHELP',
    ...forBatches,
  })
  withdrawalDelay?: number;

  /** How many days before it expires a product becomes cheaper. */
  @Field({
    type: number,
    min: 1,
    externalValidators: [{ externalFieldName: 'withdrawalDelay', rule: 'higher' }],
    invalidMessage: 'MARKDOWNDELAYWRONG',
    help: 'PRODUCTBATCHMARKDOWNDELAYHELP',
    ...forBatches,
  })
  markdownDelay?: number;

  /** How many days after a product ran out of stock somebody should look for it again. */
  @Field({
    type: number,
    title: 'OUTOFSTOCKDELAY',
    min: 1,
    help: 'PRODUCTBATCHOUTOFSTOCKDELAYHELP',
    ...forBatches,
  })
  stockDelay?: number;

  @Field({ type: textarea, language: 'html', ...forOthers })
  externalInfo?: string;

  @Field({ type: textarea, language: 'html', ...forOthers })
  externalInfoAfter?: string;

  @Field({ type: toggle, ...forOthers })
  externalAllowDetail?: boolean;

  @Field({ ...storePicker, required: true, deleteOnHidden: false, filterable: true })
  location?: Location;
  locationRef?: string;
}

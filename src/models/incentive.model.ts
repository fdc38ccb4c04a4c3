/*
 * Declares a sales challenge, whose form is split into four tabs: setup, rules, products and
 * participants. The value of `type` decides which rule is asked for: the number of winners in a
 * competition, or the targets for milestones. The two dates limit the period and are checked
 * against each other. Products and participants are lists, of which the table shows only the
 * length.
 */
import { FormFieldType } from '@helpers/field-types';
import {
  type IncentiveParticipant,
  IncentiveParticipantType,
  IncentiveStatus,
  type IncentiveTarget,
  IncentiveType,
} from '@helpers/incentive-types';
import { Field, Model, Searchable } from './decorators';
import type { Product } from './product.model';
import { Entity, type StoredFile } from './shared/entity';
import { imageFilters, imageMimeTypes } from './shared/mime-types';
import { choice, tagPicker } from './shared/pickers';
import { query } from './shared/relations';

const { text, textarea, toggle, number, datetime, autocomplete } = FormFieldType;

/**
 * Spread last in each field that uses it, so this tab also wins over one that a picker might
 * bring.
 */
const setup = { tab: 'SETUP' } as const;

/** A challenge with a reward for sales: for the best, or for everybody who reaches a target. */
@Model({ className: 'Incentive', collectionName: 'incentives', icon: 'incentives', ...query() })
export class Incentive extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined', ...setup })
  title?: string;

  @Searchable()
  @Field({ type: textarea, filterable: false, sortable: false, ...setup })
  description?: string;

  /**
   * `accept` takes a single string, so the list of types is joined with commas. The condition on
   * `mimeType` applies without being shown.
   */
  @Field({
    type: autocomplete,
    collectionName: 'files',
    filters: imageFilters,
    hiddenFields: ['mimeType'],
    accept: imageMimeTypes.join(', '),
    pageSize: 20,
    filterable: false,
    sortable: false,
    columnDefinition: { name: '_downloadURL', width: 80 },
    ...setup,
  })
  background?: StoredFile;

  @Searchable()
  @Field({ ...tagPicker('incentives'), filterable: true, ...setup })
  tags?: string[];

  /**
   * Each date names the other in its rule, so both must be changed together. A start on 5 March
   * with an end on 3 March breaks `lower` here and `higher` at `endDate`.
   */
  @Field({
    type: datetime,
    required: true,
    filterable: true,
    sortable: true,
    externalValidators: [{ externalFieldName: 'endDate', rule: 'lower' }],
    columnDefinition: { hide: true },
    ...setup,
  })
  startDate?: string;

  /**
   * With `edge`, the picker starts at the last minute of the day, so a challenge that ends on the
   * 31st still includes that day.
   */
  @Field({
    type: datetime,
    required: true,
    filterable: true,
    sortable: true,
    externalValidators: [{ externalFieldName: 'startDate', rule: 'higher' }],
    edge: 'end',
    columnDefinition: { hide: true },
    ...setup,
  })
  endDate?: string;

  /**
   * The choices come from `IncentiveType` itself, so a new value appears here without a change. It
   * would show neither `winners` nor `targets`, though, as their conditions each test for one
   * value.
   */
  @Field({
    ...choice(...Object.values(IncentiveType)),
    required: true,
    clearable: false,
    filterable: true,
    tab: 'RULES',
  })
  type?: IncentiveType;

  /** How many participants win. Everybody with the same result as the last winner wins, too. */
  @Field({
    type: number,
    min: 1,
    required: true,
    tab: 'RULES',
    condition: `type == "${IncentiveType.competition}"`,
    columnDefinition: { hide: true },
  })
  winners?: number;

  @Field({ type: toggle, tab: 'RULES', columnDefinition: { hide: true } })
  isUnitCurrency?: boolean;

  @Field({
    type: text,
    required: true,
    tab: 'RULES',
    placeholder: 'INCENTIVEUNITPLACEHOLDER',
    columnDefinition: { hide: true },
  })
  unit?: string;

  /**
   * `deleteOnHidden: false` is not set, so the targets are not kept when another `type` hides this
   * field.
   */
  @Field({
    type: FormFieldType.incentivetargets,
    required: true,
    tab: 'RULES',
    condition: `type == "${IncentiveType.milestones}"`,
    filterable: false,
    sortable: false,
  })
  targets?: IncentiveTarget[];

  /**
   * Each entry wraps the id of a product, and the product itself may be absent. `forceName` makes
   * `products.length` a path from the record: two entries show 2.
   */
  @Field({
    type: autocomplete,
    collectionName: 'products',
    multiple: true,
    required: true,
    tab: 'PRODUCTS',
    filterable: false,
    icon: 'product',
    columnDefinition: { name: 'products.length', forceName: true, hide: true },
  })
  products?: { productRef: string; product?: Product }[];

  @Field({
    ...choice(...Object.values(IncentiveParticipantType)),
    title: 'PARTICIPANTTYPE',
    required: true,
    clearable: false,
    filterable: true,
    tab: 'PARTICIPANTS',
  })
  partType?: IncentiveParticipantType;

  /**
   * The cell counts the entries as for `products`, but this column is not hidden at the start.
   */
  @Field({
    type: FormFieldType.incentiveparticipants,
    required: true,
    tab: 'PARTICIPANTS',
    filterable: false,
    sortable: false,
    columnDefinition: { name: 'participants.length', forceName: true },
  })
  participants?: IncentiveParticipant[];

  /** Only "draft" and "archived" are stored; the other states follow from the dates. */
  @Field({
    ...choice(...Object.values(IncentiveStatus)),
    visible: false,
    readonly: true,
    filterable: true,
    columnDefinition: { hide: true },
  })
  status?: IncentiveStatus;

  ownerRef?: string;
  group?: string[];
}

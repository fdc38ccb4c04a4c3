/*
 * Describes a type of store, kept in `locationtypes`, to which stores refer through `type` and
 * `typeRef`. The decorators set how its fields appear in the form, in lists and in exports.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker } from './shared/pickers';
import { part, query } from './shared/relations';

const { text, number } = FormFieldType;

/** A type of store. */
@Model({
  className: 'LocationType',
  collectionName: 'locationtypes',
  icon: 'company',
  ...query(part('_tenant', ['_id', 'name'])),
})
export class LocationType extends Entity {
  /**
   * Redeclared to attach options to the inherited id: it is not visible, but still exported, ahead
   * of the name.
   */
  @Field({ type: text, visible: false, forceExport: true, exportOrder: 1, columnDefinition: { hide: true } })
  override _id!: string;

  @Searchable()
  @Field({ type: text, required: true, exportOrder: 2 })
  name?: string;

  /**
   * This `columnDefinition` replaces that of `groupPicker` whole, so anything needed from there
   * must be repeated here.
   */
  @Field({
    ...groupPicker,
    title: 'GROUPS',
    required: true,
    columnDefinition: { width: 350, cellRenderer: 'groupRenderer', cellRendererParams: { maxLine: 1 } },
  })
  group?: string[];

  /** How many stores have this type. */
  @Field({ type: number, readonly: true, forceExport: true, exportOrder: 4, columnDefinition: { width: 150 } })
  count?: number;
}

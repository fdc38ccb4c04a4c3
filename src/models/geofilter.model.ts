import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormField } from './form-field';
import type { Location } from './location.model';
import type { LocationType } from './location-type.model';
import { Entity } from './shared/entity';
import { nameUser } from './shared/form-hooks';
import { userPicker } from './shared/pickers';
import { part, person, query, storeFields } from './shared/relations';
import type { User } from './user.model';

const { text, autocomplete } = FormFieldType;
/**
 * `exportOrder` runs from 1 to 5 over the fields below, so a new exported field needs a number
 * that fits in.
 */
const exported = (exportOrder: number): Partial<FormField> => ({
  type: text,
  visible: false,
  forceExport: true,
  exportOrder,
  // Most of them are ids, which only sheets need.
  columnDefinition: { hide: true },
});
/** One of the two lists is required. */
const unlessGiven = (other: string): string => `not (length("${other}")>0)`;
/**
 * The column reads `length` from the field's value, so a cell with three chosen stores shows 3.
 */
const chosen: Partial<FormField> = {
  type: autocomplete,
  multiple: true,
  clearable: true,
  suppressExport: true,
  filterable: false,
  columnDefinition: { name: 'length', width: 200 },
};

const stores = part(
  'locations',
  storeFields.filter((field) => field !== 'info'),
);
/**
 * Only `fields` is taken from here. The decorator lists its relations again in `include`, so a new
 * relation must be added in both places.
 */
const { fields } = query(stores, part('locationtypes', ['*']), person('user'), part('_tenant', ['_id', 'name']));

/** The stores for which somebody is responsible, by name and by type. Each user has one such record. */
@Model({
  className: 'Geofilter',
  collectionName: 'geofilters',
  icon: 'geo-filter',
  fields,
  include: [stores, 'locationtypes', person('user'), part('_tenant', ['_id', 'name'])],
})
export class Geofilter extends Entity {
  @Field(exported(1))
  override _id!: string;

  /**
   * The `undefined` after the spread removes `hide: true`, so this column is not hidden like those
   * of the ids.
   */
  @Searchable()
  @Field({ ...exported(2), columnDefinition: undefined })
  username?: string | null;

  @Field({
    ...userPicker,
    required: true,
    clearable: true,
    filterable: true,
    suppressExport: true,
    subQueryOverride: { field: 'userRef', values: '_id' },
    onChange: nameUser,
  })
  user?: User;

  @Field({ ...exported(3), filterable: false })
  userRef?: string | null;

  /**
   * With two entries in `locationtypes`, `length("locationtypes")>0` holds and `not` turns it
   * round, so stores are optional. With both lists empty, both are required.
   */
  @Field({ ...chosen, collectionName: 'locations', required: unlessGiven('locationtypes') })
  locations?: Location[];

  /**
   * `type` must follow the spread, or the list of ids would be treated as text.
   */
  @Field({ ...exported(4), type: autocomplete, collectionName: 'locations', multiple: true, filterable: false })
  locationsRef?: string[];

  @Field({ ...chosen, collectionName: 'locationtypes', required: unlessGiven('locations') })
  locationtypes?: LocationType[];

  @Field({ ...exported(5), type: autocomplete, collectionName: 'locationtypes', multiple: true, filterable: false })
  locationtypesRef?: string[];
}

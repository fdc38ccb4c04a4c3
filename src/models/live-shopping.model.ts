/*
 * Describes the record of a live shopping event, kept in `liveshoppings`, and the form in which it
 * is edited. The decorators attach the form and column options to the properties, while the
 * properties themselves only carry the data. Options that several fields have in common stand in
 * constants above the class, so a change there reaches each field that uses them.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormField } from './form-field';
import { Entity } from './shared/entity';
import { languagePicker } from './shared/pickers';

const { text, textarea, toggle, number, datetime, photo, autocomplete } = FormFieldType;
const picture: Partial<FormField> = { type: photo, allowLibrary: true, allowGif: true, allowUnsplash: true, flex: 50 };
/**
 * Spread last into its fields. Spreads are shallow, so this `columnDefinition` would replace an
 * earlier one whole instead of merging with it.
 */
const narrow = { columnDefinition: { hide: false, width: 100 } };

/** A live video show in which people can buy products. */
@Model({ className: 'LiveShopping', collectionName: 'liveshoppings', icon: 'shopping-basket' })
export class LiveShopping extends Entity {
  @Searchable()
  @Field({ type: text, required: true })
  title?: string;

  @Field(picture)
  logo?: string;

  @Field(picture)
  image?: string;

  @Field({ type: datetime, required: true })
  date?: string | Date;

  @Field({ type: textarea, required: true })
  description?: string;

  /**
   * The options after the spread win over those of `languagePicker`, so the language is required
   * here whatever the picker says.
   */
  @Field({ ...languagePicker, required: true, clearable: false, deleteOnHidden: false, icon: 'flag' })
  language?: string;

  @Field({
    type: autocomplete,
    collectionName: 'violetproducts',
    multiple: true,
    required: true,
    placeholder: 'SELECTPRODUCTS',
    icon: 'product',
  })
  products?: object[];
  productsRef?: string[];

  /** How many people can take part. */
  @Field({ type: number, min: 1, ...narrow })
  limit?: number;

  @Field({ type: toggle, ...narrow })
  forceRegistration?: boolean;

  @Field({ type: toggle, ...narrow })
  enableChat?: boolean;
}

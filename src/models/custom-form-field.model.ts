/*
 * Describes a reusable bundle of form fields: its title, its description, the groups it is for and
 * the field definitions themselves.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { FormField } from './form-field';
import { Entity } from './shared/entity';
import { groupPicker } from './shared/pickers';
import { query } from './shared/relations';

/** Several fields that authors can add to a form together. */
@Model({ className: 'CustomFormField', collectionName: 'customFormFields', icon: 'slider', ...query() })
export class CustomFormField extends Entity {
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Field({ type: FormFieldType.textarea })
  description?: string;

  /**
   * Without this title the label would be `GROUP`, the property's name in capitals.
   */
  @Field({ ...groupPicker, title: 'GROUPS', required: true, tag: false })
  group?: string[];

  /**
   * With `idOnly` off the value holds field definitions rather than ids, and `name` tells them
   * apart, as form fields are identified by name.
   */
  @Field({
    type: FormFieldType.autocomplete,
    entityType: 'formfield',
    idOnly: false,
    idAttributeName: 'name',
    multiple: true,
    required: true,
    description: 'CANNOTEDITTEMPLATEFIELDS',
    showDescriptionAndTitle: true,
    icon: 'product-briefcase',
  })
  fields?: FormField[];
}

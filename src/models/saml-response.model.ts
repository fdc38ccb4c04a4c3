/*
 * Describes a table of login answers, with a column for each of the three decorated properties.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';

/** What a company's own login has answered about a user. */
@Model({ className: 'SAMLResponse', collectionName: 'samlResponse' })
export class SAMLResponse extends Entity {
  /**
   * Plain text here, whereas the settings form allows only username or email for the property of
   * this name.
   */
  @Field({ type: FormFieldType.text, filterable: true, columnDefinition: { hide: false } })
  idpLinkPropertyName?: string;

  @Searchable()
  @Field({ type: FormFieldType.text, columnDefinition: { hide: false } })
  name_id?: string;

  /**
   * The whole answer is kept as JSON. Its column has a flex value, so it takes up the remaining
   * width of the table.
   */
  @Field({ type: FormFieldType.json, columnDefinition: { hide: false, flex: 1 } })
  samlResponse?: object;
}

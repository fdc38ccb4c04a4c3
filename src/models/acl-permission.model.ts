import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** A single permission, which roles can contain. */
@Model({ className: 'AclPermission', collectionName: 'aclPermission', icon: 'diploma', ...query() })
export class AclPermission extends Entity {
  /** The id is entered by the person who creates the permission. */
  @Searchable()
  @Field({ type: FormFieldType.text, title: 'ZUVEXAID', required: true, readonly: 'getAttributeValue("_ect")' })
  override _id!: string;

  @Searchable()
  @Field({ type: FormFieldType.text, required: true, columnDefinition: { hide: true } })
  title?: string;

  @Searchable()
  @Field({ type: FormFieldType.textarea, required: true, columnDefinition: { hide: true } })
  description?: string;
}

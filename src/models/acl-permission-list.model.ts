/*
 * Describes a titled list of permissions for forms and tables, where the decorators define both
 * the input and the column of each field.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** A group of permissions that belong together. Roles consist of such lists. */
@Model({ className: 'AclPermissionList', collectionName: 'aclPermissionList', icon: 'list', ...query() })
export class AclPermissionList extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  /**
   * Holds the ids of the permissions, not the records, and offers them sorted by id.
   */
  @Field({
    type: FormFieldType.autocomplete,
    title: 'PERMISSIONSLIST',
    collectionName: 'aclPermission',
    idOnly: true,
    multiple: true,
    required: true,
    sortModel: [{ colId: '_id', sort: 'asc' }],
    icon: 'key',
    columnDefinition: { width: 500, cellRenderer: 'truncateRenderer' },
  })
  aclPermissionsRef?: string[];
}

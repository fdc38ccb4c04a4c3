/*
 * Describes a role that links users to lists of permissions. The role holds only ids, while the
 * class decorator also requests the titles of the lists and some fields of the users for display.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { roleTypePicker, userPicker } from './shared/pickers';
import { person } from './shared/relations';

/**
 * Taken from the shared relation, so that the users of a role bring the same fields as defined
 * there; each gets the prefix `users.` below.
 */
const { fields } = person('users').scope;

/** A role of users, with its permissions. */
@Model({
  className: 'AclRole',
  collectionName: 'aclRole',
  icon: 'badge',
  fields: ['*', 'aclPermissionLists.title', ...fields.map((field) => `users.${field}`)],
  include: [],
})
export class AclRole extends Entity {
  @Field({ ...roleTypePicker, title: 'ZUVEXATYPE', required: true, filterable: true, icon: 'badge' })
  roleType?: string;

  /** A suffix to the name, for roles of the same type. */
  @Searchable()
  @Field({ type: FormFieldType.text, title: 'SUFFIX', forceExport: true, exportOrder: 1 })
  title?: string;

  /**
   * The form edits ids, but the column reads `aclPermissionLists`, whose titles the class
   * decorator requests.
   */
  @Field({
    type: FormFieldType.autocomplete,
    title: 'PERMISSIONSLIST',
    collectionName: 'aclPermissionList',
    idOnly: true,
    multiple: true,
    required: true,
    clearable: true,
    sortModel: [{ colId: 'title', sort: 'asc' }],
    columnDefinition: { name: 'aclPermissionLists', forceName: true, width: 300 },
  })
  aclPermissionListsRef?: string[];

  /**
   * The column shows the number of users, not their names.
   */
  @Field({
    ...userPicker,
    title: 'USERS',
    idOnly: true,
    multiple: true,
    required: true,
    readonly: true,
    clearable: true,
    columnDefinition: { name: 'usersRef.length', forceName: true, width: 200, cellRenderer: 'numberRenderer' },
  })
  usersRef?: string[];

  @Field({ type: FormFieldType.toggle, title: 'ADDACLROLEININVITEFLOW' })
  isInInvite?: boolean;
}

import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { groupImageFilters, imageMimeTypes } from './shared/mime-types';
import { groupPicker, timestamp } from './shared/pickers';
import { part, query } from './shared/relations';

/** People who can see the same records. Roles are groups, too, and marked by `isRole`. */
@Model({ className: 'Group', collectionName: 'groups', icon: 'group', ...query(part('icon', ['_id', '_downloadURL'])) })
export class Group extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true, exportOrder: 1 })
  title?: string;

  /**
   * The filters limit the choice to certain pictures, and `hiddenFields` keeps these two
   * conditions out of the user's sight.
   */
  @Field({
    type: FormFieldType.autocomplete,
    title: 'PICTURE',
    collectionName: 'files',
    filters: groupImageFilters,
    hiddenFields: ['mimeType', 'tags'],
    accept: imageMimeTypes.join(', '),
    pageSize: 20,
    clearable: true,
    filterable: false,
    sortable: false,
    icon: 'image',
    columnDefinition: { name: '_downloadURL', width: 80 },
  })
  icon?: StoredFile;
  iconRef?: string;

  /** The groups to which this group belongs. */
  @Field({
    ...groupPicker,
    title: 'PARENTGROUPS',
    helpBeneath: 'PARENTGROUPSHELP',
    clearable: true,
    columnDefinition: { width: 200, cellRenderer: 'groupRenderer' },
  })
  groups?: string[];

  /**
   * `name` points the field at `users.list`, so `members` only carries the settings and has the
   * type `never`. With `forceName`, the cell reads `memberCount` from the record itself: it shows
   * a number, not the list of ids.
   */
  @Field({
    name: 'users.list',
    title: 'USERS',
    type: FormFieldType.autocomplete,
    collectionName: 'user',
    idOnly: true,
    multiple: true,
    readonly: true,
    filterable: false,
    icon: 'user',
    columnDefinition: { name: 'memberCount', forceName: true, width: 120, cellRenderer: 'numberRenderer' },
  })
  members?: never;
  users?: { list: string[] };
  memberCount?: number;

  /** "plan" for the group of a course's learners. */
  type?: string;
  isRole?: boolean;

  /**
   * Declared again only to give the inherited attribute a title and settings; `visible: false`
   * must follow the spread to win.
   */
  @Field({ ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;
}

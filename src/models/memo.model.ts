import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { creationDate, picture, tagPicker, userPicker } from './shared/pickers';
import { person, query, store } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';
import type { User } from './user.model';

const { text, textarea, datetime, toggle } = FormFieldType;

/** A task in a list of the team. Its tags say to which list it belongs. */
@Model({
  className: 'Memo',
  collectionName: 'memos',
  ...query(person('users'), store(), person('creator'), person('owner')),
})
export class Memo extends Entity {
  /**
   * An array, as for other tags, but `max: 1` lets the user choose only one list.
   */
  @Searchable()
  @Field({
    ...tagPicker('memos'),
    title: 'ZUVEXALIST',
    placeholder: 'SELECTLIST',
    required: true,
    max: 1,
    subQuery: { field: 'memoRef', values: '_id' },
  })
  tags?: string[];

  @Searchable()
  @Field({ type: text, title: 'ZUVEXATASK', required: true })
  title?: string;

  @Field(creationDate)
  override _ect?: string | Date;

  /**
   * `deleteOnHidden: false` keeps the assigned people when somebody without the right to assign
   * edits the task. The choice also steers `individualTask`: one person leaves that toggle hidden,
   * two show it as long as the task has no `_id`.
   */
  @Field({
    ...userPicker,
    multiple: true,
    required: true,
    condition: RoleCondition.hasMemoAssign,
    deleteOnHidden: false,
    filterable: true,
    sortable: true,
    icon: 'group',
  })
  users?: User[];
  usersRef?: string[];

  /** Each of the chosen people gets a task of his own. This can be chosen only for a new task. */
  @Field({ type: toggle, title: 'MEMOINDIVIDUALTASK', condition: 'length("users")>1 and not (length("_id")>0)' })
  individualTask?: boolean;

  @Searchable()
  @Field({ type: textarea, secondary: true, icon: 'align-left' })
  description?: string;

  @Field({ type: datetime, secondary: true, filterable: true, sortable: true, icon: 'date-time' })
  duedate?: string | Date | null;

  /**
   * Not visible in the form, but available as a filter, where `multiple` allows several people.
   * The record itself has one creator.
   */
  @Field({ ...userPicker, multiple: true, visible: false, filterable: true, icon: 'group' })
  creator?: User;
  creatorRef?: string;

  @Field({
    ...picture,
    title: 'PHOTO',
    exportOrder: 10,
    secondary: true,
    allowAnnotate: true,
    extraDataFieldName: 'imageEdit',
  })
  imageData?: string;

  /** The person who has done the task. */
  owner?: User | null;
  /**
   * Can be null as well as absent, like `owner` and `finishedDate`, so code that reads it must
   * expect both.
   */
  ownerRef?: string | null;
  done?: boolean;
  finishedDate?: string | Date | null;

  location?: Location;
  locationRef?: string;
  group?: string[];
}

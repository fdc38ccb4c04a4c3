import { FormFieldType } from '@helpers/field-types';
import { userDisplayName } from '@helpers/text';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import {
  groupPicker,
  languagePicker,
  picture,
  recordGroups,
  roleTypePicker,
  storePicker,
  tagPicker,
  timestamp,
} from './shared/pickers';
import { part, query, storeWithShelves } from './shared/relations';

// prettier-ignore
const simpleFields = [
  '_id', 'imageData', 'firstName', 'lastName', 'email', 'telephone', 'username', 'lastSeen', 'hiringDate', 'description', '_ect',
  'tags', 'aclRole', '_lmt', 'company', '_tenantRef',
];
// prettier-ignore
const profileFields = [
  '_id', 'imageData', 'firstName', 'lastName', 'email', 'telephone', 'username', 'lastSeen', 'location', 'locationRef',
  'dateOfBirth', 'hiringDate', 'role', 'description', '_ect', 'tags', 'aclRole', '_lmt', 'company', '_tenantRef',
  'hasAccess',
];

/** A person who uses the client, or a customer in the queue of a store. */
@Model({
  className: 'User',
  collectionName: 'user',
  icon: 'user',
  ...query(storeWithShelves(), part('aclRole', ['_id', 'title', 'roleType'])),
})
export class User extends Entity {
  /** The fields that are loaded for a user within another record, and that copies of a user contain. */
  static getSimpleFields = (): string[] => [...simpleFields];
  static readonly simplifiedFields = simpleFields;
  static getProfileFields = (): string[] => [...profileFields];
  static getDisplayName = userDisplayName;

  /** Set where another record names somebody who has left the company. */
  hasLeft?: boolean;

  @Field({ ...picture, title: 'PHOTO', isPortrait: true })
  imageData?: string;

  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  firstName?: string;

  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  lastName?: string;

  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true, icon: 'user' })
  username?: string;

  @Searchable()
  @Field({ type: FormFieldType.email, filterable: true, sortable: true, icon: 'email' })
  email?: string;

  @Field({ type: FormFieldType.tel, icon: 'phone' })
  telephone?: string;

  @Field({ ...languagePicker, filterable: true })
  language?: string;

  @Field({ ...storePicker, title: 'LOCATION', clearable: true, filterable: true })
  location?: Location | null;
  locationRef?: string | null;

  @Field({
    type: FormFieldType.autocomplete,
    title: 'ACLROLE',
    collectionName: 'aclRole',
    idOnly: true,
    filterable: true,
    icon: 'badge',
    columnDefinition: { width: 240, cellRenderer: 'aclRoleRenderer' },
  })
  aclRoleRef?: string;
  aclRole?: { _id: string; title?: string; roleType?: string };

  @Field({
    ...recordGroups,
    title: 'GROUPS',
    name: '_acl.groups.r',
    helpBeneath: 'USERGROUPSHELP',
    helpForMany: 'GROUPSJOINALL',
  })
  readGroups?: never;

  /** Workflow steps that are meant for the manager of a user go to these groups. */
  @Field({ ...groupPicker, clearable: true, helpBeneath: 'MANAGERGROUPSHELP', columnDefinition: { hide: true } })
  managerGroups?: string[];

  @Searchable()
  @Field({
    ...tagPicker('user'),
    filterable: true,
    subQuery: { field: 'userRef', values: '_id' },
    helpBeneath: 'USERTAGSHELP',
  })
  tags?: string[];

  /** The type of the user's role. Missions can be meant for certain types. */
  @Field({ ...roleTypePicker, visible: false, readonly: true, filterable: true })
  role?: string;

  @Field({ type: FormFieldType.text, section: 'ADVANCED', icon: 'company' })
  company?: string;

  @Field({ type: FormFieldType.textarea, section: 'ADVANCED', filterable: false })
  description?: string;

  @Field({ type: FormFieldType.date, section: 'ADVANCED', icon: 'calendar' })
  hiringDate?: string;

  @Field({ type: FormFieldType.date, section: 'ADVANCED', icon: 'calendar' })
  dateOfBirth?: string;

  @Field({ ...timestamp, visible: false })
  lastSeen?: string | Date;

  @Field({ ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false })
  override _lmt?: string | Date;

  isTeam?: boolean;
  invited?: boolean;
  address?: string;

  // Reported by the user's devices
  _geoloc?: [number, number];
  timezone?: string;
  device?: string;
  platform?: string;
  version?: string;
  mobileVersion?: string;
  /** The push addresses of the user's devices; some are stored by app. */
  oneSignalId?: string[];
  oneSignalAppIds?: Record<string, string[]>;

  /** A phone with little memory: the settings below count as on until the user changes them. */
  isLowEndDevice?: boolean;
  enableLowPerformanceCamera?: boolean;
  enableVirtualScroll?: boolean;

  /** The names of the widgets on the user's home page in their order, and of those that he has hidden. */
  homeWidgets?: { active?: string[]; inactive?: string[] };

  termsOfAcceptanceDate?: string | Date;
  notificationSettings?: { muteList?: { type: string; id: string }[]; [setting: string]: unknown };
  /** Badges that the user has won, but not seen yet, by page. */
  pendingBadges?: Record<string, unknown>;
}

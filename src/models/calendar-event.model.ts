import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { EventType } from './shared/enumerations';
import { endMovesWithStart } from './shared/form-hooks';
import { copyLocationGeoloc } from './shared/location-form';
import { choice, recordGroups, tagPicker, userPicker } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, toggle, datetime, url } = FormFieldType;

/** An appointment or an event, private or for everybody of some groups. */
@Model({
  className: 'CalendarEvent',
  collectionName: 'calendarEvents',
  icon: 'calendar',
  ...query(person('creator'), person('users')),
})
export class CalendarEvent extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  @Field({
    type: datetime,
    required: true,
    filterable: true,
    sortable: true,
    externalValidators: [{ externalFieldName: 'endDate', rule: 'lower' }],
    onChange: endMovesWithStart('endDate'),
    icon: 'calendar',
  })
  startDate?: string | Date;

  @Field({
    type: datetime,
    required: true,
    filterable: true,
    sortable: true,
    externalValidators: [{ externalFieldName: 'startDate', rule: 'higher' }],
    icon: 'calendar',
  })
  endDate?: string | Date;

  @Field({ type: toggle, columnDefinition: { hide: true } })
  allDay?: boolean;
  /** The days of an event without times, such as "2026-05-06": they are the same in all time zones. */
  startDay?: string | null;
  endDay?: string | null;

  @Field({ ...choice(EventType.PRIVATE, EventType.PUBLIC), clearable: false, filterable: true, icon: 'eye' })
  eventType?: EventType;

  @Field({
    ...userPicker,
    title: 'GUESTS',
    multiple: true,
    condition: `eventType == "${EventType.PRIVATE}"`,
    filterable: true,
  })
  users?: User[];
  usersRef?: string[];

  @Field({
    ...recordGroups,
    title: 'GROUPS',
    condition: `eventType == "${EventType.PUBLIC}"`,
  })
  group?: string[];

  @Searchable()
  @Field({ type: FormFieldType.address, secondary: true, filterable: false, icon: 'position', onChange: copyLocationGeoloc })
  address?: string;

  @Field({ type: url, secondary: true, filterable: false, icon: 'videocall', columnDefinition: { hide: true } })
  virtualRoomUrl?: string;

  @Searchable()
  @Field({ type: textarea, secondary: true, filterable: false, icon: 'align-left' })
  description?: string;

  @Field({
    type: FormFieldType.multiphotos,
    title: 'PHOTOS',
    allowLibrary: true,
    secondary: true,
    filterable: false,
    sortable: false,
    icon: 'camera',
    columnDefinition: { hide: true },
  })
  photosSrc?: string[];

  @Searchable()
  @Field({ ...tagPicker('calendarEvents'), secondary: true, filterable: true })
  tags?: string[];

  @Field({
    ...userPicker,
    readonly: true,
    visible: false,
    filterable: true,
    columnDefinition: { cellRenderer: 'userRenderer' },
  })
  creator?: User;
  creatorRef?: string;

  isPublic?: boolean;
  /** Whether the news contain a post about the event. */
  shared?: boolean;
  disableNotifications?: boolean;
  disableLikes?: boolean;
  disableComments?: boolean;

  documents?: StoredFile[];
  documentsRef?: string[];
  totalUserCount?: number;
  /** Who comes, who doesn't, and who may come. */
  eventInfo?: { join?: User[]; decline?: User[]; maybe?: User[] };
  participantStatus?: 'join' | 'decline' | 'maybe';
}

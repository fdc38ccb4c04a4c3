import { FormFieldType } from '@helpers/field-types';
import { stateChoices } from '@helpers/record-states';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { choice, storePicker } from './shared/pickers';

const { text, email, tel, number, datetime, autocomplete } = FormFieldType;

const isCall = '(length("callType")>0)';

/**
 * The form with which customers join a store's queue or book a visit. Datasets can add fields to it. The store's own form
 * has the same questions, but its own conditions for them.
 */
@Model({ className: 'WaitlistVisitCreate' })
export class WaitlistVisitCreate extends Entity {
  @Field({
    type: autocomplete,
    states: 'visit',
    values: stateChoices('visit'),
    translate: true,
    isLocal: true,
    clearable: false,
    filterable: true,
    icon: 'flag',
    columnDefinition: { cellRenderer: 'recordStateRenderer' },
  })
  state?: string;

  @Field({
    ...choice('videocall', 'phonecall'),
    required: true,
    condition: isCall,
    filterable: true,
    icon: 'phonecall',
  })
  callType?: 'videocall' | 'phonecall';

  /** Only needed in the form, and not stored. */
  @Field({
    ...choice('callnow', 'scheduleacall'),
    required: true,
    condition: isCall,
    filterable: false,
  })
  callScheduleType?: 'callnow' | 'scheduleacall';

  @Field({
    type: number,
    required: true,
    min: 1,
    condition: `not ${isCall}`,
    deleteOnHidden: false,
    icon: 'group',
  })
  partySize?: number;

  @Field({
    type: datetime,
    required: true,
    condition: 'type == "scheduleappointment" or callScheduleType == "scheduleacall"',
    filterable: true,
    // Who has queued has no booking.
    otherwise: 'waitlistTime',
    sortable: true,
    icon: 'calendar',
  })
  date?: string;

  @Searchable()
  @Field({ type: text, title: 'CUSTOMERNAME', required: true, filterable: true, icon: 'user' })
  name?: string;

  @Searchable()
  @Field({ type: tel, filterable: true, icon: 'phone' })
  phone?: string;

  @Searchable()
  @Field({ type: email, filterable: true, icon: 'email' })
  email?: string;

  @Field({ ...storePicker, title: 'LOCATION', visible: false, filterable: true })
  location?: Location;
  locationRef?: string;

  /** When the customer joined the queue. */
  @Field({ type: datetime, readonly: true, sortable: true, icon: 'time' })
  waitlistTime?: string | Date;

  /** How long a booked visit takes, in seconds. */
  duration?: number;
  /** "noinfo" if the store has added the customer, "scheduleappointment" for an appointment, or a type that the customer has chosen. */
  type?: string;
}

import { FormFieldType } from '@helpers/field-types';
import { CalendarEvent } from './calendar-event.model';
import { ExtendModel, Field, Model } from './decorators';

const { toggle } = FormFieldType;
const ofPost = { type: toggle, section: 'ADVANCED', condition: 'shared == 1', deleteOnHidden: false } as const;

/** The form for an event: the event itself, and whether and how it is announced in the news. */
@ExtendModel({ extendedClass: 'CalendarEventForm', baseClass: 'CalendarEvent' })
@Model({ className: 'CalendarEventForm' })
export class CalendarEventForm extends CalendarEvent {
  @Field({ type: toggle, title: 'EVENTSHARED', section: 'ADVANCED' })
  override shared?: boolean;

  @Field({ ...ofPost, allowTitle: 'ALLOWNOTIFICATIONS' })
  override disableNotifications?: boolean;

  @Field({ ...ofPost, allowTitle: 'ALLOWLIKES' })
  override disableLikes?: boolean;

  @Field({ ...ofPost, allowTitle: 'ALLOWCOMMENTS' })
  override disableComments?: boolean;
}

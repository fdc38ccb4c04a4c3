import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { choice, ofNextMissions } from './shared/pickers';

const { text, toggle, number, datetime, starrating } = FormFieldType;
const published = 'type == "mission" or type == "todo" or type == "poll"';
const ofMissions = { fold: 'SELDOMNEEDED', condition: 'type == "mission"' } as const;

/** When the missions of a campaign have to be done, and whether they are repeated. */
@Model({ className: 'MissionDescriptionSchedule' })
export class MissionDescriptionSchedule {
  /** The dialog removes some of these choices by their index, so their order must stay. */
  @Field({ ...choice('oneoff', 'recurring', 'permanent'), required: true, clearable: false })
  recurrenceType?: 'oneoff' | 'recurring' | 'permanent';

  /** The missions are published on each of these dates. */
  @Field({
    type: FormFieldType.recurrence,
    required: true,
    condition: 'recurrenceType == "recurring"',
  })
  recurrence?: object;

  /** For repeated campaigns, `recurrence` contains the first date. */
  @Field({ type: datetime, condition: 'recurrenceType != "recurring"' })
  validFrom?: string | Date;

  @Field({ type: toggle, condition: 'recurrenceType == "oneoff"' })
  hasDuedate?: boolean;

  @Field({
    type: datetime,
    required: true,
    condition: 'recurrenceType == "oneoff" and hasDuedate == 1',
    icon: 'calendar',
  })
  duedate?: string | Date;

  @Field({
    type: toggle,
    title: 'TELLSTORES',
    helpBeneath: 'TELLSTORESTELLS',
    condition: published,
  })
  notify?: boolean;

  @Field({ type: text, title: 'WHATNOTICESAYS', condition: 'notify == 1' })
  notifyBody?: string;

  /** Repeated campaigns send a notice with each round. */
  @Field({
    type: datetime,
    title: 'NOTICESENTON',
    placeholder: 'ATONCE',
    condition: 'notify == 1 and recurrenceType != "recurring"',
  })
  notifyScheduledDate?: string | Date;

  @Field({ ...ofMissions, type: toggle, title: 'STAYSOPEN', helpBeneath: 'STAYSOPENTELLS' })
  autoRenewOnBooking?: boolean;

  @Field({ ...ofMissions, type: number, min: 0, textSuffix: 'min', title: 'TAKESABOUT' })
  duration?: number;

  @Field({ ...ofMissions, type: starrating, title: 'PRIORITY' })
  priority?: number;

  @Field({
    ...ofMissions,
    type: datetime,
    title: 'VALIDUNTIL',
    condition: 'type == "mission" and recurrenceType != "recurring"',
  })
  validUntil?: string | Date;

  @Field(ofNextMissions('SCHEDULEOFNEXTMISSIONS'))
  info?: never;

  type?: string;
}

import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { choice, ofNextMissions } from './shared/pickers';

const { toggle, datetime } = FormFieldType;

/** When the missions of a campaign are due, and whether they come again. */
@Model({ className: 'MissionDescriptionSchedule' })
export class MissionDescriptionSchedule {
  /** The dialog takes choices away by their position. */
  @Field('MissionDescriptionSchedule', { ...choice('oneoff', 'recurring', 'permanent'), required: true, clearable: false })
  recurrenceType?: 'oneoff' | 'recurring' | 'permanent';

  /** Its missions are published at each of these dates. */
  @Field('MissionDescriptionSchedule', {
    type: FormFieldType.recurrence,
    required: true,
    condition: 'recurrenceType == "recurring"',
  })
  recurrence?: object;

  /** What recurs says itself when it begins. */
  @Field('MissionDescriptionSchedule', { type: datetime, condition: 'recurrenceType != "recurring"' })
  validFrom?: string | Date;

  @Field('MissionDescriptionSchedule', { type: toggle, condition: 'recurrenceType == "oneoff"' })
  hasDuedate?: boolean;

  @Field('MissionDescriptionSchedule', {
    type: datetime,
    required: true,
    condition: 'recurrenceType == "oneoff" and hasDuedate == 1',
    icon: 'calendar',
  })
  duedate?: string | Date;

  @Field('MissionDescriptionSchedule', ofNextMissions('SCHEDULEOFNEXTMISSIONS'))
  info?: never;
}

import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { groupPicker, missionPerPerson, ofNextMissions, roleTypePicker, whoFillsIn } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';

const { toggle, number } = FormFieldType;
const ofStores = 'type == "mission" or type == "todo"';
const ofMissions = { fold: 'SELDOMNEEDED', condition: 'type == "mission"' } as const;

/** Who does what a campaign asks, and who judges it. */
@Model({ className: 'MissionDescriptionPeople' })
export class MissionDescriptionPeople {
  @Field('MissionDescriptionPeople', ofNextMissions('AUDIENCEOFNEXTMISSIONS'))
  info?: never;

  /** Requests have groups that answer them; from older ones the roles can be taken. */
  @Field('MissionDescriptionPeople', {
    ...roleTypePicker,
    ...whoFillsIn,
    condition: 'not (type == "service") or length("roles")>0',
    deleteOnHidden: false,
  })
  roles?: string[] | null;

  @Field('MissionDescriptionPeople', { ...missionPerPerson, tab: undefined, condition: ofStores })
  publishOnUsers?: boolean;

  /** Without any, those of the store answer. */
  @Field('MissionDescriptionPeople', {
    ...groupPicker,
    title: 'WHOANSWERS',
    helpBeneath: 'WHOANSWERSTELLS',
    clearable: true,
    condition: 'type == "service"',
  })
  serviceGroups?: string[];

  /** The steps of a process decide. */
  @Field('MissionDescriptionPeople', {
    type: toggle,
    title: 'DONEWHENSENT',
    helpBeneath: 'DONEWHENSENTTELLS',
    condition: 'type == "mission" or type == "poll" or type == "service"',
  })
  skipValidation?: boolean;

  @Field('MissionDescriptionPeople', {
    ...ofMissions,
    type: number,
    min: 0,
    textSuffix: 'm',
    title: 'BEGINNEARSTORE',
    helpBeneath: 'BEGINNEARSTORETELLS',
  })
  distanceMin?: number;

  @Field('MissionDescriptionPeople', { ...ofMissions, type: toggle, title: 'FOROUTSIDERS', helpBeneath: 'FOROUTSIDERSTELLS' })
  isExternal?: boolean;

  @Field('MissionDescriptionPeople', { ...ofMissions, type: toggle, title: 'PAGESSHARABLE', helpBeneath: 'PAGESSHARABLETELLS' })
  sharable?: boolean;

  @Field('MissionDescriptionPeople', {
    ...ofMissions,
    type: number,
    min: 0,
    title: 'MISSIONEARNS',
    helpBeneath: 'MISSIONEARNSTELLS',
    condition: [RoleCondition.isAdminOrClientAdmin, 'type == "mission"'],
    deleteOnHidden: false,
  })
  price?: number;

  type?: string;
}

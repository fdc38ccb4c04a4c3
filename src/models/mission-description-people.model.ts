import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { groupPicker, missionPerPerson, ofNextMissions, roleTypePicker, whoFillsIn } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';

const { toggle, number } = FormFieldType;
const ofStores = 'type == "mission" or type == "todo"';
const ofMissions = { fold: 'SELDOMNEEDED', condition: 'type == "mission"' } as const;

/** Who fills in the missions of a campaign, and who validates them. */
@Model({ className: 'MissionDescriptionPeople' })
export class MissionDescriptionPeople {
  @Field(ofNextMissions('AUDIENCEOFNEXTMISSIONS'))
  info?: never;

  /** Requests are answered by `serviceGroups`. Older ones may still have roles, which can only be removed. */
  @Field({
    ...roleTypePicker,
    ...whoFillsIn,
    condition: 'not (type == "service") or length("roles")>0',
    deleteOnHidden: false,
  })
  roles?: string[] | null;

  @Field({ ...missionPerPerson, tab: undefined, condition: ofStores })
  publishOnUsers?: boolean;

  /** Without a group, people of the store answer. */
  @Field({
    ...groupPicker,
    title: 'WHOANSWERS',
    helpBeneath: 'WHOANSWERSTELLS',
    clearable: true,
    condition: 'type == "service"',
  })
  serviceGroups?: string[];

  /** Whether a mission is done once it is sent. In a process, the steps of the workflow decide that. */
  @Field({
    type: toggle,
    title: 'DONEWHENSENT',
    helpBeneath: 'DONEWHENSENTTELLS',
    condition: 'type == "mission" or type == "poll" or type == "service"',
  })
  skipValidation?: boolean;

  @Field({
    ...ofMissions,
    type: number,
    min: 0,
    textSuffix: 'm',
    title: 'BEGINNEARSTORE',
    helpBeneath: 'BEGINNEARSTORETELLS',
  })
  distanceMin?: number;

  @Field({ ...ofMissions, type: toggle, title: 'FOROUTSIDERS', helpBeneath: 'FOROUTSIDERSTELLS' })
  isExternal?: boolean;

  @Field({ ...ofMissions, type: toggle, title: 'PAGESSHARABLE', helpBeneath: 'PAGESSHARABLETELLS' })
  sharable?: boolean;

  @Field({
    ...ofMissions,
    type: number,
    min: 0,
    textSuffix: 'CURRENCY',
    title: 'MISSIONEARNS',
    helpBeneath: 'MISSIONEARNSTELLS',
    condition: [RoleCondition.isAdminOrClientAdmin, 'type == "mission"'],
    deleteOnHidden: false,
  })
  price?: number;

  type?: string;
}

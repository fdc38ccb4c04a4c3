import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import type { Location } from './location.model';
import type { Mission } from './mission.model';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';
import { answeredCampaign, storePicker, timestamp, userPicker } from './shared/pickers';
import { part, person } from './shared/relations';
import type { User } from './user.model';

// prettier-ignore
const missionFields = [
  'creatorDisplayName', 'creatorRef', 'status', 'validated', 'type', '_id', '_ect', '_lmt', 'title', 'hasWorkflow', 'uniqueKeySuffix', 'kanbanColumnId', 'workflowState',
];

/** The relations of a read of answers. */
export const missiondataInclude = [
  person('user'),
  part('missiondescription', ['title', 'uniqueKeyPrefix', 'kanbanColumns', 'hasWorkflow', 'workflow']),
  part('location', ['title']),
  part('mission', missionFields),
];

/** The fields of a read of answers. */
export const missiondataFields = [
  '*',
  ...missiondataInclude.flatMap(({ relation, scope }) => scope.fields.map((field) => `${relation}.${field}`)),
  'mission.unvalidatedReason',
];

/** The answer to one field of a form, stored under the field's name. */
export interface MissionAnswer {
  value?: unknown;
  fieldType?: FormFieldType;
  comments?: string;
  tasks?: unknown[];
  /** What was drawn and written on a photo. */
  edit?: unknown;
  texts?: unknown;
  drawings?: unknown;
  /** What belongs to each of several photos, by its index, beside what belongs to all. */
  extraData?: Record<string, unknown>;
}

/** The answers to one mission: beside the fields below, one `MissionAnswer` a field of its form. */
@Model({
  className: 'MissionData',
  collectionName: 'missiondatas',
  icon: 'form',
  fields: missiondataFields,
  include: missiondataInclude,
  // Answers have no attributes in common, so a text is looked for in the missions.
  searchSubquery: { collectionName: 'missions', field: 'missionRef', values: '_id' },
})
export class MissionData extends Entity {
  @Field('MissionData', { ...answeredCampaign, title: 'CAMPAIGN' })
  missiondescription?: MissionDescription;
  missiondescriptionRef?: string;

  @Field('MissionData', {
    type: FormFieldType.autocomplete,
    title: 'MISSION',
    collectionName: 'missions',
    readonly: true,
    filterable: false,
    icon: 'mission',
    columnDefinition: { name: 'title', hide: true },
  })
  mission?: Mission;
  missionRef?: string;

  @Field('MissionData', { ...storePicker, title: 'LOCATION', readonly: true, filterable: true, showSubQueryFilters: true })
  location?: Location;
  locationRef?: string;

  @Field('MissionData', { ...userPicker, readonly: true, filterable: true, columnDefinition: { cellRenderer: 'userRenderer' } })
  user?: User;
  userRef?: string;

  @Field('MissionData', {
    ...timestamp,
    title: 'DATE',
    type: FormFieldType.datetime,
    filterable: true,
    columnDefinition: { width: 180 },
  })
  date?: string | Date;

  @Field('MissionData', {
    type: FormFieldType.toggle,
    readonly: true,
    filterable: true,
    icon: 'validated',
    columnDefinition: { cellRenderer: 'missionValidationRenderer' },
  })
  validated?: boolean;

  status?: string;
  address?: string;
  validatedByRef?: string;
  /** Where the answers were sent from: [longitude, latitude]. */
  _geolocSave?: [number, number];
}

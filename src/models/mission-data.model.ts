import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { Location } from './location.model';
import type { Mission } from './mission.model';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';
import { answeredCampaign, storePicker, timestamp, userPicker, verdict } from './shared/pickers';
import { part, person } from './shared/relations';
import type { User } from './user.model';

// prettier-ignore
const missionFields = [
  'creatorDisplayName', 'creatorRef', 'status', 'validated', 'type', '_id', '_ect', '_lmt', 'title', 'hasWorkflow', 'uniqueKeySuffix', 'kanbanColumnId', 'workflowState',
];

/** The related records that are loaded with answers. */
export const missiondataInclude = [
  person('user'),
  part('missiondescription', ['title', 'uniqueKeyPrefix', 'kanbanColumns', 'hasWorkflow', 'workflow']),
  part('location', ['title', '_geoloc']),
  part('mission', missionFields),
];

/** The fields that are loaded of answers. */
export const missiondataFields = [
  '*',
  ...missiondataInclude.flatMap(({ relation, scope }) => scope.fields.map((field) => `${relation}.${field}`)),
  'mission.unvalidatedReason',
];

/** The answer to one field of a form. It is stored under the name of the field. */
export interface MissionAnswer {
  value?: unknown;
  fieldType?: FormFieldType;
  /** How the answer counted in the audit when it was given. */
  valueType?: string;
  comments?: string;
  tasks?: unknown[];
  /** What somebody has drawn and written on a photo. */
  edit?: unknown;
  texts?: unknown;
  drawings?: unknown;
  /** The tags of a photo. */
  tags?: string[];
  /** For an answer with several photos: the data of each photo, by its index. */
  extraData?: Record<string, unknown>;
}

/** The answers to one mission: the fields below, and one `MissionAnswer` for each field of the form. */
@Model({
  className: 'MissionData',
  collectionName: 'missiondatas',
  icon: 'form',
  fields: missiondataFields,
  include: missiondataInclude,
  // The answers of different forms have no fields in common, so the text search looks into the missions.
  searchSubquery: { collectionName: 'missions', field: 'missionRef', values: '_id' },
})
export class MissionData extends Entity {
  @Field({ ...answeredCampaign, title: 'CAMPAIGN' })
  missiondescription?: MissionDescription;
  missiondescriptionRef?: string;

  @Field({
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

  @Field({ ...storePicker, title: 'LOCATION', readonly: true, filterable: true, showSubQueryFilters: true })
  location?: Location;
  locationRef?: string;

  @Field({ ...userPicker, readonly: true, filterable: true, columnDefinition: { cellRenderer: 'userRenderer' } })
  user?: User;
  userRef?: string;

  @Field({
    ...timestamp,
    title: 'DATE',
    type: FormFieldType.datetime,
    filterable: true,
    columnDefinition: { width: 180 },
  })
  date?: string | Date;

  @Field(verdict)
  validated?: boolean;

  status?: string;
  address?: string;
  validatedByRef?: string;
  /** Where the answers were sent from: [longitude, latitude]. */
  _geolocSave?: [number, number];
}

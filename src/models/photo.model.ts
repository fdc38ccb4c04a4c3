import { FormFieldType } from '@helpers/field-types';
import { stateChoices } from '@helpers/record-states';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';
import { answeredCampaign, storePicker, tagPicker, timestamp, userPicker, verdict } from './shared/pickers';
import { part, person, query } from './shared/relations';
import type { User } from './user.model';

const { photo, text, toggle } = FormFieldType;

/** A photo from the answers to a mission. The backend creates these records. */
@Model({
  className: 'Photo',
  collectionName: 'photos',
  icon: 'photo',
  ...query(
    part('missiondescription', ['_id', 'title']),
    part('location', ['_id', 'title', 'address', 'clientid', 'tags']),
    person('user'),
  ),
})
export class Photo extends Entity {
  @Field({
    type: photo,
    title: 'PHOTO',
    readonly: true,
    filterable: false,
    sortable: false,
    forceExport: true,
    columnDefinition: { width: 52 },
  })
  value?: string;

  /** The title of the question that was answered with the photo. */
  @Searchable()
  @Field({ type: text, title: 'FIELD', readonly: true, filterable: true, sortable: true })
  title?: string;

  @Field({ ...answeredCampaign, title: 'CAMPAIGN' })
  missiondescription?: MissionDescription;
  missiondescriptionRef?: string;

  // As with missions: its address has the name that the store had then.
  @Searchable('title')
  @Field({ ...storePicker, title: 'LOCATION', readonly: true, filterable: true, showSubQueryFilters: true })
  location?: Location;
  locationRef?: string;

  @Searchable()
  @Field({ type: text, readonly: true, filterable: false, icon: 'position', columnDefinition: { hide: true } })
  address?: string;

  @Field({ ...userPicker, readonly: true, filterable: true, columnDefinition: { cellRenderer: 'userRenderer' } })
  user?: User;
  userRef?: string;

  @Searchable()
  @Field({ ...tagPicker('photos'), filterable: true })
  tags?: string[];

  @Field({ type: toggle, filterable: true, icon: 'flag' })
  flagged?: boolean;

  /** Photos don't say whether somebody still has to judge them. */
  @Field({
    ...verdict,
    values: stateChoices('verdict', 'validated', 'rejected'),
    columnDefinition: { ...verdict.columnDefinition, hide: true },
  })
  validated?: boolean;

  @Searchable()
  @Field({ type: text, readonly: true, filterable: true, icon: 'comment' })
  comments?: string;

  @Field({ ...timestamp, title: 'DATE', filterable: true, columnDefinition: { width: 180 } })
  date?: string | Date;

  // The mission from which the photo comes, and the post that shows it
  missionRef?: string;
  missiondataRef?: string;
  name?: string;
  type?: string;
  feedRef?: string;
  /** The answer has several photos, and this one stands at `multiIndex`. */
  isMulti?: boolean;
  multiIndex?: number;
  userDisplayname?: string;

  // What was drawn and written on the photo; the last three fields are for older photos
  drawings?: unknown;
  annotations?: unknown[];
  stitch?: string;
  svgData?: unknown;
  edit?: unknown;
  texts?: unknown;
}

/*
 * Holds the choices of a form that pairs several stores with several campaigns for booking. It has
 * no collection and does not extend `Entity`, so it describes form input and not a stored record.
 * Both fields are required.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { Location } from './location.model';
import type { MissionDescription } from './mission-description.model';

const { autocomplete } = FormFieldType;

/** Books missions of several campaigns in several stores at once. */
@Model({ className: 'MissionBookMultiple' })
export class MissionBookMultiple {
  @Field({
    type: autocomplete,
    title: 'SELECTLOCATIONS',
    collectionName: 'locations',
    multiple: true,
    required: true,
  })
  locations?: Location[];
  locationsRef?: string[];

  /**
   * The filters leave out archived campaigns and those with a workflow. The `subQuery` then
   * matches `_id` against the `descriptionRef` of missions whose status is not excluded: a
   * campaign with three finished missions is not offered, but one more mission in another status
   * brings it back.
   */
  @Field({
    type: autocomplete,
    title: 'SELECTCAMPAIGNS2',
    collectionName: 'missiondescriptions',
    multiple: true,
    filterable: true,
    filters: [
      [
        { field: 'archived', operator: { _id: 'neq' }, value: true },
        { field: 'hasWorkflow', operator: { _id: 'neq' }, value: true },
        { field: 'type', operator: { _id: 'eq' }, value: 'mission' },
      ],
    ],
    hiddenFields: 'archived',
    // Only campaigns that still have missions to book
    subQuery: {
      collectionName: 'missions',
      field: '_id',
      values: 'descriptionRef',
      where: { status: { nin: ['booked', 'finished', 'archived'] } },
    },
    icon: 'campaign',
    columnDefinition: { name: 'title' },
  })
  descriptions?: MissionDescription[];
  descriptionsRef?: string[];
}

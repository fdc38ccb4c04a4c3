/*
 * Describes the form for planning a visit: who goes, to which store, when, and for which
 * campaigns. Only the end date may stay empty. The campaigns come from a multi-input with a single
 * autocomplete column, so the value is an array of one-element arrays and not a flat list. That
 * column carries its own filters on publicity, type and archiving.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { Location } from './location.model';
import type { MissionDescription } from './mission-description.model';
import { userPicker } from './shared/pickers';
import type { User } from './user.model';
import { oneOf } from './filters';

const { autocomplete, datetime, multiinput } = FormFieldType;

/** A visit to a store that is planned for somebody, with the campaigns to work on there. */
@Model({ className: 'VisitSchedule' })
export class VisitSchedule {
  @Field({ ...userPicker, required: true })
  user?: User;
  userRef?: string;

  /**
   * No filters are set here, so unlike the campaigns below, the choice of stores is not narrowed
   * by this field.
   */
  @Field({ type: autocomplete, collectionName: 'locations', required: true })
  location?: Location;
  locationRef?: string;

  @Field({ type: datetime, required: true })
  date?: string | Date;

  @Field({ type: datetime })
  endDate?: string | Date;

  /** Each row contains one campaign. */
  @Field({
    type: multiinput,
    columns: [
      {
        label: 'CAMPAIGN',
        required: true,
        orderInLabel: true,
        inputComponentTag: 'zux-form-autocomplete',
        inputComponentProps: {
          collectionName: 'missiondescriptions',
          clearable: true,
          filters: [
            [
              { field: 'public', operator: { _id: 'neq' }, value: true },
              oneOf('type', ['mission']),
              { field: 'archived', operator: { _id: 'neq' }, value: true },
            ],
          ],
        },
      },
    ],
    required: true,
    hideLabel: true,
    reverseValueDimensions: true,
  })
  campaigns?: MissionDescription[][];
}

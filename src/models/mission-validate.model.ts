import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

/** The message of a manager who accepts a mission. */
@Model({ className: 'MissionValidate' })
export class MissionValidate {
  @Field({ type: FormFieldType.starrating, max: 5 })
  rating?: number;

  @Field({ type: FormFieldType.textarea })
  comments?: string;
}

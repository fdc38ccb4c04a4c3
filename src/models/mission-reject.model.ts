import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { translationPicker } from './shared/pickers';
import type { Translation } from './translation.model';

const { textarea, checkbox } = FormFieldType;
const isMissing = (field: string): string => `isNullOrEmpty(getAttributeValue("${field}")) == 1`;

/** The reason for rejecting a finished mission. */
@Model({ className: 'MissionReject' })
export class MissionReject {
  @Field({
    ...translationPicker('isReject'),
    required: `${isMissing('comments')} and hasReasons == 1`,
    placeholder: 'SELECTREASON',
    clearable: true,
  })
  reason?: Translation | null;
  reasonRef?: string;

  @Field({ type: textarea, required: isMissing('reason') })
  comments?: string;

  /** Whether the mission can be filled in once more. */
  @Field({ type: checkbox, condition: 'type !="poll"' })
  republish?: boolean;

  @Field({ type: checkbox, condition: 'republish == 1 and type !="todo" and type !="poll"' })
  republishWithAnswers?: boolean;

  type?: string;
  /** Whether the company has written any reasons to choose from. */
  hasReasons?: boolean;
}

import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { isActivated } from './form-definition/campaign-types';
import { RoleCondition } from './shared/role-conditions';

/** The settings of one page of a form. */
@Model({ className: 'Slide' })
export class Slide {
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Field({ type: FormFieldType.textarea })
  description?: string;

  /** The page is filled in by the person who sends the request. */
  @Field({
    type: FormFieldType.checkbox,
    title: 'FORREQUESTER',
    condition: [RoleCondition.hasService, isActivated, 'not (hasWorkflow == 1)'],
    deleteOnHidden: false,
    help: 'PAGEFORREQUESTERTOOLTIP',
  })
  service?: boolean;

  type?: string;
  hasWorkflow?: boolean;
}

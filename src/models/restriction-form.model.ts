import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { choice, groupPicker, tagPicker } from './shared/pickers';

/** Limits a page or field of a form to stores with certain tags, or to certain groups. */
@Model({ className: 'RestrictionForm' })
export class RestrictionForm {
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Field({ ...choice('in', 'notin'), title: 'RESTRICTIONOPERATOR', required: true, clearable: false })
  operator?: 'in' | 'notin';

  @Field({
    ...tagPicker('locations'),
    forceDisableCustomTags: true,
    required: true,
    condition: 'type == "tags"',
  })
  tags?: string[];

  @Field({ ...groupPicker, title: 'GROUPS', required: true, condition: 'type == "groups"' })
  group?: string[];

  /** Set by the page that opens the form. */
  type?: 'tags' | 'groups';
}

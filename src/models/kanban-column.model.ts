import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';

/** A column of a board. */
@Model({ className: 'KanbanColumn' })
export class KanbanColumn {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  /** A colour of the theme. */
  @Searchable()
  @Field({ type: FormFieldType.color, allowOther: false })
  color?: string;

  _id?: string;
}

import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { part, personFields, query } from './shared/relations';
import type { User } from './user.model';

/** What somebody answers to a question of the wiki. */
@Model({
  className: 'QuestionAnswer',
  collectionName: 'questionsAnswers',
  icon: 'comment',
  ...query(
    part('user', [...personFields, 'role']),
    part('validator', ['_id', 'firstName', 'lastName', 'username', 'imageData', 'email']),
  ),
})
export class QuestionAnswer extends Entity {
  @Searchable('QuestionAnswer')
  @Field('QuestionAnswer', { type: FormFieldType.textarea, title: 'ANSWER', filterable: true, icon: 'text-predefined' })
  text?: string;

  @Field('QuestionAnswer', { type: FormFieldType.photo, title: 'PHOTO', allowLibrary: true })
  imageData?: string;

  questionRef?: string;
  user?: User;
  userRef?: string;
  /** Whoever called the answer right. */
  validator?: User;
}

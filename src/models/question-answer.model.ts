/*
 * Defines an answer with its author, its validator and its replies, which are answers themselves.
 * Just the text and one photo are form fields; the other members are plain data or calculated
 * values. The query loads the role of the author on top of the usual person fields, but a fixed,
 * short list of fields for the validator.
 */
import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import type { Mention } from './mention';
import { Entity } from './shared/entity';
import { part, personFields, query } from './shared/relations';
import type { User } from './user.model';

/** An answer to a question of the wiki. */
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
  @Searchable()
  @Field({ type: FormFieldType.textarea, title: 'ANSWER', filterable: true, icon: 'text-predefined' })
  text?: string;

  @Field({ type: FormFieldType.photo, title: 'PHOTO', allowLibrary: true })
  imageData?: string;

  videoData?: string;
  mentions?: Mention[];
  questionRef?: string;
  group?: string[];
  user?: User;
  userRef?: string;
  userLanguage?: string;
  date?: string | Date;
  isVerified?: boolean;
  /** The person who marked the answer as right. */
  validator?: User;
  verifiedByRef?: string;
  /** The replies to the answer. */
  comments?: QuestionAnswer[];

  @CalculatedField()
  likesCount?: number;
  @CalculatedField()
  viewsCount?: number;
  /**
   * Depends on who is asking, so a record loaded for one user does not hold for another.
   */
  @CalculatedField()
  isLikedByMe?: boolean;
  @CalculatedField()
  isViewedByMe?: boolean;
  @CalculatedField()
  mediaSrc?: string[];
  /** Set for replies in a list. */
  isChild?: boolean;
  parentRef?: string;
}

/*
 * Holds a comment's text, its writer and its nested answers, along with values worked out for
 * display that are not saved.
 */
import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** A comment on a post, with its answers. */
@Model({ className: 'FeedComment', collectionName: 'feedsComments', icon: 'comment', ...query(person('user')) })
export class FeedComment extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.textarea, required: true })
  text?: string;

  /**
   * The `!` only satisfies the compiler; nothing here checks that the id is set.
   */
  feedRef!: string;
  /**
   * The related record, requested by `person('user')` above; `userRef` is its id.
   */
  user?: User;
  userRef?: string;
  userLanguage?: string;
  date?: string | Date;
  mediaSrc?: string[];
  mentions?: { id: string; content?: string }[];
  /**
   * Answers have the same type, so they can have answers in turn.
   */
  comments?: FeedComment[];

  @CalculatedField()
  likesCount?: number;
  @CalculatedField()
  isLikedByMe?: boolean;
  /** Set for answers that a list shows below their comment. */
  @CalculatedField()
  isChild?: boolean;
  @CalculatedField()
  parentRef?: string;
}

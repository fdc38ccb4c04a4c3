import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { Mention } from './mention';
import type { User } from './user.model';

/** A comment on any record but a post; see `feed-comment.model.ts` for those. */
@Model({ className: 'Comment', collectionName: 'comments', icon: 'comment', ...query(person('user')) })
export class Comment extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.textarea, required: true })
  text?: string;

  user?: User;
  userRef?: string;
  date?: string | Date;
  group?: string[];
  mediaSrc?: string[];
  mentions?: Mention[];

  /** The collection and the id of the record that the comment is about. */
  entityType!: string;
  entityRef!: string;
  /** The comment that this one answers. */
  parentRef?: string;

  @CalculatedField()
  likesCount?: number;
  @CalculatedField()
  isLikedByMe?: boolean;
}

/*
 * Declares the log entry of a failed background task, with a title, a message, the user concerned
 * and the time of creation. Title and message are readonly, since people only read these records.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { author, timestamp } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** An error in work that the backend does by itself. Only the backend creates these records. */
@Model({ className: 'InternalIssue', collectionName: 'internalIssues', icon: 'warning', ...query(person('user')) })
export class InternalIssue extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, readonly: true })
  title?: string;

  @Searchable()
  @Field({ type: FormFieldType.textarea, readonly: true, columnDefinition: { width: 500 } })
  message?: string;

  /**
   * `visible: true` follows the spread, so the person is shown whatever `author` sets.
   */
  @Field({ ...author, visible: true, title: 'USER' })
  user?: User;
  userRef?: string;

  /**
   * Declared again to give the inherited time of creation a title and a column.
   */
  @Field({ ...timestamp, title: 'CREATIONDATE', columnDefinition: { width: 180 } })
  override _ect?: string | Date;
}

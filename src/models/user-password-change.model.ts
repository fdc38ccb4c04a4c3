/*
 * Ties one password change to its user and its creation time, with both columns built from shared
 * pickers whose settings give way to those written after the spread.
 */
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { author, timestamp } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Records that somebody has a new password. Created by the backend. */
@Model({ className: 'UserPasswordChange', collectionName: 'userPasswordChange', icon: 'password', ...query(person('user')) })
export class UserPasswordChange extends Entity {
  @Field({ ...author, visible: true, title: 'USER' })
  user?: User;
  userRef?: string;

  @Field({ ...timestamp, title: 'CREATIONDATE', columnDefinition: { width: 180 } })
  override _ect?: string | Date;
}

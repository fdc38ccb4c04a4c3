import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { author, timestamp } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Somebody has a new password. The backend writes it. */
@Model({ className: 'UserPasswordChange', collectionName: 'userPasswordChange', icon: 'password', ...query(person('user')) })
export class UserPasswordChange extends Entity {
  @Field('UserPasswordChange', { ...author, visible: true, title: 'USER' })
  user?: User;
  userRef?: string;

  @Field('UserPasswordChange', { ...timestamp, title: 'CREATIONDATE', columnDefinition: { width: 180 } })
  override _ect?: string | Date;
}

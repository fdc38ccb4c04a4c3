import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** A key for the public API. Its secret is shown only once, when the backend creates it; the record contains just a name for it. */
@Model({ className: 'PublicApiToken', collectionName: 'publicAPITokens', icon: 'badge', ...query(person('user')) })
export class PublicApiToken extends Entity {
  @Field({ name: 'accessToken.id', type: FormFieldType.textarea, readonly: true })
  tokenId?: never;
  accessToken?: { id: string };

  user?: User;
  userRef?: string;
}

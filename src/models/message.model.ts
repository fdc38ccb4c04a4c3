import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { part, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, emailreport } = FormFieldType;
/** Where a company restricts mails, a mail contains only the document. */
const written = { condition: 'not (restricted == 1)' } as const;

/** A mail that a user sends from the client. */
@Model({ className: 'Message', collectionName: 'messages', ...query(part('from', ['imageData', 'username', 'email'])) })
export class Message extends Entity {
  @Searchable()
  @Field({ type: emailreport, title: 'ZUVEXATO', required: true, showUsers: true })
  to?: string[];

  @Searchable()
  @Field({ type: text, title: 'SUBJECT', required: true, ...written })
  title?: string;

  @Field({ type: textarea, title: 'ZUVEXABODY', required: true, ...written })
  body?: string;

  @Field({ type: text, title: 'CLOSINGWORDS', ...written })
  thankyou?: string;

  from?: User;
}

import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** How often the backend was asked for something. */
@Model({ className: 'Operation', collectionName: 'operation', ...query() })
export class Operation extends Entity {
  @Searchable('Operation')
  operationId?: string;

  @Searchable('Operation')
  operationName?: string;

  @Searchable('Operation')
  methodName?: string;

  @Searchable('Operation')
  modelName?: string;

  @Searchable('Operation')
  @Field('Operation', { type: FormFieldType.datetime, readonly: true })
  _createdAt?: string | Date;

  @Searchable('Operation')
  @Field('Operation', { type: FormFieldType.number, readonly: true })
  count?: number;
}

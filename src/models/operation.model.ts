/*
 * Describes counters of backend calls. The names of the call can be searched but have no form
 * field; only the date and the count have one, and both are readonly.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** How often the backend was asked for something. */
@Model({ className: 'Operation', collectionName: 'operation', ...query() })
export class Operation extends Entity {
  @Searchable()
  operationId?: string;

  @Searchable()
  operationName?: string;

  @Searchable()
  methodName?: string;

  @Searchable()
  modelName?: string;

  @Searchable()
  @Field({ type: FormFieldType.datetime, readonly: true })
  _createdAt?: string | Date;

  @Searchable()
  @Field({ type: FormFieldType.number, readonly: true })
  count?: number;
}

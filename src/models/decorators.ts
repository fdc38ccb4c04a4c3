import type { CollectionAlias, CollectionName } from '@contract/collections';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from './form-field';
import type { ModelClass, ModelOptions } from './model-metadata';
import {
  addBaseModel,
  addCalculatedField,
  addFormField,
  addMappingField,
  addSearchableField,
  setCollectionName,
} from './registry/registered-models';

type PropertyDecoration = (target: object, property: string) => void;

/** Registers a class as the model of its records. */
export function Model(options: ModelOptions & { collectionName?: CollectionName | CollectionAlias }) {
  return (target: ModelClass): void => {
    setCollectionName({ ...options, target });
  };
}

/** Registers a class that takes over the fields of another model, whose file it must import. */
export function ExtendModel(options: { extendedClass: string; baseClass: string; collectionName?: string }) {
  return (target: ModelClass): void => {
    addBaseModel(options.extendedClass, options.baseClass, options.collectionName, target);
  };
}

/**
 * Describes a property: its input, its column, its rules. Name and title come from the property when not given. A field
 * with a dotted `name` stands on a property of type `never`, since records have no attribute that is called like it.
 */
export function Field(className: string, field: Partial<FormField>): PropertyDecoration {
  return (_target, property) => addFormField(className, completeField(field, property));
}

/** The text search looks at the property. */
export function Searchable(className: string): PropertyDecoration {
  return (_target, property) => addSearchableField(className, property);
}

/** The client computes the property; it is not saved. */
export function CalculatedField(className: string): PropertyDecoration {
  return (_target, property) => addCalculatedField(className, property);
}

export function MappingField(className: string, { order }: { order: number }): PropertyDecoration {
  return (_target, property) => addMappingField(className, property, order);
}

/** The given description stays as it is, since several properties may share one. */
function completeField(described: Partial<FormField>, property: string): FormField {
  const name = described.name || property;
  const field = { ...described, name, filterName: described.filterName || name, title: described.title || name.toUpperCase() };
  if (storesReference(field)) field.filterName += 'Ref';
  return field;
}

/** Records of other collections are filtered by their id, which stands in the attribute of the same name with "Ref". */
function storesReference({ name, filterName, collectionName, tag, type }: FormField): boolean {
  // The rows of a table stand in the record itself.
  if (!collectionName || collectionName === 'groups' || tag || type === FormFieldType.table || name === '_acl.groups.r')
    return false;
  return !name.endsWith('Ref') && !filterName?.endsWith('Ref');
}

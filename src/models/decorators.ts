import type { CollectionAlias, CollectionName } from '@contract/collections';
import { FormFieldType } from '@helpers/field-types';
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
type Registration = (className: string) => void;

/** What the decorators of a class and of its properties add to its model, whose name `Model` and `ExtendModel` know. */
const descriptions = new WeakMap<object, Registration[]>();

/** For decorators that stand below `Model` and add fields of their own, behind those of the class. */
export function describeModel(target: object, register: Registration): void {
  descriptions.set(target, [...(descriptions.get(target) ?? []), register]);
}

const describe =
  (register: (className: string, property: string) => void): PropertyDecoration =>
  ({ constructor }, property) =>
    describeModel(constructor, (className) => register(className, property));

function registerProperties(target: ModelClass, className: string): void {
  for (const register of descriptions.get(target) ?? []) register(className);
  descriptions.delete(target);
}

/** Makes a class the model for the records of a collection. */
export function Model(options: ModelOptions & { collectionName?: CollectionName | CollectionAlias }) {
  return (target: ModelClass): void => {
    registerProperties(target, options.className);
    setCollectionName({ ...options, target });
  };
}

/** Makes a class a model that has all fields of another one, whose file it must import. */
export function ExtendModel(options: { extendedClass: string; baseClass: string; collectionName?: string }) {
  return (target: ModelClass): void => {
    registerProperties(target, options.extendedClass);
    addBaseModel(options.extendedClass, options.baseClass, options.collectionName, target);
  };
}

/**
 * Describes a field: its input, its column, its rules. Without a name or title, those of the property are used. Where
 * `name` is a path with dots, the property has the type `never`, since records have no attribute with the property's name.
 */
export function Field(field: Partial<FormField>): PropertyDecoration {
  return describe((className, property) => addField(className, property, field));
}

/** Describes a field of a model whose fields are no properties of a class. */
export function addField(className: string, property: string, field: Partial<FormField>): void {
  addFormField(className, completeField(field, property));
}

/** The text search looks into this field; where another record stands in it, into these fields of that one. */
export function Searchable(...parts: string[]): PropertyDecoration {
  const register = (className: string, property: string): void => {
    for (const name of parts.length ? parts.map((part) => `${property}.${part}`) : [property])
      addSearchableField(className, name);
  };
  return describe(register);
}

/** The client calculates this field; it is not saved. */
export function CalculatedField(): PropertyDecoration {
  return describe(addCalculatedField);
}

export function MappingField({ order }: { order: number }): PropertyDecoration {
  return describe((className, property) => addMappingField(className, property, order));
}

/** Completes a copy, as several fields may share one description. */
function completeField(described: Partial<FormField>, property: string): FormField {
  const name = described.name || property;
  const field = { ...described, name, filterName: described.filterName || name, title: described.title || name.toUpperCase() };
  if (storesReference(field)) field.filterName += 'Ref';
  return field;
}

/** Whether filters compare the ids of related records, which are in the attribute with the same name and "Ref". */
function storesReference({ name, filterName, collectionName, tag, type }: FormField): boolean {
  // The rows of a table are part of the record itself.
  if (!collectionName || collectionName === 'groups' || tag || type === FormFieldType.table || name === '_acl.groups.r')
    return false;
  return !name.endsWith('Ref') && !filterName?.endsWith('Ref');
}

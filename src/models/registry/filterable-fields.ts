import { pluralCollectionName } from '@contract/collections';
import { labelled } from '@helpers/format';
import {
  isBooleanField,
  isChoiceField,
  isDateLikeField,
  isDisplayOnlyField,
  isNumberLikeField,
  isTextLikeField,
} from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import { asTitle, translateKey } from '@helpers/texts';
import type { FormField } from '../form-field';
import { fixCollectionName } from './collection-names';
import { getModelByCollectionName } from './registered-models';

const isComparable = (field: FormField): boolean =>
  [isTextLikeField, isNumberLikeField, isDateLikeField, isBooleanField].some((test) => test(field));

/**
 * The fields that filter panels and query builders offer for a collection. These are the fields of its model, with the
 * changes and additions of `extraFields`, followed by `appendedFields`: those of a campaign, whose answers are stored
 * under their name and `suffix`. Fields of related records follow the field that refers to them.
 */
export function getFilterableFields(
  collectionName: string,
  extraFields?: readonly Partial<FormField>[] | null,
  appendedFields?: readonly FormField[] | null,
  keepTenantFilterable = false,
  suffix = '',
): FormField[] {
  const model = getModelByCollectionName(collectionName);
  const fields = model?.formFields ?? [];
  if (model?.isCustom) {
    fields.forEach(offerToAll);
    fields.forEach(filterByStoredId);
  }
  for (const extra of extraFields ?? []) mergeInto(fields, extra);
  for (const field of appendedFields ?? []) fields.push(withSuffix(deepCopy(field), suffix));
  const tenant = fields.find(({ name }) => name === '_tenant');
  if (tenant && !keepTenantFilterable) tenant.filterable = false;
  if (collectionName.endsWith('_archive')) fields.forEach((field) => pointToArchive(field, collectionName));
  const related = fields.map(relatedTo);
  const [known, shared] = [new Set<string>(), new Set<string>()];
  for (const { name } of [fields, ...related].flat()) (known.has(name) ? shared : known).add(name);
  return fields.flatMap((field, at) => [field, ...fieldsOfRelated(field, related[at], shared)]);
}

/** Makes a field of a dataset filterable and, where its values can be compared, sortable. */
function offerToAll(field: FormField): void {
  if (field.name.startsWith('_') || isDisplayOnlyField(field)) return;
  field.filterable ??= true;
  field.sortable ??= isComparable(field) || (isChoiceField(field) && !field.multiple);
}

/** Records of a dataset contain the chosen stores and users themselves, so filters compare the id within them. */
function filterByStoredId(field: FormField): void {
  const holdsRecord = field.type === FormFieldType.location || field.type === FormFieldType.user;
  if (holdsRecord && !field.idOnly) field.filterName = `${field.name}._id`;
}

function mergeInto(fields: FormField[], extra: Partial<FormField>): void {
  const known = fields.find(({ name }) => name === extra.name);
  if (known) merge(known as unknown as Mergeable, extra as Mergeable);
  else fields.push(deepCopy(extra) as FormField);
}

type Mergeable = Record<string, unknown>;
const isMergeable = (value: unknown): value is Mergeable =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** Values of `source` go first; records are merged, lists are replaced. */
function merge(target: Mergeable, source: Mergeable): void {
  for (const [key, value] of Object.entries(source)) {
    const own = target[key];
    if (isMergeable(own) && isMergeable(value)) merge(own, value);
    else if (value !== undefined) target[key] = deepCopy(value);
  }
}

function withSuffix(field: FormField, suffix: string): FormField {
  field.name += suffix;
  if (field.filterName) field.filterName += suffix;
  field.filterable = true;
  field.title = asTitle(field.title);
  return field;
}

/** For an archive: related records of the same kind are in the archive as well. */
function pointToArchive(field: FormField, archive: string): void {
  const collectionName = archive.replace(/_archive$/, '');
  if (!field.collectionName || pluralCollectionName(field.collectionName) !== pluralCollectionName(collectionName)) return;
  field.collectionName = archive;
  delete field.tags;
}

const relatedTo = ({ collectionName, filterable, showSubQueryFilters }: FormField): FormField[] =>
  (collectionName && filterable && showSubQueryFilters && getModelByCollectionName(collectionName)?.formFields) || [];

/** `shared` are the names that several of the records have: the titles of these fields say whose they are. */
function fieldsOfRelated(parent: FormField, fields: readonly FormField[], shared: ReadonlySet<string>): FormField[] {
  const related = parent.collectionName ?? '';
  return fields.flatMap((field) => {
    const path = parent.subQueryOverride ?? field.subQuery ?? parent.subQuery;
    if (!(field.subQuery ?? parent.subQuery) || !path) return [];
    // Fields that refer to further collections take their choices from there, but are compared in the related collection.
    const choices = field.collectionName ?? (field.sessionValues ? undefined : related);
    if (choices === 'aisles') return [];
    const relatedName = fixCollectionName(related, true);
    delete field.advanced;
    return {
      ...field,
      name: `${relatedName}_${field.name}`,
      title: shared.has(field.name) ? relatedTitle(parent, field) : (field.title ?? field.name.toUpperCase()),
      filterable: true,
      // Lists are sorted before related records are loaded.
      sortable: false,
      icon: 'tag',
      collectionName: choices && fixCollectionName(choices, true),
      subQuery: choices === related ? { ...path } : { ...path, collectionName: relatedName },
      isSubQuery: true,
    };
  });
}

/** The title of a related record's field where another record has one with the same name. */
function relatedTitle(parent: FormField, { name, title }: FormField): string {
  const plain = name.toUpperCase();
  if (title && title !== plain) return title;
  return labelled(translateKey(parent.title ?? parent.name.toUpperCase()), translateKey(plain));
}

import { baseCollectionName, COLLECTION_RULES, COLLECTIONS_WITHOUT_TENANT, pluralCollectionName } from '@contract/collections';
import type { Include } from '@contract/wire';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import type { FormSlide } from '../form-definition/definition';
import type { FormField } from '../form-field';
import { ModelMetadata, type ModelClass, type RegistrationOptions } from '../model-metadata';
import { RoleCondition } from '../shared/role-conditions';

/** All registered models by the name of their class, in the order of registration. */
export const models = new Map<string, ModelMetadata>();

export function createOrGetModel(className: string): ModelMetadata {
  const known = models.get(className);
  if (known) return known;
  const model = new ModelMetadata(className);
  models.set(className, model);
  return model;
}

/** Finds a model by its class, or by the name of its class. */
export function getModel(model: string | ModelClass | null | undefined): ModelMetadata | undefined {
  if (typeof model === 'string') return models.get(model);
  return model ? [...models.values()].find(({ type }) => type === model) : undefined;
}

/**
 * Finds the model of a collection by any name of the collection, of its archive or of its history of changes; otherwise
 * the model whose class has this name. If there are several, the last one registered is used.
 */
export function getModelByCollectionName(name: string | null | undefined): ModelMetadata | undefined {
  if (!name) return undefined;
  return lastModelOf(name) ?? lastModelOf(baseCollectionName(name)) ?? models.get(name);
}

function lastModelOf(collectionName: string): ModelMetadata | undefined {
  let found: ModelMetadata | undefined;
  for (const model of models.values()) if (model.collectionName === collectionName) found = model;
  return found;
}

/** The pages that datasets add to the forms of a model. They are copies, which a form can change. */
export function pagesAddedTo({ className, baseClass }: ModelMetadata): FormSlide[] {
  const pages = [...models.values()].flatMap(({ extendedClass, addedPages }) =>
    extendedClass && [className, baseClass].includes(extendedClass) ? (addedPages ?? []) : [],
  );
  return deepCopy(pages);
}

/** Whether a new dataset can't have this name, because a model or a collection of the system has it. */
export function hasModel(name: string): boolean {
  const collectionName = pluralCollectionName(name);
  return !!getModelByCollectionName(name) || COLLECTION_RULES.has(collectionName);
}

/** Takes the name of a collection or of a class. */
export function hasNoTenant(name: string): boolean {
  return COLLECTIONS_WITHOUT_TENANT.includes(models.get(name)?.collectionName ?? name);
}

/** Always false: for every kind of record it is fixed whether its records belong to a company. */
export function hasTenantOptional(_name: string): boolean {
  return false;
}

/**
 * Sets the collection and all other options of a model. A dataset with the name of a model or collection of the system is
 * not registered, as it would replace the system's own.
 */
export function setCollectionName({ target, className, ...options }: RegistrationOptions): ModelMetadata | undefined {
  if (options.isCustom && isBuiltIn(className, options.collectionName)) return undefined;
  const model = createOrGetModel(className);
  const { collectionName } = options;
  model._id = options._id;
  model.collectionName = collectionName;
  model.fields = options.fields;
  model.include = collectionName && !hasNoTenant(collectionName) ? withTenant(options.include) : options.include;
  model.searchSubquery = options.searchSubquery;
  model.type = target;
  model.feathersService = options.feathersService;
  model.isCustom = options.isCustom;
  model.detailComponent = options.detailComponent;
  model.group = options.group;
  model.remoteUrl = options.remoteUrl;
  model.icon = options.icon;
  updateModel(className, model);
  return model;
}

function isBuiltIn(...names: (string | undefined)[]): boolean {
  return names.some((name) => name && hasModel(name) && !getModelByCollectionName(name)?.isCustom);
}

function withTenant(include: Include[] = []): Include[] {
  const relations = include.map((entry) => (typeof entry === 'string' ? entry : entry.relation));
  if (relations.includes('_tenant')) return include;
  return [...include, { relation: '_tenant', scope: { fields: ['_id', 'name', 'title', 'icon'] } }];
}

/** Stores a model, and adds the field for the company if its records belong to one. */
export function updateModel(className: string, model: ModelMetadata): void {
  if (model.collectionName && !model.hasField('_tenant', '_tenantRef') && !hasNoTenant(className)) {
    model.addField(tenantField(!hasTenantOptional(className)));
  }
  models.set(className, model);
}

const tenantField = (required: boolean): FormField => ({
  name: '_tenantRef',
  filterName: '_tenantRef',
  title: 'TENANT',
  type: FormFieldType.autocomplete,
  required,
  readonly: 'getAttributeValue("_ect")',
  condition: [RoleCondition.isNotTenantAdmin, 'not (isRole == 1)'],
  collectionName: 'tenants',
  icon: 'company',
  multiple: false,
  columnDefinition: { name: 'name', hide: true },
  suppressExport: true,
  deleteOnHidden: false,
  hideInReadOnly: true,
  idOnly: true,
});

export function addFormField(className: string, field: FormField): void {
  const model = createOrGetModel(className);
  model.addField(field);
  updateModel(className, model);
}

export function addSearchableField(className: string, property: string): void {
  createOrGetModel(className).searchableFields.push(property);
}

export function addCalculatedField(className: string, property: string): void {
  createOrGetModel(className).calculatedFields.push(property);
}

export function addMappingField(className: string, property: string, order: number): void {
  createOrGetModel(className).mappingFields[property] = order;
}

/** Adds the fields of the base model before the own ones, except those that the model declares itself. */
export function addBaseModel(
  extendedClass: string,
  baseClass: string,
  collectionName: string | undefined,
  target: ModelClass,
): void {
  const model = createOrGetModel(extendedClass);
  const base = createOrGetModel(baseClass);
  model.baseClass = baseClass;
  model.inheritFields(base);
  model.searchableFields = [...new Set([...base.searchableFields, ...model.searchableFields])];
  model.calculatedFields = [...new Set([...base.calculatedFields, ...model.calculatedFields])];
  model.type = target;
  model.detailComponent ??= deepCopy(base.detailComponent);
  if (collectionName) model.collectionName = collectionName;
  updateModel(extendedClass, model);
}

import { COLLECTION_RULES, COLLECTIONS_WITHOUT_TENANT, pluralCollectionName } from '@contract/collections';
import type { Include } from '@contract/wire';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { FormSlide } from '../form-definition/definition';
import type { FormField } from '../form-field';
import { ModelMetadata, type ModelClass, type RegistrationOptions } from '../model-metadata';
import { RoleCondition } from '../shared/role-conditions';

/** The registered models by class name, in the order in which they came. */
export const models = new Map<string, ModelMetadata>();

export function createOrGetModel(className: string): ModelMetadata {
  const known = models.get(className);
  if (known) return known;
  const model = new ModelMetadata(className);
  models.set(className, model);
  return model;
}

/** Finds a model by its class name or by the class itself. */
export function getModel(model: string | ModelClass | null | undefined): ModelMetadata | undefined {
  if (typeof model === 'string') return models.get(model);
  return model ? [...models.values()].find(({ type }) => type === model) : undefined;
}

/**
 * Finds the model of a collection, whichever of its names is given, of its archive or of its write history; else the
 * model of that class name. The model registered last wins.
 */
export function getModelByCollectionName(name: string | null | undefined): ModelMetadata | undefined {
  if (!name) return undefined;
  const base = name.replace(/_(store|archive)$/, '');
  return lastModelOf(name) ?? lastModelOf(pluralCollectionName(base)) ?? models.get(name);
}

function lastModelOf(collectionName: string): ModelMetadata | undefined {
  let found: ModelMetadata | undefined;
  for (const model of models.values()) if (model.collectionName === collectionName) found = model;
  return found;
}

/** What the datasets of the tenant ask of the records of a model, as copies that a form may change. */
export function pagesAddedTo({ className, baseClass }: ModelMetadata): FormSlide[] {
  const pages = [...models.values()].flatMap(({ extendedClass, addedPages }) =>
    extendedClass && [className, baseClass].includes(extendedClass) ? (addedPages ?? []) : [],
  );
  return deepCopy(pages);
}

/** True for every name that a new dataset must not take: of a model, or of a collection of the system itself. */
export function hasModel(name: string): boolean {
  const collectionName = pluralCollectionName(name);
  return !!getModelByCollectionName(name) || COLLECTION_RULES.has(collectionName);
}

/** Takes a collection name or a class name. */
export function hasNoTenant(name: string): boolean {
  return COLLECTIONS_WITHOUT_TENANT.includes(models.get(name)?.collectionName ?? name);
}

/** No kind of record may choose whether it belongs to a tenant. */
export function hasTenantOptional(_name: string): boolean {
  return false;
}

/**
 * Gives a model its collection and everything else that stands beside its fields. A dataset that bears the name of a
 * model or collection of the system is not registered: it would take the place of the system's own records.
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

/** Stores a model and gives it a field for the tenant when its records have one. */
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

/** Builds a model on another: the base's fields that it does not declare itself come first, then its own. */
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

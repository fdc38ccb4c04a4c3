/*
 * Bundles the functions of the registry modules and of the filter export as static members of one
 * class, so that callers need a single import. The members point to the functions themselves and
 * add no logic. The class has state of its own only for page components: features put them into a
 * map by tag, and forms can get them from there afterwards.
 */
import { exportFilterField, exportSearch, exportSubQuery, exportWhere, replaceValueSession } from './filter-export';
import type { ModelClass } from './model-metadata';
import * as names from './registry/collection-names';
import * as kinds from './registry/field-kinds';
import { getFilterableFields } from './registry/filterable-fields';
import { extractPhoto } from './registry/photo-item';
import * as registered from './registry/registered-models';

/** The page components that stand inside the forms of records, by the tag that models name. */
const dynamicComponents = new Map<string, ModelClass>();

/** The way to everything that the client knows about kinds of records, and from filters to queries for the backend. */
export class ModelRegistry {
  /**
   * The same map that the registry functions work on, not a copy. `readonly` protects the
   * property, not the entries, so a change made here is seen everywhere.
   */
  static readonly _models = registered.models;

  // Models
  static readonly getModel = registered.getModel;
  /**
   * These references are read once, when the class is evaluated. Replacing a member here later
   * doesn't affect calls that the modules make among themselves.
   */
  static readonly getModelByCollectionName = registered.getModelByCollectionName;
  static readonly pagesAddedTo = registered.pagesAddedTo;
  static readonly hasModel = registered.hasModel;
  static readonly createOrGetModel = registered.createOrGetModel;
  static readonly setCollectionName = registered.setCollectionName;
  static readonly addBaseModel = registered.addBaseModel;
  static readonly addFormField = registered.addFormField;
  static readonly addSearchableField = registered.addSearchableField;
  static readonly addCalculatedField = registered.addCalculatedField;
  static readonly addMappingField = registered.addMappingField;
  static readonly updateModel = registered.updateModel;

  // Collections
  static readonly hasNoTenant = registered.hasNoTenant;
  static readonly hasTenantOptional = registered.hasTenantOptional;
  static readonly hasNoAcl = names.hasNoAcl;
  static readonly hasNoTags = names.hasNoTags;
  static readonly isGroupLike = names.isGroupLike;
  static readonly allowImport = names.allowImport;
  static readonly allowExport = names.allowExport;
  static readonly fixCollectionName = names.fixCollectionName;
  static readonly getPublicCollectionName = names.getPublicCollectionName;
  /**
   * Can be handed to `map` directly, since it is the plain function and not a method that needs
   * its class.
   */
  static readonly toggleArchiveCollectionName = names.toggleArchiveCollectionName;
  static readonly getEmptyUrl = names.getEmptyUrl;

  // Fields
  static readonly getFieldName = kinds.getFieldName;
  static readonly getFieldsFromSlides = kinds.getFieldsFromSlides;
  static readonly getFilterableFields = getFilterableFields;
  static readonly getFieldOperator = kinds.getFieldOperator;
  static readonly isBooleanField = kinds.isBooleanField;
  static readonly isPhotoField = kinds.isPhotoField;
  static readonly isPhotoOrMultiPhotosField = kinds.isPhotoOrMultiPhotosField;
  static readonly isIntervalField = kinds.isIntervalField;
  static readonly isDateTimeField = kinds.isDateTimeField;
  static readonly isMultipleField = kinds.isMultipleField;
  static readonly isChartableAutoField = kinds.isChartableAutoField;
  static readonly extractPhoto = extractPhoto;

  // Queries
  static readonly exportWhere = exportWhere;
  static readonly exportFilterField = exportFilterField;
  static readonly exportSubQuery = exportSubQuery;
  static readonly exportSearch = exportSearch;
  static readonly replaceValueSession = replaceValueSession;

  /** Features register here the page components that models name as their `detailComponent`. */
  static setDynamicComponent(tag: string, component: ModelClass): void {
    // A second registration under the same tag replaces the first without a warning.
    dynamicComponents.set(tag, component);
  }

  static getDynamicComponent(tag: string): ModelClass | undefined {
    // Gives `undefined` until the feature has registered its component, so callers must be ready
    // for a missing one.
    return dynamicComponents.get(tag);
  }
}

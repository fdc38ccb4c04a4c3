/**
 * Importing this file registers every model. A model that nothing else imports by value would otherwise be missing, so
 * each has its line here.
 */
export { ModelRegistry } from './model-registry';
export type { FilterField, FilterOperator, Filters } from './filters';
export type { ColumnDefinition, FormCondition, FormField } from './form-field';
export type { DetailComponent, ModelMetadata } from './model-metadata';

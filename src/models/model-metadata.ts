import type { Include } from '@contract/wire';
import { startOfUnit } from '@helpers/dates';
import { deepCopy } from '@helpers/objects';
import type { FormSlide } from './form-definition/definition';
import type { FormField } from './form-field';

/** A component that stands inside the form of a record. */
export interface DetailComponent {
  tagName: string;
  /** The component is a page component of the application, and not an element of the design system. */
  isAppComponent?: boolean;
  /** With `false`, readonly forms leave the component out. */
  showInReadonly?: boolean;
  showInEdit?: boolean;
  dataMap?(data: object, validity: boolean, formExtraOptions?: object | null): unknown;
  /** Each field of the record becomes a property of the component. Otherwise the whole record is one property. */
  spreadData?: boolean;
  /** The name of that property; `item` by default. */
  dataAttribute?: string;
  attributes?: Record<string, unknown>;
  class?: string;
  isSticky?: boolean;
  height?: number | string;
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- a model class is only a key here, whatever it takes
export type ModelClass = abstract new (...args: any[]) => unknown;

export interface ModelOptions {
  className: string;
  /** Missing for forms that are not stored as records. */
  collectionName?: string;
  /** The fields that queries load by default: "*", and paths with dots for further fields of a related record. */
  fields?: string[];
  /** The related records that queries load, with the wanted fields. */
  include?: Include[];
  /** The text search looks into this collection. Its `values` are compared with the records' `field`. */
  searchSubquery?: { collectionName: string; field: string; values: string };
  feathersService?: string;
  detailComponent?: DetailComponent;
  icon?: string;
  remoteUrl?: string;
}

/** Registrations of companies' datasets have these additional fields. */
export interface RegistrationOptions extends ModelOptions {
  target?: ModelClass;
  _id?: string;
  isCustom?: boolean;
  group?: string[];
}

/** Everything that the client knows about one kind of record. */
export class ModelMetadata implements Omit<RegistrationOptions, 'target'> {
  searchableFields: string[] = [];
  /** Fields that the client calculates and never saves. */
  calculatedFields: string[] = [];
  mappingFields: Record<string, number> = {};
  /** For a dataset: how its records are shown. */
  appearance: Record<string, unknown> = {};

  _id?: string;
  collectionName?: string;
  fields?: string[];
  include?: Include[];
  searchSubquery?: ModelOptions['searchSubquery'];
  /** The class of the model. */
  type?: ModelClass;
  feathersService?: string;
  isCustom?: boolean;
  detailComponent?: DetailComponent;
  group?: string[];
  remoteUrl?: string;
  icon?: string;
  /** The name of the model whose fields were taken over. */
  baseClass?: string;
  /** For a dataset that adds pages to another model: the name of that model. */
  extendedClass?: string;
  addedPages?: FormSlide[];

  private storedFields: FormField[] = [];

  constructor(readonly className: string) {}

  /** A new copy each time, which callers can change, with the company's field at the end. Read it once, and not for every row. */
  get formFields(): FormField[] {
    const fields = this.storedFields.map((field) => deepCopy(field));
    // Set here and not when the model is declared, as a page may stay open overnight.
    for (const field of fields) if (field.notBeforeToday) field.minDate = startOfUnit(new Date(), 'day');
    const tenant = fields.findIndex((field) => field.name === '_tenant');
    if (tenant >= 0) fields.push(...fields.splice(tenant, 1));
    return fields;
  }

  set formFields(fields: FormField[]) {
    this.storedFields = fields;
  }

  /** The names of fields with related records, whose ids are in a second field: `location` and `locationRef`. */
  get references(): string[] {
    return this.storedFields.flatMap(({ name, filterName, collectionName, idOnly }) =>
      collectionName && !idOnly && filterName === `${name}Ref` ? name : [],
    );
  }

  addField(field: FormField): void {
    this.storedFields.push(field);
  }

  /** Adds the fields of another model before the own ones, except those that this model declares itself. */
  inheritFields(base: ModelMetadata): void {
    this.storedFields = [...base.storedFields.filter(({ name }) => !this.hasField(name)), ...this.storedFields];
  }

  hasField(...names: string[]): boolean {
    return this.storedFields.some((field) => names.includes(field.name));
  }
}

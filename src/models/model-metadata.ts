import type { Include } from '@contract/wire';
import { startOfUnit } from '@design-system/foundation/helpers/dates';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { FormSlide } from './form-definition/definition';
import type { FormField } from './form-field';

/** A component shown inside the form of a record. */
export interface DetailComponent {
  tagName: string;
  /** A page component of the application draws it, not the form. */
  isAppComponent?: boolean;
  /** Shown in read-only forms unless false. */
  showInReadonly?: boolean;
  showInEdit?: boolean;
  dataMap?(data: object, validity: boolean, formExtraOptions?: object | null): unknown;
  /** The members of the data become the component's properties; else the data is one property. */
  spreadData?: boolean;
  /** Name of that property; `item` when missing. */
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
  /** Forms without records of their own have none. */
  collectionName?: string;
  /** Default fields of queries: "*" and dotted fields that widen an included relation. */
  fields?: string[];
  /** Relations that queries join, with the fields wanted of them. */
  include?: Include[];
  /** The search text is looked for in this collection, whose `values` select the records by `field`. */
  searchSubquery?: { collectionName: string; field: string; values: string };
  feathersService?: string;
  detailComponent?: DetailComponent;
  icon?: string;
  remoteUrl?: string;
}

/** Datasets of the tenant are registered with three members more. */
export interface RegistrationOptions extends ModelOptions {
  target?: ModelClass;
  _id?: string;
  isCustom?: boolean;
  group?: string[];
}

/** Everything that is known of one kind of record. */
export class ModelMetadata implements Omit<RegistrationOptions, 'target'> {
  searchableFields: string[] = [];
  /** Properties that the client computes and never saves. */
  calculatedFields: string[] = [];
  mappingFields: Record<string, number> = {};
  /** Display settings of a dataset. */
  appearance: Record<string, unknown> = {};

  _id?: string;
  collectionName?: string;
  fields?: string[];
  include?: Include[];
  searchSubquery?: ModelOptions['searchSubquery'];
  /** The model class itself. */
  type?: ModelClass;
  feathersService?: string;
  isCustom?: boolean;
  detailComponent?: DetailComponent;
  group?: string[];
  remoteUrl?: string;
  icon?: string;
  /** The class whose fields it has taken over. */
  baseClass?: string;
  /** Of a dataset: the model to whose records it adds the pages. */
  extendedClass?: string;
  addedPages?: FormSlide[];

  private storedFields: FormField[] = [];

  constructor(readonly className: string) {}

  /** A fresh copy on every read, the tenant last: callers may change it. Read it once, not for every row. */
  get formFields(): FormField[] {
    const fields = this.storedFields.map((field) => deepCopy(field));
    // Not when the model is declared: a page may stay open overnight.
    for (const field of fields) if (field.notBeforeToday) field.minDate = startOfUnit(new Date(), 'day');
    const tenant = fields.findIndex((field) => field.name === '_tenant');
    if (tenant >= 0) fields.push(...fields.splice(tenant, 1));
    return fields;
  }

  set formFields(fields: FormField[]) {
    this.storedFields = fields;
  }

  /** The names of fields that hold chosen records, whose ids stand beside them: `location` and `locationRef`. */
  get references(): string[] {
    return this.storedFields.flatMap(({ name, filterName, collectionName, idOnly }) =>
      collectionName && !idOnly && filterName === `${name}Ref` ? name : [],
    );
  }

  addField(field: FormField): void {
    this.storedFields.push(field);
  }

  /** Takes over the fields of another model that this one has not declared itself; they come first. */
  inheritFields(base: ModelMetadata): void {
    this.storedFields = [...base.storedFields.filter(({ name }) => !this.hasField(name)), ...this.storedFields];
  }

  hasField(...names: string[]): boolean {
    return this.storedFields.some((field) => names.includes(field.name));
  }
}

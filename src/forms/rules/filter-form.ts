/** Makes the inputs to filter a list from the fields of its records, and turns what is entered there into conditions. */
import { FormFieldType as T } from '@helpers/field-types';
import { isDateLikeField, isOneOf, isTextLikeField } from '@helpers/conditions/field-kinds';
import { deepCopy, isDeepEqual, isEmptyValue, setAtPath } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { FieldFilter } from '@models/sorts-and-filters';
import type { FormData, FormPage, FormQuestion } from '../engine/form-options';

/** A field of a record as an input to filter by. */
export interface FilterInput extends FormQuestion {
  /** The type of the field in other forms. */
  originalFieldType?: string;
  /** The type to use for this field in filters, instead of the one that results from its own type. */
  filterType?: T;
  disableScanner?: boolean;
  /** Whether the chosen entries of a picker are wanted, or all others. */
  filterOperator?: string;
  /** A number can be compared to a placeholder, which is a text. */
  takesText?: boolean;
}

type Test = (field: FormQuestion) => boolean;

const filterable =
  (test: Test): Test =>
  (field) =>
    !!field.filterable && test(field);
const hasChoices = ({ values }: FormQuestion): boolean => !!values?.length;
const isPicker = isOneOf(T.location, T.user, T.catalog, T.tags);
const isColumnChoice = isOneOf(T.select, T.selectbuttons, T.radio, T.autocomplete);
const isChoice = isOneOf(T.autocomplete, T.select, T.selectmulti, T.selectbuttons, T.selectbuttonsmulti, T.selectchat);

export const isEntityFilterField = filterable(
  (field) => isPicker(field) || (field.type === T.autocomplete && !!field.collectionName),
);
export const isChoiceFilterField = filterable((field) => !!field.states || (isChoice(field) && hasChoices(field)));
const isSwitch = isOneOf(T.checkbox, T.toggle, T.ref, T.subquery);
export const isBooleanFilterField = filterable((field) => !field.states && isSwitch(field));
export const isTextFilterField = filterable(isTextLikeField);
export const isDateFilterField = filterable((field) => isDateLikeField(field) && isOneOf(T.date, T.datetime)(field));
export const isNumberFilterField = filterable(isOneOf(T.starrating, T.number, T.numberpicker));
export const isFilterTypedField: Test = isOneOf(T.filtertext, T.filternumber, T.filterdate, T.filterautocomplete);
export const isYesOrNoField: Test = (field) => field.type === T.toggle || (field.type === T.checkbox && !hasChoices(field));
/** Whether the answers of a field can be the columns of a kanban board: one of some fixed values, yes or no, or a person. */
export const isKanbanColumnField: Test = (field) =>
  isYesOrNoField(field) || (!field.multiple && (field.type === T.user || (isColumnChoice(field) && hasChoices(field))));

const KINDS = [
  ...[isEntityFilterField, isChoiceFilterField, isBooleanFilterField],
  ...[isTextFilterField, isDateFilterField, isNumberFilterField],
];
export const isFilterField: Test = (field) => KINDS.some((test) => test(field));

/** Settings that only make sense in other forms and are removed here. */
const OF_FORMS = [
  ...[
    'header',
    'clearable',
    'advanced',
    'secondary',
    'visible',
    'condition',
    'readonly',
    'allowComments',
    'allowTask',
    'section',
    'helpBeneath',
  ],
  ...['isComputed', 'computation', 'computationRemoteField', 'computationWhere', 'computationValue', 'computationTrigger'],
  ...['computationType', 'computationLookupMode', 'computationLinkMode', 'computationAdvancedMode'],
  ...['computationAdvancedCollectionName', 'computationAdvancedEntityId', 'computationAdvancedEntityAttributePath'],
];

export function cleanupFilterField(field: FormQuestion): void {
  const members = field as unknown as Record<string, unknown>;
  for (const name of OF_FORMS) delete members[name];
  if (field.title) delete field.description;
}

/** The collections of the records that these field types offer. Other fields name their collection themselves. */
const COLLECTIONS: Partial<Record<T, string>> = { [T.user]: 'user', [T.location]: 'locations', [T.catalog]: 'products' };

/** On the desktop, filters are compact inputs that open a box with conditions. */
function forDesktop(field: FormQuestion): Partial<FilterInput> {
  if (isBooleanFilterField(field)) {
    const values = [
      { _id: true, title: translateKey('ZUVEXATRUE') },
      { _id: false, title: translateKey('FALSE') },
    ];
    return { type: T.autocomplete, values, idOnly: true, multiple: false };
  }
  if (isTextFilterField(field)) return { type: T.filtertext };
  if (isDateFilterField(field)) return { type: T.filterdate };
  if (isNumberFilterField(field)) return { type: T.filternumber };
  if (isEntityFilterField(field)) {
    return { type: T.filterautocomplete, collectionName: COLLECTIONS[field.type as T] ?? field.collectionName };
  }
  return isChoiceFilterField(field) ? { type: T.autocomplete } : {};
}

export interface FilterFormOptions {
  isWeb: boolean;
  /** The filter form that is shown at present. The filters that limit the options of its pickers are kept. */
  form?: { slides?: FormPage[] } | null;
  /** How the conditions are joined. If set, there is an input for it between every two fields. */
  operator?: 'and' | 'or';
  /** The names of the fields are shown in their inputs, not above them. */
  isCompact?: boolean;
  removable?: boolean;
}

export interface FilterForm {
  slides: FormPage[];
  data: FormData;
}

/** Undefined if there are no fields to filter by. */
export function buildFilterForm(
  fields: readonly FormQuestion[] | null | undefined,
  filters: readonly FieldFilter[] | null | undefined,
  options: FilterFormOptions,
): FilterForm | undefined {
  if (!fields?.length) return undefined;
  const data: FormData = {};
  const shown = options.form?.slides?.[0]?.items;
  const items = fields.flatMap((field, index) => {
    const input = inputOf(field, options);
    const known = shown?.find(({ name }) => name === field.name);
    if (known?.filters) input.filters = known.filters;
    const filter = filters?.find((one) => isOf(one, field, options.removable));
    const values = filter?.values;
    if (filter && input.type === T.filterautocomplete) input.filterOperator = pickerOperator(filter);
    if (!isEmptyValue(values)) setAtPath(data, field.name, shownValue(input, values));
    const isJoined = options.operator && index < fields.length - 1;
    return isJoined ? [input, joiningInput(options.operator)] : [input];
  });
  if (options.operator) data['operator'] = options.operator;
  return { slides: [{ title: translateKey('FILTERS'), items }], data };
}

/** The stored operators by their names in pickers. */
const OPERATORS: Record<string, FieldFilter['operator'] | undefined> = { in: 'inq', notin: 'nin' };

export function pickerOperator({ operator }: FieldFilter): string {
  const stored = typeof operator === 'string' ? operator : operator?._id;
  return Object.keys(OPERATORS).find((name) => OPERATORS[name] === stored) ?? stored ?? 'in';
}

/** The condition that results from what was entered in a filter input. */
export function buildFilterDescriptor(field: FilterInput, values: unknown, operator?: unknown): FieldFilter {
  const { name, filterName, type, originalFieldType, multiple, handleUndefined, subQuery, isSubQuery } = field;
  const { collectionName, idOnly, idAttributeName, states, otherwise } = field;
  return {
    fieldname: name,
    fieldfiltername: filterName ?? name,
    originalFieldType,
    values,
    type: isFilterTypedField(field) || type === T.missionfield ? type : T.autocomplete,
    multiple,
    handleUndefined,
    subQuery,
    isSubQuery,
    collectionName,
    idOnly,
    idAttributeName,
    ...(states && { states }),
    ...(otherwise && { otherwise }),
    ...(operator ? { operator: OPERATORS[String(operator)] ?? (operator as FieldFilter['operator']) } : {}),
  };
}

/** Whether a condition belongs to a field. The names are not enough: a mission has a title, and so has its store. */
export function isConditionOf({ fieldname, fieldfiltername, ...filter }: FieldFilter, field: FilterInput): boolean {
  if (fieldname === field.name) return true;
  const record = ({ isSubQuery, subQuery }: Pick<FieldFilter, 'isSubQuery' | 'subQuery'>) => (isSubQuery ? subQuery : undefined);
  return fieldfiltername === (field.filterName ?? field.name) && isDeepEqual(record(filter), record(field));
}

function inputOf(field: FilterInput, { isWeb, isCompact, removable }: FilterFormOptions): FilterInput {
  const input: FilterInput = { ...deepCopy(field), multiple: true, required: false, originalFieldType: field.type };
  cleanupFilterField(input);
  // No record contains a value that is typed here for the first time, so only existing values can be chosen.
  input.forceDisableCustomTags = true;
  if (field.type === T.catalog) input.disableScanner = true;
  if (isCompact) {
    input.placeholder = input.title ?? input.description ?? input.name.toUpperCase();
    delete input.title;
    delete input.description;
    Object.assign(input, { hideLabel: true, removable });
  }
  if (isWeb) Object.assign(input, forDesktop(field));
  if (field.filterType) input.type = field.filterType;
  return input;
}

const isOf = (filter: FieldFilter, { name, filterName, collectionName }: FormQuestion, removable?: boolean): boolean =>
  filter.fieldname === name &&
  (removable ||
    (filter.fieldfiltername === (filterName ?? name) && (name !== 'tags' || filter.collectionName === collectionName)));

/** Conditions contain lists of values. An input for a single value gets the first one. */
const shownValue = (input: FormQuestion, values: unknown): unknown => {
  const isOne = !input.multiple || (isFilterTypedField(input) && input.type !== T.filterautocomplete);
  return isOne && Array.isArray(values) ? values[0] : values;
};

/** The input for "and" or "or". All of them have the same name in the form, so they always have the same value. */
const joiningInput = (value: unknown): FormQuestion => ({
  type: T.autocomplete,
  name: 'operator',
  hideLabel: true,
  idOnly: true,
  value,
  values: [
    { _id: 'and', title: translateKey('ZUVEXAAND') },
    { _id: 'or', title: translateKey('ZUVEXAOR') },
  ],
});

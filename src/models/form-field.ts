import type { SubQuery } from '@contract/wire';
import type { FormFieldType } from '@helpers/field-types';
import type { StateKind } from '@helpers/record-states';
import type { Filters, SubQueryPath } from './filters';
import type { ComputedMembers, CreatorMembers, DesignedMembers, LessonMembers } from './form-definition/field-members';
import type { RoleCondition } from './shared/role-conditions';

/** An expression over the form's data, such as `isWiki == 1`. */
export type Expression = string;

/**
 * Decides whether a field, a page or a workflow step is shown, by the answer to another field, tags, groups and more.
 * Stored in form definitions.
 */
export interface FormCondition {
  /** "field" for an answer; other types are about the store, the user and so on. */
  type: string;
  /** The name that a restriction was given. */
  title?: string;
  operator?: string;
  /** The field whose answer is compared, with its options at the time when the condition was made. */
  field?: ConditionField | ConditionField[];
  value?: unknown;
  values?: unknown;
  tags?: string[];
  group?: string[];
  key?: string;
  conditions?: FormCondition[];
  _id?: string;
}

export type ConditionField = Pick<FormField, 'name' | 'title' | 'type' | 'values'>;

export type FieldCondition = Expression | RoleCondition | FormCondition;
/** `true` always holds and `false` never; otherwise all conditions must hold. */
export type FieldRule = boolean | FieldCondition | FieldCondition[];

/** One of the fixed choices of a field. */
export interface FieldChoice {
  title?: string;
  description?: string;
  value?: unknown;
  _id?: unknown;
  icon?: string;
}

/** The column of a field in a table. */
export interface ColumnDefinition {
  /** The part of the field's value that the cell shows, such as `title` for a store. */
  name?: string;
  /** `name` is a path from the record itself, not from the field's value. */
  forceName?: boolean;
  /** Stands above the column in place of the field's title. */
  heading?: string;
  /** The column is hidden until the user shows it. */
  hide?: boolean;
  width?: number;
  minWidth?: number;
  flex?: number;
  type?: 'rightAligned';
  cellRenderer?: string;
  cellRendererParams?: Record<string, unknown>;
  cellEditor?: string;
  /** For an "entityEditor": the fields that are edited together. */
  cellEditorParams?: { fields?: FormField[] };
  /** How many people are drawn, if the value has several. */
  maxDisplay?: number;
  icon?: string;
  /** The colour of the icon. */
  color?: string;
  /** The value for a group of records. The rows of single records leave the cell empty. */
  ofGroup?(records: readonly object[]): number | undefined;
  /** A press on the cell shows the records of the group. */
  opensGroup?: boolean;
  maxWidth?: number;
  forceExport?: boolean;
}

/** A column in the rows of a `multiinput` field. */
export interface InputColumn {
  label: string;
  required?: boolean;
  /** Adds the number of the row to the label. */
  orderInLabel?: boolean;
  /** The tag of the input; by default a text input. */
  inputComponentTag?: string;
  inputComponentProps?: Partial<FormField>;
  /** With `hasImage` the cell takes a picture, with `hasText` a text; both can be set. */
  hasImage?: boolean;
  hasText?: boolean;
  /** The cells of a row belong together, so rows are added and removed as a whole. */
  linkedRow?: boolean;
  /** How many rows there are at the start. If the column is required, all of them must be filled in. */
  rows?: number;
  maxRows?: number;
  hideButton?: boolean;
  hideDeleteButton?: boolean;
}

/** A button beside a picker. The result of its handler becomes the chosen value. */
export interface ChoosingButton {
  text: string;
  handler(): unknown;
}

/** Everything about one field, for forms of records, columns of tables and form definitions. */
export interface FormField extends DesignedMembers, ComputedMembers, LessonMembers, CreatorMembers {
  /** The attribute of the record; it may be a path with dots. */
  name: string;
  /** The attribute that filters compare, if it is not `name`. */
  filterName?: string;
  title?: string;
  /** The title of a setting that forbids something, for forms in which the switch is on while it is allowed. */
  allowTitle?: string;
  type?: FormFieldType;

  // When it is shown, needed and editable
  required?: FieldRule;
  visible?: boolean;
  readonly?: FieldRule;
  disabled?: FieldRule;
  condition?: FieldCondition | FieldCondition[];
  /** With `false`, the value stays when a condition hides the field. */
  deleteOnHidden?: boolean;
  hideInReadOnly?: boolean;
  forceHidden?: boolean;
  hideMobile?: boolean;
  /** The field is hidden until it has a value or the user wants to fill it in. */
  secondary?: boolean;
  advanced?: boolean;

  // Texts and place in the form
  section?: string;
  /** The field stands in a closed group with this title below the page. The title also tells which of its settings are on. */
  fold?: string;
  tab?: string;
  tabIndex?: number;
  tabValue?: string;
  tabIcon?: string;
  tabCondition?: FieldCondition | FieldCondition[];
  header?: string;
  help?: string;
  helpBeneath?: string;
  /** Stands there instead when many records are changed at once. */
  helpForMany?: string;
  /** The unit of a number, see `unitOf`. */
  textSuffix?: string;
  description?: string;
  placeholder?: string;
  showDescriptionAndTitle?: boolean;
  /** Shows `help` below the title instead of behind an icon. */
  showHelpBeneathTitle?: boolean;
  hideLabel?: boolean;
  icon?: string;

  // Choices and related records
  collectionName?: string;
  /** The record stores only the ids of the chosen records. */
  idOnly?: boolean;
  idAttributeName?: string;
  multiple?: boolean;
  tag?: boolean;
  allowCustomTag?: boolean;
  forceDisableCustomTags?: boolean;
  /** The tags by which a filter panel limits the related records. */
  tags?: unknown;
  values?: (string | number | boolean | FieldChoice)[] | null;
  translate?: boolean;
  /** The same as `translate`, for inputs that get these settings as their properties. */
  useTranslate?: boolean;
  /** Only `values` are offered, and nothing is loaded from the backend. */
  isLocal?: boolean;
  filters?: Filters;
  /** Fields in `filters` that the user does not see. */
  hiddenFields?: string[] | string;
  mapTransform?: (rows: unknown) => unknown;
  queryFields?: string[];
  sortModel?: ({ colId: string; sort: 'asc' | 'desc' } | string)[];
  pageSize?: number;
  displayType?: string;
  entityType?: string;
  clearable?: boolean;
  autoselect?: boolean;
  allowCreate?: boolean;
  /** The first values of a record that is created from this field. */
  createWith?: object;
  /** The value is the query of the choice and the number of its results, not the chosen records. */
  returnQuery?: boolean;
  /** The list of choices can be filtered by every field of its records. */
  showAdvancedQueryBuilder?: boolean;
  // The types of forms stand on a higher floor, so they can't be named here.
  onChange?(
    value: unknown,
    data: object,
    field: FormField,
    slides: object[] | undefined,
    form: object,
    before?: unknown,
  ): unknown;

  // Lists
  filterable?: boolean;
  filterableAdvanced?: boolean;
  searchable?: boolean;
  sortable?: boolean;
  /** Calculated after the records were loaded: the backend has no such attribute and can't sort by it. */
  isWorkedOut?: boolean;
  columnDefinition?: ColumnDefinition;
  exportOrder?: number;
  forceExport?: boolean;
  suppressExport?: boolean;

  // Filtering through a related collection
  showSubQueryFilters?: boolean;
  subQuery?: SubQueryPath | SubQuery;
  subQueryOverride?: SubQueryPath;
  sessionValues?: boolean | unknown[];
  /** Set on fields of related records that a filter panel offers. */
  isSubQuery?: boolean;

  /** The answer is looked up only when its question has changed since the form opened: always, or if there is one. */
  waitsForChange?: 'always' | 'answered';

  /** The values may contain "undefined", which stands for records without the attribute. */
  handleUndefined?: boolean;
  /** Its cell tells the state of the record, and its filter asks for it. */
  states?: StateKind;
  /** The attribute that filters compare in records without this one, as the column shows it there. */
  otherwise?: string;

  // Limits
  /** The text key of the message for a wrong value, where the usual message does not explain the reason. */
  invalidMessage?: string;
  externalValidators?: { externalFieldName: string; rule: 'lower' | 'lowerOrUndefined' | 'higher' | 'equal' }[];
  min?: number;
  max?: number;
  minDate?: string | Date;
  /** The picker for date and time starts with the first or the last minute of the day. */
  edge?: 'start' | 'end';
  /** For models: `minDate` is set to the present day when the fields are read. */
  notBeforeToday?: boolean;
  maxCharacters?: number;

  // Pictures in form definitions
  image?: { _downloadURL?: string } | null;
  imagesCarousel?: string[];
  isImageRecognition?: boolean;

  // Settings for certain inputs
  /** A tick box beside a number, which says that there is none. */
  initialCheckboxParams?: { header: string };
  /** The collection and the fields that a query builder offers. */
  model?: { id: string; fields: FormField[]; collectionName: string };
  /** The rows can be sorted by dragging. */
  allowDragAndDrop?: boolean;
  /** The position of the chosen place, for the map beside the field. */
  _geoloc?: [number, number];
  language?: 'html';
  /** For formatted text: people can be mentioned. */
  allowMention?: boolean;
  allowLinkPreview?: boolean;
  allowLibrary?: boolean;
  allowGif?: boolean;
  allowUnsplash?: boolean;
  allowUserImages?: boolean;
  /** For a picture of a person: small and round in readonly forms. */
  isPortrait?: boolean;
  minPhotos?: number;
  maxPhotos?: number;
  crop?: string;
  maxWidth?: number;
  maxHeight?: number;
  accept?: string;
  /** The endings of files that can be chosen. */
  extensions?: string[];
  check?: unknown;
  handler?(...args: unknown[]): unknown;
  isSimpleArray?: boolean;
  columns?: InputColumn[];
  includeSessionValues?: boolean;
  /** Conditions can refer to the result of the step before. */
  includeStepValue?: boolean;
  fieldFilter?: (field: FormField) => boolean;
  /** The user chooses one of the campaign's scores instead of a question. */
  isOfScores?: boolean;
  flex?: number | string;
  extraClass?: string;
  style?: string;
  extraButton?: { title: string; buttons: ChoosingButton[] };
  showUsers?: boolean;
  extraDataFieldName?: string;
  allowAnnotate?: boolean;
  reverseValueDimensions?: boolean;
  allowOther?: boolean;
  autofocus?: boolean;
}

import type { SubQuery } from '@contract/wire';
import type { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { Filters, SubQueryPath } from './filters';
import type { ComputedMembers, CreatorMembers, DesignedMembers, LessonMembers } from './form-definition/field-members';
import type { RoleCondition } from './shared/role-conditions';

/** An expression over the form's data, such as `isWiki == 1`. */
export type Expression = string;

/** Shows a field, a page or a workflow step depending on another field, tags, groups and more; stored in form definitions. */
export interface FormCondition {
  /** "field", or what it asks of the store, the user and the rest. */
  type: string;
  /** The name of a restriction. */
  title?: string;
  operator?: string;
  /** The field whose answer is compared, with its options at that time. */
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
/** Holds always or never, or as long as its conditions do. */
export type FieldRule = boolean | FieldCondition | FieldCondition[];

/** A fixed choice of a field. */
export interface FieldChoice {
  title?: string;
  description?: string;
  value?: unknown;
  _id?: unknown;
  icon?: string;
}

/** The column of a field in a grid. */
export interface ColumnDefinition {
  /** What of the field's value the cell shows, e.g. `title` of a store. */
  name?: string;
  /** `name` is the whole path from the record. */
  forceName?: boolean;
  /** Hidden until the user shows it. */
  hide?: boolean;
  width?: number;
  minWidth?: number;
  flex?: number;
  type?: 'rightAligned';
  cellRenderer?: string;
  cellRendererParams?: Record<string, unknown>;
  cellEditor?: string;
  /** Of an "entityEditor": what is changed together. */
  cellEditorParams?: { fields?: FormField[] };
  /** So many of several people are drawn. */
  maxDisplay?: number;
  icon?: string;
  /** The colour of the icon. */
  color?: string;
  headerClass?: string;
  /** What it says of a group of records; the records themselves leave it empty. */
  ofGroup?(records: readonly object[]): number | undefined;
  /** A press on it shows the records of the group. */
  opensGroup?: boolean;
  cellClass?: string;
  maxWidth?: number;
  forceExport?: boolean;
}

/** A column of the rows that a `multiinput` field asks for. */
export interface InputColumn {
  label: string;
  required?: boolean;
  /** The label counts the rows. */
  orderInLabel?: boolean;
  /** A text input when absent. */
  inputComponentTag?: string;
  inputComponentProps?: Partial<FormField>;
  /** A picture is asked for, in place of the text or beside it. */
  hasImage?: boolean;
  hasText?: boolean;
  /** Cells of a row belong together: rows come and go as a whole. */
  linkedRow?: boolean;
  /** So many rows are there from the beginning. Where they are required, all of them are. */
  rows?: number;
  maxRows?: number;
  hideButton?: boolean;
  hideDeleteButton?: boolean;
}

/** A button beside a picker, which chooses what its handler answers. */
export interface ChoosingButton {
  text: string;
  handler(): unknown;
}

/** The rules of one field: of a record's form and column, and of form definitions. */
export interface FormField extends DesignedMembers, ComputedMembers, LessonMembers, CreatorMembers {
  /** The attribute of the record; it may be dotted. */
  name: string;
  /** The attribute that filters on this field test. */
  filterName?: string;
  title?: string;
  /** What a field that forbids something is called in forms, where its switch is on while it is allowed. */
  allowTitle?: string;
  type?: FormFieldType;

  // When it is shown, needed and editable
  required?: FieldRule;
  visible?: boolean;
  readonly?: FieldRule;
  disabled?: FieldRule;
  condition?: FieldCondition | FieldCondition[];
  /** False: the value survives when the condition hides the field. */
  deleteOnHidden?: boolean;
  hideInReadOnly?: boolean;
  forceHidden?: boolean;
  hideMobile?: boolean;
  /** Shown when it has a value or the user asks for it. */
  secondary?: boolean;
  advanced?: boolean;

  // Texts and place
  section?: string;
  /** It waits below its page, under a line of this name that says what is on. */
  fold?: string;
  tab?: string;
  tabIndex?: number;
  tabValue?: string;
  tabIcon?: string;
  tabCondition?: FieldCondition | FieldCondition[];
  header?: string;
  help?: string;
  helpBeneath?: string;
  /** The unit of a number. */
  textSuffix?: string;
  description?: string;
  placeholder?: string;
  showDescriptionAndTitle?: boolean;
  /** `help` stands below the title instead of behind a sign. */
  showHelpBeneathTitle?: boolean;
  hideLabel?: boolean;
  icon?: string;

  // Choices and related records
  collectionName?: string;
  /** The record stores the ids of the chosen records. */
  idOnly?: boolean;
  idAttributeName?: string;
  multiple?: boolean;
  tag?: boolean;
  allowCustomTag?: boolean;
  forceDisableCustomTags?: boolean;
  /** Tags of the referenced collection that a filter panel offers. */
  tags?: unknown;
  values?: (string | number | boolean | FieldChoice)[] | null;
  translate?: boolean;
  /** The same for an input that is handed its members as they are. */
  useTranslate?: boolean;
  /** Only `values` are offered; nothing is fetched. */
  isLocal?: boolean;
  filters?: Filters;
  /** Fields of `filters` that the user does not see. */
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
  /** What a record that is created beside the field begins with. */
  createWith?: object;
  /** The value is the query behind the choice and its total, not the records. */
  returnQuery?: boolean;
  /** Its list can be narrowed by every field of its records. */
  showAdvancedQueryBuilder?: boolean;
  // Hooks name the forms' own types, which stand above the models.
  onChange?(value: unknown, data: object, field: FormField, slides: object[] | undefined, form: object): unknown;

  // Lists
  filterable?: boolean;
  filterableAdvanced?: boolean;
  searchable?: boolean;
  sortable?: boolean;
  /** Worked out for the records that are handed over: nothing is stored by which the backend could sort. */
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

  /** The values may hold "undefined": records without the attribute. */
  handleUndefined?: boolean;

  // Bounds
  /** The key of what is said of a wrong value, where the usual words do not tell why. */
  invalidMessage?: string;
  externalValidators?: { externalFieldName: string; rule: 'lower' | 'higher' | 'equal' }[];
  min?: number;
  max?: number;
  minDate?: string | Date;
  /** The picker of a date with a time begins with the first or the last minute of the day. */
  edge?: 'start' | 'end';
  /** For models: `minDate` is the day on which the fields are read. */
  notBeforeToday?: boolean;
  maxCharacters?: number;

  // Pictures of form definitions
  image?: { _downloadURL?: string } | null;
  imagesCarousel?: string[];
  isImageRecognition?: boolean;

  // Options of single inputs
  /** A box beside a number that stands for having none. */
  initialCheckboxParams?: { header: string };
  /** What a query builder offers. */
  model?: { id: string; fields: FormField[]; collectionName: string };
  /** The rows of a list can be sorted. */
  allowDragAndDrop?: boolean;
  /** The position of a chosen place, for the map beside it. */
  _geoloc?: [number, number];
  language?: 'html';
  /** Of formatted text. */
  allowMention?: boolean;
  allowLinkPreview?: boolean;
  allowLibrary?: boolean;
  allowGif?: boolean;
  allowUnsplash?: boolean;
  allowUserImages?: boolean;
  /** Of a person: small and round where it is only read. */
  isPortrait?: boolean;
  minPhotos?: number;
  maxPhotos?: number;
  crop?: string;
  maxWidth?: number;
  maxHeight?: number;
  accept?: string;
  /** The endings of the files that may be chosen. */
  extensions?: string[];
  isDocument?: boolean;
  check?: unknown;
  handler?(...args: unknown[]): unknown;
  isSimpleArray?: boolean;
  columns?: InputColumn[];
  includeSessionValues?: boolean;
  /** Conditions may name what the step before has brought. */
  includeStepValue?: boolean;
  fieldFilter?: (field: FormField) => boolean;
  /** One of the scores of a campaign is chosen, and not a question. */
  isOfScores?: boolean;
  flex?: number | string;
  extraClass?: string;
  style?: string;
  mode?: string;
  fixedPosition?: boolean | string;
  extraButton?: { title: string; buttons: ChoosingButton[] };
  showUsers?: boolean;
  getFilters?: (...args: never[]) => Filters;
  extraDataFieldName?: string;
  allowAnnotate?: boolean;
  forceModal?: boolean;
  reverseValueDimensions?: boolean;
  allowOther?: boolean;
  autofocus?: boolean;
}

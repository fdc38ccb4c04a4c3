/** Properties that fields of designed forms have in addition to the fields of models. */
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import type { FormCondition, FormField } from '../form-field';
import type { FieldCategory } from '../shared/field-catalogue';
import type { StoredFile } from '../shared/entity';

/** The colour, icon or type of one option. `key` is the option. */
export interface ValueDecoration {
  key?: string;
  value: string;
}

export interface DesignedMembers {
  /** An id that stays the same for a field whose `name` was made from its title. */
  customName?: string;
  category?: FieldCategory;
  /** The field can't be deleted. */
  locked?: boolean;
  /** `value` is the text of an "information"; `lines` are short texts below it, each with an icon. */
  value?: unknown;
  lines?: readonly { icon: string; text: string }[];
  url?: string;
  /** The field takes a list of answers. */
  repeatable?: boolean;
  allowComments?: boolean;
  /** Tasks can be created from an answer. */
  allowTask?: boolean;
  shareToFeed?: boolean;
  /** For an "information" that also appears among the answers. */
  showInReport?: boolean;
  /** Shown on the large cards of a board. */
  showInCard?: boolean;
  /** Earlier answers of the store are shown below the field. */
  allowHistory?: boolean;
  /** The field starts with the answer of the last time. */
  autoreload?: boolean;
  hideFromPdfReport?: boolean;
  /** The place of the field in the summary of results. */
  reportOrder?: number;
  /** For a to-do: whether each task needs a photo. */
  allPhotosRequired?: boolean;
  allowOcr?: boolean;
  unit?: string;
  isUnitCurrency?: boolean;

  // For photos
  saveGeoloc?: boolean;
  imageRecognitionAlgorithm?: ImageRecognitionAlgorithm | null;
  imageRecognitionKpiKeys?: { name: string; hideMobile?: boolean }[] | null;
  /** For a number: the figure that image recognition reads from the photos and fills in. */
  recognisedFigure?: string;
  /** The permissions of workflow steps don't apply to this field. */
  bypassPermissions?: boolean;

  /** The options as the author edits them, in the form `[options]`. `values` contains a copy, which everybody else reads. */
  opValues?: unknown[][];
  /** The options that the author has removed. Answers follow the renamed ones, and could not tell these apart. */
  removedValues?: string[];
  valuesColor?: ValueDecoration[];
  valuesIcon?: ValueDecoration[];
  /** The type of each option: "satisfactory", "unsatisfactory" or "nonapplicable". */
  valuesType?: ValueDecoration[];
  imageLayout?: string;
  step?: number;
  /** The stars are shown as buttons. */
  useButtons?: boolean;
  datetimeType?: 'date' | 'time' | 'datetime-local';
}

/** A dataset or a form, and one of its fields. */
export interface RemoteField {
  selectedDescription?: { _id?: string; name?: string };
  fields?: { name: string }[];
}

/** Settings for answers that are calculated. */
export interface ComputedMembers {
  formula?: string;
  isComputed?: boolean;
  computationType?: 'field' | 'link' | 'lookup' | 'advanced';
  /** The field from which the value is taken, or to which it is written. */
  computationField?: string;
  computationAdvancedMode?: 'get' | 'set' | 'get/set';
  computationAdvancedEntityAttributePath?: string;
  computation?: RemoteField;
  computationLinkMode?: 'get' | 'get/set';
  /** In older forms this is a text, which does not name a dataset or form. */
  computationRemoteField?: RemoteField | string;
  computationWhere?: unknown;
  computationLookupMode?: 'get' | 'get/set';
  computationValue?: string;
  datasetFilters?: Record<string, unknown>;
}

/** A cell in a table that the author of a lesson fills in. */
export type TableCell = string | { text?: string; file?: string };
export type Table = TableCell[][];

export interface ImageDot {
  _id?: string;
  type?: string;
  text?: string;
  coords?: { percentX: number; percentY: number };
  [detail: string]: unknown;
}

/** Settings of questions with a right answer, and of other contents of lessons. */
export interface LessonMembers {
  answer?: unknown;
  complexAnswer?: unknown[][];
  explanation?: string;
  categories?: string[];
  sentence?: string;
  complexSentence?: string;
  swipeMode?: 'text' | 'image' | 'textimage';
  instructionsDocument?: unknown;
  images?: StoredFile[];
  annotations?: ImageDot[];
  scratchValues?: { mode: 'IMAGE' | 'TEXT'; image?: unknown; text?: string; bgColor?: string }[];
  videoData?: unknown;
  subtitles?: unknown;

  // The tables that the author edits; `values`, `answer` and `complexAnswer` are made from them
  complexSelectValues?: Table;
  complexSelectMultiValues?: Table;
  complexSelectImageValues?: Table;
  complexConnectValues?: Table;
  complexRevealValues?: Table;
  complexTextSequenceHeading?: string;
  complexTextSequenceValues?: Table;
  complexChatValues?: Table;
  complexMissingWordValues?: Table;
  complexRankingValues?: Table;
  complexWordsCategories?: Table;
  complexCategorizeWordsValues?: Table;
  complexSwipeCategories?: Table;
  complexSwipeCardValues?: Table;
  complexSwipeCardTextValues?: Table;
  complexSwipeCardImageValues?: Table;
  complexImageCollectionValues?: Table;
  complexImageTaggingValues?: { imageUrl?: string; annotations?: (ImageDot | string)[] };
  complexImageTaggingMockValues?: Table;
}

/** A condition on the answer to a field, with the fields and the numbers of the pages that it shows. */
export interface ParentCondition {
  condition: FormCondition;
  fields?: FormField[];
  pages?: number[];
  /** Set for a new condition, which shows nothing yet. */
  expandOnLoad?: boolean;
}

/** Connects a field with the block of the field above on which it depends. */
export interface SequentialLink {
  conditionId?: string;
  parentFieldName: string;
  parentCustomFieldName?: string;
  /** The first field of a chain in which each one depends on the one before. */
  masterParentFieldName?: string;
}

/** Properties that exist only while the form creator is open. They are calculated when a form is loaded, and never stored. */
export interface CreatorMembers {
  /** Whether `computationRemoteField` is a field of a dataset or of a campaign. */
  lookupSource?: 'datasetfield' | 'missionfield';
  /** Tables that were added only because somebody has opened the settings. */
  openedTables?: string[];
  parentConditions?: ParentCondition[];
  sequentialConditionalField?: SequentialLink;
  /** The place of a field that depends on another one, but does not stand directly below it. */
  nonSequentialConditionalFieldPosition?: { slideIndex: number; itemIndex: number };
  hasScoring?: boolean;
  formCreatorIndex?: number;
  slideIndex?: number;
  slideTitle?: string;
  slideId?: string;
  pageIndex?: number;
  isExpanded?: boolean;
  hasExpanded?: boolean;
  selected?: boolean;
}

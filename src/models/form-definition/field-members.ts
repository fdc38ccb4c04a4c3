/** What fields of designed forms have beyond the fields of models. */
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import type { FormCondition, FormField } from '../form-field';
import type { FieldCategory } from '../shared/field-catalogue';
import type { StoredFile } from '../shared/entity';

/** Gives an option a colour, an icon or a type; `key` is the option. */
export interface ValueDecoration {
  key?: string;
  value: string;
}

export interface DesignedMembers {
  /** Keeps telling a field apart whose `name` was made from its title. */
  customName?: string;
  category?: FieldCategory;
  /** It cannot be deleted. */
  locked?: boolean;
  /** The body of an information, and short texts below it, each with an icon. */
  value?: unknown;
  lines?: readonly { icon: string; text: string }[];
  url?: string;
  /** Shown as a list of its own input. */
  repeatable?: boolean;
  allowComments?: boolean;
  /** Tasks can be made from an answer. */
  allowTask?: boolean;
  shareToFeed?: boolean;
  /** An information that also stands among the answers. */
  showInReport?: boolean;
  /** Large cards of a board show it. */
  showInCard?: boolean;
  /** What the store answered the last times stands below it. */
  allowHistory?: boolean;
  /** It begins with the answer of the last time. */
  autoreload?: boolean;
  hideFromPdfReport?: boolean;
  /** Its place in the summary of the results. */
  reportOrder?: number;
  /** Of a to-do. */
  allPhotosRequired?: boolean;
  allowOcr?: boolean;
  unit?: string;
  isUnitCurrency?: boolean;

  // Of photos
  saveGeoloc?: boolean;
  imageRecognitionAlgorithm?: ImageRecognitionAlgorithm | null;
  imageRecognitionKpiKeys?: { name: string; hideMobile?: boolean }[] | null;
  /** Of a number: the figure of the photos that fills it in. */
  recognisedFigure?: string;
  /** A workflow step changes nothing about it. */
  bypassPermissions?: boolean;

  /** The options as their author edits them, `[options]`; `values` holds a copy for all readers. */
  opValues?: unknown[][];
  valuesColor?: ValueDecoration[];
  valuesIcon?: ValueDecoration[];
  /** "satisfactory", "unsatisfactory" or "nonapplicable". */
  valuesType?: ValueDecoration[];
  imageLayout?: string;
  step?: number;
  /** A star rating that is answered with buttons. */
  useButtons?: boolean;
  datetimeType?: 'date' | 'time' | 'datetime-local';
}

/** A dataset or a form, and one of its fields. */
export interface RemoteField {
  selectedDescription?: { _id?: string; name?: string };
  fields?: { name: string }[];
}

/** Answers that follow from others. */
export interface ComputedMembers {
  formula?: string;
  isComputed?: boolean;
  computationType?: 'field' | 'link' | 'lookup' | 'advanced';
  /** Where the value comes from, or goes to. */
  computationField?: string;
  computationAdvancedMode?: 'get' | 'set' | 'get/set';
  computationAdvancedEntityAttributePath?: string;
  computation?: RemoteField;
  computationLinkMode?: 'get' | 'get/set';
  /** Older forms hold a text, which names no source. */
  computationRemoteField?: RemoteField | string;
  computationWhere?: unknown;
  computationLookupMode?: 'get' | 'get/set';
  computationValue?: string;
  datasetFilters?: Record<string, unknown>;
}

/** The cell of a table that a lesson's author fills in. */
export type TableCell = string | { text?: string; file?: string };
export type Table = TableCell[][];

export interface ImageDot {
  _id?: string;
  type?: string;
  text?: string;
  coords?: { percentX: number; percentY: number };
  [detail: string]: unknown;
}

/** Questions with a right answer, and the contents of lessons. */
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

  // As their author writes them; `values`, `answer` and `complexAnswer` are made from them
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

/** A condition on a field's answer, with the fields and the numbers of the pages that it shows. */
export interface ParentCondition {
  condition: FormCondition;
  fields?: FormField[];
  pages?: number[];
  /** It was just made and shows nothing yet. */
  expandOnLoad?: boolean;
}

/** Ties a field to the block of the field above, on which it depends. */
export interface SequentialLink {
  conditionId?: string;
  parentFieldName: string;
  parentCustomFieldName?: string;
  /** The topmost parent of the chain. */
  masterParentFieldName?: string;
}

/** Only there while the form creator edits; worked out on loading and never stored. */
export interface CreatorMembers {
  /** Where `computationRemoteField` stands: in a dataset, or in the answers to a campaign. */
  lookupSource?: 'datasetfield' | 'missionfield';
  /** Tables that only stand there because the settings were opened. */
  openedTables?: string[];
  parentConditions?: ParentCondition[];
  sequentialConditionalField?: SequentialLink;
  /** A field that depends on another, but stands elsewhere. */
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

/*
 * Holds the table of field types and derives from it the lists that each edition and the lesson
 * editor offer. Compact rows pass through toEntry into full entries; the general and campaign rows
 * form the offered list, and the variants join only the complete catalogue. The exported lists are
 * filtered from the offered one and, where an edition has its own order, sorted by its number. All
 * of this runs once when the module loads, so the tables and helpers must stay above the lists
 * that use them.
 */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';

/** The field types that the form creator offers. */

export enum FieldCategory {
  /**
   * The value of a member is not always its name: this one, select and text end in "category", and
   * the two lesson categories are in lower case. Compare with the member, not with a string made
   * from its name.
   */
  action = 'actioncategory',
  quelm = 'quelm',
  catalogandbarcode = 'catalogandbarcode',
  information = 'information',
  mostused = 'mostused',
  multimedia = 'multimedia',
  page = 'page',
  quiz = 'quiz',
  select = 'selectcategory',
  text = 'textcategory',
  /**
   * No row of the tables has this category or quelmQuiz. lessonEntries sets them on its copies, in
   * place of the category from the row.
   */
  quelmContent = 'quelmcontent',
  quelmQuiz = 'quelmquiz',
  customfield = 'customfield',
  confidencequiz = 'confidencequiz',
}

/**
 * The position in this array is the rank of a category. Categories that are missing here, such as
 * page and the two lesson categories, give -1 with indexOf, so code that sorts by this list has to
 * handle them.
 */
export const fieldCategoryOrder = [
  FieldCategory.mostused,
  FieldCategory.information,
  FieldCategory.select,
  FieldCategory.multimedia,
  FieldCategory.text,
  FieldCategory.action,
  FieldCategory.catalogandbarcode,
  FieldCategory.quiz,
  FieldCategory.quelm,
];

export enum ScoringCategory {
  /** The scores of all chosen options are added up. */
  multipleChoice = 'multiple-choice',
  /**
   * Also used for types that people do answer, such as RANKING and FORMULA, so it does not mean
   * that a field is mere content.
   */
  noScoring = 'no-scoring',
  /** The answer is multiplied by the points. */
  numberRating = 'number-rating',
  /** One score for any answer, and another one for a missing answer. */
  presence = 'presence',
  /**
   * Independent of the kind of condition: DROPDOWN compares field values, FEEDBACK compares
   * numbers, and SELECTCHAT has no conditions at all, yet all three are scored this way.
   */
  singleChoice = 'single-choice',
}

/** The kind of value with which a condition on the field compares the answer. */
export type OperandKind = 'fieldvalue' | 'truefalse' | 'string' | 'number' | 'date' | 'datetime' | 'time';

export interface FieldCatalogEntry {
  title: string;
  type: FormFieldType;
  /** The place of the type in the list of each edition. An edition without a number does not offer it. */
  appOrder: { tolvarin?: number; quelm?: number };
  icon: string;
  /**
   * Depends on the list: DROPDOWN is in the select category in the general list, but in quelmQuiz
   * in the lists for lessons.
   */
  category: FieldCategory;
  /**
   * Set together with conditionalOperators or not at all. Both are missing when the row has null
   * for its conditions.
   */
  conditionalValues?: OperandKind;
  /**
   * Entries with the same kind of value share one array from OPERATORS, so changing it in one
   * entry would change it for the others too.
   */
  conditionalOperators?: string[];
  scoringCategory: ScoringCategory;
  /** Not offered in the forms of datasets. */
  nonCustomModelField?: boolean;
  /** The settings with which a new field of this type starts. */
  config?: Partial<FormField>;
}

/**
 * The Record type demands a list for each kind of operand, so a new kind does not compile until it
 * has operators here. Only numbers, dates and times can be ordered, which is why greaterthan,
 * lessthan and between are missing from the other kinds.
 */
const OPERATORS: Record<OperandKind, string[]> = {
  fieldvalue: ['in', 'notin', 'equals', 'notequals'],
  truefalse: ['equals', 'notequals'],
  string: ['equals', 'notequals', 'in', 'notin'],
  number: ['equals', 'notequals', 'greaterthan', 'lessthan', 'between'],
  date: ['equals', 'notequals', 'greaterthan', 'lessthan', 'between'],
  datetime: ['equals', 'notequals', 'greaterthan', 'lessthan', 'between'],
  time: ['equals', 'notequals', 'greaterthan', 'lessthan', 'between'],
};

/**
 * Short names for the rows of the tables. This one also serves the lists of types at the end.
 */
const T = FormFieldType;
const C = FieldCategory;
const S = ScoringCategory;

/**
 * The meaning of a value depends on its position alone. Title and icon are both strings, so
 * swapping them still compiles. A missing number for tolvarin must be written as null, because the
 * number for quelm follows it; the latter can simply be left out.
 */
type Row = [
  title: string,
  type: FormFieldType,
  icon: string,
  category: FieldCategory,
  scoring: ScoringCategory,
  conditions: OperandKind | null,
  tolvarin: number | null,
  quelm?: number,
];

/**
 * Tests for null and undefined instead of truthiness, since 0 is a valid place: INFORMATION with
 * 0, 0 becomes { tolvarin: 0, quelm: 0 }. Spreading false adds no key, so LINK with 3 becomes {
 * tolvarin: 3 }, and IMAGECOLLECTION with null, 4 becomes { quelm: 4 }. The filters below rely on
 * the absent key.
 */
const toEntry = ([title, type, icon, category, scoringCategory, conditions, tolvarin, quelm]: Row): FieldCatalogEntry => ({
  title,
  type,
  appOrder: { ...(tolvarin !== null && { tolvarin }), ...(quelm !== undefined && { quelm }) },
  icon,
  category,
  ...(conditions && { conditionalValues: conditions, conditionalOperators: OPERATORS[conditions] }),
  scoringCategory,
});

/**
 * Offered everywhere. In the last column, numbers from 100 on are for questions of a lesson, smaller ones for its other
 * contents. 113 can only stand alone in a lesson.
 */
// prettier-ignore
const GENERAL: Row[] = [
  ['INFORMATION',         T.information,        'info',                  C.information, S.noScoring,      null,         0, 0],
  ['IMAGE',               T.image,              'image',                 C.information, S.noScoring,      null,         1, 1],
  ['VIDEOPLAYER',         T.videoplayer,        'play',                  C.information, S.noScoring,      null,         2, 2],
  ['LINK',                T.link,               'link',                  C.information, S.noScoring,      null,         3],
  ['WIKI',                T.wiki,               'wiki',                  C.information, S.noScoring,      null,         4, 9],
  ['DOCUMENT',            T.document,           'document',              C.information, S.noScoring,      null,         32, 3],
  ['PHOTO',               T.photo,              'photo',                 C.multimedia,  S.presence,       'truefalse',  5],
  ['VIDEO',               T.video,              'video',                 C.multimedia,  S.presence,       'truefalse',  7],
  ['AUDIO',               T.audio,              'audio',                 C.multimedia,  S.presence,       'truefalse',  8],
  ['SELECTBUTTONS',       T.selectbuttons,      'buttons-single-choice', C.mostused,    S.singleChoice,   'fieldvalue', 9],
  ['DROPDOWN',              T.select,             'single-choice',         C.select,      S.singleChoice,   'fieldvalue', 11, 101],
  ['SELECTIMAGE',         T.selectimage,        'image',                 C.select,      S.singleChoice,   'fieldvalue', 13, 103],
  ['STARRATING',          T.starrating,         'star',                  C.mostused,    S.numberRating,   'number',     14],
  ['FEEDBACK',            T.feedback,           'emoji',                 C.select,      S.singleChoice,   'number',     15],
  ['RANGE',               T.range,              'slider',                C.select,      S.numberRating,   'number',     16],
  ['CHECKBOX',            T.checkbox,           'checkbox',              C.mostused,    S.presence,       'truefalse',  17],
  ['RANKING',             T.ranking,            'ranking',               C.select,      S.noScoring,      null,         19, 104],
  ['TEXT',                T.text,               'text',                  C.mostused,    S.presence,       'string',     20],
  ['NUMBER',              T.number,             'number',                C.text,        S.numberRating,   'number',     21],
  ['NUMBERPICKER',        T.numberpicker,       'hashtag',               C.text,        S.numberRating,   'number',     23],
  ['EMAIL',               T.email,              'email',                 C.text,        S.presence,       'string',     24],
  ['DATETIME',            T.datetime,           'date-time',             C.text,        S.presence,       'datetime',   25],
  ['PHONE',               T.inttel,             'phone',                 C.text,        S.presence,       'string',     28],
  ['URL',                 T.url,                'link',                  C.text,        S.presence,       'string',     29],
  ['ADDRESS',             T.address,            'position',              C.text,        S.presence,       'truefalse',  30],
  ['FORMULA',             T.formula,            'variable',              C.text,        S.noScoring,      'number',     31],
  ['SIGNATURE',           T.signature,          'signature',             C.action,      S.presence,       'truefalse',  33],
  ['USER',                T.user,               'user',                  C.action,      S.presence,       'truefalse',  34],
  ['LOCATION',            T.location,           'store',                 C.action,      S.presence,       'truefalse',  35],
  ['BARCODE',             T.barcode,            'barcode',               C.catalogandbarcode, S.presence, 'string',     43],
  ['CATALOG',             T.catalog,            'catalogue',             C.catalogandbarcode, S.presence, 'truefalse',  44],
];

/** Offered in campaigns and lessons, not in the forms of datasets. */
// prettier-ignore
const CAMPAIGNS_ONLY: Row[] = [
  ['TODO',                T.todo,               'todo',                  C.action,      S.presence,       'truefalse',  36],
  ['TASK',                T.task,               'new-task',              C.action,      S.presence,       'truefalse',  37],
  ['CHECKLIST',           T.checklist,          'tasks',                 C.action,      S.presence,       'truefalse',  38],
  ['PLANASSIGN',          T.planassign,         'plan',                  C.action,      S.presence,       'truefalse',  39],
  ['EMAILREPORT',         T.emailreport,        'send',                  C.action,      S.noScoring,      null,         40],
  ['MULTIINPUT',          T.multiinput,         'list',                  C.action,      S.presence,       'truefalse',  41],
  ['DATASET',             T.table,              'database',              C.action,      S.presence,       'truefalse',  42],
  ['PRICECHECK',          T.pricecheck,         'tag',                   C.catalogandbarcode, S.presence, 'truefalse',  45],
  ['PRODUCTSSALES',       T.productssales,      'shopping-basket',       C.catalogandbarcode, S.presence, 'truefalse',  46],
  ['MISSINGWORD',         T.missingword,        'text-predefined',       C.quiz,        S.noScoring,      null,         48, 105],
  ['CATEGORIZEWORDS',     T.categorizewords,    'layout',                C.quiz,        S.noScoring,      null,         49, 106],
  ['SWIPECARDS',          T.swipecards,         'swipe-explanation',     C.quiz,        S.noScoring,      null,         50, 107],
  ['MATCHPAIRS',             T.connect,            'swap',                  C.quiz,        S.noScoring,      null,         51, 108],
  ['IMAGETAGGING',        T.imagetagging,       'photo-annotated',       C.quiz,        S.noScoring,      null,         52, 109],
  ['IMAGECOLLECTION',     T.imagecollection,    'photo-library',         C.information, S.noScoring,      null,         null, 4],
  ['TEXTSEQUENCE',        T.textsequence,       'list-view',             C.information, S.noScoring,      null,         null, 5],
  ['PODCAST',             T.podcast,            'volume',                C.information, S.noScoring,      null,         null, 6],
  ['REVEAL',              T.reveal,             'eye',                   C.information, S.noScoring,      null,         null, 7],
  ['SCRATCH',             T.scratch,            'rubber',                C.information, S.noScoring,      null,         null, 8],
  ['SELECTCHAT',          T.selectchat,         'chat',                  C.quelm,       S.singleChoice,   null,         null, 110],
  ['SCORM',               T.scorm,              'scorm',                 C.quelm,       S.noScoring,      null,         null, 113],
];

/** Variants of the types above: the form creator knows them, but does not list them. */
// prettier-ignore
const VARIANTS: Row[] = [
  // Not listed, as only the forms that check dates on the shelf give this field a batch.
  ['PRODUCTBATCH',        T.productbatch,       'search-product',        C.catalogandbarcode, S.presence, 'truefalse',  47],
  ['SELECTBUTTONSMULTI',  T.selectbuttonsmulti, 'buttons-single-choice', C.select,      S.multipleChoice, 'fieldvalue', 10],
  ['MULTIPHOTOS',         T.multiphotos,        'photo-library',         C.multimedia,  S.presence,       'truefalse',  6],
  ['SELECTMULTI',         T.selectmulti,        'single-choice',         C.select,      S.multipleChoice, 'fieldvalue', 12, 102],
  ['TOGGLE',              T.toggle,             'toggle',                C.select,      S.presence,       'truefalse',  18],
  ['LONGTEXT',            T.textarea,           'text-predefined',       C.text,        S.presence,       'string',     22],
  ['ZUVEXADATE',          T.date,               'calendar',              C.text,        S.presence,       'date',       26],
  ['ZUVEXATIME',          T.time,               'date-time',             C.text,        S.presence,       'time',       27],
];

/**
 * Leaves out the variants, so a type moved from one table to another appears in or disappears from
 * the lists below. Only the campaign rows get the flag that keeps them out of datasets.
 */
const listed: FieldCatalogEntry[] = [
  ...GENERAL.map(toEntry),
  ...CAMPAIGNS_ONLY.map((row) => ({ ...toEntry(row), nonCustomModelField: true })),
];

/** All types, including those that the form creator only meets in stored forms. */
export const fieldCatalogue: FieldCatalogEntry[] = [...listed, ...VARIANTS.map(toEntry)];

/**
 * Follows the keys of appOrder, so a new edition there is accepted by byOrder at once.
 */
type Edition = keyof FieldCatalogEntry['appOrder'];
/**
 * Meant for entries that have a number for the edition, which the callers ensure by filtering
 * first. Without that, a missing number would count as 0 and put the entry at the front.
 */
const byOrder = (edition: Edition) => (a: FieldCatalogEntry, b: FieldCatalogEntry) =>
  (a.appOrder[edition] ?? 0) - (b.appOrder[edition] ?? 0);

/**
 * The test receives only the lesson number. The category, however, comes from the row: information
 * becomes content, and everything else becomes quiz. Both agree as long as rows with numbers below
 * 100 are in the information category and the others are not, so a new row must keep to this.
 */
function lessonEntries(isOffered: (order: number) => boolean): FieldCatalogEntry[] {
  // filter returns a new array, so sorting does not disturb listed. Each entry is then copied
  // before its category changes, as the same objects are also in the other lists. SELECTMULTI has
  // the number 102 but never gets here, being a variant.
  return listed
    .filter(({ appOrder }) => appOrder.quelm !== undefined && isOffered(appOrder.quelm))
    .sort(byOrder('quelm'))
    .map((entry) => ({
      ...entry,
      category: entry.category === FieldCategory.information ? FieldCategory.quelmContent : FieldCategory.quelmQuiz,
    }));
}

/**
 * Searches the complete catalogue, so variants such as TOGGLE have an icon too. The result is
 * undefined for a type without a row, for example autocomplete.
 */
export const getFieldIcon = ({ type }: Pick<FormField, 'type'>): string | undefined =>
  fieldCatalogue.find((entry) => entry.type === type)?.icon;

/**
 * Sorted by number, not by place in the table: DOCUMENT has 32 and so comes between FORMULA with
 * 31 and SIGNATURE with 33. Types with null, such as PODCAST, are left out.
 */
export const tolvarinFieldCatalogue = listed.filter(({ appOrder }) => appOrder.tolvarin !== undefined).sort(byOrder('tolvarin'));
/**
 * Not sorted, so the order of the rows in GENERAL is the order of this list. DOCUMENT is therefore
 * sixth here, right after WIKI.
 */
export const customModelFieldCatalogue = listed.filter(({ nonCustomModelField }) => !nonCustomModelField);
/**
 * Runs from INFORMATION with 0 to WIKI with 9, although WIKI stands before DOCUMENT in the table.
 */
export const quelmContentFieldCatalogue = lessonEntries((order) => order < 100);
/**
 * 113 has to be excluded by name, as it is also above 100; otherwise SCORM would be offered next
 * to other questions.
 */
export const quelmQuizFieldCatalogue = lessonEntries((order) => order >= 100 && order !== 113);
export const quelmSpecialFieldCatalogue = lessonEntries((order) => order === 113);

/** A course package can only stand alone in a lesson. */
export const getLessonFormFields = (lessonType?: string): FieldCatalogEntry[] =>
  lessonType === 'scorm' ? quelmSpecialFieldCatalogue : [...quelmContentFieldCatalogue, ...quelmQuizFieldCatalogue];

/**
 * Includes autocomplete, which has no row in the tables above and so is not offered by the form
 * creator.
 */
export const choiceFieldTypes = [T.select, T.selectbuttons, T.selectbuttonsmulti, T.selectmulti, T.autocomplete];
/**
 * Contains all of choiceFieldTypes, and ranking and selectimage besides. The two lists are written
 * out separately, so a new type of choice may have to be added to both.
 */
export const valueFieldTypes = [
  T.ranking,
  T.selectimage,
  T.select,
  T.selectmulti,
  T.selectbuttons,
  T.selectbuttonsmulti,
  T.autocomplete,
];

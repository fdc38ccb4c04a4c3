/**
 * Which element draws which type of field, and which properties it gets beside those of every input. A new type needs one
 * row here. The code of an element loads with the first field that needs it.
 */
import { isYesOrNo } from '@design-system/foundation/fields/field-titles';
import type { ElementProperties, ElementTag } from '@helpers/element-tags';
import { FormFieldType as T } from '@helpers/field-types';
import { unitOf } from '@helpers/format';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { wholeAddress } from '@helpers/whole-address';
import type { FilterInput } from '../rules/filter-form';
import type { FormQuestion } from './form-options';

/**
 * Intersected with FormQuestion in this module, so that a member which only some types of field
 * have can be read by name without a cast. Such members are `unknown`, while the declared members
 * of FormQuestion keep their types.
 */
export type Properties = Record<string, unknown>;

/** What an element needs to know about the form when its field is drawn. */
export interface FieldSituation {
  /** The user may enter new values beside the options. */
  canCreate: boolean;
  /**
   * Handed on whole to the capture, catalogue and price check inputs; the text area receives just
   * its `mentions`. The to-do list takes a member of the same name from the field itself, not from
   * here.
   */
  extraData?: object;
  /**
   * Read by the capture rows for photo, video and audio.
   */
  useGallery: boolean;
  /**
   * Read by the product sales row, where it decides `allowAdd`.
   */
  isMission: boolean;
  /** The field is a question, and no setting of a record. */
  isQuestion: boolean;
  /**
   * Passed on as `livePreview` to the image collection and the swipe cards.
   */
  isLivePreview: boolean;
  /**
   * Becomes `isVisible` of the video player.
   */
  isShown: boolean;
}

/** An input that takes data which the application has loaded for its field. */
export type ReceivingInput = Record<string, ((...args: unknown[]) => unknown) | undefined>;
/**
 * Extras for `receive`, which each row may ignore: the picker reads `error`, the multi-input reads
 * the two indexes.
 */
interface ReceiveOptions {
  /**
   * Goes to the picker's `insertValue` as second argument, and so gets there only together with a
   * file. An error without a file is not passed on.
   */
  error?: unknown;
  /**
   * Row of the cell that the data is for; 0 when left out.
   */
  rowIndex?: number;
  colIndex?: number;
}
/** The loaded data; each type of field reads its own members. */
interface Fetched {
  /**
   * One file or an array of files, for pickers whose collection is 'files'.
   */
  file?: unknown;
  /**
   * Given to the field choosers, as first argument of `setFields`.
   */
  fields?: unknown;
  /**
   * Used twice: as second argument of `setFields` in the field choosers, and alone by the mission
   * score.
   */
  scoring?: unknown;
}

/** The properties that the element defines itself, and its text content. */
type Own<Name extends string> = ElementProperties<Name, Exclude<keyof HTMLElement, 'textContent'>>;

/**
 * One row of the table. `ownProperties` copies the members named in `takes` and then lays the
 * result of `own` over them. `receive` is separate from this: it calls a method of the input with
 * loaded data, after the input exists.
 */
export interface FieldElement {
  /**
   * Not unique per type: 'zux-form-choice', for example, draws radio buttons, cards, images and
   * yes-or-no questions. The type of a field can therefore not be derived from its tag.
   */
  tag: string;
  /** Members of the field that are passed to the element under the same names. */
  takes: readonly string[];
  /**
   * For properties that are renamed, computed or dependent on the situation. It wins over `takes`
   * when both give the same name, even where its value is undefined.
   */
  own?: (field: FormQuestion & Properties, situation: FieldSituation) => Properties;
  receive?: (input: ReceivingInput, data: Fetched | undefined, options: ReceiveOptions, field: FormQuestion) => unknown;
}

/**
 * Builds a row. The type parameter makes the compiler check `takes` and the result of `own`
 * against the properties of that one element; the cast then drops this so that all rows share one
 * type. Without a third argument `own` is present but undefined, which is why it is called with
 * `?.`.
 */
const element = <Name extends ElementTag>(
  tag: Name,
  takes: readonly (keyof Own<Name> & string)[] = [],
  own?: (field: FormQuestion & Properties, situation: FieldSituation) => Own<Name>,
): FieldElement => ({ tag, takes, own: own as FieldElement['own'] });

/**
 * Declared as `unknown[]` so that `includes` accepts any field type, also undefined. Telephone is
 * absent on purpose of the lookup below: `getInputType` answers text for it, and the row for typed
 * lines adds `inputMode` 'tel' instead.
 */
const TYPED: unknown[] = [T.text, T.number, T.password, T.email];
/** The `type` of the text input for a field. */
export const getInputType = ({ type }: FormQuestion): string => (TYPED.includes(type) ? (type as string) : T.text);

/**
 * Wider than the list above: it also has the telephone and the text area.
 */
const WITH_KEYBOARD: unknown[] = [T.text, T.number, T.tel, T.password, T.email, T.textarea];
/**
 * Answers false for undefined and for types outside the list, among them `url` and `inttel`,
 * although these have rows under the fields to type in.
 */
export const hasKeyboardInput = (type: unknown): boolean => WITH_KEYBOARD.includes(type);

/**
 * Shared by text, number, password, email and telephone. `textSuffix` is missing from the names to
 * copy because it must first go through `unitOf`. For types other than telephone the spread of
 * `false` adds nothing, so `inputMode` is not set at all.
 */
const line: FieldElement = element(
  'zux-form-input',
  ['min', 'max', 'step', 'maxCharacters', 'regex', 'debounce', 'autocomplete', 'initialCheckboxParams'],
  // No icon, because the question above the input says already what it is for.
  (field) => ({
    type: getInputType(field),
    hasIconPrefix: false,
    ...(field.type === T.tel && { inputMode: 'tel' }),
    textSuffix: unitOf(field.textSuffix),
  }),
);

// prettier-ignore
const PICKER = [
  'values', 'multiple', 'max', 'idOnly', 'idAttributeName', 'entityType', 'collectionName', 'customModel', 'tag',
  'displayType', 'pageSize', 'isLocal', 'returnQuery', 'valuesIcon', 'valuesColor', 'showMap', 'previewEntityType', 'crop',
  'maxWidth', 'maxHeight', 'accept', 'createWith', 'disableSingleDeselection', 'allowCustomTag', 'forceDisableCustomTags',
  'autoselect', 'extraButton',
] as const;
/**
 * The base of all rows that pick records. Some spread it and replace `own`; these must call
 * `picker.own` themselves, or `iconPrefix`, `useTranslate` and `allowCreate` are lost. `receive`
 * comes along with the spread.
 */
const picker: FieldElement = {
  ...element('zux-form-autocomplete', PICKER, ({ icon, translate }, { canCreate }) => ({
    iconPrefix: icon,
    useTranslate: translate,
    allowCreate: canCreate,
  })),
  // Decides by the field's own `collectionName`, not by a name that a row's `own` fills in.
  receive: (input, data, { error }, { collectionName, multiple }) => {
    // The data may be undefined as a whole, not just lack its file.
    const file = data?.file;
    // Leaves the input untouched unless there is a file and the field picks from 'files'.
    if (collectionName !== 'files' || !file) return undefined;
    // A field with several values gets an array: with `multiple`, one file f becomes [f], while
    // [f, g] is passed as it is. Without `multiple`, f stays f.
    return input['insertValue']?.(multiple && !Array.isArray(file) ? [file] : file, error);
  },
};

/** The id of a field's catalogue. Fields have either the id or the whole catalogue. */
export const catalogIdOf = (catalog: unknown): string | undefined =>
  (catalog as { _id?: string } | null | undefined)?._id ?? (catalog as string | undefined);

/**
 * Not in the table below, because it is chosen by `language` as well as by type; `elementOf`
 * returns it directly.
 */
const formattedText: FieldElement = element('zux-form-text-editor', [
  'allowMention',
  'allowLinkPreview',
  'linkPreviews',
  'formatAmpersandSymbol',
  'placeholder',
]);

/** A choice field in one of its five displays. */
const choice = (type: string, isMultiple = false): FieldElement =>
  element(
    'zux-form-choice',
    ['values', 'sentence', 'description', 'maxWidth', 'valuesColor', 'valuesIcon', 'allowOther'],
    ({ multiple, translate, complexSelectValues, complexSelectMultiValues, answer }) => ({
      type,
      multiple: isMultiple || Boolean(multiple),
      useTranslate: translate,
      answer: answer ?? (complexSelectValues ?? complexSelectMultiValues)?.[0],
    }),
  );

// prettier-ignore
const DATE = [
  'minDate', 'maxDate', 'edge', 'selectedMinHours', 'allowOcr', 'step', 'format', 'isRange', 'useISOString',
  'placeholdertolabel',
] as const;
/**
 * `type` is fixed by the row and not copied from the field, so that `T.datetime` reaches the
 * element as 'datetime-local'. `isScheduleDate` gets a different name on the element.
 */
const date = (type: string): FieldElement =>
  element('zux-form-date-time', DATE, ({ isScheduleDate }) => ({ type, isSchedule: isScheduleDate }));

/**
 * A constant because it is used twice: as the row for `T.timeslots`, and by `elementOf` for fields
 * with `waitlistOptions`, whatever their type.
 */
const slots = element('zux-form-timeslots', ['waitlistOptions', 'openingHours', 'minDate', 'maxDate']);

// prettier-ignore
const CAPTURE = [
  'maxWidth', 'maxHeight', 'crop', 'allowLibrary', 'allowAnnotate', 'allowGif', 'allowUnsplash', 'allowUserImages',
  'preventUpload', 'saveGeoloc', 'isPortrait', 'isImageRecognition', 'isBackgroundProcess', 'imageRecognitionKpiKeys',
  'maximumCaptureSize', 'duration', 'progressTime', 'tags',
] as const;
/**
 * `isMultiple` forces a list for a type that implies one; otherwise the field's `multiple`
 * decides. `extraData` and `useGallery` come from the situation, and `algorithm` is a shorter name
 * for a member of the field.
 */
const capture = (type: 'photo' | 'video' | 'audio', isMultiple = false): FieldElement =>
  element(
    'zux-form-capture',
    CAPTURE,
    ({ multiple, minPhotos, maxPhotos, imageRecognitionAlgorithm: algorithm }, { extraData, useGallery }) => {
      // Limits are given to lists only. A photo field with `multiple` and no limits gets min 1 and
      // max 0. Because of `||`, a `minPhotos` of 0 also becomes 1, whereas `??` keeps a
      // `maxPhotos` of 0.
      const isList = isMultiple || Boolean(multiple);
      return {
        type,
        multiple: isList,
        extraData,
        useGallery,
        algorithm,
        ...(isList && { min: minPhotos || 1, max: maxPhotos ?? 0 }),
      };
    },
  );

/** Shows the question beside the switch, instead of above it. */
const switched: FieldElement = element('zux-form-toggle', [], ({ title, hideLabel }) => ({
  header: hideLabel ? undefined : title,
}));

/**
 * Copies nothing from the field, so its own `values` or `multiple` have no effect here. The ids
 * are the booleans true and false, not strings. The array is created anew with each call.
 */
const yesOrNo: FieldElement = element('zux-form-choice', [], () => ({
  type: 'buttons',
  useTranslate: true,
  values: [
    { _id: true, title: 'ZUVEXAYES' },
    { _id: false, title: 'ZUVEXANO' },
  ],
}));

/**
 * The element draws two types of field, and `type` tells it which. It is the literal from the
 * table, not the field's member.
 */
const fieldChooser = (type: string): FieldElement => ({
  ...element('zux-form-missionfield', ['fieldFilter', 'multiple', 'isOfScores'], () => ({ type })),
  // Called even when no data was loaded; the input then gets undefined for both arguments. The
  // picker, in contrast, skips the call.
  receive: (input, data) => input['setFields']?.(data?.fields, data?.scoring),
});

/**
 * Returns a copy of the row that hands the whole loaded object to the input, undefined included.
 * The row passed in is not changed.
 */
const withData = (row: FieldElement): FieldElement => ({ ...row, receive: (input, data) => input['setData']?.(data) });
/**
 * Like `withData`, but for the task and to-do inputs, which take the same object through a method
 * of another name.
 */
const withSlides = (row: FieldElement): FieldElement => ({ ...row, receive: (input, data) => input['setSlides']?.(data) });

/**
 * The tag must stay equal to `UNKNOWN_TAG` in element-code.ts: `isMissing` compares with that
 * constant, and so counts fields that end up here as missing.
 */
const UNKNOWN: FieldElement = element('zux-form-unknown');

/**
 * Partial, so the compiler does not complain about a type without a row; `elementOf` then falls
 * back to `UNKNOWN`. The rows are built once when the module loads, so the helpers they use have
 * to be defined above. They are shared by all fields and must not be changed later.
 */
const ELEMENTS: Partial<Record<T, FieldElement>> = {
  // Fields to type in
  [T.text]: line,
  [T.number]: line,
  [T.password]: line,
  [T.email]: line,
  [T.tel]: line,
  [T.inttel]: element('zux-form-phone-input'),
  [T.textarea]: element(
    'zux-form-text-area',
    ['maxCharacters', 'initialRows', 'autoInitialRows', 'allowMention', 'allowLinkPreview', 'displaySegmentsCount'],
    (_, { extraData }) => ({ mentions: (extraData as { mentions?: unknown } | undefined)?.mentions }),
  ),
  [T.url]: element('zux-form-url', ['linkPreviews']),

  // Fields with fixed options
  [T.select]: choice('radio'),
  [T.selectmulti]: choice('radio', true),
  [T.selectbuttons]: choice('buttons'),
  [T.selectbuttonsmulti]: choice('buttons', true),
  [T.selectcard]: choice('card'),
  [T.selectchat]: choice('chat'),
  [T.selectimage]: choice('image'),
  [T.checkbox]: element('zux-form-checkbox', [], ({ title, hideLabel }, { isQuestion }) => ({
    header: hideLabel ? undefined : title,
    offersNo: isQuestion,
  })),
  [T.toggle]: element('zux-form-toggle', [], ({ title, hideLabel, allowTitle }) => ({
    header: hideLabel ? undefined : (allowTitle ?? title),
    isReversed: Boolean(allowTitle),
  })),
  [T.ref]: switched,
  [T.subquery]: switched,
  [T.radio]: element('zux-form-radio', ['flow'], ({ values }) => ({ options: values })),
  [T.starrating]: element('zux-form-star-rating', ['max'], ({ useButtons }) => ({ type: useButtons ? 'button' : 'star' })),
  [T.feedback]: element('zux-form-feedback', ['shape', 'heading', 'confidenceValues']),
  [T.numberpicker]: element('zux-form-number-picker', ['min', 'max', 'useButtons'], ({ step }) => ({ stepAmount: step })),
  [T.range]: element('zux-form-range', ['min', 'max', 'step']),
  [T.slider]: element('zux-slider', ['step', 'sliderType'], ({ min, max }) => ({
    orientation: 'horizontal',
    minValue: min,
    maxValue: max,
  })),

  // Fields that pick records
  [T.autocomplete]: picker,
  [T.dataset]: picker,
  [T.user]: {
    ...picker,
    // `collectionName` is already copied by `takes` when the field has one; this adds 'user' when
    // it is undefined or null. It stands after the spread so that it wins over the picker's
    // properties.
    own: (field, situation) => ({ ...picker.own?.(field, situation), collectionName: field.collectionName ?? 'user' }),
  },
  [T.tags]: picker,
  [T.filterautocomplete]: {
    ...picker,
    // Keeps what the picker computes and adds the two properties for filters.
    own: (field, situation) => {
      // The default applies to undefined only; an operator of null would be passed on as null.
      const { filterOperator = 'in' } = field as FilterInput;
      // The cast above is for the compiler only: the operator is read from the same field object
      // that the picker's own function receives.
      return { ...picker.own?.(field, situation), isFilter: true, filterOperator };
    },
  },
  [T.fieldselector]: picker,
  [T.address]: { ...picker, own: (field, situation) => ({ ...picker.own?.(field, situation), entityType: 'googlemaps' }) },
  [T.location]: element('zux-form-location', ['collectionName', 'showMap']),
  [T.missionfield]: fieldChooser('missionfield'),
  [T.datasetfield]: fieldChooser('datasetfield'),

  // Dates
  [T.date]: date('date'),
  [T.datetime]: date('datetime-local'),
  [T.time]: date('time'),
  [T.daterange]: element('zux-form-daterange'),
  [T.recurrence]: element('zux-form-recurrence'),
  [T.recurrencedelay]: element('zux-form-recurrence-delay'),
  [T.openinghours]: element('zux-form-openinghours'),
  [T.timeslots]: slots,

  // Fields that capture, draw or scan
  [T.photo]: capture('photo'),
  [T.multiphotos]: capture('photo', true),
  [T.video]: capture('video'),
  [T.audio]: capture('audio'),
  [T.signature]: element('zux-form-signature-pad'),
  [T.barcode]: element('zux-form-barcode', ['hideValue']),
  [T.qrcode]: element('zux-form-qrcode', ['logo', 'whiteLabel']),
  [T.documentuploader]: element('zux-form-uploader', ['maxFileSize', 'maxFiles', 'multiple', 'extensions']),

  // Goods
  [T.catalog]: element(
    'zux-form-catalog',
    ['products', 'isCheck', 'isPresence', 'isInventory', 'isGridCell', 'selectorMode', 'disableScanner'],
    ({ catalog, check }, { extraData }) => ({
      extraData,
      catalog: catalogIdOf(catalog),
      ...(Boolean(check) && { isCheck: true }),
    }),
  ),
  [T.shopping]: element('zux-form-shopping', ['products', 'shoppingView']),
  [T.stripecard]: element('zux-form-stripecard'),
  [T.productssales]: {
    ...element('zux-form-products-sales', ['unit', 'isUnitCurrency', 'startDate', 'endDate']),
    // Replaces the undefined `own` that `element` leaves in the row. Written here it is not
    // checked against the properties of the element, unlike a function passed as third argument of
    // `element`.
    own: (_, { isMission }) => ({ allowAdd: isMission }),
  },
  [T.productbatch]: element('zux-form-product-batch'),
  [T.pricecheck]: element('zux-form-price-check', ['products'], ({ catalog }, { extraData }) => ({
    extraData,
    catalog: catalogIdOf(catalog),
  })),

  // Content to read or watch
  [T.information]: element('zux-markdown', [], ({ value, description, lines }) => ({
    content: isEmptyValue(value) ? description : value,
    lines,
  })),
  [T.document]: element('zux-form-document', ['document', 'showActionSheet']),
  [T.image]: element('zux-form-document', [], ({ image, imagesCarousel }) => ({
    type: 'image',
    document: image ?? (imagesCarousel?.[0] && { _downloadURL: imagesCarousel[0] }),
  })),
  [T.carousel]: element('zux-form-carousel', ['mediaType'], ({ imagesCarousel }) => ({
    mediaSrc: imagesCarousel,
    allowPreview: true,
  })),
  [T.imagecollection]: element(
    'zux-form-image-collection',
    [],
    // Older forms only have the table that the author filled in.
    ({ values, complexImageCollectionValues: table }, { isLivePreview: livePreview }) => ({
      values: isEmptyValue(values) ? table?.flat() : values,
      livePreview,
    }),
  ),
  [T.videoplayer]: element('zux-form-videoplayer', [], (field, { isShown }) => ({ field, isVisible: isShown })),
  [T.podcast]: element('zux-audio-player', [], ({ url, podcast }) => ({ src: wholeAddress(url) ?? podcast })),
  [T.wiki]: withData(element('zux-form-wiki', ['wiki', 'wikiRef', 'missionRef', 'feedRef'])),
  [T.plan]: withData(element('zux-form-plan', ['plan', 'planRef', 'feedRef', 'secondaryView'])),
  [T.textsequence]: element('zux-text-sequence', [], ({ values, complexTextSequenceHeading: heading }) => ({
    texts: values,
    heading,
  })),
  [T.link]: element('zux-link', [], ({ url, text }) => ({ href: url, target: '_blank', textContent: text || url })),
  [T.chart]: element('zux-chart', [], ({ chart, options }) => ({
    definition: chart,
    ...(Boolean(options) && { config: options }),
  })),
  [T.progressbar]: element('zux-progress-bar', [], ({ value }) => ({
    progressValue: value,
    progressBarCustomColor: 'app-color',
  })),
  [T.json]: element('zux-form-json'),
  [T.formula]: element('zux-form-input', [], () => ({ type: 'number', readonly: true })),
  [T.missionscore]: { ...element('zux-mission-score'), receive: (input, data) => input['setScoring']?.(data?.scoring) },

  // Lists
  [T.checklist]: element('zux-form-checklist'),
  [T.reorder]: element('zux-form-reorder', ['definition', 'defaultValues']),
  [T.task]: withSlides(element('zux-form-task', ['type', 'hideTitle'])),
  [T.todo]: withSlides(element('zux-form-todo', ['values', 'allPhotosRequired', 'allowLibrary'])),
  [T.todolist]: {
    ...element('zux-form-todo-list', ['mode', 'hideHeader', 'extraData', 'isCompleteLocked']),
    // The whole loaded object goes to the input, through `setContext` instead of `setData`.
    receive: (input, data) => input['setContext']?.(data),
  },
  [T.multiinput]: {
    ...element(
      'zux-form-multi-input',
      [
        'isSimpleArray',
        'reverseValueDimensions',
        'allowDragAndDrop',
        'allowAudit',
        'keepDefaultEnterKeyFor',
        'preventAdditionalUsers',
      ],
      // The author of a form only gives the names of the columns. What stands in one row belongs together.
      ({ columns }) => ({
        columns: (columns as unknown[] | undefined)?.map((column, _, { length }) =>
          typeof column === 'string' ? { label: column, linkedRow: length > 1 } : column,
        ),
      }),
    ),
    // The indexes tell the input which cell the data belongs to. Without them the call becomes
    // `updateCustomData(data, 0, 0)`, the first cell.
    receive: (input, data, { rowIndex = 0, colIndex = 0 }) => input['updateCustomData']?.(data, rowIndex, colIndex),
  },
  [T.table]: withData(element('zux-form-table', ['collectionName', 'customModel', 'model', 'datasetFilters'])),
  [T.grid]: element(
    'zux-grid',
    [
      'collectionName',
      'entityType',
      'displayType',
      'pageSize',
      'filters',
      'model',
      'multiple',
      'idOnly',
      'returnQuery',
      'showAdvancedQueryBuilder',
    ],
    ({ header, multiple }) => ({
      isFormField: true,
      showSelectionOnlyToggle: multiple === true,
      keepSelection: true,
      ...(header && { heading: translateKey(header), forceHeading: true }),
    }),
  ),
  [T.entityvaluepairs]: element('zux-form-entity-value-pairs', ['collectionName', 'entityType', 'values', 'max']),

  // Games in lessons
  [T.ranking]: element('zux-form-ranking', ['values', 'answer']),
  [T.categorizewords]: element('zux-form-categorize-words', ['values', 'categories'], ({ complexAnswer }) => ({
    answer: complexAnswer,
  })),
  [T.connect]: element('zux-form-connect', ['values'], ({ answer, complexAnswer }) => ({
    answer: isEmptyValue(answer) ? complexAnswer : answer,
  })),
  [T.missingword]: element('zux-form-missing-word', ['sentence', 'values', 'answer']),
  [T.swipecards]: element(
    'zux-form-swipe-cards',
    ['values', 'images', 'categories', 'instructionsDocument'],
    // The cards show the question themselves.
    ({ swipeMode, complexAnswer, title: description }, { isLivePreview: livePreview }) => ({
      mode: swipeMode ?? 'text',
      description,
      answer: complexAnswer,
      livePreview,
    }),
  ),
  [T.imagetagging]: element('zux-form-image-tagging', ['image', 'annotations', 'values', 'answer']),
  [T.creatorimagetagging]: element('zux-form-image-tagging-creator'),
  [T.scratch]: element('zux-scratch-card', ['scratchValues']),
  [T.scratchcreator]: element('zux-scratch-card-creator'),
  [T.reveal]: element('zux-reveal', ['values']),
  [T.scorm]: element('zux-form-scorm', ['scorm', 'min']),

  // Settings
  [T.color]: element('zux-form-color-field', ['allowOther', 'rteColors']),
  [T.querybuilder]: element('zux-form-query-builder', ['model', 'includeSessionValues', 'includeStepValue']),
  [T.sorts]: element('zux-form-sorts', ['model']),
  [T.filterdate]: element('zux-form-filter-date', ['icon', 'hideLabel']),
  [T.filternumber]: element('zux-form-filter-number', [
    'icon',
    'hideLabel',
    'expanded',
    'takesText',
    'showSlider',
    'minValueSlider',
    'maxValueSlider',
  ]),
  [T.filtertext]: element('zux-form-filter-text', ['icon', 'hideLabel', 'expanded']),
  [T.formconditions]: element('zux-form-conditions', ['fields']),
  [T.emailreport]: element('zux-form-emailreport', ['showUsers']),
  [T.planassign]: element('zux-form-plan-assign'),
  // Its `handler` draws the record with this element, for example as a badge.
  [T.renderer]: element('zux-tag'),
  [T.incentivetargets]: element('zux-form-incentive-targets'),
  [T.incentiveparticipants]: element('zux-form-incentive-participants', ['partType', 'targets']),
};

/** The element for a field. An image field with several pictures becomes a carousel. */
export function elementOf(field: FormQuestion): FieldElement {
  // The queue of a store only offers its free times.
  if ((field as FormQuestion & Properties)['waitlistOptions']) return slots;
  // Comes before the lookup by type, so a field that counts as yes or no gets the two buttons even
  // if its type has a row of its own.
  if (isYesOrNo(field)) return yesOrNo;
  // A text area in any other language, or in none, goes on to the plain row of the table.
  if (field.type === T.textarea && field.language === 'html') return formattedText;
  // Two pictures or more make a carousel. With one picture the type stays `image`, whose row shows
  // `image` or, without it, that single picture; a missing list counts as 0.
  const type = field.type === T.image && (field.imagesCarousel?.length ?? 0) > 1 ? T.carousel : field.type;
  // Never undefined: a field without a type and a type without a row both get the box for unknown
  // fields.
  return (type && ELEMENTS[type]) || UNKNOWN;
}

/** The properties that a field gets because of its type, beside those of every input. */
export function ownProperties(field: FormQuestion, situation: FieldSituation): Properties {
  // Goes through `elementOf` and not the table, so the properties always fit the element that is
  // chosen, for example those of the carousel for an image field with several pictures.
  const { takes, own } = elementOf(field);
  // The same object under a wider type, so that its members can be read by name.
  const members = field as FormQuestion & Properties;
  // Undefined members are left out, so that they do not overwrite a default of the element. Null,
  // false, 0 and empty strings are passed. What `own` returns is not filtered like this.
  const taken = takes.filter((name) => members[name] !== undefined);
  // The order matters, as the later spread wins. A catalogue field with `isCheck: false` and
  // `check: true` first copies false, and then gets `isCheck: true` from `own`. Without `check`,
  // `own` leaves the name out and the copied false remains.
  return { ...Object.fromEntries(taken.map((name) => [name, members[name]])), ...own?.(members, situation) };
}

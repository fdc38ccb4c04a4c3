/**
 * Which element draws a field of which type, and what it is given beside what every input gets. A new type is one row.
 * The code of an element loads with the first field that needs it.
 */
import { isYesOrNo } from '@design-system/foundation/fields/field-titles';
import { FormFieldType as T } from '@design-system/foundation/helpers/field-types';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { translateKey } from '@design-system/foundation/helpers/texts';
import type { FilterInput } from '../rules/filter-form';
import type { FormQuestion } from './form-options';

export type Properties = Record<string, unknown>;

/** What the form knows of a field when it draws it. */
export interface FieldSituation {
  /** The user may create values that are not offered. */
  canCreate: boolean;
  extraData?: object;
  useGallery: boolean;
  isMission: boolean;
  isLivePreview: boolean;
  isShown: boolean;
}

/** An element that is handed what the application has fetched for its field. */
export type ReceivingInput = Record<string, ((...args: unknown[]) => unknown) | undefined>;
interface ReceiveOptions {
  error?: unknown;
  rowIndex?: number;
  colIndex?: number;
}
/** Each type of field reads its own members of it. */
interface Fetched {
  file?: unknown;
  fields?: unknown;
  scoring?: unknown;
}

export interface FieldElement {
  tag: string;
  /** Members of the field that the element takes under the same names. */
  takes?: string;
  own?: (field: FormQuestion & Properties, situation: FieldSituation) => Properties;
  receive?: (input: ReceivingInput, data: Fetched | undefined, options: ReceiveOptions, field: FormQuestion) => unknown;
}

const TYPED: unknown[] = [T.text, T.number, T.password, T.email];
/** The kind of text input that a field asks for. */
export const getInputType = ({ type }: FormQuestion): string => (TYPED.includes(type) ? (type as string) : T.text);

const WITH_KEYBOARD: unknown[] = [T.text, T.number, T.tel, T.password, T.email, T.textarea];
export const hasKeyboardInput = (type: unknown): boolean => WITH_KEYBOARD.includes(type);

const line: FieldElement = {
  tag: 'zux-form-input',
  takes: 'min max step maxCharacters regex textSuffix debounce autocomplete initialCheckboxParams',
  // The question stands above: an icon would say it again.
  own: (field) => ({ type: getInputType(field), hasIconPrefix: false, ...(field.type === T.tel && { inputMode: 'tel' }) }),
};

const PICKER =
  'values multiple max idOnly idAttributeName entityType collectionName customModel tag displayType pageSize isLocal ' +
  'returnQuery valuesIcon valuesColor columnDefinition showMap previewEntityType crop maxWidth maxHeight accept forceRefresh createWith ' +
  'hideSelected disableSingleDeselection allowCustomTag forceDisableCustomTags sortModel filters extensions';
const picker: FieldElement = {
  tag: 'zux-form-autocomplete',
  takes: PICKER,
  own: ({ icon, translate }, { canCreate }) => ({ iconPrefix: icon, useTranslate: translate, allowCreate: canCreate }),
  receive: (input, data, { error }, { collectionName, multiple }) => {
    const file = data?.file;
    if (collectionName !== 'files' || !file) return undefined;
    return input['insertValue']?.(multiple && !Array.isArray(file) ? [file] : file, error);
  },
};

/** Fields name their catalogue by its id, or hold it. */
export const catalogIdOf = (catalog: unknown): string | undefined =>
  (catalog as { _id?: string } | null | undefined)?._id ?? (catalog as string | undefined);

const formattedText: FieldElement = {
  tag: 'zux-form-text-editor',
  takes: 'allowMention allowLinkPreview linkPreviews formatAmpersandSymbol placeholder',
};

/** A field of choices in one of its five displays. */
const choice = (type: string, isMultiple = false): FieldElement => ({
  tag: 'zux-form-choice',
  takes: 'values sentence description maxWidth valuesColor valuesIcon imageLayout allowOther',
  own: ({ multiple, translate, complexSelectValues, complexSelectMultiValues, answer }) => ({
    type,
    multiple: isMultiple || Boolean(multiple),
    useTranslate: translate,
    answer: answer ?? (complexSelectValues ?? complexSelectMultiValues)?.[0],
  }),
});

const date = (type: string): FieldElement => ({
  tag: 'zux-form-date-time',
  takes: 'minDate maxDate edge selectedMinHours allowOcr step format isRange useISOString placeholdertolabel',
  own: ({ isScheduleDate }) => ({ type, isSchedule: isScheduleDate }),
});

const slots: FieldElement = { tag: 'zux-form-timeslots', takes: 'waitlistOptions openingHours minDate maxDate' };

const capture = (type: 'photo' | 'video' | 'audio', isMultiple = false): FieldElement => ({
  tag: 'zux-form-capture',
  takes:
    'maxWidth maxHeight crop allowLibrary allowAnnotate allowGif allowUnsplash allowUserImages preventUpload saveGeoloc isPortrait ' +
    'isImageRecognition isBackgroundProcess imageRecognitionKpiKeys maximumCaptureSize duration progressTime tags',
  own: ({ multiple, minPhotos, maxPhotos, imageRecognitionAlgorithm: algorithm }, { extraData, useGallery }) => {
    const isList = isMultiple || Boolean(multiple);
    return { type, multiple: isList, extraData, useGallery, algorithm, ...(isList && { min: minPhotos, max: maxPhotos ?? 0 }) };
  },
});

/** Its question stands beside it, not above. */
const switched = (tag: string, takes?: string): FieldElement => ({
  tag,
  takes,
  own: ({ title, hideLabel }) => ({ header: hideLabel ? undefined : title }),
});

const yesOrNo: FieldElement = {
  tag: 'zux-form-choice',
  own: () => ({
    type: 'buttons',
    useTranslate: true,
    values: [
      { _id: true, title: 'ZUVEXAYES' },
      { _id: false, title: 'ZUVEXANO' },
    ],
  }),
};

const fieldChooser = (type: string): FieldElement => ({
  tag: 'zux-form-missionfield',
  takes: 'fieldFilter multiple isOfScores',
  own: () => ({ type }),
  receive: (input, data) => input['setFields']?.(data?.fields, data?.scoring),
});

const simple = (tag: string, takes?: string): FieldElement => ({ tag, takes });
const setData = (tag: string, takes: string): FieldElement => ({
  tag,
  takes,
  receive: (input, data) => input['setData']?.(data),
});
const setSlides = (tag: string, takes?: string): FieldElement => ({
  tag,
  takes,
  receive: (input, data) => input['setSlides']?.(data),
});

const UNKNOWN: FieldElement = { tag: 'zux-form-unknown' };

const ELEMENTS: Partial<Record<T, FieldElement>> = {
  // Typed
  [T.text]: line,
  [T.number]: line,
  [T.password]: line,
  [T.email]: line,
  [T.tel]: line,
  [T.inttel]: simple('zux-form-phone-input'),
  [T.textarea]: {
    tag: 'zux-form-text-area',
    takes: 'maxCharacters initialRows autoInitialRows allowMention allowLinkPreview displaySegmentsCount',
    own: (_, { extraData }) => ({ mentions: (extraData as { mentions?: unknown } | undefined)?.mentions }),
  },
  [T.url]: simple('zux-form-url', 'linkPreviews'),

  // Chosen
  [T.select]: choice('radio'),
  [T.selectmulti]: choice('radio', true),
  [T.selectbuttons]: choice('buttons'),
  [T.selectbuttonsmulti]: choice('buttons', true),
  [T.selectcard]: choice('card'),
  [T.selectchat]: choice('chat'),
  [T.selectimage]: choice('image'),
  [T.checkbox]: switched('zux-form-checkbox', 'help'),
  [T.toggle]: {
    tag: 'zux-form-toggle',
    own: ({ title, hideLabel, allowTitle }) => ({
      header: hideLabel ? undefined : (allowTitle ?? title),
      isReversed: Boolean(allowTitle),
    }),
  },
  [T.ref]: switched('zux-form-toggle'),
  [T.subquery]: switched('zux-form-toggle'),
  [T.radio]: { tag: 'zux-form-radio', takes: 'flow', own: ({ values }) => ({ options: values }) },
  [T.starrating]: {
    tag: 'zux-form-star-rating',
    takes: 'max',
    own: ({ useButtons }) => ({ type: useButtons ? 'button' : 'star' }),
  },
  [T.feedback]: simple('zux-form-feedback', 'shape heading confidenceValues'),
  [T.numberpicker]: { tag: 'zux-form-number-picker', takes: 'min max useButtons', own: ({ step }) => ({ stepAmount: step }) },
  [T.range]: simple('zux-form-range', 'min max step'),
  [T.slider]: {
    tag: 'zux-slider',
    takes: 'step sliderType',
    own: ({ min, max }) => ({ orientation: 'horizontal', minValue: min, maxValue: max }),
  },

  // Picked
  [T.autocomplete]: picker,
  [T.dataset]: picker,
  [T.user]: {
    ...picker,
    own: (field, situation) => ({ ...picker.own?.(field, situation), collectionName: field.collectionName ?? 'user' }),
  },
  [T.tags]: picker,
  [T.filterautocomplete]: {
    ...picker,
    own: (field, situation) => {
      const { filterOperator = 'in' } = field as FilterInput;
      return { ...picker.own?.(field, situation), isFilter: true, filterOperator };
    },
  },
  [T.fieldselector]: picker,
  [T.address]: { ...picker, own: (field, situation) => ({ ...picker.own?.(field, situation), entityType: 'googlemaps' }) },
  [T.location]: simple('zux-form-location', 'collectionName showMap'),
  [T.missionfield]: fieldChooser('missionfield'),
  [T.datasetfield]: fieldChooser('datasetfield'),

  // Dates
  [T.date]: date('date'),
  [T.datetime]: date('datetime-local'),
  [T.time]: date('time'),
  [T.daterange]: simple('zux-form-daterange'),
  [T.recurrence]: simple('zux-form-recurrence'),
  [T.recurrencedelay]: simple('zux-form-recurrence-delay'),
  [T.openinghours]: simple('zux-form-openinghours'),
  [T.timeslots]: slots,

  // Captured, drawn, scanned
  [T.photo]: capture('photo'),
  [T.multiphotos]: capture('photo', true),
  [T.video]: capture('video'),
  [T.audio]: capture('audio'),
  [T.signature]: simple('zux-form-signature-pad'),
  [T.barcode]: simple('zux-form-barcode', 'hideValue'),
  [T.qrcode]: simple('zux-form-qrcode', 'logo whiteLabel'),
  [T.documentuploader]: simple('zux-form-uploader', 'maxFileSize maxFiles multiple extensions'),

  // Goods
  [T.catalog]: {
    tag: 'zux-form-catalog',
    takes: 'products isCheck isPresence isInventory isGridCell selectorMode disableScanner',
    own: ({ catalog, check }, { extraData }) => ({
      extraData,
      catalog: catalogIdOf(catalog),
      ...(Boolean(check) && { isCheck: true }),
    }),
  },
  [T.shopping]: simple('zux-form-shopping', 'products shoppingView'),
  [T.stripecard]: simple('zux-form-stripecard'),
  [T.productssales]: {
    ...simple('zux-form-products-sales', 'unit isUnitCurrency startDate endDate'),
    own: (_, { isMission }) => ({ allowAdd: isMission }),
  },
  [T.productbatch]: simple('zux-form-product-batch', 'products'),
  [T.pricecheck]: {
    tag: 'zux-form-price-check',
    takes: 'products',
    own: ({ catalog }, { extraData }) => ({ extraData, catalog: catalogIdOf(catalog) }),
  },

  // Read and watched
  [T.information]: {
    tag: 'zux-markdown',
    own: ({ value, description, lines }) => ({ content: isEmptyValue(value) ? description : value, lines }),
  },
  [T.document]: simple('zux-form-document', 'document showActionSheet'),
  [T.image]: {
    tag: 'zux-form-document',
    own: ({ image, imagesCarousel }, { useGallery }) => ({
      type: 'image',
      document: image ?? (imagesCarousel?.[0] && { _downloadURL: imagesCarousel[0] }),
      useGallery,
    }),
  },
  [T.carousel]: {
    tag: 'zux-form-carousel',
    takes: 'mediaType',
    own: ({ imagesCarousel }) => ({ mediaSrc: imagesCarousel, allowPreview: true }),
  },
  [T.imagecollection]: {
    tag: 'zux-form-image-collection',
    // Older forms have only the table of their author.
    own: ({ values, complexImageCollectionValues: table }, { isLivePreview: livePreview }) => ({
      values: isEmptyValue(values) ? table?.flat() : values,
      livePreview,
    }),
  },
  [T.videoplayer]: { tag: 'zux-form-videoplayer', own: (field, { isShown }) => ({ field, isVisible: isShown }) },
  [T.podcast]: { tag: 'zux-audio-player', own: ({ url, podcast }) => ({ src: url ?? podcast }) },
  [T.wiki]: setData('zux-form-wiki', 'wiki wikiRef missionRef feedRef'),
  [T.plan]: setData('zux-form-plan', 'plan planRef feedRef secondaryView'),
  [T.textsequence]: {
    tag: 'zux-text-sequence',
    own: ({ values, complexTextSequenceHeading: heading }) => ({ texts: values, heading }),
  },
  [T.link]: simple('zux-link', 'url text'),
  [T.chart]: simple('zux-chart', 'chart options'),
  [T.timer]: simple('zux-timer', 'duration'),
  [T.progressbar]: {
    tag: 'zux-progress-bar',
    own: ({ value }) => ({ progressValue: value, progressBarCustomColor: 'app-color' }),
  },
  [T.formula]: { tag: 'zux-form-input', own: () => ({ type: 'number', readonly: true }) },
  [T.missionscore]: { tag: 'zux-mission-score', receive: (input, data) => input['setScoring']?.(data?.scoring) },

  // Lists
  [T.checklist]: simple('zux-form-checklist'),
  [T.reorder]: simple('zux-form-reorder', 'definition defaultValues'),
  [T.task]: setSlides('zux-form-task', 'type hideTitle'),
  [T.todo]: setSlides('zux-form-todo', 'values allPhotosRequired allowLibrary'),
  [T.todolist]: {
    tag: 'zux-form-todo-list',
    takes: 'mode hideHeader extraData isCompleteLocked',
    receive: (input, data) => input['setContext']?.(data),
  },
  [T.multiinput]: {
    tag: 'zux-form-multi-input',
    takes: 'isSimpleArray reverseValueDimensions allowDragAndDrop allowAudit keepDefaultEnterKeyFor preventAdditionalUsers',
    // Authors of forms name the columns only.
    own: ({ columns }) => ({
      columns: (columns as unknown[] | undefined)?.map((column) => (typeof column === 'string' ? { label: column } : column)),
    }),
    receive: (input, data, { rowIndex = 0, colIndex = 0 }) => input['updateCustomData']?.(data, rowIndex, colIndex),
  },
  [T.table]: simple('zux-form-table', 'collectionName columns customModel model datasetFilters'),
  [T.grid]: {
    tag: 'zux-grid',
    takes: 'collectionName entityType displayType pageSize filters model multiple idOnly returnQuery showAdvancedQueryBuilder',
    own: ({ header }) => ({
      isFormField: true,
      keepSelection: true,
      ...(header && { heading: translateKey(header), forceHeading: true }),
    }),
  },
  [T.entityvaluepairs]: simple('zux-form-entity-value-pairs', 'collectionName entityType values max'),

  // Games of lessons
  [T.ranking]: simple('zux-form-ranking', 'values answer'),
  [T.categorizewords]: {
    tag: 'zux-form-categorize-words',
    takes: 'values categories',
    own: ({ complexAnswer }) => ({ answer: complexAnswer }),
  },
  [T.connect]: {
    tag: 'zux-form-connect',
    takes: 'values',
    own: ({ answer, complexAnswer }) => ({ answer: isEmptyValue(answer) ? complexAnswer : answer }),
  },
  [T.missingword]: simple('zux-form-missing-word', 'sentence values answer'),
  [T.swipecards]: {
    tag: 'zux-form-swipe-cards',
    takes: 'values images categories instructionsDocument',
    // The frame leaves the question to the cards.
    own: ({ swipeMode, complexAnswer, title: description }, { isLivePreview: livePreview }) => ({
      mode: swipeMode ?? 'text',
      description,
      answer: complexAnswer,
      livePreview,
    }),
  },
  [T.imagetagging]: simple('zux-form-image-tagging', 'image annotations values answer'),
  [T.creatorimagetagging]: simple('zux-form-image-tagging-creator'),
  [T.scratch]: simple('zux-scratch-card', 'scratchValues'),
  [T.scratchcreator]: simple('zux-scratch-card-creator'),
  [T.reveal]: simple('zux-reveal', 'values'),
  [T.scorm]: simple('zux-form-scorm', 'scorm min'),

  // Settings
  [T.color]: simple('zux-form-color-field', 'allowOther rteColors'),
  [T.querybuilder]: simple('zux-form-query-builder', 'model includeSessionValues includeStepValue'),
  [T.sorts]: simple('zux-form-sorts', 'model'),
  [T.filterdate]: simple('zux-form-filter-date', 'icon hideLabel'),
  [T.filternumber]: simple(
    'zux-form-filter-number',
    'icon hideLabel expanded takesText showSlider minValueSlider maxValueSlider',
  ),
  [T.filtertext]: simple('zux-form-filter-text', 'icon hideLabel expanded'),
  [T.formconditions]: simple('zux-form-conditions', 'fields values'),
  [T.emailreport]: simple('zux-form-emailreport', 'showUsers'),
  [T.planassign]: simple('zux-form-plan-assign'),
  [T.incentivetargets]: simple('zux-form-incentive-targets'),
  [T.incentiveparticipants]: simple('zux-form-incentive-participants', 'partType targets'),
};

/** Several pictures are leafed through. */
export function elementOf(field: FormQuestion): FieldElement {
  // A queue has only some times free.
  if ((field as FormQuestion & Properties)['waitlistOptions']) return slots;
  if (isYesOrNo(field)) return yesOrNo;
  if (field.type === T.textarea && field.language === 'html') return formattedText;
  const type = field.type === T.image && (field.imagesCarousel?.length ?? 0) > 1 ? T.carousel : field.type;
  return (type && ELEMENTS[type]) || UNKNOWN;
}

/** What the field's own type adds to the properties of every input. */
export function ownProperties(field: FormQuestion, situation: FieldSituation): Properties {
  const { takes = '', own } = elementOf(field);
  const members = field as FormQuestion & Properties;
  const taken = takes.split(' ').filter((name) => name && members[name] !== undefined);
  return { ...Object.fromEntries(taken.map((name) => [name, members[name]])), ...own?.(members, situation) };
}

import { FormFieldType } from '@helpers/field-types';
import { Field, addField, Model } from './decorators';
import type { FormField } from './form-field';
import { choiceFieldTypes } from './shared/field-catalogue';
import {
  computationModePicker,
  computationTypePicker,
  fieldTypePicker,
  followComputationType,
  followLookupSource,
  lookupSourcePicker,
  noteRemovedChoices,
  setDatasetFiltersModel,
  storeRemoteField,
  toggleMultipleFieldType,
  whenComputed,
  whenType,
} from './shared/field-form';
import { picture } from './shared/pickers';
import { QUESTION_SETTINGS } from './shared/question-settings';
import {
  cardsFor,
  furtherLabels,
  furtherWords,
  groupedWords,
  rankedItems,
  rightPairs,
  sentenceWithGaps,
  swipeModes,
  swipeSides,
  taggedPicture,
  wordGroups,
} from './shared/question-tables';

const T = FormFieldType;
/**
 * Shared by inputs that apply to exactly these three types. `max` writes out its own list because
 * it also covers star ratings.
 */
const ofNumbers = whenType(T.number, T.numberpicker, T.range);
/** Types of fields that can take one answer or several. */
const SEVERAL = [T.selectimage, T.user, T.photo, T.multiphotos, T.select, T.selectmulti, T.selectbuttons, T.selectbuttonsmulti];

/** A video player shows a video from an address or from a file: once there is one of them, the other can't be entered. */
const isVideoWithout = (other: 'url' | 'videoData'): string => `type == "${T.videoplayer}" and not (length("${other}")>0)`;

/** Types of fields whose answer can be calculated from other answers, from the session or from a dataset. */
const COMPUTABLE = [
  ...[T.text, T.textarea, T.number, T.numberpicker, T.email, T.inttel, T.url, T.date, T.datetime, T.time, T.address, T.barcode],
  ...[T.select, T.selectmulti, T.selectbuttons, T.selectbuttonsmulti, T.checkbox, T.toggle, T.starrating, T.range, T.feedback],
  ...[T.user, T.location, T.planassign],
];

/** The form with which authors edit the settings of one field. The settings are stored in the field itself. */
@Model({ className: 'FieldDefinitionForm' })
export class FieldDefinitionForm {
  /**
   * Has no condition, so it is asked for whatever the type of the field.
   */
  @Field({ type: T.text, required: true })
  title?: string;

  @Field({ type: T.textarea })
  description?: string;

  /**
   * The conditions of other inputs name this property in text, as in `type == "..."`. The compiler
   * doesn't check those strings, so renaming it here alone would break them.
   */
  @Field(fieldTypePicker)
  type?: FormFieldType;

  // What the field shows
  @Field({ type: T.textarea, title: 'TEXT', language: 'html', ...whenType(T.information) })
  value?: string;

  /** Several pictures are shown one after the other. */
  @Field({ ...picture, type: T.multiphotos, title: 'IMAGE', required: true, ...whenType(T.image) })
  imagesCarousel?: string[];

  /**
   * Filters are a list of groups, each a list of conditions. Here one group with one condition
   * offers just the questions whose `isWiki` is true.
   */
  @Field({
    type: T.autocomplete,
    title: 'WIKI',
    collectionName: 'questions',
    filters: [[{ field: 'isWiki', operator: { _id: 'eq' }, value: true }]],
    idOnly: true,
    required: true,
    icon: 'wiki',
    ...whenType(T.wiki),
  })
  wikiRef?: string;

  /**
   * `required` is an expression, not a fixed value. For a video player without `videoData` it is
   * true; for a link its first half is false, so the address may stay empty.
   */
  @Field({ type: T.url, required: isVideoWithout('videoData'), ...whenType(T.link, T.videoplayer) })
  url?: string;

  /**
   * Mirrors the rule on `url`: with both empty, both are required, and filling in one lifts the
   * requirement from the other.
   */
  @Field({
    type: T.documentuploader,
    title: 'VIDEOFILE',
    required: isVideoWithout('url'),
    extensions: ['mp4', 'webm'],
    ...whenType(T.videoplayer),
  })
  videoData?: unknown;

  /**
   * Optional, unlike the video itself, and may hold several files.
   */
  @Field({
    type: T.documentuploader,
    title: 'SUBTITLES',
    extensions: ['vtt', 'srt'],
    multiple: true,
    ...whenType(T.videoplayer),
  })
  subtitles?: unknown;

  /**
   * Unlike `wikiRef`, this picker doesn't set `idOnly`, so code that reads the value shouldn't
   * count on a bare id.
   */
  @Field({
    type: T.autocomplete,
    collectionName: 'files',
    required: true,
    icon: 'document',
    ...whenType(T.document),
  })
  document?: unknown;

  // The possible answers
  @Field({
    type: T.multiinput,
    title: 'ANSWERCHOICES',
    isSimpleArray: true,
    columns: [{ label: 'ANSWERCHOICE', required: true }],
    required: true,
    allowDragAndDrop: true,
    onChange: noteRemovedChoices,
    // For a to-do, these are the tasks.
    ...whenType(...choiceFieldTypes, T.todo),
  })
  values?: string[];

  /**
   * Has the same title as `values`, but an entry can have a picture and a text besides the answer,
   * so it needs its own property. `noteRemovedChoices` isn't attached here and doesn't run when
   * one of these entries is removed.
   */
  @Field({
    type: T.multiinput,
    title: 'ANSWERCHOICES',
    columns: [{ label: 'ANSWERCHOICE', required: true, hasImage: true, hasText: true }],
    reverseValueDimensions: true,
    required: true,
    allowDragAndDrop: true,
    ...whenType(T.selectimage),
  })
  complexSelectImageValues?: FormField['complexSelectImageValues'];

  // Games, and their right answers
  @Field({ ...rankedItems, title: 'RANKINGITEMS' })
  complexRankingValues?: FormField['complexRankingValues'];

  /**
   * In this and the following game inputs the title comes after the spread, so it wins over a
   * title in the shared definition. What stands before it, such as type or condition, is taken
   * from there.
   */
  @Field({ ...sentenceWithGaps, title: 'SENTENCEWITHGAPS' })
  complexSentence?: string;

  @Field({ ...furtherWords, title: 'FURTHERWORDS' })
  complexMissingWordValues?: FormField['complexMissingWordValues'];

  @Field({ ...wordGroups, title: 'GROUPNAMES' })
  complexWordsCategories?: FormField['complexWordsCategories'];

  @Field({ ...groupedWords, title: 'GROUPEDWORDS' })
  complexCategorizeWordsValues?: FormField['complexCategorizeWordsValues'];

  @Field({ ...swipeModes, title: 'CARDKIND' })
  swipeMode?: FormField['swipeMode'];

  /**
   * Has the title of `complexWordsCategories` too, but is stored apart from it. A change to one
   * list of group names doesn't reach the other.
   */
  @Field({ ...swipeSides, title: 'GROUPNAMES' })
  complexSwipeCategories?: FormField['complexSwipeCategories'];

  /**
   * The three card lists look alike to the author, who sees the same title. The argument of
   * `cardsFor` and the property belong together: text, image, or both.
   */
  @Field({ ...cardsFor('text'), title: 'CARDS' })
  complexSwipeCardTextValues?: FormField['complexSwipeCardTextValues'];

  @Field({ ...cardsFor('image'), title: 'CARDS' })
  complexSwipeCardImageValues?: FormField['complexSwipeCardImageValues'];

  @Field({ ...cardsFor('textimage'), title: 'CARDS' })
  complexSwipeCardValues?: FormField['complexSwipeCardValues'];

  /** A document shown beside the instructions. */
  @Field({
    type: T.autocomplete,
    title: 'INSTRUCTIONSDOCUMENT',
    collectionName: 'files',
    icon: 'document',
    ...whenType(T.swipecards),
  })
  instructionsDocument?: unknown;

  @Field({ ...rightPairs, title: 'RIGHTPAIRS' })
  complexConnectValues?: FormField['complexConnectValues'];

  @Field({ ...taggedPicture, title: 'PICTUREWITHDOTS' })
  complexImageTaggingValues?: FormField['complexImageTaggingValues'];

  @Field({ ...furtherLabels, title: 'FURTHERLABELS' })
  complexImageTaggingMockValues?: FormField['complexImageTaggingMockValues'];

  /**
   * The one column describes the input for an entry. The stored value is a plain list of texts,
   * not of objects.
   */
  @Field({
    type: T.multiinput,
    title: 'INPUTCOLUMNS',
    isSimpleArray: true,
    columns: [{ label: 'INPUTCOLUMN', required: true }],
    required: true,
    ...whenType(T.multiinput),
  })
  columns?: string[];

  /** The datasets to choose from are set when the form is opened. */
  @Field({
    type: T.autocomplete,
    title: 'DATASET',
    values: [],
    isLocal: true,
    idOnly: true,
    required: true,
    onChange: setDatasetFiltersModel,
    ...whenType(T.table),
  })
  collectionName?: string;

  /** Limits the records that can be taken over as rows. */
  @Field({
    type: T.querybuilder,
    title: 'DATASETFILTERS',
    includeSessionValues: true,
    condition: `type == "${T.table}" and length("collectionName")>0`,
    deleteOnHidden: false,
  })
  datasetFilters?: FormField['datasetFilters'];

  /**
   * `SEVERAL` contains both variants of a type, such as `select` and `selectmulti`. The toggle
   * therefore stays visible whichever of the two is the current type.
   */
  @Field({
    type: T.toggle,
    title: 'SEVERALANSWERS',
    onChange: toggleMultipleFieldType,
    ...whenType(...SEVERAL),
  })
  multiple?: boolean;

  /**
   * Checked against `max`, which has the opposite rule, so the pair must be changed together. A
   * smallest number of 8 with a largest of 3 breaks both rules and shows `LIMITSWRONG`.
   */
  @Field({
    type: T.number,
    title: 'SMALLESTNUMBER',
    externalValidators: [{ externalFieldName: 'max', rule: 'lower' }],
    invalidMessage: 'LIMITSWRONG',
    ...ofNumbers,
  })
  min?: number;

  /**
   * Star ratings have a largest number but no smallest one, so for them `min` isn't shown.
   */
  @Field({
    type: T.number,
    title: 'LARGESTNUMBER',
    externalValidators: [{ externalFieldName: 'min', rule: 'higher' }],
    invalidMessage: 'LIMITSWRONG',
    ...whenType(T.number, T.numberpicker, T.range, T.starrating),
  })
  max?: number;

  /**
   * The `min: 0` limits what can be entered as step size. It has nothing to do with the `min`
   * setting of the edited field.
   */
  @Field({ type: T.number, title: 'STEPSIZE', min: 0, ...whenType(T.range, T.numberpicker) })
  step?: number;

  @Field({ type: T.toggle, title: 'STARSASBUTTONS', ...whenType(T.starrating) })
  useButtons?: boolean;

  /**
   * The formula type isn't in `COMPUTABLE`, so its fields get this input and not the `isComputed`
   * toggle.
   */
  @Field({ type: T.text, help: 'FORMULAHELP', required: true, ...whenType(T.formula) })
  formula?: string;

  // Whether an answer is required
  @Field({ type: T.toggle, title: 'ANSWERREQUIRED' })
  required?: boolean;

  // Answers that are calculated
  @Field({ type: T.toggle, title: 'COMPUTED', ...whenType(...COMPUTABLE) })
  isComputed?: boolean;

  /**
   * Decides which of the inputs below are shown, through `whenComputed`. With `deleteOnHidden:
   * false` the chosen kind survives while the input is hidden, for instance when `isComputed` is
   * switched off and on again.
   */
  @Field({
    ...computationTypePicker,
    title: 'COMPUTATIONTYPE',
    required: true,
    onChange: followComputationType,
    condition: 'isComputed == 1',
    deleteOnHidden: false,
  })
  computationType?: FormField['computationType'];

  /** The other questions of the form; set when this form is opened. */
  @Field({
    type: T.autocomplete,
    title: 'QUESTION',
    values: [],
    isLocal: true,
    idOnly: true,
    required: true,
    ...whenComputed('field'),
  })
  computationField?: string;

  /**
   * Goes with `computationField` and is optional: the question must be chosen, a part of its
   * answer need not be.
   */
  @Field({
    type: T.text,
    title: 'COMPUTATIONPART',
    help: 'COMPUTATIONPARTHELP',
    ...whenComputed('field'),
  })
  computationAdvancedEntityAttributePath?: string;

  @Field({
    type: T.text,
    title: 'COMPUTATIONVALUE',
    help: 'COMPUTATIONVALUEHELP',
    required: true,
    ...whenComputed('advanced'),
  })
  computationValue?: string;

  /**
   * Serves two kinds of computation, while `link` and `lookup` have mode properties of their own
   * with the same picker and title. Code that needs the mode must first look at `computationType`
   * to know which property to read.
   */
  @Field({ ...computationModePicker, title: 'COMPUTATIONMODE', ...whenComputed('field', 'advanced') })
  computationAdvancedMode?: FormField['computationAdvancedMode'];

  @Field({
    type: T.datasetfield,
    title: 'COMPUTATIONSOURCE',
    required: true,
    onChange: storeRemoteField,
    ...whenComputed('link'),
  })
  computation?: FormField['computation'];

  @Field({ ...computationModePicker, title: 'COMPUTATIONMODE', ...whenComputed('link') })
  computationLinkMode?: FormField['computationLinkMode'];

  /**
   * Shown for `lookup` alone. Its change hook differs from that of the dataset fields, which use
   * `storeRemoteField`.
   */
  @Field({
    ...lookupSourcePicker,
    title: 'LOOKUPSOURCE',
    required: true,
    onChange: followLookupSource,
    ...whenComputed('lookup'),
  })
  lookupSource?: FormField['lookupSource'];

  /**
   * Looks like `computation` to the author, with the same title and hook, but belongs to `lookup`
   * and is stored separately.
   */
  @Field({
    type: T.datasetfield,
    title: 'COMPUTATIONSOURCE',
    required: true,
    onChange: storeRemoteField,
    ...whenComputed('lookup'),
  })
  computationRemoteField?: FormField['computationRemoteField'];

  /** Entered as JSON. */
  @Field({
    type: T.textarea,
    title: 'COMPUTATIONWHERE',
    help: 'COMPUTATIONWHEREHELP',
    ...whenComputed('lookup'),
  })
  computationWhere?: unknown;

  @Field({ ...computationModePicker, title: 'COMPUTATIONMODE', ...whenComputed('lookup') })
  computationLookupMode?: FormField['computationLookupMode'];
}

// Settings that few people need stand in groups, which are closed at first.
for (const { forms: _, ...setting } of QUESTION_SETTINGS) addField('FieldDefinitionForm', setting.name, setting);

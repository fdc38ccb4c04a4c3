/** The settings for contents and questions of lessons. Settings that campaigns share stand in `question-settings.ts`. */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';
import { toggleMultipleFieldType, whenType } from './field-form';
import { byColumn, table, two } from './question-tables';

const T = FormFieldType;

/** Settings that lessons share with all other forms. */
const SHARED = new Set([
  ...['title', 'description', 'value', 'imagesCarousel', 'wikiRef', 'url', 'videoData', 'subtitles', 'document'],
  ...['complexRankingValues', 'complexSentence', 'complexMissingWordValues', 'complexWordsCategories'],
  ...[
    'complexCategorizeWordsValues',
    'swipeMode',
    'instructionsDocument',
    'complexSwipeCategories',
    'complexSwipeCardTextValues',
  ],
  ...['complexSwipeCardImageValues', 'complexSwipeCardValues', 'complexConnectValues', 'complexImageTaggingValues'],
  ...['complexImageTaggingMockValues'],
]);

/**
 * The types that offer an explanation and a document for it. A type missing here, such as `reveal`
 * or `podcast`, shows neither setting.
 */
const QUESTIONS = [
  ...[T.select, T.selectmulti, T.selectimage, T.selectchat, T.ranking, T.missingword, T.categorizewords, T.swipecards],
  ...[T.connect, T.imagetagging],
];

/** A table with a column for the right answers and one for the others. */
const answers = (more: object = {}) => table(two('CORRECTANSWERS', 'OTHERANSWERS', { required: false, ...more }), byColumn);
/**
 * Later settings overwrite earlier ones. `whenType` comes last in the calls below, so its
 * condition and its `deleteOnHidden: false` win over the same keys in the settings before it.
 */
const field = (name: string, title: string, ...settings: Partial<FormField>[]): FormField =>
  Object.assign({ name, title }, ...settings) as FormField;

/**
 * The switch `multiple` is shown for both select types, since it has to stay visible after it has
 * changed the type. It also moves the choices between `complexSelectValues` and
 * `complexSelectMultiValues`, of which the conditions show one at a time.
 */
const OWN: FormField[] = [
  field('multiple', 'SEVERALANSWERS', { type: T.toggle, onChange: toggleMultipleFieldType }, whenType(T.select, T.selectmulti)),
  field('complexSelectValues', 'ANSWERCHOICES', answers(), whenType(T.select)),
  field('complexSelectMultiValues', 'ANSWERCHOICES', answers(), whenType(T.selectmulti)),
  field('sentence', 'CUSTOMERSAYS', { type: T.textarea, required: true }, whenType(T.selectchat)),
  field('complexChatValues', 'ANSWERCHOICES', answers(), whenType(T.selectchat)),
  field('complexSelectImageValues', 'ANSWERCHOICES', answers({ hasImage: true, hasText: true }), whenType(T.selectimage)),
  field('complexRevealValues', 'CARDS', table(two('CARDFRONT', 'CARDBACK', { linkedRow: true })), whenType(T.reveal)),
  field(
    'complexImageCollectionValues',
    'IMAGES',
    table([{ label: 'IMAGE', required: true, hasImage: true, linkedRow: true }, { label: 'DESCRIPTION' }]),
    whenType(T.imagecollection),
  ),
  field('complexTextSequenceHeading', 'SEQUENCEHEADING', { type: T.text }, whenType(T.textsequence)),
  field(
    'complexTextSequenceValues',
    'TEXTSEQUENCE',
    table([{ label: 'TEXT', required: true }], { allowDragAndDrop: true }),
    whenType(T.textsequence),
  ),
  field('podcast', 'PODCAST', { type: T.audio, required: true }, whenType(T.podcast)),
  field('scratchValues', 'SCRATCH', { type: T.scratchcreator, required: true }, whenType(T.scratch)),
  field(
    'scorm',
    'SCORM',
    { type: T.autocomplete, collectionName: 'scorms', required: true, icon: 'scorm', help: 'SCORMHELP' },
    whenType(T.scorm),
  ),
  field('min', 'MINSCOREFORVALIDATION', { type: T.number, min: 0, max: 100 }, whenType(T.scorm)),
  field('explanation', 'EXPLANATION', { type: T.textarea, help: 'EXPLANATIONHELP' }, whenType(...QUESTIONS)),
  field(
    'explanationDocument',
    'EXPLANATIONDOCUMENT',
    { type: T.autocomplete, collectionName: 'files', icon: 'document' },
    whenType(...QUESTIONS),
  ),
];

/** `pages` are the settings that a field has in any form. */
export function lessonFieldPages<Page extends { items: FormField[] }>(pages: readonly Page[]): Page[] {
  // The result has at most one page: it keeps the properties of the first page, such as its title
  // if it has one, and takes in the settings of all the others. Without pages the result is empty,
  // and the lesson settings are left out too.
  const [first] = pages;
  // The order is that of the given pages, not that of `SHARED`. A name that no page contains is
  // simply missing from the result.
  const shared = pages.flatMap(({ items }) => items).filter(({ name }) => SHARED.has(name));
  // Hooks write into the fields of a form, as `followLookupSource` does with `Object.assign`. The
  // copies keep such changes out of `OWN`, which serves every call. They are shallow, so nested
  // objects are still shared, and the shared settings are passed on as the caller's own objects.
  return first ? [{ ...first, items: [...shared, ...OWN.map((own) => ({ ...own }))] }] : [];
}

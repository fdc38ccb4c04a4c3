/** The tables in which the author of a game enters its contents and the right answers. */
import { FormFieldType } from '@helpers/field-types';
import type { FormField, InputColumn } from '../form-field';
import { whenType } from './field-form';

const T = FormFieldType;

/**
 * The further settings are spread last and therefore win: { required: false } makes a table
 * optional.
 */
export const table = (columns: InputColumn[], more: Partial<FormField> = {}): Partial<FormField> => ({
  type: T.multiinput,
  columns,
  required: true,
  ...more,
});
/** The table is stored by columns instead of rows. */
export const byColumn = { reverseValueDimensions: true };
/**
 * The further settings apply to both columns alike and can override required, but they must not
 * contain a label, which would replace both names.
 */
export const two = (first: string, second: string, more: Partial<InputColumn> = {}): InputColumn[] =>
  [first, second].map((label) => ({ label, required: true, ...more }));

/** At least two entries, as a single one has no order. */
export const rankedItems = {
  ...table([{ label: 'RANKINGITEM', required: true, rows: 2 }], { allowDragAndDrop: true }),
  ...whenType(T.ranking),
};

export const sentenceWithGaps: Partial<FormField> = {
  type: T.textarea,
  help: 'SENTENCEWITHGAPSHELP',
  required: true,
  ...whenType(T.missingword),
};
export const furtherWords = {
  ...table([{ label: 'WORD' }], { required: false }),
  ...whenType(T.missingword),
};

/** The names of exactly two groups. */
const names = table(two('LEFTGROUP', 'RIGHTGROUP', { maxRows: 1, hideButton: true, hideDeleteButton: true }));
/**
 * Shares its columns array with swipeSides, as spreading copies only the outer object. A change to
 * names affects both kinds of question.
 */
export const wordGroups = { ...names, ...whenType(T.categorizewords) };
/**
 * Here required is turned off for the columns, while the table itself keeps the required: true
 * that it gets from table.
 */
export const groupedWords = {
  ...table(two('WORDSLEFT', 'WORDSRIGHT', { required: false }), byColumn),
  ...whenType(T.categorizewords),
};

/**
 * The keys become the stored ids, such as "image" with the title "CARDSWITHPICTURE". They must
 * match the modes of cardsFor, whose conditions compare them with swipeMode.
 */
export const swipeModes: Partial<FormField> = {
  type: T.autocomplete,
  idOnly: true,
  isLocal: true,
  translate: true,
  clearable: false,
  required: true,
  values: Object.entries({ text: 'CARDSWITHTEXT', image: 'CARDSWITHPICTURE', textimage: 'CARDSWITHBOTH' }).map(
    ([_id, title]) => ({ _id, title }),
  ),
  ...whenType(T.swipecards),
};
export const swipeSides = { ...names, ...whenType(T.swipecards) };
/**
 * Gives the table for one mode. The condition is written out because it tests the mode besides the
 * type: for "image" it ends in swipeMode == "image", so the tables of the three modes exclude each
 * other.
 */
export function cardsFor(mode: 'text' | 'image' | 'textimage'): Partial<FormField> {
  // Both columns get the same parts: "text" adds no flag, "image" adds hasImage, and "textimage"
  // adds hasImage and hasText.
  const parts = { text: {}, image: { hasImage: true }, textimage: { hasImage: true, hasText: true } }[mode];
  return {
    ...table(two('CARDSLEFT', 'CARDSRIGHT', { required: false, ...parts }), byColumn),
    condition: `type == "${T.swipecards}" and swipeMode == "${mode}"`,
    deleteOnHidden: false,
  };
}

/**
 * Both columns stay required, unlike those of groupedWords, as a tile needs its counterpart in the
 * same row.
 */
export const rightPairs = {
  ...table(two('LEFTTILE', 'RIGHTTILE', { linkedRow: true }), byColumn),
  ...whenType(T.connect),
};

export const taggedPicture: Partial<FormField> = {
  type: T.creatorimagetagging,
  required: true,
  ...whenType(T.imagetagging),
};
/**
 * Optional, unlike the picture itself, and stored by column although it has just one.
 */
export const furtherLabels = {
  ...table([{ label: 'LABEL' }], { required: false, ...byColumn }),
  ...whenType(T.imagetagging),
};

/**
 * Questions with a right answer and other contents of lessons exist in two forms: the tables that the author fills in, and
 * the values with which people play. The tables are converted at each change. Forms that have only the values get the
 * tables back when they are opened.
 */
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { mixedBy } from '@helpers/mix';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import type { FormField } from './definition';
import type { ImageDot, Table, TableCell } from './field-members';

const T = FormFieldType;

/** Games that can also stand in campaigns. */
export const gameTypes: readonly unknown[] = [
  ...[T.ranking, T.missingword, T.categorizewords, T.swipecards, T.connect, T.imagetagging],
];

type Cell = TableCell | null | undefined;
/** `values` has another form for each type of question. */
type Members = Omit<Partial<FormField>, 'values'> & { values?: unknown };

const textOf = (cell: Cell): string => {
  const text = typeof cell === 'object' ? (cell as { text?: unknown } | null)?.text : cell;
  // For pictures with a text, the text is in a record of its own.
  return typeof text === 'object' ? textOf(text as Cell) : String(text ?? '');
};
const fileOf = (cell: Cell): string => (typeof cell === 'object' ? (cell?.file ?? '') : '');
const textsOf = (cells: readonly Cell[] | undefined): string[] => (cells ?? []).map(textOf).filter((text) => text.trim());
const listOf = (value: unknown): string[] => (isEmptyValue(value) ? [] : [value as string[]].flat().map(String));
const rowsOf = (texts: unknown): Table => listOf(texts).map((text) => [text]);

// Mixing the answers

/**
 * Mixes the entries, so that the right answers don't always stand first. If the same entries are stored already, their
 * order stays, as each save would otherwise change the question.
 */
function mixed<Entry>({ name }: FormField, entries: readonly Entry[], before: unknown): Entry[] {
  const keyOf = (entry: unknown): string => JSON.stringify(entry);
  const sorted = (list: readonly unknown[]): string => list.map(keyOf).sort().join();
  if (Array.isArray(before) && sorted(before) === sorted(entries)) return before as Entry[];
  return mixedBy(entries, (entry) => `${name} ${keyOf(entry)}`);
}

/** Adds the wrong answers, without those that equal a right one, and without repetitions. */
function withOthers(right: readonly string[], others: readonly string[]): string[] {
  return [...right, ...new Set(others.filter((text) => !right.includes(text)))];
}

// From the author's tables to the values for playing

type Converter = (field: FormField) => Members | undefined;

const handleSelectFieldChange =
  (table: 'complexSelectValues' | 'complexSelectMultiValues' | 'complexChatValues'): Converter =>
  (field) => {
    const [right, others] = field[table] ?? [];
    if (!right) return undefined;
    const answer = [...new Set(textsOf(right))];
    // With several right answers, people must be able to choose several. Authors may allow it for a single one, too, but not in chats.
    const multiple = answer.length > 1 || (table !== 'complexChatValues' && field.multiple === true);
    const isChange = table !== 'complexSelectMultiValues' && multiple !== Boolean(field.multiple);
    return { answer, values: mixed(field, withOthers(answer, textsOf(others)), field.values), ...(isChange && { multiple }) };
  };

const handleSelectImage: Converter = (field) => {
  const lists = field.complexSelectImageValues;
  if (!lists) return undefined;
  const [answer, others] = [0, 1].map((at) =>
    (lists[at] ?? []).filter((cell) => fileOf(cell) || textOf(cell)).map((cell) => ({ image: fileOf(cell), text: textOf(cell) })),
  ) as [object[], object[]];
  return { answer, values: mixed(field, [...answer, ...others], field.values), multiple: answer.length > 1 };
};

const handleRanking: Converter = (field) => {
  if (!field.complexRankingValues) return undefined;
  const answer = textsOf(field.complexRankingValues.flat());
  // A ranking that asks for an opinion has no right order: opening it must not create one.
  if (isEmptyValue(field.answer) && answer.join('\n') === listOf(field.values).join('\n')) return undefined;
  return { answer, values: mixed(field, answer, field.values) };
};

const handleMissingWord: Converter = (field) => {
  const { complexSentence, complexMissingWordValues } = field;
  if (complexSentence === undefined && complexMissingWordValues === undefined) return undefined;
  const marked = [...translateStoredText(complexSentence ?? '').matchAll(/\(\((.*?)\)\)/gs)];
  // Translated words stand in the values as keys ("%KEY%"), and must stay so.
  const tokens = [...listOf(field.answer), ...listOf(field.values)];
  const tokenOf = (word: string): string => tokens.find((token) => translateStoredText(token) === word) ?? word;
  const answer = marked.flatMap(([, word = '']) => (word.trim() ? tokenOf(word.trim()) : []));
  const others = textsOf(complexMissingWordValues?.flat());
  return {
    answer,
    sentence: complexSentence ?? '',
    values: mixed(field, withOthers(answer, others), field.values),
  };
};

const handleCategorizeWords: Converter = (field) => {
  const { complexCategorizeWordsValues: words } = field;
  if (!words) return undefined;
  const categories = handleComplexCategories(field.complexWordsCategories);
  const complexAnswer = (categories ?? words).map((_, at) => textsOf(words[at]));
  return { complexAnswer, categories, values: mixed(field, complexAnswer.flat(), field.values) };
};

/** The names of categories, from a table with one row. */
const handleComplexCategories = (table: Table | undefined): string[] | undefined => table?.[0]?.map(textOf);

const CARDS = {
  text: 'complexSwipeCardTextValues',
  image: 'complexSwipeCardImageValues',
  textimage: 'complexSwipeCardValues',
} as const;

const handleSwipeCard: Converter = (field) => {
  const { swipeMode = 'text' } = field;
  const lists = field[CARDS[swipeMode]];
  if (!lists) return undefined;
  // Cards without picture or text in the chosen mode are left out. What remains is both offered and part of the right answer.
  const nameOf = (cell: Cell): string => (swipeMode !== 'image' && textOf(cell).trim() && textOf(cell)) || pictureOf(cell);
  const pictureOf = (cell: Cell): string => (swipeMode === 'text' ? '' : fileOf(cell));
  const cards = lists.map((cells) => cells.filter(nameOf));
  const images = cards.flat().map((cell) => ({ _downloadURL: pictureOf(cell), _filename: nameOf(cell) }));
  return {
    swipeMode,
    categories: handleComplexCategories(field.complexSwipeCategories) ?? [],
    complexAnswer: cards.map((cells) => cells.map(nameOf)),
    images: (swipeMode === 'text' ? [] : mixed(field, images, field.images)) as FormField['images'],
    values: mixed(field, cards.flat().map(nameOf), field.values),
  };
};

/** Words that belong together have the same place in both columns. */
const handleConnect: Converter = ({ complexConnectValues }) => {
  if (!complexConnectValues) return undefined;
  const tiles = (cells: readonly TableCell[] = []): string[] => cells.map((cell) => fileOf(cell) || textOf(cell));
  const [left = [], right = []] = complexConnectValues.map(tiles);
  const pairs = left.map((tile, at) => [tile, right[at] ?? '']).filter(([one, other]) => one && other);
  return { values: [pairs.map(([one]) => one), pairs.map(([, other]) => other)], complexAnswer: pairs as string[][] };
};

const handleImageTagging: Converter = (field) => {
  const { complexImageTaggingValues: tagged, complexImageTaggingMockValues: decoys } = field;
  if (!tagged) return undefined;
  const annotations = labelledDots(tagged.annotations);
  const answer = annotations.map(({ text = '' }) => text);
  if (!tagged.imageUrl) return { annotations, answer, values: [], image: null };
  const values = mixed(field, withOthers(answer, textsOf(decoys?.[0])), field.values);
  return { annotations, answer, values: values, image: { _downloadURL: tagged.imageUrl } as FormField['image'] };
};

/** The dots on a picture that have a label, with their stored looks and places. */
export function labelledDots(dots: readonly (ImageDot | string | object)[] | null | undefined): ImageDot[] {
  return (dots ?? []).flatMap((dot) => {
    if (typeof dot !== 'object') return [];
    const { _local, ...kept } = dot as ImageDot & { _local?: { isDeleted?: boolean } };
    if (!kept.text?.trim() || _local?.isDeleted) return [];
    return { ...kept, _id: kept._id ?? generateUniqueId(), type: 'dot' };
  });
}

const handleReveal: Converter = ({ complexRevealValues: rows }) =>
  rows && {
    values: rows
      .map(([front, back]) => ({ frontside: textOf(front), backside: textOf(back) }))
      .filter(({ frontside, backside }) => frontside || backside),
  };

const handleImageCollection: Converter = ({ complexImageCollectionValues: rows }) =>
  rows && {
    values: rows
      .map(([picture, text]) => ({ image: fileOf(picture), description: textOf(text) || textOf(picture) }))
      .filter(({ image }) => image),
  };

const handleTextSequence: Converter = ({ complexTextSequenceValues: rows }) => rows && { values: textsOf(rows.flat()) };

const CONVERTERS: Partial<Record<FormFieldType, Converter>> = {
  [T.select]: handleSelectFieldChange('complexSelectValues'),
  [T.selectmulti]: handleSelectFieldChange('complexSelectMultiValues'),
  [T.selectchat]: handleSelectFieldChange('complexChatValues'),
  [T.selectimage]: handleSelectImage,
  [T.ranking]: handleRanking,
  [T.missingword]: handleMissingWord,
  [T.categorizewords]: handleCategorizeWords,
  [T.swipecards]: handleSwipeCard,
  [T.connect]: handleConnect,
  [T.imagetagging]: handleImageTagging,
  [T.reveal]: handleReveal,
  [T.imagecollection]: handleImageCollection,
  [T.textsequence]: handleTextSequence,
};

/** Converts the author's tables of a question. Fields without such tables stay unchanged. */
export function handleComplexLessonValues(field: FormField): FormField {
  return Object.assign(field, field.type && CONVERTERS[field.type]?.(field));
}

// From the values back to the author's tables

type Opener = (field: FormField) => Members;

/** The wrong answers: all values, of which each right answer removes one with the same text. */
function othersOf({ values, answer }: FormField): string[] {
  const right = listOf(answer);
  return listOf(values).filter((text) => {
    const at = right.indexOf(text);
    if (at >= 0) right.splice(at, 1);
    return at < 0;
  });
}

const choices =
  (name: 'complexSelectValues' | 'complexSelectMultiValues' | 'complexChatValues'): Opener =>
  (field) => ({ [name]: [listOf(field.answer), othersOf(field)] });

function openPictures({ values, answer, images }: FormField): Members {
  const options = (values ?? []) as ({ text?: string; image?: string; file?: string } | string)[];
  const isPaired = images?.length === options.length;
  const cells = options.map((option, at) =>
    typeof option === 'string'
      ? { text: option, file: (isPaired && images?.[at]?._downloadURL) || '' }
      : { text: option.text ?? '', file: option.image ?? option.file ?? '' },
  );
  const right = Array.isArray(answer) ? (answer as ({ text?: string } | string)[]).map((entry) => textOf(entry as Cell)) : [];
  const isRight = ({ text }: { text: string }): boolean => right.includes(text);
  return { complexSelectImageValues: [cells.filter(isRight), cells.filter((cell) => !isRight(cell))] };
}

function openCards({ swipeMode = 'text', complexAnswer, images, categories }: FormField): Members {
  const pictureOf = (name: string): string | undefined =>
    images?.find(({ _downloadURL, _filename }) => _filename === name || _downloadURL?.includes(name))?._downloadURL ?? undefined;
  const cell = (text: string): TableCell => {
    const file = pictureOf(text) ?? '';
    return swipeMode === 'text' ? text : { text: swipeMode === 'image' || text === file ? '' : text, file };
  };
  return {
    [CARDS[swipeMode]]: (complexAnswer ?? []).map((cards) => cards.map((card) => cell(String(card)))),
    complexSwipeCategories: [categories ?? []],
  };
}

const OPENERS: Partial<Record<FormFieldType, Opener>> = {
  [T.select]: choices('complexSelectValues'),
  [T.selectmulti]: choices('complexSelectMultiValues'),
  [T.selectchat]: choices('complexChatValues'),
  [T.selectimage]: openPictures,
  [T.ranking]: ({ answer, values }) => ({ complexRankingValues: rowsOf(isEmptyValue(answer) ? values : answer) }),
  [T.missingword]: (field) => ({ complexSentence: field.sentence, complexMissingWordValues: rowsOf(othersOf(field)) }),
  [T.categorizewords]: ({ complexAnswer, categories }) => ({
    complexCategorizeWordsValues: (complexAnswer ?? []).map((words) => words.map(String)),
    complexWordsCategories: [categories ?? []],
  }),
  [T.swipecards]: openCards,
  [T.connect]: ({ complexAnswer, values }) => ({
    complexConnectValues: complexAnswer?.length
      ? [0, 1].map((column) => complexAnswer.map((pair) => String(pair[column])))
      : (values as Table | undefined),
  }),
  [T.imagetagging]: (field) => ({
    complexImageTaggingValues: field.image?._downloadURL
      ? { imageUrl: field.image._downloadURL, annotations: field.annotations }
      : undefined,
    complexImageTaggingMockValues: [othersOf(field)],
  }),
  [T.reveal]: ({ values }) => ({
    complexRevealValues: (values as { frontside: string; backside: string }[] | undefined)?.map((card) => [
      card.frontside,
      card.backside,
    ]),
  }),
  [T.imagecollection]: ({ values }) => ({
    complexImageCollectionValues: (values as { image: string; description: string }[] | undefined)?.map((picture) => [
      { file: picture.image },
      picture.description,
    ]),
  }),
  [T.textsequence]: ({ values }) => ({ complexTextSequenceValues: rowsOf(values) }),
};

/** The author's tables that are missing in a stored question. */
export function missingTables(field: FormField): Members {
  const opened = (field.type && OPENERS[field.type]?.(field)) || {};
  const missing = Object.entries(opened).filter(([name, table]) => isEmptyValue(field[name as keyof FormField]) && table);
  return Object.fromEntries(missing);
}

/** Prepares a stored lesson for editing: all fields on one page, each with its author's tables. */
export function prepareLessonCreatorSlides<Page extends { items?: FormField[] | null }>(
  pages: readonly Page[] | null | undefined,
) {
  const items = (pages ?? []).flatMap((page) => page.items ?? []).map(prepareQuestion);
  return pages?.length ? [{ title: 'placeholder', items }] : [];
}

const ONE_BOX: Partial<Record<FormFieldType, FormFieldType>> = {
  [T.selectbuttons]: T.select,
  [T.selectbuttonsmulti]: T.selectmulti,
};

function prepareQuestion(stored: FormField): FormField {
  const field: FormField = { ...stored, required: true, type: (stored.type && ONE_BOX[stored.type]) ?? stored.type };
  const { image, imagesCarousel } = field;
  const address = field.type === T.image ? image?._downloadURL : undefined;
  if (address && !imagesCarousel?.includes(address)) field.imagesCarousel = [address, ...(imagesCarousel ?? [])];
  Object.assign(field, missingTables(field));
  if (field.type === T.selectimage) delete field.images;
  return field;
}

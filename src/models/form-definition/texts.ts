/**
 * Finds the texts of a form that can be translated, and moves them into translation records; in the form, a key ("%KEY%")
 * replaces each text.
 */
import { generateTranslationKey } from '@helpers/conditions/translation-key';
import { getSlideFields } from '@helpers/conditions/field-value';
import { getAtPath, setAtPath } from '@helpers/objects';
import type { FormField } from '../form-field';
import type { FormDefinition } from './definition';
import type { RenamedOptions } from './options';
import { followRenamedOptions } from './renaming';
import { alignScorings } from './scorings';
import { followTitles } from './titles';
import {
  type FindTranslation,
  type TranslationEntry,
  FORM_TEXTS,
  tokenOf,
  translationFinder,
  translationKeyOf,
} from './translations';

/** Properties of a field that contain one text. */
const SINGLE_TEXTS = [
  'title',
  'description',
  'explanation',
  'sentence',
  'complexSentence',
  'value',
  'complexTextSequenceHeading',
  'scratchValues[1].text',
];
/** Properties with lists of lists, which contain texts or records with a text. */
const TABLES = [
  'opValues',
  'complexSelectValues',
  'complexSelectMultiValues',
  'complexSelectImageValues',
  'complexConnectValues',
  'complexRevealValues',
  'complexTextSequenceValues',
  'complexChatValues',
  'complexMissingWordValues',
  'complexRankingValues',
  'complexWordsCategories',
  'complexCategorizeWordsValues',
  'complexSwipeCardValues',
  'complexSwipeCardTextValues',
  'complexSwipeCardImageValues',
  'complexImageCollectionValues',
  'complexImageTaggingMockValues',
] as const;
/** Properties that repeat texts of the same field, and must stay equal to them. */
const COPIES = ['values', 'complexAnswer', 'complexSwipeCategories', 'annotations', 'images'] as const;

/** "opValues[0][2]" becomes a path with dots. */
const dotted = (path: string): string => path.replace(/\[(\d+)\]/g, '.$1');

const isAddress = (text: string): boolean => /^(https?|data|blob|file):/i.test(text);

/** The texts of a field and their paths, in the form in which translation records name them. */
function textsOf(field: FormField): { path: string; text: string }[] {
  const inList = (path: string, list: unknown): string[] =>
    (Array.isArray(list) ? list : []).map((entry, index) => `${path}[${index}]${typeof entry === 'object' ? '.text' : ''}`);
  const inTable = (path: string, rows: unknown): string[] =>
    (Array.isArray(rows) ? rows : []).flatMap((row, index) => inList(`${path}[${index}]`, row));
  const paths = [
    ...SINGLE_TEXTS,
    ...TABLES.flatMap((name) => inTable(name, field[name])),
    ...(field.opValues?.[0]?.length ? [] : inList('values', field.values)),
    ...inList('categories', field.categories),
    ...inList('complexImageTaggingValues.annotations', field.complexImageTaggingValues?.annotations),
    ...inList('answer', field.answer),
  ];
  return paths.flatMap((path) => {
    const text = getAtPath(field, dotted(path));
    return typeof text === 'string' && text.trim() && !isAddress(text) ? [{ path, text }] : [];
  });
}

/** All texts that an answer to the field may contain. */
export const choicesIn = (field: FormField): string[] => [
  ...new Set(textsOf(field).flatMap(({ path, text }) => (SINGLE_TEXTS.includes(path) || path.startsWith('answer') ? [] : text))),
];

export interface TextPlace {
  location: 'campaign' | 'slide' | 'field' | 'scoring' | 'lesson' | 'course' | 'section';
  /** The path of the text within `entity`. */
  path: string;
  entity: object;
  /** The beginning of the new key. */
  title?: string;
  /** The place of the text in the list of translations. */
  order: number;
  slideIndex?: number;
  fieldIndex?: number;
  /** The text, if it is not found at the path. */
  oldValue?: string;
  baseLanguage: string;
}

/** The properties that all translation records of a form share. */
export type TranslationOwner = Partial<Pick<TranslationEntry, 'group' | 'missionDescriptionRef' | '_tenantRef' | '_tenant'>>;

/**
 * Moves a text into a new record at the end of `translations`, and returns the key that replaces it. For a text that has a
 * record already, only its place in the order is updated.
 */
export function registerTranslatableText(
  translations: TranslationEntry[],
  { entity, location, path, title, order, slideIndex, fieldIndex, oldValue, baseLanguage }: TextPlace,
  owner?: TranslationOwner,
  find: FindTranslation = translationFinder(translations),
): string | undefined {
  const text = oldValue ?? getAtPath(entity, dotted(path));
  if (typeof text !== 'string' || !text.trim()) return undefined;
  const known = find(text, entity);
  if (known) {
    known.order = order;
    const token = tokenOf(known.key);
    if (text === token || translationKeyOf(text)) return undefined;
    setAtPath(entity, dotted(path), token);
    return token;
  }
  // A key whose record the author may not read: it must not be translated itself.
  if (translationKeyOf(text)) return undefined;
  const key = generateTranslationKey(title ?? text, text, { slideIndex, fieldIndex });
  translations.push({ order, location, type: path, value: text, key, language: baseLanguage, [baseLanguage]: text, ...owner });
  setAtPath(entity, dotted(path), tokenOf(key));
  return tokenOf(key);
}

type Register = (place: Omit<TextPlace, 'baseLanguage'>) => string | undefined;

/**
 * Makes all texts of a form translatable, including those of its scorings, and adds the new records. Returns whether there
 * were any. Scores, colours, conditions and steps are updated to the keys.
 */
export function translateFormContent(
  form: FormDefinition,
  translations: TranslationEntry[],
  baseLanguage: string,
  owner?: TranslationOwner,
  find: FindTranslation = translationFinder(translations),
): boolean {
  const count = translations.length;
  const register: Register = (place) => registerTranslatableText(translations, { ...place, baseLanguage }, owner, find);
  const registerMembers = (
    entity: { title?: string },
    paths: string[],
    place: Pick<TextPlace, 'location' | 'order' | 'slideIndex'>,
  ) => {
    const { title } = entity;
    paths.forEach((path, index) => register({ ...place, entity, path, title, order: place.order + index }));
  };
  const slides = form.slides ?? [];
  const titled = getSlideFields<FormField>(slides).map((field) => [field.title ?? '', field] as const);
  const renames = new Map<string, RenamedOptions>();
  registerMembers(form, [...FORM_TEXTS], { location: 'campaign', order: 0 });
  slides.forEach((slide, slideIndex) => {
    // Lessons have one page, whose title nobody reads.
    const members = slide.title === 'placeholder' ? ['description'] : ['title', 'description'];
    registerMembers(slide, members, { location: 'slide', order: 1000 * (slideIndex + 1), slideIndex });
    (slide.items ?? []).forEach((field, fieldIndex) =>
      renames.set(field.name, registerField(field, slideIndex, fieldIndex, register)),
    );
  });
  (form.scoring ?? []).forEach((scoring, index) =>
    registerMembers(scoring, ['title', 'description'], { location: 'scoring', order: 1000 * (slides.length + 1) + 10 * index }),
  );
  followRenamedOptions(form, renames);
  // When two questions have the same title, formulas mean the first one.
  followTitles(slides, new Map(titled.toReversed().map(([title, field]) => [title, field.title ?? ''])));
  if (form.scoring) alignScorings(form.scoring, slides);
  return translations.length > count;
}

/**
 * Returns which text was replaced by which key. A text that occurs several times in a field gets only one key, so that
 * right answers stay right.
 */
function registerField(field: FormField, slideIndex: number, fieldIndex: number, register: Register): RenamedOptions {
  const tokens = new Map<string, string>();
  const { title } = field;
  textsOf(field).forEach(({ path, text }, index) => {
    const isHeading = path === 'title' || path === 'description';
    const known = isHeading ? undefined : tokens.get(text);
    if (known) return setAtPath(field, dotted(path), known);
    const order = 1000 * (slideIndex + 1) + 100 * (fieldIndex + 1) + index;
    const token = register({ location: 'field', path, entity: field, title, order, slideIndex, fieldIndex });
    if (token && !isHeading) tokens.set(text, token);
  });
  const members = field as unknown as Record<string, unknown>;
  for (const name of COPIES) if (members[name]) members[name] = withTokens(members[name], tokens);
  return tokens;
}

function withTokens(value: unknown, tokens: ReadonlyMap<string, string>): unknown {
  if (typeof value === 'string') return tokens.get(value) ?? value;
  if (Array.isArray(value)) return value.map((entry) => withTokens(entry, tokens));
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, withTokens(member, tokens)]));
}

/** Replaces the key at this path by its text. */
export function restoreTextAtPath(entity: object, path: string, translations: readonly TranslationEntry[]): void {
  const text = translationFinder(translations)(getAtPath(entity, dotted(path)))?.value;
  if (text) setAtPath(entity, dotted(path), text);
}

/** The keys in a form, with their places. */
export function extractTranslationKeys(form: FormDefinition): Pick<TranslationEntry, 'key' | 'location' | 'type'>[] {
  const keysIn = (entity: object, location: string, paths: string[]) =>
    paths.flatMap((path) => {
      const key = translationKeyOf(getAtPath(entity, dotted(path)));
      return key ? [{ key, location, type: path.replace(/^values\[/, 'opValues[0][') }] : [];
    });
  return [
    ...keysIn(form, 'campaign', [...FORM_TEXTS]),
    ...(form.slides ?? []).flatMap((slide) => [
      ...keysIn(slide, 'slide', ['title', 'description']),
      ...(slide.items ?? []).flatMap((field) =>
        keysIn(
          field,
          'field',
          textsOf(field).map(({ path }) => path),
        ),
      ),
    ]),
  ];
}

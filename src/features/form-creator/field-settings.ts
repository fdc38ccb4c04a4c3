/** The settings of fields. Each field shows them as a form in its own block, and the form changes the field itself. */
import type { RecognitionOffer } from '@contract/recognition';
import { deepCopy, isDeepEqual, isEmptyValue } from '@helpers/objects';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { FormPage } from '@forms/engine/form-options';
import { allConditions, operandKindOf } from '@models/form-definition/conditions';
import type { FormField } from '@models/form-definition/definition';
import { followNewNames, isFieldWithoutRequired, readableFieldName, slotOf } from '@models/form-definition/fields';
import { normalizeFormSlides } from '@models/form-definition/normal-form';
import { gameTypes, handleComplexLessonValues, missingTables } from '@models/form-definition/lesson-questions';
import { optionText, optionsOf, renamedOptions } from '@models/form-definition/options';
import { findFieldPosition } from '@models/form-definition/positions';
import { followRenamedOptions, remapConditions } from '@models/form-definition/renaming';
import { renameTitle } from '@models/form-definition/titles';
import { FormFieldType } from '@helpers/field-types';
import type { FieldChoice } from '@models/form-field';
import { FieldCategory, fieldCatalogue } from '@models/shared/field-catalogue';
import { computationModesOf, convertChoices } from '@models/shared/field-form';
import { datasetFilterModelOf } from '@models/shared/form-hooks';

/** The settings form of one block. Only the open one and the one before are kept. */
export interface FieldEditor {
  /** The name of the slot in the block. */
  slot: string;
  field: FormField;
  /** The options as they were when conditions and points were last adapted to them. */
  options: unknown[];
  /** Whether the author has just deleted an option. */
  hasLostOption?: boolean;
  title?: string;
  type?: FormFieldType;
}

const T = FormFieldType;
const C = FieldCategory;
const EXCLUDED: Partial<Record<FieldCategory, FormFieldType[]>> = {
  [C.select]: [T.user, T.location, T.dataset, T.table],
  [C.text]: [T.formula],
  [C.action]: [T.email],
};
const TEXTS: unknown[] = [T.text, T.textarea];

/** The types to which a field can be changed: those of the same kind. */
export function typesFor({ type, category }: FormField): FormFieldType[] {
  const kind = category === C.mostused ? (TEXTS.includes(type) ? C.text : C.select) : category;
  const types = fieldCatalogue
    .filter(
      (entry) => (entry.category === kind || (kind === C.text && entry.type === T.text)) && !EXCLUDED[kind]?.includes(entry.type),
    )
    .map((entry) => entry.type);
  return type && !types.includes(type) ? [type, ...types] : types;
}

const READ_ALIKE: Partial<Record<FormFieldType, string>> = {
  [T.multiphotos]: T.photo,
  [T.toggle]: T.checkbox,
  [T.datetime]: 'date',
};

/** The kind of answers that a type stores. Fields with answers only change to types of the same kind: a number is no date. */
function answerKindOf(type?: FormFieldType): string | undefined {
  const kind = operandKindOf({ type });
  return (type && READ_ALIKE[type]) ?? (kind === 'truefalse' ? type : kind);
}

/**
 * The settings with the types to which all the given fields can be changed. Fields that users only read have no "required". Fields with
 * answers only change to types that understand these answers.
 */
export function settingsFor(
  pages: FormPage[],
  fields: readonly FormField[],
  offered: ReadonlySet<FormFieldType | undefined>,
  answered: ReadonlyMap<string, FormField> = new Map(),
): FormPage[] {
  const keepsAnswers = (field: FormField, type: FormFieldType): boolean => {
    const before = answered.get(slotOf(field));
    return !before || answerKindOf(before.type) === answerKindOf(type);
  };
  const mayHave = (field: FormField, type: FormFieldType) =>
    field.type === type || (offered.has(type) && typesFor(field).includes(type) && keepsAnswers(field, type));
  const common = typesFor(fields[0]).filter((type) => fields.every((field) => mayHave(field, type)));
  const typed = changeField(pages, 'type', (item) => ({
    values: item.values?.filter((choice) => common.includes((choice as { _id?: FormFieldType })._id as FormFieldType)),
    disabled: common.length < 2,
    ...(fields.some((field) => answered.has(slotOf(field))) && { help: 'ANSWEREDTYPEHELP' }),
  }));
  return fields.some(isFieldWithoutRequired) ? changeField(typed, 'required', () => ({ forceHidden: true })) : typed;
}

/** A figure that image recognition counts on photos, as a choice for the author. */
const figureOf = (name: string) => ({ _id: name, name, title: name.toUpperCase() });

const TASKS_OF_TODO: Partial<FormField> = {
  title: 'TASKSTHEREALREADY',
  required: false,
  columns: [{ label: 'ONETASK' }],
  fold: 'WHATCANBEANSWERED',
};

/** Adds choices that the model of the settings cannot know, such as datasets and the other questions. */
export function offerChoices(
  pages: FormPage[],
  field: FormField,
  choices: Record<'datasets' | 'questions', FieldChoice[]> & { recognitions?: readonly RecognitionOffer[] },
): FormPage[] {
  const { collectionName, computationType, lookupSource } = field;
  const { recognitions = [] } = choices;
  const figures = recognitions.flatMap((offer) => offer.figures.map(figureOf));
  const offered: Record<string, Partial<FormField> & { model?: object }> = {
    collectionName: { values: choices.datasets },
    datasetFilters: collectionName ? { model: datasetFilterModelOf(collectionName) } : {},
    computationField: { values: choices.questions },
    computationAdvancedMode: { values: computationModesOf(computationType) },
    ...(field.type === T.todo && { values: TASKS_OF_TODO }),
    // Of stars and number buttons `max` is how many there are, not the largest number: ten buttons end at 9.
    ...(field.type === T.starrating && { max: { title: 'HOWMANY' } }),
    imageRecognitionAlgorithm: { values: recognitions.map(({ algorithm }) => algorithm), forceHidden: !recognitions.length },
    imageRecognitionKpiKeys: { values: figures },
    recognisedFigure: { values: figures, forceHidden: !figures.length },
    computationRemoteField: lookupSource ? { type: lookupSource as FormFieldType } : {},
  };
  return Object.entries(offered).reduce((all, [name, more]) => changeField(all, name, () => more), pages);
}

export const changeField = (pages: FormPage[], name: string, change: (field: FormField) => Partial<FormField>): FormPage[] =>
  pages.map((page) => ({ ...page, items: page.items.map((item) => (item.name === name ? { ...item, ...change(item) } : item)) }));

export function editorOf(field: FormField): FieldEditor {
  const { type, image } = field;
  if (type === T.image && image?._downloadURL) field.imagesCarousel ??= [image._downloadURL];
  if (type === T.selectimage && !field.complexSelectImageValues) convertChoices(type, field);
  openComputation(field);
  openQuestion(field);
  field.imageRecognitionKpiKeys &&= field.imageRecognitionKpiKeys.map((key) => ({ ...figureOf(key.name), ...key }));
  return { slot: slotOf(field), field, options: deepCopy(optionsOf(field)), title: field.title, type };
}

/** If a game has only stored what is played, and not the tables that its author edits, the tables are made from that. */
function openQuestion(field: FormField): void {
  if (!gameTypes.includes(field.type)) return;
  if (field.type === T.swipecards) field.swipeMode ??= 'text';
  const tables = missingTables(field);
  Object.assign(field, tables);
  if (Object.keys(tables).length) field.openedTables = Object.keys(tables);
}

/** Turns the tables that the author edits into what is played. */
function convertQuestion(field: FormField, isLesson: boolean): void {
  if (!isLesson && !gameTypes.includes(field.type)) return;
  delete field.openedTables;
  handleComplexLessonValues(field);
}

/** Prepares the settings of a computed value: the condition as text, and where the value is looked up. */
function openComputation(field: FormField): void {
  const { computationRemoteField: remote, computationWhere: where } = field;
  if (where && typeof where !== 'string') field.computationWhere = JSON.stringify(where);
  // `name` is only there for datasets.
  const isCampaign = remote && typeof remote !== 'string' && !remote.selectedDescription?.name;
  field.lookupSource ??= isCampaign ? 'missionfield' : 'datasetfield';
}

/** Turns the pictures that the author edits into those that users see. */
function showPictures(field: FormField): void {
  const { type, imagesCarousel, complexSelectImageValues: cells } = field;
  if (type === T.image) field.image = imagesCarousel?.length ? { _downloadURL: imagesCarousel[0] } : null;
  if (type !== T.selectimage || !cells) return;
  const options = ((cells[0] ?? []) as { text?: string; file?: string }[]).map(({ text, file }) => ({ text, image: file }));
  field.values = options.filter(({ text, image }) => text || image) as FormField['values'];
}

/** Whether a picture choice still has no picture: then nobody would see it. */
export const lacksPicture = ({ type, values }: FormField): boolean =>
  type === T.selectimage && (values ?? []).some((option) => !(option as { image?: string }).image);

const CHOICES = ['values', 'opValues'] as const;
/** Without one of these settings, people see nothing, or have nothing to choose from. */
const CONTENTS: Partial<Record<FormFieldType, readonly string[]>> = {
  ...Object.fromEntries(
    [T.select, T.selectmulti, T.selectbuttons, T.selectbuttonsmulti, T.ranking].map((type) => [type, CHOICES]),
  ),
  [T.image]: ['image', 'imagesCarousel'],
  [T.videoplayer]: ['url', 'videoData'],
  [T.link]: ['url'],
  [T.wiki]: ['wikiRef'],
  [T.document]: ['document'],
  [T.formula]: ['formula'],
  [T.multiinput]: ['columns'],
  [T.table]: ['collectionName'],
  [T.missingword]: ['sentence'],
  [T.categorizewords]: ['categories'],
  [T.swipecards]: ['categories'],
  [T.connect]: ['values'],
  [T.imagetagging]: ['annotations'],
};
export const lacksContent = (field: FormField): boolean =>
  CONTENTS[field.type as FormFieldType]?.every((name) => isEmptyValue(field[name as keyof FormField])) ?? false;

/** After the author has changed the type: the icon and other settings of the old type are removed. */
export function followType(field: FormField): void {
  delete field.icon;
  delete field.datetimeType;
  if (field.type && field.type in IS_MULTIPLE) field.multiple = IS_MULTIPLE[field.type];
  normalizeFormSlides([{ items: [field] }]);
}

const IS_MULTIPLE: Partial<Record<FormFieldType, boolean>> = {
  [T.select]: false,
  [T.selectbuttons]: false,
  [T.photo]: false,
  [T.selectmulti]: true,
  [T.selectbuttonsmulti]: true,
  [T.multiphotos]: true,
};

/** After the author has changed settings: adapts conditions, points and other fields that refer to an option or a title. */
export function followSettings(draft: CreatorDraft, editor: FieldEditor, isFixed: boolean): void {
  const { field } = editor;
  const isLesson = draft.form.type === 'lesson';
  if (editor.type !== field.type) followType(field);
  openComputation(field);
  editor.type = field.type;
  if ('imageRecognitionAlgorithm' in field) field.isImageRecognition = Boolean(field.imageRecognitionAlgorithm);
  if (!isLesson || field.type === T.image) showPictures(field);
  convertQuestion(field, isLesson);
  const options = (field.values ?? []) as unknown[];
  if (field.opValues || (options.length && !gameTypes.includes(field.type)))
    field.opValues = [deepCopy(options), ...(field.opValues ?? []).slice(1)];
  followOptions(draft, editor, options);
  if (editor.title !== field.title && renameTitle(draft.slides, editor.title, field.title)) editor.title = field.title;
  if (draft.hasReadableNames && !isFixed) followTitle(draft, field);
}

/** Renames options in conditions and points; not while the author is typing and an option is empty or equal to another one. */
function followOptions({ form }: CreatorDraft, editor: FieldEditor, options: readonly unknown[]): void {
  const texts = options.map(optionText);
  if (editor.hasLostOption) {
    editor.hasLostOption = false;
    editor.options = editor.options.filter((option) => texts.includes(optionText(option)));
    remapConditions(form.slides ?? [], form.workflow, editor.field.name);
  }
  const written = texts.filter(Boolean);
  const isBeingRetyped =
    texts.length < editor.options.length ||
    new Set(written).size < written.length ||
    editor.options.some((option, index) => optionText(option) && !texts[index]);
  if (isBeingRetyped || isDeepEqual(editor.options, options)) return;
  const renames = renamedOptions(editor.options, options);
  if (renames.size) followRenamedOptions(form, new Map([[editor.field.name, renames]]));
  editor.options = deepCopy([...options]);
}

/** Whether there are fewer different options than before: one was emptied, or equals another one. */
export function lacksOption({ field, options }: FieldEditor): boolean {
  const count = (list: readonly unknown[]) => new Set(list.map(optionText).filter(Boolean)).size;
  return count(optionsOf(field)) < count(options);
}

/** Gives the field a name that follows from its title. Stored fields keep theirs, because answers are stored under it. */
function followTitle({ slides, form }: CreatorDraft, field: FormField): void {
  const { slideIndex, itemIndex } = findFieldPosition(slides, field.name);
  const others = slides.map((slide) => ({ ...slide, items: slide.items.filter((other) => other !== field) }));
  const name = readableFieldName(field.title, slideIndex, itemIndex, others);
  if (name === field.name) return;
  followNewNames(allConditions(slides, form.workflow), new Map([[field.name, name]]));
  for (const other of slides.flatMap(({ items }) => items))
    if (other.computationField === field.name) other.computationField = name;
  field.name = name;
}

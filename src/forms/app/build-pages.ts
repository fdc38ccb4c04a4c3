/** Builds the pages of a form from the settings that it was given: a model, a list of fields, or complete pages. */
import { translateKey } from '@helpers/texts';
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import { getSlides, hasTabs } from '@forms/rules/tab-pages';
import { ModelRegistry } from '@models';
import type { ModelMetadata } from '@models/model-metadata';
import type { FormSettings } from './form-inputs';

export interface BuiltPages {
  pages: FormPage[];
  /** True when the pages are tabs with parts of one record, false when the user goes through them step by step. */
  areTabs: boolean;
}

const LESSONS: unknown[] = ['lesson', 'form-creator-preview-lesson'];

export function modelOf(collectionName: FormSettings['collectionName']): ModelMetadata | undefined {
  return typeof collectionName === 'string'
    ? ModelRegistry.getModelByCollectionName(collectionName)
    : ModelRegistry.getModel(collectionName);
}

export function buildPages(settings: FormSettings): BuiltPages {
  const { collectionName, formDefinition, slides, formType, showTabs = true, ignoreRequired, slidesTransform } = settings;
  const model = collectionName ? modelOf(collectionName) : undefined;
  const fields = collectionName ? (model?.formFields ?? []) : formDefinition;
  let pages = fields ? pagesOfFields(sortFields(fields), showTabs) : (slides ?? []);
  const added = model ? ModelRegistry.pagesAddedTo(model) : [];
  if (pages.length > 1) pages = [...pages, ...added];
  else if (added.length) pages = [{ ...generalPage([]), ...pages[0], items: [...pages, ...added].flatMap(({ items }) => items) }];
  const hasQuestions = pages.length > 1 || (pages[0]?.items.length ?? 0) > 1;
  if (!fields && LESSONS.includes(formType) && hasQuestions) pages = pages.flatMap(oneQuestionEach);
  else if (!fields && LESSONS.includes(formType)) pages = pages.map((page) => ({ ...page, title: withoutStandIn(page.title) }));
  else if (!fields && !showTabs && pages.length > 1) pages = [generalPage(pages.flatMap(({ items }) => items))];
  if (ignoreRequired) {
    pages = pages.map((page) => ({
      ...page,
      items: page.items.map((field) => ({ ...field, required: false, autoselect: false })),
    }));
  }
  const areTabs = showTabs && !formType && pages.length > 1;
  if (slidesTransform)
    pages = slidesTransform(pages, Boolean(settings.readonly), settings.data as Parameters<typeof slidesTransform>[2]);
  return { pages, areTabs };
}

const generalPage = (items: FormQuestion[]): FormPage => ({ title: translateKey('GENERAL'), items });

const pagesOfFields = (fields: FormQuestion[], showTabs: boolean): FormPage[] =>
  showTabs && hasTabs(fields) ? getSlides(fields) : [generalPage(fields)];

/** Sorts fields by their `order`, if any of them has one. Fields without it come first. */
function sortFields(fields: (FormQuestion & { order?: number })[]): FormQuestion[] {
  const isOrdered = fields.some(({ order }) => order !== undefined && order >= 0);
  return isOrdered ? [...fields].sort((a, b) => (a.order ?? 0) - (b.order ?? 0)) : fields;
}

/** "placeholder" stands in for the title of a lesson's page, which only the author sees. */
const withoutStandIn = (title?: string): string => (title === 'placeholder' ? '' : (title ?? ''));

const oneQuestionEach = (page: FormPage): FormPage[] =>
  page.items.map((field) => ({ ...page, _id: undefined, title: field.title, items: [field] }));

/**
 * A form in its author's hands. The page, the elements of the creator and the settings forms of the fields all work on the
 * same records; whoever changes them ends with `commit`, which works out anew what hangs on what and tells everybody.
 */
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { CustomFormField } from '@models/custom-form-field.model';
import {
  collectOrphanedConditions,
  countSequentialDescendants,
  linkConditionalFields,
  reattachParentConditions,
  removeConditionLinks,
} from '@models/form-definition/condition-links';
import {
  type ConditionChange,
  type UnattachedParentCondition,
  allConditions,
  attachCondition,
  conditionsOf,
  detachLostConditions,
  followTestedFields,
  newCondition,
  removeConditionEverywhere,
  removeFieldCondition,
  removePageCondition,
  testedFields,
  updateConditionInSlides,
} from '@models/form-definition/conditions';
import type { FormCondition, FormDefinition, FormField, FormSlide, Scoring } from '@models/form-definition/definition';
import {
  deleteField,
  deletePage,
  duplicateField,
  duplicateFields,
  duplicatePage,
  newField,
  readableFieldName,
  tieCopies,
} from '@models/form-definition/fields';
import { identifyPages, normalizeFormSlides } from '@models/form-definition/normal-form';
import { type FieldPosition, findFieldPosition } from '@models/form-definition/positions';
import { computeScoringTotals } from '@models/form-definition/scoring';
import { alignScorings, markScoredFields } from '@models/form-definition/scorings';
import type { FieldCatalogEntry } from '@models/shared/field-catalogue';

import { isCompleteCondition, isTestable } from './condition-form';

/** Where moved or copied fields go: behind a field, or to the start of a page. */
export interface FieldTarget {
  slideIndex: number;
  name?: string | null;
}

export class CreatorDraft {
  /** The page on which the author works. */
  pageIndex = 0;
  /** What is stored of the pages, where that is not what is edited. */
  asStored?: (slides: FormSlide[]) => FormSlide[];
  /** Conditions that nothing depends on yet. */
  private unattached: UnattachedParentCondition[] = [];
  private readonly listeners = new Set<() => void>();

  /** Where the form is translated, it holds the texts of its base language all the same. */
  constructor(readonly form: FormDefinition & { active?: boolean; publishedDate?: unknown; extends?: string }) {
    form.slides = normalizeFormSlides(form.slides ?? []);
    for (const slide of form.slides) slide.items ??= [];
    identifyPages(form.slides, form.workflow);
    detachLostConditions(form.slides);
    this.link();
    // Older ones were stored with the totals of other questions.
    this.scoring.forEach(computeScoringTotals);
  }

  get slides(): FormSlide[] {
    return this.form.slides as FormSlide[];
  }

  get scoring(): Scoring[] {
    return this.form.scoring ?? [];
  }

  get page(): FormSlide | undefined {
    return this.slides[this.pageIndex];
  }

  /** Also when it rests. */
  get mayHaveAnswers(): boolean {
    const { active, publishedDate, type } = this.form;
    return Boolean(active || publishedDate) || type === 'dataset';
  }

  /**
   * Names in a dataset are read by people, and follow the titles of its fields. In the records to which it adds them they stand
   * beside those of the records themselves, and of other datasets: a second "Phone" must not take the place of the first.
   */
  get hasReadableNames(): boolean {
    return this.form.type === 'dataset' && !this.form.extends;
  }

  /** Every change ends here. */
  commit(): void {
    this.link();
    for (const listener of this.listeners) listener();
  }

  /** Calls back after each change, until the answer is called. */
  follow(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  private link(): void {
    const { slides, form } = this;
    followTestedFields(slides, form.workflow);
    linkConditionalFields(removeConditionLinks(slides));
    this.unattached = this.unattached.flatMap(({ condition }) => {
      const position = findFieldPosition(slides, testedFields(condition)[0]?.name);
      return position.itemIndex === -1 ? [] : [{ condition, ...position }];
    });
    reattachParentConditions(this.unattached, slides);
    form.scoring = alignScorings(this.scoring, slides);
    markScoredFields(slides, form.scoring);
  }

  fieldOf(name: string): FormField | undefined {
    return getSlideFields(this.slides).find((field) => field.name === name);
  }

  // Fields

  /** On the page that is shown, at its end without an index. Under a condition it depends on that. */
  addField(entry: FieldCatalogEntry, index?: number, condition?: FormCondition): FormField | undefined {
    const { page, pageIndex: slideIndex, slides } = this;
    if (!page) return undefined;
    const itemIndex = index ?? page.items.length;
    const field = newField(entry, this.form.type);
    if (this.hasReadableNames) {
      field.customName = generateUniqueId();
      field.name = readableFieldName(field.title, slideIndex, itemIndex, slides);
    }
    if (condition) this.hang(field, condition);
    page.items.splice(itemIndex, 0, field);
    this.commit();
    return field;
  }

  /** Under a condition those of its fields depend on it that depend on no other of them. */
  addTemplate({ fields = [] }: Pick<CustomFormField, 'fields'>, index?: number, condition?: FormCondition): void {
    const { page, pageIndex: slideIndex, slides } = this;
    if (!page) return;
    const itemIndex = index ?? page.items.length;
    const copies = duplicateFields(fields, this.hasReadableNames ? { slides, slideIndex, itemIndex } : undefined);
    for (const copy of copies) {
      if (condition && !conditionsOf(copy).some(({ type }) => type === 'field')) this.hang(copy, condition);
    }
    page.items.splice(itemIndex, 0, ...copies);
    normalizeFormSlides(slides);
    this.commit();
  }

  duplicate(names: readonly string[], target?: FieldTarget): void {
    const { slides } = this;
    let after = target;
    const copies = new Map<string, FormField>();
    for (const name of names) {
      const from = findFieldPosition(slides, name);
      const copy = this.copyTo(from, after);
      if (copy) copies.set(name, copy);
      if (copy && target) after = { slideIndex: target.slideIndex, name: copy.name };
    }
    tieCopies([...copies.values()], new Map([...copies].map(([name, copy]) => [name, copy.name])));
    this.commit();
  }

  /** The copy stands behind its original, or where the target says. */
  private copyTo(from: FieldPosition, target?: FieldTarget): FormField | undefined {
    const { slides } = this;
    const before = new Set(getSlideFields(slides));
    duplicateField(slides, from, false, undefined, this.hasReadableNames);
    const copy = getSlideFields(slides).find((field) => !before.has(field));
    if (!copy) return undefined;
    if (target) {
      slides[from.slideIndex].items.splice(slides[from.slideIndex].items.indexOf(copy), 1);
      this.insert([copy], target);
    }
    return copy;
  }

  delete(names: readonly string[]): void {
    const { slides, form } = this;
    for (const name of names.filter((each) => !this.fieldOf(each)?.locked)) {
      this.keepConditions(name);
      deleteField(slides, { name }, form.workflow);
    }
    this.commit();
  }

  /** Those on which the field depends stay with what they test. */
  private keepConditions(name: string): void {
    const { slides } = this;
    this.unattached = collectOrphanedConditions(slides, findFieldPosition(slides, name), this.unattached);
  }

  move(names: readonly string[], target: FieldTarget): void {
    const moved = names.flatMap((name) => {
      const { slideIndex, itemIndex } = findFieldPosition(this.slides, name);
      return itemIndex === -1 ? [] : this.slides[slideIndex].items.splice(itemIndex, 1);
    });
    this.insert(moved, target);
    this.commit();
  }

  private insert(fields: FormField[], { slideIndex, name }: FieldTarget): void {
    const { items } = this.slides[slideIndex];
    const index = name ? items.findIndex((field) => field.name === name) + 1 : 0;
    items.splice(index, 0, ...fields);
  }

  /** One place up or down among its neighbours, with what is drawn within its block. A field below a condition stays there. */
  moveBy(name: string, places: -1 | 1): void {
    const items = this.page?.items ?? [];
    const parentName = items.find((field) => field.name === name)?.sequentialConditionalField?.parentFieldName;
    const parent = items.findIndex((field) => field.name === parentName);
    const begin = parent + 1;
    const end = parent === -1 ? items.length : begin + countSequentialDescendants(items[parent]);
    const blocks = blocksOf(items.slice(begin, end));
    const from = blocks.findIndex(([first]) => first.name === name);
    if (!this.page || from === -1 || !blocks[from + places]) return;
    blocks.splice(from + places, 0, ...blocks.splice(from, 1));
    this.page.items = [...items.slice(0, begin), ...blocks.flat(), ...items.slice(end)];
    this.commit();
  }

  /** The numbers count the blocks of the page, not its fields. */
  moveBlock(from: number, to: number): void {
    const blocks = this.blocks();
    if (!this.page || !blocks[from] || to < 0 || to >= blocks.length) return;
    blocks.splice(to, 0, ...blocks.splice(from, 1));
    this.page.items = blocks.flat();
    this.commit();
  }

  /** The fields of the page, each together with those that are drawn within its block. */
  blocks(): FormField[][] {
    return blocksOf(this.page?.items ?? []);
  }

  // Pages

  insertPage(page: Partial<FormSlide>, index = this.slides.length): void {
    this.slides.splice(index, 0, { _id: generateUniqueId(), items: [], ...page });
    this.pageIndex = index;
    this.commit();
  }

  duplicatePage(index: number): void {
    const { slides, hasReadableNames } = this;
    removeConditionLinks(slides);
    const copy = deepCopy(slides[index]);
    duplicatePage(copy, hasReadableNames ? { slides, slideIndex: index + 1 } : undefined);
    slides.splice(index + 1, 0, copy);
    if (this.pageIndex > index) this.pageIndex++;
    this.commit();
  }

  deletePage(index: number): void {
    const { slides, form } = this;
    for (const { name } of slides[index].items) this.keepConditions(name);
    deletePage(slides, index, form.workflow);
    if (this.pageIndex >= index) this.pageIndex = Math.max(0, this.pageIndex - 1);
    this.commit();
  }

  /** The same page stays in front of the author. */
  movePage(from: number, to: number): void {
    const { slides, page } = this;
    slides.splice(to, 0, ...slides.splice(from, 1));
    if (page) this.pageIndex = slides.indexOf(page);
    this.commit();
  }

  // Conditions and restrictions

  /** Begins a condition on the answer of a field; what it shows is chosen later. Nothing for a field without an answer. */
  beginCondition(name: string): FormCondition | undefined {
    const field = this.fieldOf(name);
    if (!field || !isTestable(field)) return undefined;
    const condition = newCondition('field', field);
    this.unattached.push({ condition, slideIndex: -1, itemIndex: -1 });
    this.commit();
    return condition;
  }

  /** To a field, or without its name to a page. */
  attach(condition: FormCondition, { slideIndex, name }: FieldTarget): void {
    const holder = name ? this.fieldOf(name) : this.slides[slideIndex];
    if (holder) this.hang(holder, condition);
    this.commit();
  }

  /** Whether what the condition tests depends on the target, which may keep both from being shown. */
  isCircle(condition: FormCondition, { slideIndex, name }: FieldTarget): boolean {
    const targets = new Set(name ? [name] : this.slides[slideIndex].items.map((field) => field.name));
    const passed = new Set<string>();
    const leadsBack = (condition: FormCondition): boolean =>
      testedFields(condition).some(({ name: tested }) => {
        if (targets.has(tested)) return true;
        if (passed.has(tested)) return false;
        passed.add(tested);
        const { slideIndex, itemIndex } = findFieldPosition(this.slides, tested);
        const slide = this.slides[slideIndex] as FormSlide | undefined;
        return !!slide && [slide, slide.items[itemIndex]].flatMap(conditionsOf).some(leadsBack);
      });
    return leadsBack(condition);
  }

  private hang(holder: FormField | FormSlide, condition: FormCondition): void {
    attachCondition(holder, condition);
    this.unattached = this.unattached.filter((entry) => entry.condition._id !== condition._id);
  }

  changeCondition(condition: FormCondition): void {
    const waiting = this.unattached.find((entry) => entry.condition._id === condition._id);
    if (waiting) waiting.condition = condition;
    else updateConditionInSlides(this.slides, condition);
    this.commit();
  }

  /** The condition stays with the field that it tests, so that it can be attached again. */
  detach(conditionId: string, { slideIndex, name }: FieldTarget): void {
    const { slides, unattached } = this;
    this.take(
      name
        ? removeFieldCondition(slides, name, unattached, conditionId)
        : removePageCondition(slides, slideIndex, conditionId, unattached),
    );
  }

  private take({ unattachedParentConditions }: ConditionChange): void {
    // A restriction tests no field with which it could stay.
    this.unattached = unattachedParentConditions.filter(({ condition }) => condition.type === 'field');
    this.commit();
  }

  deleteCondition(conditionId: string): void {
    removeConditionEverywhere(this.slides, conditionId);
    this.unattached = this.unattached.filter(({ condition }) => condition._id !== conditionId);
    this.commit();
  }

  /** Each once, however many pages and fields have it. */
  get restrictions(): FormCondition[] {
    const found = allConditions(this.slides).filter(({ type }) => type !== 'field');
    return [...new Map(found.map((condition) => [condition._id, condition])).values()];
  }

  /** Those whose value is still to be chosen, or has gone with its option. */
  get incompleteConditions(): FormCondition[] {
    const { slides, form } = this;
    return allConditions(slides, form.hasWorkflow ? form.workflow : null).filter((condition) => !isCompleteCondition(condition));
  }

  // Scorings

  setScoring(scoring: Scoring[]): void {
    scoring.forEach(computeScoringTotals);
    this.form.scoring = scoring;
    this.commit();
  }
}

function blocksOf(items: readonly FormField[]): FormField[][] {
  const blocks: FormField[][] = [];
  for (let index = 0; index < items.length;) {
    const length = 1 + countSequentialDescendants(items[index]);
    blocks.push(items.slice(index, index + length));
    index += length;
  }
  return blocks;
}

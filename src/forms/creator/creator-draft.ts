/**
 * The form that its author is editing. The page, the elements of the form creator and the settings forms of the questions
 * all change the same objects. After each change they call `commit`, which computes anew what depends on what, and notifies
 * all of them.
 */
import { getSlideFields } from '@helpers/conditions/field-value';
import { generateUniqueId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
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
import { alignScorings, markScoredFields, withPrimary } from '@models/form-definition/scorings';
import { giveOwnTitles } from '@models/form-definition/titles';
import type { FieldCatalogEntry } from '@models/shared/field-catalogue';

import { isCompleteCondition, isTestable } from './condition-form';

/** Where questions are moved or copied to: behind the question `name`, or without a name to the start of the page. */
export interface FieldTarget {
  slideIndex: number;
  name?: string | null;
}

export class CreatorDraft {
  /** The index of the page that the author is editing. */
  pageIndex = 0;
  /** Turns the edited pages into the ones that are stored, where these differ. */
  asStored?: (slides: FormSlide[]) => FormSlide[];
  /** From the name of a copied question to that of its original, which has the right translations for it. */
  readonly originals = new Map<string, string>();
  /** Conditions that do not show anything yet. */
  private unattached: UnattachedParentCondition[] = [];
  private readonly listeners = new Set<() => void>();

  /** The form contains the texts of its base language, even when it is translated. */
  constructor(readonly form: FormDefinition & { active?: boolean; publishedDate?: unknown; extends?: string }) {
    form.slides = normalizeFormSlides(form.slides ?? []);
    for (const slide of form.slides) slide.items ??= [];
    identifyPages(form.slides, form.workflow);
    detachLostConditions(form.slides);
    this.link();
    if (form.scoring) form.scoring = withPrimary(form.scoring);
    // Older forms may have been stored with wrong totals.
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

  /** Whether people may have answered the form already. That is also possible when it is not active now. */
  get mayHaveAnswers(): boolean {
    const { active, publishedDate, type } = this.form;
    return Boolean(active || publishedDate) || type === 'dataset';
  }

  /**
   * Whether the names of fields are readable and follow their titles, as in datasets, whose names people see. Not when the
   * dataset adds its fields to other records: there a second "Phone" must not replace the first.
   */
  get hasReadableNames(): boolean {
    return this.form.type === 'dataset' && !this.form.extends;
  }

  /** Every change ends with this call. */
  commit(): void {
    this.link();
    for (const listener of this.listeners) listener();
  }

  /** Calls `listener` after each change, until the answered function is called. */
  follow(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  private link(): void {
    const { slides, form } = this;
    followTestedFields(slides, form.workflow);
    linkConditionalFields(removeConditionLinks(slides));
    const used = new Set(allConditions(slides).map(({ _id }) => _id));
    this.unattached = this.unattached.flatMap(({ condition }) => {
      // Another question still depends on it.
      if (used.has(condition._id)) return [];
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

  // Questions

  /**
   * Adds a question to the current page, at the end unless an index is given. With a condition, the question is only shown
   * when the condition is met.
   */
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

  /** Adds the questions of a template. With a condition, it applies to those that depend on no other question of the template. */
  addTemplate({ fields = [] }: Pick<CustomFormField, 'fields'>, index?: number, condition?: FormCondition): void {
    const { page, pageIndex: slideIndex, slides } = this;
    if (!page) return;
    const itemIndex = index ?? page.items.length;
    const copies = duplicateFields(fields, this.hasReadableNames ? { slides, slideIndex, itemIndex } : undefined);
    for (const copy of copies) {
      if (condition && !conditionsOf(copy).some(({ type }) => type === 'field')) this.hang(copy, condition);
    }
    page.items.splice(itemIndex, 0, ...copies);
    giveOwnTitles(copies, slides);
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
    for (const [name, copy] of copies) this.originals.set(copy.name, name);
    tieCopies([...copies.values()], new Map([...copies].map(([name, copy]) => [name, copy.name])));
    giveOwnTitles([...copies.values()], slides);
    this.commit();
  }

  /** Copies a question. The copy is put behind the original, or at the target. */
  private copyTo(from: FieldPosition, target?: FieldTarget): FormField | undefined {
    const { slides } = this;
    const before = new Set(getSlideFields(slides));
    duplicateField(slides, from, false, undefined, this.hasReadableNames);
    const copy = getSlideFields(slides).find((field) => !before.has(field));
    if (!copy) return undefined;
    if (target) {
      slides[from.slideIndex].items.splice(slides[from.slideIndex].items.indexOf(copy), 1);
      // Behind the block of the target, whose follow-up questions stay with it.
      this.insert([copy], target, countSequentialDescendants(this.fieldOf(target.name ?? '') ?? copy));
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

  /** When a question is deleted, the conditions that show it stay with the questions that they test. */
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

  private insert(fields: FormField[], { slideIndex, name }: FieldTarget, further = 0): void {
    const { items } = this.slides[slideIndex];
    const index = name ? items.findIndex((field) => field.name === name) + 1 + further : 0;
    items.splice(index, 0, ...fields);
  }

  /**
   * Moves a question one place up or down among its neighbours, together with the questions within its block. A question
   * that a condition shows stays below that condition.
   */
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

  /** Moves a block of the page. `from` and `to` count blocks, not questions. */
  moveBlock(from: number, to: number): void {
    const blocks = this.blocks();
    if (!this.page || !blocks[from] || to < 0 || to >= blocks.length) return;
    blocks.splice(to, 0, ...blocks.splice(from, 1));
    this.page.items = blocks.flat();
    this.commit();
  }

  /** The questions of the page in groups, one for each block. */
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
    copy.items.forEach(({ name }, at) => this.originals.set(name, slides[index].items[at].name));
    slides.splice(index + 1, 0, copy);
    giveOwnTitles(copy.items, slides);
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

  /** Moves a page. The author still sees the same page as before. */
  movePage(from: number, to: number): void {
    const { slides, page } = this;
    slides.splice(to, 0, ...slides.splice(from, 1));
    if (page) this.pageIndex = slides.indexOf(page);
    this.commit();
  }

  // Conditions and restrictions

  /** Begins a condition on the answer of a question. What it shows is chosen later. Undefined for questions without an answer. */
  beginCondition(name: string): FormCondition | undefined {
    const field = this.fieldOf(name);
    if (!field || !isTestable(field)) return undefined;
    const condition = newCondition('field', field);
    this.unattached.push({ condition, slideIndex: -1, itemIndex: -1 });
    this.commit();
    return condition;
  }

  /** Makes a question depend on the condition, or without a `name` the whole page. */
  attach(condition: FormCondition, { slideIndex, name }: FieldTarget): void {
    const holder = name ? this.fieldOf(name) : this.slides[slideIndex];
    if (holder) this.hang(holder, condition);
    this.commit();
  }

  /** Whether the questions that the condition tests depend on the target themselves, so that neither might ever be shown. */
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

  /** Removes a condition from a question or page. It stays with the question that it tests, and can be attached again. */
  detach(conditionId: string, { slideIndex, name }: FieldTarget): void {
    const { slides, unattached } = this;
    this.take(
      name
        ? removeFieldCondition(slides, name, unattached, conditionId)
        : removePageCondition(slides, slideIndex, conditionId, unattached),
    );
  }

  private take({ unattachedParentConditions }: ConditionChange): void {
    // A restriction belongs to no question with which it could stay, so it is removed.
    this.unattached = unattachedParentConditions.filter(({ condition }) => condition.type === 'field');
    this.commit();
  }

  deleteCondition(conditionId: string): void {
    removeConditionEverywhere(this.slides, conditionId);
    this.unattached = this.unattached.filter(({ condition }) => condition._id !== conditionId);
    this.commit();
  }

  /** All restrictions, each once, even if several pages and questions have it. */
  get restrictions(): FormCondition[] {
    const found = allConditions(this.slides).filter(({ type }) => type !== 'field');
    return [...new Map(found.map((condition) => [condition._id, condition])).values()];
  }

  /** Conditions without a value to compare with: it was never chosen, or its option was deleted. */
  get incompleteConditions(): FormCondition[] {
    const { slides, form } = this;
    return allConditions(slides, form.hasWorkflow ? form.workflow : null).filter((condition) => !isCompleteCondition(condition));
  }

  // Scorings

  setScoring(scoring: Scoring[]): void {
    scoring.forEach(computeScoringTotals);
    this.form.scoring = withPrimary(scoring);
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

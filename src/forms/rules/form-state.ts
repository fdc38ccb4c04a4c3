/**
 * Computes the state of a form for given answers: which fields and pages are shown, required and editable, which answers are
 * not valid, and how much is filled in. Code that shows, checks or counts a form reads this result and evaluates no rules
 * itself.
 */
import type { ConditionSession } from '@helpers/conditions/condition-list';
import { isDisplayOnlyField, isOneOf } from '@helpers/conditions/field-kinds';
import { fieldHasValue } from '@helpers/conditions/field-value';
import { mayShow, meetsCondition } from '@helpers/conditions/field-visibility';
import { FormFieldType } from '@helpers/field-types';
import { getAtPath } from '@helpers/objects';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import { evaluateFieldRule, validateFieldValue } from './field-rules';
import { countUnfinished } from './unfinished-entries';

/** The properties of a page that are needed here. */
export interface RulesPage extends Pick<FormSlide, 'condition' | 'visible' | 'forceHidden' | 'hideMobile'> {
  items?: readonly FormField[] | null;
}

export interface FormPages {
  slides?: readonly RulesPage[] | null;
}

/**
 * Whether an input has last reported its own value as valid. A report is ignored if the field has become required or
 * optional since.
 */
export interface InputReport {
  validity: boolean;
  required: boolean;
}

/** How the form is shown, and what was done in it besides answering. */
export interface FormView {
  /** What follows the name of a field in the path to its value: ".value" in missions and lessons, nothing in records. */
  suffix?: string;
  /** The whole form is readonly. */
  readonly?: boolean;
  livePreview?: boolean;
  /** The form is a lesson, in which required videos, documents and podcasts have to be opened. */
  lesson?: boolean;
  /** Secondary fields that the user switched on, by name. */
  switchedOn?: ReadonlySet<string>;
  /**
   * The reports of the inputs by field name. When a value was changed by anything but its input, its report has to be
   * removed, so that the rules check the value.
   */
  reports?: ReadonlyMap<string, InputReport>;
  /** Whether pages are locked, with one entry for each page that is not hidden. */
  lockIndex?: readonly boolean[] | null;
}

export interface FieldState {
  /** The field is shown on its page. */
  visible: boolean;
  /** The rules allow the field to be shown. A secondary field that is switched off is available, but not visible. */
  available: boolean;
  /** The condition of the field or of its page is not met. Its answer is then removed, unless `deleteOnHidden` is false. */
  ruledOut: boolean;
  readonly: boolean;
  required: boolean;
  disabled: boolean;
  hasValue: boolean;
  /**
   * Whether the answer is valid. Undefined for fields that cannot be answered at present: they never prevent the form from
   * being sent.
   */
  validity?: boolean;
}

export interface PageState {
  hidden: boolean;
  locked: boolean;
  /** No field of the page has an invalid answer. */
  validity: boolean;
  /** How many of the page's visible questions have a valid answer, in percent. */
  validityPercentage: number;
  hasValue: boolean;
}

export interface FormState {
  /** The state of each field by its name. */
  fields: ReadonlyMap<string, FieldState>;
  /** All pages, hidden ones too, in their order. */
  pages: readonly PageState[];
  validity: boolean;
  /** The names of the fields without a valid answer, in the order of the form. */
  invalid: readonly string[];
  /** How many of all visible questions have a valid answer, in percent. */
  progress: number;
}

/** What is needed to evaluate the rules. */
interface Answers {
  data: object;
  session: ConditionSession;
  view: FormView;
  suffix: string;
}

export function formState(
  { slides }: FormPages,
  data: Record<string, unknown>,
  session: object | null | undefined,
  view: FormView = {},
): FormState {
  const answers: Answers = { data, session: session ?? {}, view, suffix: view.suffix ?? '' };
  const fields = new Map<string, FieldState>();
  const invalid: string[] = [];
  const total: Count = { good: 0, all: 0 };
  let shownPages = 0;

  const isEmpty = ({ items }: RulesPage): boolean =>
    !!items?.length && items.every((field) => field.forceHidden || hasNothingToRead(field, answers));
  // A form without any page could not be sent.
  const skipsEmpty = !slides?.every(isEmpty);
  const pages = (slides ?? []).map((page): PageState => {
    const items = page.items ?? [];
    const isRuledOut = !meetsCondition(page, data, data, answers.suffix, answers.session);
    const hidden = isRuledOut || !mayShow(page) || isTakenAway(items) || (skipsEmpty && isEmpty(page));
    const count: Count = { good: 0, all: 0 };
    const wrongBefore = invalid.length;
    let hasAnswer = false;
    for (const field of items) {
      const state = fieldState(field, { hidden, isRuledOut }, answers);
      fields.set(field.name, state);
      if (state.validity === false) invalid.push(field.name);
      if (!state.visible || !takesAnswer(field)) continue;
      const isAnswered = state.hasValue && (!view.livePreview || fieldHasValue(field, data, answers.suffix));
      hasAnswer ||= isAnswered;
      count.all++;
      if (isAnswered && state.validity !== false) count.good++;
    }
    total.good += count.good;
    total.all += count.all;
    return {
      hidden,
      locked: !hidden && Boolean(view.lockIndex?.[shownPages++]),
      validity: invalid.length === wrongBefore,
      validityPercentage: percentageOf(count),
      hasValue: hasAnswer,
    };
  });
  return { fields, pages, validity: !invalid.length, invalid, progress: percentageOf(total) };
}

interface Count {
  good: number;
  all: number;
}

/** A page without questions counts as complete. */
const percentageOf = ({ good, all }: Count): number => (all ? (good / all) * 100 : 100);

/** Whether this version knows the type of a field. A field of a newer type cannot be answered, so it is never required. */
const isKnown = isOneOf(...Object.values(FormFieldType));
const isFormula = isOneOf(FormFieldType.formula);
const takesAnswer = (field: FormField): boolean => !isDisplayOnlyField(field) && !isFormula(field);
/** Field types whose input reports when the user has seen the whole content. */
const isWatched = isOneOf(FormFieldType.videoplayer, FormFieldType.document, FormFieldType.podcast, FormFieldType.textsequence);

const isTakenAway = (items: readonly FormField[]): boolean => items.length > 0 && items.every(({ forceHidden }) => forceHidden);

/** Whether a question may only be read and has no answer, as when its step of a workflow comes later. */
const hasNothingToRead = (field: FormField, { data, view, suffix }: Answers): boolean =>
  field.readonly === true && !view.livePreview && !fieldHasValue(field, data, suffix);

function fieldState(field: FormField, page: { hidden: boolean; isRuledOut: boolean }, answers: Answers): FieldState {
  const { data, session, view, suffix } = answers;
  const holds = (rule: 'required' | 'readonly' | 'disabled') => evaluateFieldRule(field, rule, data, data, suffix, session);
  const ruledOut = page.isRuledOut || !meetsCondition(field, data, data, suffix, session);
  const readonly = view.readonly || holds('readonly');
  const hasValue = view.livePreview || fieldHasValue(field, data, suffix);
  const available = !page.hidden && !ruledOut && mayShow(field) && (hasValue || !readonly);
  const isSwitchedOn = !field.secondary || hasValue || Boolean(view.switchedOn?.has(field.name));
  const visible = available && !field.advanced && isSwitchedOn && !(readonly && field.hideInReadOnly);
  const disabled = holds('disabled');
  // A checklist is always valid: there may be nothing to review.
  const mayBeRequired = field.type !== FormFieldType.checklist;
  const required = visible && !readonly && mayBeRequired && isKnown(field) && holds('required');
  const validity = visible && !readonly && !disabled ? judge(field, required, hasValue, answers) : undefined;
  return { visible, available, ruledOut, readonly, required, disabled, hasValue, validity };
}

/** Whether an answer is valid. The report of its input counts if there is one, otherwise the rules decide. */
function judge(field: FormField, required: boolean, hasValue: boolean, { data, view }: Answers): boolean {
  const answer = getAtPath<{ value?: unknown; tasks?: unknown }>(data, field.name);
  if ([answer, answer?.value, answer?.tasks].some((entries) => countUnfinished(entries))) return false;
  const report = view.reports?.get(field.name);
  if (report?.required === required) return report.validity;
  if (required && !hasValue) return false;
  return validateFieldValue(field, data) ?? !(view.lesson && required && isWatched(field));
}

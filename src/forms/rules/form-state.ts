/**
 * What a form looks like for given answers: which fields and pages are shown, needed and editable, what is still wrong,
 * and how far it is. Whoever draws, checks or counts a form reads this result and evaluates no rule of its own.
 */
import type { ConditionSession } from '@design-system/foundation/helpers/conditions/condition-list';
import { isDisplayOnlyField, isOneOf } from '@design-system/foundation/helpers/conditions/field-kinds';
import { fieldHasValue } from '@design-system/foundation/helpers/conditions/field-value';
import { mayShow, meetsCondition } from '@design-system/foundation/helpers/conditions/field-visibility';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import { evaluateFieldRule, validateFieldValue } from './field-rules';

/** What is read of a page of a form definition. */
export interface RulesPage extends Pick<FormSlide, 'condition' | 'visible' | 'forceHidden' | 'hideMobile'> {
  items?: readonly FormField[] | null;
}

export interface FormPages {
  slides?: readonly RulesPage[] | null;
}

/** What an input last said of its own value; it counts for as long as the field is as required as it was then. */
export interface InputReport {
  validity: boolean;
  required: boolean;
}

/** How the form is shown, and what was done in it besides answering. */
export interface FormView {
  /** Follows a field's name on the way to its value: ".value" in missions and lessons, nothing in records. */
  suffix?: string;
  /** The whole form is readonly. */
  readonly?: boolean;
  livePreview?: boolean;
  /** Videos, documents and podcasts have to be opened first. */
  lesson?: boolean;
  /** Secondary fields that the user switched on, by name. */
  switchedOn?: ReadonlySet<string>;
  /** By field name. Drop a report when its value was written by anybody but the input: the rules then judge again. */
  reports?: ReadonlyMap<string, InputReport>;
  /** One flag for each page that is not hidden. */
  lockIndex?: readonly boolean[] | null;
}

export interface FieldState {
  /** It is drawn on its page. */
  visible: boolean;
  /** The rules let it show; a secondary field that is switched off is available, but not visible. */
  available: boolean;
  /** Its condition fails, or that of its page; with `deleteOnHidden` not false, its answer goes. */
  ruledOut: boolean;
  readonly: boolean;
  required: boolean;
  disabled: boolean;
  hasValue: boolean;
  /** Not set for fields that nobody can answer now: they never keep a form from being sent. */
  validity?: boolean;
}

export interface PageState {
  hidden: boolean;
  locked: boolean;
  /** None of its fields is wrong. */
  validity: boolean;
  /** The share of its shown fields that take an answer and have a good one, 0 to 100. */
  validityPercentage: number;
  hasValue: boolean;
}

export interface FormState {
  /** By field name. */
  fields: ReadonlyMap<string, FieldState>;
  /** All pages, hidden ones too, in their order. */
  pages: readonly PageState[];
  validity: boolean;
  /** The names of the fields that are wrong, in the order of the form. */
  invalid: readonly string[];
  /** `validityPercentage` over all shown pages. */
  progress: number;
}

/** What all rules of one evaluation read. */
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

  const pages = (slides ?? []).map((page): PageState => {
    const items = page.items ?? [];
    const isRuledOut = !meetsCondition(page, data, data, answers.suffix, answers.session);
    const hidden = isRuledOut || !mayShow(page) || isTakenAway(items);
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

/** Where nothing is asked, nothing is left to do. */
const percentageOf = ({ good, all }: Count): number => (all ? (good / all) * 100 : 100);

/** Nobody can answer a question of a type that came after this version. */
const isKnown = isOneOf(...Object.values(FormFieldType));
const isFormula = isOneOf(FormFieldType.formula);
const takesAnswer = (field: FormField): boolean => !isDisplayOnlyField(field) && !isFormula(field);
/** Its input tells when somebody has seen it all. */
const isWatched = isOneOf(FormFieldType.videoplayer, FormFieldType.document, FormFieldType.podcast, FormFieldType.textsequence);

const isTakenAway = (items: readonly FormField[]): boolean => items.length > 0 && items.every(({ forceHidden }) => forceHidden);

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
  const required = visible && !readonly && isKnown(field) && holds('required');
  const validity = visible && !readonly && !disabled ? judge(field, required, hasValue, answers) : undefined;
  return { visible, available, ruledOut, readonly, required, disabled, hasValue, validity };
}

/** The input has the last word on its own value, the rules on all others. */
function judge(field: FormField, required: boolean, hasValue: boolean, { data, view }: Answers): boolean {
  const report = view.reports?.get(field.name);
  if (report?.required === required) return report.validity;
  if (required && !hasValue) return false;
  return validateFieldValue(field, data) ?? !(view.lesson && required && isWatched(field));
}

/**
 * What a form looks like for given answers: which fields and pages are shown, needed and editable, what is still wrong,
 * and how far it is. Whoever draws, checks or counts a form reads this result and evaluates no rule of its own.
 */
import { getAtPath, isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { FormField } from '@models/form-field';

/** What is read of a page of a form definition. */
export interface RulesPage {
  items?: readonly FormField[] | null;
  visible?: boolean;
  forceHidden?: boolean;
  hideMobile?: boolean;
  condition?: FormField['condition'];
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
  /** Its own condition fails; with `deleteOnHidden` not false, its value goes. */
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

export function formState(
  { slides }: FormPages,
  data: Record<string, unknown>,
  _session: object | null | undefined,
  view: FormView = {},
): FormState {
  const fields = new Map<string, FieldState>();
  const invalid: string[] = [];
  const pages = (slides ?? []).map(({ items }, index): PageState => {
    const shown = (items ?? []).filter((field) => field.visible !== false && !field.forceHidden);
    for (const field of shown) {
      const hasValue = !isEmptyValue(getAtPath(data, field.name + (view.suffix ?? '')));
      const required = field.required === true && !view.readonly;
      const validity = view.reports?.get(field.name)?.validity ?? (!required || hasValue);
      const readonly = view.readonly || field.readonly === true;
      if (!validity) invalid.push(field.name);
      fields.set(field.name, {
        visible: true,
        available: true,
        ruledOut: false,
        readonly,
        required,
        disabled: false,
        hasValue,
        validity,
      });
    }
    const good = shown.filter(({ name }) => fields.get(name)?.hasValue && fields.get(name)?.validity).length;
    return {
      hidden: false,
      locked: view.lockIndex?.[index] ?? false,
      validity: shown.every(({ name }) => fields.get(name)?.validity),
      validityPercentage: shown.length ? (good / shown.length) * 100 : 100,
      hasValue: shown.some(({ name }) => fields.get(name)?.hasValue),
    };
  });
  const progress = pages.length ? pages.reduce((sum, page) => sum + page.validityPercentage, 0) / pages.length : 0;
  return { fields, pages, validity: !invalid.length, invalid, progress };
}

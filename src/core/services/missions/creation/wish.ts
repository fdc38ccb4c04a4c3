import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import type { FormSlide } from '@models/form-definition/definition';

/** Cards show no more of a title. */
const LONGEST = 60;

/**
 * A short title for a request: the answer to the question that is meant for this, or else to the first question for a line
 * of text. Without it, all requests of a process would look the same.
 */
export function wishIn(form: { hasWorkflow?: boolean; slides?: FormSlide[] } | null | undefined, answers: object | null): string {
  const first = form?.hasWorkflow ? getSlideFields(form.slides).find(({ type }) => type === FormFieldType.text) : undefined;
  const textOf = (name = ''): string => {
    const value = (answers as Record<string, { value?: unknown } | undefined> | null)?.[name]?.value;
    return typeof value === 'string' ? value.trim() : '';
  };
  const wish = textOf('missiontitle') || textOf(first?.name);
  return wish.length > LONGEST ? `${wish.slice(0, LONGEST - 1).trimEnd()}…` : wish;
}

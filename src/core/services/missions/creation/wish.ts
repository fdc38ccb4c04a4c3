import { FormFieldType } from '@helpers/field-types';
import type { FormSlide, Workflow } from '@models/form-definition/definition';
import { rightsTo } from '@models/form-definition/step-rights';
import { workSteps } from '@models/form-definition/workflow';

/** Cards show no more of a title. */
const LONGEST = 60;

interface Process {
  hasWorkflow?: boolean;
  slides?: FormSlide[];
  workflow?: Workflow | null;
}

/**
 * A short title for a request: the answer to the question that is meant for this, or else to the first question for a line
 * of text that is hidden in no step, since everybody reads titles. Without it, all requests of a process would look the same.
 */
export function wishIn(form: Process | null | undefined, answers: object | null): string {
  const steps = workSteps(form?.workflow);
  const texts = (form?.slides ?? []).flatMap((page) =>
    (page.items ?? []).filter(
      (field) => field.type === FormFieldType.text && steps.every((step) => rightsTo(page, field, step).right !== 'hidden'),
    ),
  );
  const first = form?.hasWorkflow ? texts[0] : undefined;
  const textOf = (name = ''): string => {
    const value = (answers as Record<string, { value?: unknown } | undefined> | null)?.[name]?.value;
    return typeof value === 'string' ? value.trim() : '';
  };
  const wish = textOf('missiontitle') || textOf(first?.name);
  return wish.length > LONGEST ? `${wish.slice(0, LONGEST - 1).trimEnd()}…` : wish;
}

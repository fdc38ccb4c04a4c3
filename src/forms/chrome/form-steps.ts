/** The pages of a form as steps, with their progress and the icon for it. */
import type { PageState } from '../rules/form-state';

export interface FormStep {
  title?: string;
  /** Null means not complete yet. Missing answers only count as wrong (false) after the user has tried to send the form. */
  valid: boolean | null;
  /** The share of valid answers, from 0 to 100. */
  validityPercentage: number;
}

interface Page {
  title?: string;
}

/** One step for each page that is not hidden. */
export function stepsOf(
  slides: readonly Page[] | undefined,
  pages: readonly PageState[],
  wasRefused: boolean,
): (FormStep & { page: number; locked: boolean })[] {
  return pages.flatMap(({ hidden, locked, validity, validityPercentage }, page) =>
    hidden
      ? []
      : [{ title: slides?.[page]?.title, valid: validity || (wasRefused ? false : null), validityPercentage, locked, page }],
  );
}

/** Whether a page is begun but not complete: its circle is then filled in part and has no icon. */
export const isPartlyDone = ({ valid, validityPercentage }: FormStep, locked: boolean): boolean =>
  !locked && valid !== false && validityPercentage > 0 && validityPercentage < 100;

export function iconOfStep(step: FormStep, locked: boolean): string | undefined {
  if (locked) return 'lock';
  if (step.valid === false) return 'rejected';
  if (isPartlyDone(step, locked)) return undefined;
  return step.valid ? 'tick' : 'step';
}

export const classesOfStep = ({ valid }: FormStep, locked: boolean): string => {
  if (locked) return 'locked';
  return valid === null ? 'open' : valid ? 'completed' : 'invalid';
};

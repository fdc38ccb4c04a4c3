/** What the buttons of a form do. */
import type { FormQuestion } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { RECAP } from '../rules/page-numbers';

const WATCHED: unknown[] = ['videoplayer', 'document', 'podcast'];

/** Whether a lesson may go on: what is to be seen was opened, and nothing on the page is wrong. */
export function getLessonPageValidity(form: ZuxFormDynamic, page: number): boolean {
  const isDone = (field: FormQuestion): boolean => {
    const state = form.answers.stateOf(field);
    if (!state?.visible || form.answers.isExcused(field)) return true;
    return WATCHED.includes(field.type) ? state.hasValue : state.validity !== false;
  };
  return form.slides?.[page]?.items.every(isDone) ?? true;
}

/** Whether the form may be sent, for the look of its button and for the tap on it. Of a lesson only the last page counts. */
export function maySend(form: ZuxFormDynamic): boolean {
  const page = form.pages.shown;
  return form.isLesson && page !== RECAP ? getLessonPageValidity(form, page) : Boolean(form.validity);
}

const busy = new WeakSet<ZuxFormDynamic>();

/** One tap, one action: taps while a page moves or another action runs are ignored. */
export async function runOnce(form: ZuxFormDynamic, action: () => unknown): Promise<void> {
  if (busy.has(form) || form.pages.isMoving) return;
  busy.add(form);
  try {
    await action();
  } finally {
    busy.delete(form);
  }
}

/** Goes ahead when all answers are good, else leads to the first that is not. What was typed a moment ago counts. */
export const whenValid = (form: ZuxFormDynamic, action: () => unknown): Promise<void> =>
  runOnce(form, async () => {
    await form.finishInputs();
    await (maySend(form) ? action() : form.focusInvalidField(true));
  });

export const saveForm = (form: ZuxFormDynamic): Promise<void> => whenValid(form, () => form.emit('save', {}));

export const openPreview = (form: ZuxFormDynamic): Promise<void> =>
  runOnce(form, async () => {
    await form.finishInputs();
    form.emit('openPreview');
  });

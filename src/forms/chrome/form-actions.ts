/** What the buttons of a form do. */
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import { translateKey } from '@helpers/texts';
import type { FormQuestion } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { RECAP } from '../rules/page-numbers';

const WATCHED: unknown[] = ['videoplayer', 'document', 'podcast'];

/** Whether a page of a lesson is done: its videos and documents were opened, and its answers are valid. */
export function getLessonPageValidity(form: ZuxFormDynamic, page: number): boolean {
  const isDone = (field: FormQuestion): boolean => {
    const state = form.answers.stateOf(field);
    if (!state?.visible || form.answers.isExcused(field)) return true;
    return WATCHED.includes(field.type) ? state.hasValue : state.validity !== false;
  };
  return form.slides?.[page]?.items.every(isDone) ?? true;
}

/**
 * Whether the form can be sent. This decides both how the button looks and what a tap on it does. In a lesson only the shown
 * page matters.
 */
export function maySend(form: ZuxFormDynamic): boolean {
  const page = form.pages.shown;
  return form.isLesson && page !== RECAP ? getLessonPageValidity(form, page) : Boolean(form.validity);
}

const busy = new WeakSet<ZuxFormDynamic>();

/** Runs one action at a time: taps are ignored while a page moves or another action is running. */
export async function runOnce(form: ZuxFormDynamic, action: () => unknown): Promise<void> {
  if (busy.has(form) || form.pages.isMoving) return;
  busy.add(form);
  try {
    await action();
  } finally {
    busy.delete(form);
  }
}

/** Recognising photos may take minutes, so the user chooses whether to wait for the results. */
async function isComplete(form: ZuxFormDynamic): Promise<boolean> {
  if (!form.inputElements.some(({ el }) => el.isRecognising)) return true;
  const choices = [translateKey('WAITFORRESULTS'), translateKey('GOONWITHOUTRESULTS')];
  return (await showConfirm(translateKey('STILLRECOGNISING'), choices, translateKey('STILLRECOGNISINGHELP'), 'danger')) === true;
}

/** Runs the action when all answers are valid, including what was typed a moment ago; else it leads to the first invalid answer. */
export const whenValid = (form: ZuxFormDynamic, action: () => unknown): Promise<void> =>
  runOnce(form, async () => {
    await form.finishInputs();
    if (!maySend(form)) await form.focusInvalidField(true);
    else if (await isComplete(form)) await action();
  });

export const saveForm = (form: ZuxFormDynamic): Promise<void> => whenValid(form, () => form.emit('save', {}));

export const openPreview = (form: ZuxFormDynamic): Promise<void> =>
  runOnce(form, async () => {
    await form.finishInputs();
    form.emit('openPreview');
  });

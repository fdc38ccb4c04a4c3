/** What the buttons of a form do. */
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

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
    await (form.validity ? action() : form.focusInvalidField(true));
  });

export const saveForm = (form: ZuxFormDynamic): Promise<void> => whenValid(form, () => form.emit('save', {}));

export const openPreview = (form: ZuxFormDynamic): Promise<void> =>
  runOnce(form, async () => {
    await form.finishInputs();
    form.emit('openPreview');
  });

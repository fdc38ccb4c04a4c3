/** Opens the fields that few people need in a dialog of their own, and writes their answers back into the form. */
import { getFieldValue } from '@helpers/conditions/field-value';
import { deepCopy } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { presentInTurn, presentModal } from '@design-system/foundation/overlays/presenters';
import type { FormData, FormPage } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

/**
 * Resolves without opening anything when the page has no available advanced field. Otherwise it
 * resolves once the dialog is closed and any answers are written.
 */
export async function showAdvancedFields(form: ZuxFormDynamic, page: FormPage): Promise<void> {
  const fields = page.items.filter((field) => field.advanced && form.answers.stateOf(field)?.available);
  if (!fields.length) return;
  // Inputs are finished before currentData is copied below, so what they still write is in the
  // copy.
  await Promise.all([import('./zux-form-dynamic-dialog'), form.finishInputs()]);
  const { session, suffix, forceReadonly, answers } = form;
  const header = translateKey('ADVANCED');
  // The fields lose their advanced mark here, or the form in the dialog would hold them back
  // again. The copied data keeps the form untouched until the dialog returns its answers.
  const properties = {
    header,
    session,
    suffix,
    forceReadonly,
    hideToolbar: true,
    slides: [{ title: header, items: fields.map((field) => ({ ...field, advanced: false })) }],
    data: deepCopy(form.currentData),
  };
  const { data } = await presentInTurn(() => presentModal<FormData>('zux-form-dynamic-dialog', properties));
  if (!data || forceReadonly) return;
  // Only the fields of the dialog are written back, so other answers that changed in the meantime
  // are kept.
  for (const field of fields) {
    answers.write(field, getFieldValue(field, data, suffix));
    answers.forget(field);
  }
  // One refresh after all writes lets the form see the answers together.
  await form.refresh();
}

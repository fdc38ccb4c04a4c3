/**
 * Optional fields that are hidden behind an icon until somebody wants to fill them in. All fields with the same icon are
 * shown and hidden together.
 */
import type { FormPage, FormQuestion } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

/** The first field of each icon, if it is optional: only then the icon is offered. */
export function secondaryGroups(page: FormPage): FormQuestion[] {
  const seen = new Set<string>();
  const first = page.items.filter(({ icon }) => icon && !seen.has(icon) && seen.add(icon));
  return first.filter(({ secondary }) => secondary);
}

const groupOf = ({ items }: FormPage, { icon }: FormQuestion): FormQuestion[] =>
  items.filter((field) => field.secondary && field.icon === icon);

export interface SecondaryState {
  /** The form's rules do not allow any field of the group to be shown. */
  hidden: boolean;
  visible: boolean;
}

export function getSecondaryFieldState(
  form: ZuxFormDynamic,
  page: FormPage,
  field: FormQuestion,
  isGroup: boolean,
): SecondaryState {
  const states = (isGroup ? groupOf(page, field) : [field]).map((member) => form.answers.stateOf(member));
  return { hidden: !states.some((state) => state?.available), visible: states.every((state) => state?.visible) };
}

/** Shows or hides the fields of an icon. Fields that have an answer stay visible. */
export async function onToggleSecondaryField(
  form: ZuxFormDynamic,
  page: FormPage,
  field: FormQuestion,
  isGroup: boolean,
): Promise<void> {
  const { answers } = form;
  const members = isGroup ? groupOf(page, field) : [field];
  const isKept = members.some((member) => answers.stateOf(member)?.hasValue);
  for (const member of members) {
    if (isKept || !answers.switchedOn.has(member.name)) answers.switchedOn.add(member.name);
    else answers.switchedOn.delete(member.name);
  }
  await form.updateState();
  const shown = members.find((member) => answers.stateOf(member)?.visible);
  if (!shown) return;
  const input = await form.drawField(shown);
  await form.scrolling.toField(input, true);
  await input?.setFocus?.();
}

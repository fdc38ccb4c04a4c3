/** What the people of a step may see and change of each question. */
import type { WorkflowPermission, WorkflowStep } from './definition';

export type Right = 'editable' | 'readonly' | 'hidden';
export type FormPermissions = Pick<WorkflowStep, 'globalPermission' | 'fieldsPermission' | 'pagesPermission'>;

const RIGHTS: Right[] = ['editable', 'readonly', 'hidden'];

/** The question's own right, else that of its page, else that of the whole form; and that of the page. */
export function rightsTo(
  page: { _id?: string; title?: string },
  field: { name?: string; slideTitle?: string },
  { globalPermission, fieldsPermission, pagesPermission }: FormPermissions,
): { right?: Right; ofPage?: Right } {
  const whole = globalPermission === 'edit' ? 'editable' : globalPermission;
  const ofPage = rightFor([page._id ?? page.title, field.slideTitle], pagesPermission) ?? whole;
  return { right: rightFor([field.name], fieldsPermission) ?? ofPage, ofPage };
}

function rightFor(names: unknown[], permissions: WorkflowPermission[] = []): Right | undefined {
  const own = permissions.filter(({ name }) => name && names.includes(name));
  return RIGHTS.find((right) => own.some((permission) => permission[right]));
}

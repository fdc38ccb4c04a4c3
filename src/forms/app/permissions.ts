/** Who may see and change what: the step of a workflow or the sharing of pages decides it, for fields, pages or the whole form. */
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import type { WorkflowPermission, WorkflowStep } from '@models/form-definition/definition';

export type FormPermissions = Pick<WorkflowStep, 'globalPermission' | 'fieldsPermission' | 'pagesPermission'>;
/** Users, each with the pages that are shared with them. */
export type SharedWith = [user: { _id?: string }, pages: { title?: string }[]][];

type Right = 'editable' | 'readonly' | 'hidden';
const RIGHTS: Right[] = ['editable', 'readonly', 'hidden'];
const SETTINGS: Record<Right, Partial<FormQuestion>> = {
  editable: { readonly: false },
  readonly: { readonly: true },
  hidden: { forceHidden: true },
};

const hasPermissions = ({ globalPermission, fieldsPermission, pagesPermission }: FormPermissions): boolean =>
  Boolean(globalPermission || fieldsPermission?.length || pagesPermission?.length);

/** New pages, in which each field has the first permission that is for it: its own, that of its page, that of the form. */
export function applyPermissions(pages: FormPage[], permissions: FormPermissions): FormPage[] {
  if (!hasPermissions(permissions)) return pages;
  const { globalPermission, fieldsPermission, pagesPermission } = permissions;
  const whole = globalPermission === 'edit' ? 'editable' : globalPermission;
  const rightOf = (page: FormPage, field: FormQuestion): Right | undefined =>
    rightFor([field.name], fieldsPermission) ?? rightFor([page._id ?? page.title, field.slideTitle], pagesPermission) ?? whole;
  const withRight = (page: FormPage, field: FormQuestion): FormQuestion => {
    const right = field.bypassPermissions || field.forceHidden ? undefined : rightOf(page, field);
    return right ? { ...field, ...SETTINGS[right] } : field;
  };
  return pages.map((page) => ({ ...page, items: page.items.map((field) => withRight(page, field)) }));
}

function rightFor(names: unknown[], permissions: WorkflowPermission[] = []): Right | undefined {
  const own = permissions.filter(({ name }) => name && names.includes(name));
  return RIGHTS.find((right) => own.some((permission) => permission[right]));
}

/** Everybody sees and changes only the pages that are shared with them. */
export function sharingPermissions(pages: FormPage[], sharedWith: SharedWith, userId?: string): FormPermissions {
  const shared = sharedWith.filter(([user]) => userId && user._id === userId).flatMap(([, own]) => own.map(({ title }) => title));
  const right = (page: FormPage): Right => (shared.includes(page.title) ? 'editable' : 'hidden');
  return { pagesPermission: pages.map((page) => ({ name: page._id ?? page.title ?? '', [right(page)]: true })) };
}

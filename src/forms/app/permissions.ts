/**
 * Which fields a user may see and change. The step of a workflow or the sharing of pages decides it, for single fields, for
 * pages or for the whole form.
 */
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import { asAnswered, asPerhapsAnswered } from '@forms/rules/computed-fields';
import { type SharedPages, isShared } from '@forms/rules/shared-pages';
import { type FormPermissions, type Right, rightsTo } from '@models/form-definition/step-rights';

const SETTINGS: Record<Right, Partial<FormQuestion>> = {
  editable: { readonly: false },
  readonly: { readonly: true },
  hidden: { forceHidden: true },
};

const hasPermissions = ({ globalPermission, fieldsPermission, pagesPermission }: FormPermissions): boolean =>
  Boolean(globalPermission || fieldsPermission?.length || pagesPermission?.length);

/** Answers new pages on which each field has its permission: its own, else that of its page, else that of the whole form. */
export function applyPermissions(pages: FormPage[], permissions: FormPermissions): FormPage[] {
  if (!hasPermissions(permissions)) return pages;
  const withRight = (page: FormPage, field: FormQuestion): FormQuestion => {
    const { right, ofPage } = rightsTo(page, field, permissions);
    if (!right || field.bypassPermissions || field.forceHidden) return field;
    // On the user's own page, a question may be readonly because its answer is computed.
    const isOwn = right === 'editable' || (right === 'readonly' && ofPage === 'editable');
    // Pages without a permission can be changed by whoever asks and by whoever decides.
    const answered = (ofPage ?? 'editable') === 'editable' ? asPerhapsAnswered : asAnswered;
    return { ...(isOwn ? field : answered(field)), ...SETTINGS[right] };
  };
  return pages.map((page) => ({ ...page, items: page.items.map((field) => withRight(page, field)) }));
}

/** Permissions by which a user sees and changes only the pages that are shared with him. */
export function sharingPermissions(pages: FormPage[], sharedWith: readonly SharedPages[], userId?: string): FormPermissions {
  const own = sharedWith.filter(([user]) => userId && user._id === userId);
  const right = (page: FormPage): Right => (own.some((share) => isShared(page, share)) ? 'editable' : 'hidden');
  return { pagesPermission: pages.map((page) => ({ name: page._id ?? page.title ?? '', [right(page)]: true })) };
}

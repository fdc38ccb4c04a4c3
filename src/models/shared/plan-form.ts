/*
 * Keeps values of a course form that depend on each other in step when one of them changes. The
 * handlers return nothing and change the given record in place: two of them maintain the
 * category's id and object, and the third narrows the groups for automatic assignment to the
 * chosen ones. That third one works from the record to the field's definition and then to the
 * rendered input, so that all of them hold the same groups.
 */
import type { FormCondition, FormField } from '../form-field';
import type { Pages, RenderedForm } from './form-hooks';
import { oneOf } from '../filters';

/** Conditions for the fields of a course. */
export const planConstraintConditions = {
  isTimePeriodConstraint: 'timeConstraintMode == "timeperiod"',
  isCalendarConstraint: 'timeConstraintMode == "calendar"',
  isDiscoverableConstraint: 'isDiscoverable == 1',
  isPublisher: { type: 'userPermissionAttribute', value: 'publisher', operator: 'equals' } satisfies FormCondition,
  hasAclGroups: '(length("group")>0)',
};

interface CategorisedPlan {
  coursecategoryRef?: string | null;
  coursecategory?: { _id?: string };
}

/** Stores the record of the category that belongs to the chosen id. */
export function setCourseCategory(value: unknown, data: CategorisedPlan): void {
  // Replaces the whole object, so nothing of the previous category remains. Without a choice it is
  // an empty object, not null.
  data.coursecategory = value ? { _id: value as string } : {};
}

/** A course that is removed from the catalogue has no category any more. */
export function clearCourseCategory(value: unknown, data: CategorisedPlan): void {
  if (value) return;
  // The id and the object are cleared together, as either one alone would still point to the old
  // category.
  data.coursecategoryRef = null;
  data.coursecategory = {};
}

type GroupField = FormField & { tmpValues?: { _id: string }[] };

interface FormWithInputs extends RenderedForm {
  inputElements?: { name: string; el?: { setValue?(value: unknown): void; resetCurrentPage?(): void } }[];
}

/** Only groups that can see a course can get it automatically. */
export function restrictAutoAssignmentGroups(
  value: unknown,
  data: { autoAssignmentGroups?: string[] },
  _field: FormField,
  slides: Pages,
  form: FormWithInputs,
): void {
  const item = slides.find((slide) => slide.value === 'ZUVEXAACL')?.items.find(({ name }) => name === 'autoAssignmentGroups') as
    GroupField | undefined;
  // Returns before anything is filtered, so a form without this page or field leaves the record as
  // it was.
  if (!item) return;
  // Brings the value into one shape: "a" becomes ["a"], and null becomes an empty list, which
  // removes all ids below.
  const chosen = (Array.isArray(value) ? value : value ? [value] : []) as string[];
  if (data.autoAssignmentGroups) data.autoAssignmentGroups = data.autoAssignmentGroups.filter((id) => chosen.includes(id));
  if (item.tmpValues) item.tmpValues = item.tmpValues.filter(({ _id }) => chosen.includes(_id));
  const isNoRole = { field: 'isRole', operator: { _id: 'neq' }, value: true };
  const isChosen = oneOf('_id', chosen);
  // Without a value, only roles are excluded; otherwise a group must also be among the chosen ids.
  item.filters = [value ? [isNoRole, isChosen] : [isNoRole]];
  form.forceFieldUpdate(item);
  const input = form.inputElements?.find(({ name }) => name === item.name)?.el;
  // Runs after the filtering above, so the input receives the reduced list.
  input?.setValue?.(data.autoAssignmentGroups);
  input?.resetCurrentPage?.();
}

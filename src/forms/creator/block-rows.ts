/**
 * The rows below a question in the form creator: the conditions on its answer, and the questions or pages that each
 * condition shows.
 */
import { splitConditionFields } from '@models/form-definition/condition-links';
import type { FormCondition, FormField, FormSlide } from '@models/form-definition/definition';
import type { ParentCondition } from '@models/form-definition/field-members';
import type { FieldPosition } from '@models/form-definition/positions';

export type BlockRow = { level: number } & (
  | { kind: 'field'; field: FormField; index: number }
  | {
      kind: 'condition';
      parent: FormField;
      condition: FormCondition;
      /** Where the next question that the condition shows is inserted. */
      next: number;
    }
  /** A question that the condition shows, but that is elsewhere in the form. */
  | { kind: 'link'; condition: FormCondition; field: FormField; at: FieldPosition }
  | { kind: 'pages'; condition: FormCondition; pages: number[] }
);

/** The blocks of a page in their order, each with its rows. */
export function blockRows({ items }: FormSlide): BlockRow[][] {
  const places = new Map(items.map((field, index) => [field, index]));
  // Two questions may depend on each other, so each is drawn only once.
  const drawn = new Set<FormField>();

  const fieldRows = (field: FormField, level: number): BlockRow[] => {
    drawn.add(field);
    const index = places.get(field) ?? 0;
    const rows: BlockRow[] = [{ kind: 'field', field, index, level }];
    let last = index;
    for (const entry of field.parentConditions ?? []) {
      const below = sequentialIn(entry, field)
        .filter((child) => places.has(child) && !drawn.has(child))
        .flatMap((child) => fieldRows(child, level + 1));
      for (const row of below) if (row.kind === 'field') last = Math.max(last, row.index);
      const { condition, pages } = entry;
      rows.push({ kind: 'condition', parent: field, condition, next: last + 1, level: level + 1 });
      if (pages?.length) rows.push({ kind: 'pages', condition, pages, level: level + 1 });
      rows.push(...linksOf(entry, level + 1), ...below);
    }
    return rows;
  };
  return items.flatMap((field) => (drawn.has(field) ? [] : [fieldRows(field, 0)]));
}

const sequentialIn = (entry: ParentCondition, parent: FormField): FormField[] =>
  splitConditionFields(entry).sequentialFields.filter(
    ({ sequentialConditionalField }) => sequentialConditionalField?.parentFieldName === parent.name,
  );

const linksOf = (entry: ParentCondition, level: number): BlockRow[] =>
  (entry.fields ?? []).flatMap((field) => {
    const at = field.nonSequentialConditionalFieldPosition;
    return at && field.sequentialConditionalField?.conditionId !== entry.condition._id
      ? [{ kind: 'link', condition: entry.condition, field, at, level }]
      : [];
  });

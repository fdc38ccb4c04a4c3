/** Compares the chosen answers with the expected ones. */
import { isEmptyValue } from '../objects';

export const listOf = (value: unknown): unknown[] => {
  if (isEmptyValue(value)) return [];
  return Array.isArray(value) ? value : [value];
};

/** The text of an option. Options may be records, such as a picture, which is known by its address when it has no text. */
export function optionText(option: unknown): string {
  const { text, value, _id, title, image } = (option ?? {}) as Record<string, unknown>;
  return String(typeof option === 'object' ? text || (value ?? _id ?? title ?? image ?? '') : option);
}

/** How an answer counts in an audit: "satisfactory", "unsatisfactory", "nonapplicable", or not at all. */
export const auditTypeOf = (field: { valuesType?: { key?: string; value?: string }[] }, answer: unknown): string | undefined =>
  field.valuesType?.find(({ key }) => key === optionText(answer))?.value;

/** Whether the chosen answers meet the expected ones; undefined for an unknown operator. */
export function meetsChoices(
  answers: readonly unknown[],
  expected: readonly unknown[],
  operator: string | undefined,
): boolean | undefined {
  const wanted = new Set(expected);
  const given = new Set(answers.filter((answer) => wanted.has(answer)));
  const found = expected.filter((value) => given.has(value)).length;
  switch (operator) {
    case 'in':
    case 'contains':
      return found > 0;
    case 'notin':
    case 'notcontains':
      return found === 0;
    case 'containsall':
      return found === expected.length;
    case 'equals':
    case '===':
      return answers.length === expected.length && found === expected.length;
    case 'notequals':
    case '!==':
      return answers.length === expected.length && found === 0;
    default:
      return undefined;
  }
}

/** The same for expressions, where the expected values stand in one text with commas between them. */
export function contains(actual: unknown, expected: unknown, operator: string): boolean | undefined {
  if (actual === expected && (operator === 'equals' || operator === '===')) return true;
  return meetsChoices(listOf(actual), String(expected ?? '').split(','), operator);
}

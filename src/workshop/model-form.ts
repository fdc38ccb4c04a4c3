/**
 * Shows the rules in the form of a record: which fields are shown, required and readonly, depending on the role and on
 * what is filled in.
 */
import { formatDate, isDateBefore } from '@helpers/dates';
import { deepCopy, getAtPath, setAtPath } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { formState } from '@forms/rules/form-state';
import type { FormField } from '@models';
import { RoleCondition } from '@models/shared/role-conditions';
import { html, nothing } from 'lit';

/**
 * Collects the roles named in the groups of the conditions, each once and sorted. Conditions
 * without a group add nothing.
 */
export const roles = [
  ...new Set(Object.values(RoleCondition).flatMap((condition) => ('group' in condition ? (condition.group ?? []) : []))),
].sort();

/**
 * The record belongs to the caller and is not changed here. An edit passes a changed copy to
 * change(), and the caller has to draw the table again with it.
 */
interface FormView {
  fields: FormField[];
  record: Record<string, unknown>;
  session: object;
  change(record: Record<string, unknown>): void;
}

/** Reads a typed value. Lists and records are typed as JSON. */
function readValue(text: string): unknown {
  // An emptied input stands for a missing value, not for an empty text.
  if (!text) return undefined;
  try {
    // Typing 5 gives a number, true a boolean and ["a"] a list. A word such as open is no valid
    // JSON and stays text; a number that should be text needs quotes, as in "5".
    return JSON.parse(text) as unknown;
  } catch {
    return text;
  }
}

/**
 * JSON.stringify gives undefined for undefined, hence the fallback that leaves the input empty.
 */
const showValue = (value: unknown): string => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));
const sign = (holds: boolean | undefined) => (holds ? '✓' : '');

/**
 * Evaluates the rules of all fields as if they stood on a single slide, then draws a row for each
 * field. Hidden fields keep their row, marked by a class, so that their rules and values can still
 * be seen and edited.
 */
export function formTable({ fields, record, session, change }: FormView) {
  const state = formState({ slides: [{ items: fields }] }, record, session);
  const shown = fields.filter(({ name }) => state.fields.get(name)?.visible);
  // Values that the rules read although they are no fields, such as the type of a mission
  const further = [...new Set(fields.flatMap(namesInRules))]
    .filter((name) => !fields.some((field) => field.name === name))
    .sort();
  const write = (name: string, text: string): void => {
    const changed = deepCopy(record);
    // The name is used as a path, in step with getAtPath in the input below.
    setAtPath(changed, name, readValue(text));
    change(changed);
  };
  // Listens to change rather than input, so the rules are evaluated when an entry is finished and
  // not on each key.
  const input = (name: string) => html`
    <input
      aria-label=${name}
      .value=${showValue(getAtPath(record, name))}
      @change=${(event: Event) => write(name, (event.target as HTMLInputElement).value)}
    />
  `;
  return html`
    <p>
      ${shown.length} of ${fields.length} fields shown.
      ${
        further.length
          ? html`
              The rules also read
              ${further.map(
                (name) => html`
                  <label class="further">${name} ${input(name)}</label>
                `,
              )}
            `
          : nothing
      }
    </p>
    <table>
      <thead>
        <tr>
          ${['Field', 'Name', 'Type', 'Shown', 'Required', 'Readonly', 'Value', ''].map(
            (title) => html`
              <th>${title}</th>
            `,
          )}
        </tr>
      </thead>
      <tbody>
        ${fields.map((field) => {
          const rules = state.fields.get(field.name);
          return html`
            <tr class=${rules?.visible ? '' : 'hidden'}>
              <td>${translateKey(field.title ?? '')}</td>
              <td>${field.name}</td>
              <td>${field.type}</td>
              <td>${sign(rules?.visible)}</td>
              <td>${sign(rules?.required)}</td>
              <td>${sign(rules?.readonly)}</td>
              <td>${input(field.name)}</td>
              <td>${boundOf(field, record)}</td>
            </tr>
          `;
        })}
      </tbody>
    </table>
  `;
}

/** The names in an expression: those that it compares, and those in its function calls. */
function namesInRules({ condition, required, readonly, disabled }: FormField): string[] {
  // A rule can also be a list, which flat() opens; rules that are not text hold no names and are
  // dropped.
  const texts = [condition, required, readonly, disabled].flat().filter((rule) => typeof rule === 'string');
  // Finds a name before a comparison, or the quoted argument of a call. In type == "a" &&
  // has("b.c") the first branch gives type and the second b.c. Each match fills just one of the
  // two groups.
  return texts.flatMap((text) =>
    [...text.matchAll(/([a-z_][\w.]*) *(?:==|!=|<|>)|\("([\w.]+)"\)/gi)].flatMap(([, variable, path]) => variable ?? path ?? []),
  );
}

/**
 * Fills the last column: empty without a minimum date, an alert if the value lies before it, and
 * otherwise the first date that is accepted. The comparison goes by day, so the time of day is
 * left aside.
 */
function boundOf({ name, minDate }: FormField, record: Record<string, unknown>) {
  if (!minDate) return nothing;
  const value = record[name] as string | undefined;
  return value && isDateBefore(value, minDate, 'day')
    ? html`
        <strong role="alert">refused: before ${formatDate(minDate, 'L')}</strong>
      `
    : `from ${formatDate(minDate, 'L')} on`;
}

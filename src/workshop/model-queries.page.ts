/**
 * A page to try out the models: choose a collection, enter conditions and a search text, and see the resulting query and
 * the records from the local backend. Values can be placeholders for the session, such as "#sessionUserId#". The form of a
 * record shows what its rules require for a role.
 */
import { html, nothing, render } from 'lit';
import { routes } from '@contract/routes';
import type { EntityBase, EntityQuery } from '@contract/wire';
import { getAtPath } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import { setTranslations, translateKey } from '@helpers/texts';
import { type FieldOperator, type FilterField, type FormField, ModelRegistry } from '@models';
import { formTable, roles } from './model-form';
import { type Session, call, currentToken, loadSession, signInForm } from './backend';
import './model-queries.css';

/** One condition, as it was typed. */
interface Row {
  field: string;
  /**
   * The title of the operator, not its id; toFilters() looks up the id.
   */
  operator: string;
  /**
   * The raw text; operandOf() converts it when the query is built.
   */
  value: string;
}

/** These records come from other services, but pickers read them like collections. */
const OUTSIDE = ['giphy', 'googlemaps', 'unsplash', 'workplace_groups'];
const models = [...ModelRegistry._models.values()];
/**
 * Models without a collection drop out through the empty list, and the set merges models that
 * share one.
 */
const collections = [...new Set([...models.flatMap(({ collectionName }) => collectionName ?? []), ...OUTSIDE])].sort();
/** The class names of models that only describe a form. */
const forms = models.flatMap(({ className, collectionName }) => (collectionName ? [] : className)).sort();
/**
 * Imported on demand, since just the outside lists and the translation of a record need these
 * services.
 */
const loadServices = () => import('./model-services');

let session: Session | null = null;
/** The collection is part of the page's address, so that a reload keeps it. */
let collection = decodeURIComponent(location.hash.slice(1)) || 'missions';
/** Groups of conditions; a record must meet all conditions of at least one group. */
let groups: Row[][] = [[]];
let search = '';
/**
 * Null until a query has answered; an empty list means that it found no records.
 */
let rows: EntityBase[] | null = null;
let problem = '';
/** The record whose form is shown instead of the list. */
let opened: Record<string, unknown> | null = forms.includes(collection) ? {} : null;
/** The role for which the form is shown; without one, that of the signed-in user. */
let role = '';

export async function showPage(): Promise<void> {
  document.body.className = 'model-queries';
  setTranslations(await (await fetch('/assets/i18n/en.json')).json());
  // A chosen role takes the place of the user's own roles, so choosing "admin" makes isAdmin()
  // true for anyone.
  const rolesNow = (): string[] => (role ? [role] : (session?.roles ?? []));
  const isAdmin = (): boolean => rolesNow().includes('admin');
  const getAuthentication = () => ({ isAdmin, isZuvexaTenantAdmin: () => isAdmin() && session?.tenant['name'] !== 'zuvexa' });
  // Carries the session functions on a zux-app in the head, where it is not displayed. As they
  // read the variables when called, a later sign-in or change of role takes effect without a new
  // element.
  document.head.append(Object.assign(document.createElement('zux-app'), { getSession: () => session, getAuthentication }));
  session = await loadSession();
  await refresh();
}

/**
 * Computed on each call, because the chosen collection can change.
 */
const fields = (): FormField[] => ModelRegistry.getFilterableFields(collection, null, null, true);

/** Turns the typed text into a value as the operator needs it. */
function operandOf(text: string, field: FormField | undefined, operator: FieldOperator | undefined): unknown {
  const single = (part: string): unknown => {
    const value = part.trim();
    // Any text other than "false" counts as true here, an empty one included.
    if (ModelRegistry.isBooleanField(field) || operator?._id === 'exists') return value !== 'false';
    // An empty text is kept as it is, since Number('') would turn it into 0.
    return ModelRegistry.isIntervalField(field) && value ? Number(value) : value;
  };
  // These operators compare with several values: for an interval field, "1, 2" becomes the numbers
  // 1 and 2 in a list. With other operators a comma stays part of the text.
  const takesList = ['inq', 'nin', 'all', 'between'].includes(operator?._id ?? '');
  return takesList ? text.split(',').map(single) : single(text);
}

/**
 * Keeps the nesting of the groups: the outer list holds alternatives, each inner list conditions
 * that apply together.
 */
function toFilters(): FilterField[][] {
  const known = fields();
  return groups.map((group) =>
    group.map(({ field: name, operator: title, value }) => {
      const field = known.find((candidate) => candidate.name === name);
      // The row stores a title, so the operator is searched among those of its field. If it is not
      // found, the id stays empty.
      const operator = field && ModelRegistry.getFieldOperator(field).find((candidate) => candidate.title === title);
      // A sub-query field refers to its own collection, other fields to the chosen one. A
      // filterName takes precedence over the name of the field.
      return {
        field: field?.filterName ?? name,
        operator: { _id: operator?._id ?? '' },
        value: operandOf(value, field, operator),
        type: field?.type,
        multiple: field?.multiple,
        collectionName: field?.isSubQuery ? field.collectionName : collection,
        subQuery: field?.isSubQuery ? field.subQuery : undefined,
      };
    }),
  );
}

/**
 * Builds the query from the current state; it is used for the request as well as for the text
 * shown below the conditions.
 */
function toQuery(): EntityQuery {
  const model = ModelRegistry.getModelByCollectionName(collection);
  const filters = toFilters();
  const parts = [
    search && ModelRegistry.exportSearch(collection, search),
    ModelRegistry.exportWhere(collection, filters, null, session),
  ].filter((part) => !!part);
  // No part gives an empty condition, one part stands alone, and search plus conditions are joined
  // by "and". The limit of 20 must match the number in countOf().
  return {
    where: parts.length > 1 ? { and: parts } : (parts[0] ?? {}),
    subQuery: ModelRegistry.exportSubQuery(collection, filters, false, session) ?? [],
    fields: model?.fields,
    include: model?.include,
    order: ['_lmt DESC'],
    limit: 20,
  };
}

/**
 * The number of the newest refresh, by which older ones notice that they are outdated.
 */
let latest = 0;
async function refresh(): Promise<void> {
  // If the collection changes while request 1 is running, latest becomes 2. The answer to request
  // 1 then finds 1 !== 2 and is dropped, even if it arrives last.
  const asked = ++latest;
  // Shows the changed inputs and the new query text before the answer arrives.
  draw();
  // Without a session the sign-in form was just drawn, and models that only describe a form have
  // no records to load.
  if (!session || forms.includes(collection)) return;
  try {
    const answer = OUTSIDE.includes(collection) ? await readOutside(session) : { data: await readRecords() };
    if (asked !== latest) return;
    rows = answer.data;
    problem = translateKey(answer.problem ?? '');
  } catch (error) {
    // A late failure must not replace the result of a newer request either.
    if (asked !== latest) return;
    // The former rows belong to other conditions, so they are not left standing beside the
    // message.
    rows = null;
    problem = String((error as Error).message);
  }
  draw();
}

const readRecords = (): Promise<EntityBase[]> =>
  call(routes.query.method, routes.query.path.replace(':collection', collection), toQuery());

/**
 * Passes on the search text but no conditions, in line with selection(), which offers none for
 * these lists.
 */
async function readOutside(as: object): Promise<{ data: EntityBase[]; problem?: string }> {
  const services = await loadServices();
  services.signInServices(currentToken(), as);
  return services.readOutsideList(collection, search);
}

async function translateOpened(): Promise<void> {
  if (!opened || !session) return;
  // The services work on a copy, which replaces the opened record only after success. If the
  // translation fails, the form keeps showing the record as it was.
  const record = { ...opened };
  const services = await loadServices();
  services.signInServices(currentToken(), session);
  try {
    await services.translateRecord(record);
    [opened, problem] = [record, ''];
  } catch (error) {
    problem = String((error as Error).message);
  }
  draw();
}

/**
 * Inputs that affect the query go through here, so that the new state is set before refresh()
 * reads it.
 */
function change(apply: () => void): void {
  apply();
  void refresh();
}

/**
 * Renders the whole page from the variables of the module. Assigning one of them shows nothing
 * until this runs.
 */
function draw(): void {
  render(session ? page() : signIn(), document.body);
}

/**
 * Runs after failure too: the session is then null, and refresh() draws the form again with the
 * reason.
 */
const signIn = () =>
  signInForm('Queries', problem, (found, wrong) => {
    session = found;
    problem = wrong;
    void refresh();
  });

const options = (values: string[], chosen: string, label = (value: string) => value) =>
  values.map(
    (value) => html`
      <option value=${value} ?selected=${value === chosen}>${label(value)}</option>
    `,
  );

const valueOf = (event: Event): string => (event.target as HTMLInputElement).value;

/**
 * Edits the row object in place. The group is passed along because the button for removal has to
 * take the row out of it.
 */
function conditionRow(row: Row, group: Row[], known: FormField[]) {
  const field = known.find(({ name }) => name === row.field);
  const operators = field ? ModelRegistry.getFieldOperator(field).map(({ title }) => title) : [];
  const label = (name: string) => `${translateKey(known.find((candidate) => candidate.name === name)?.title ?? '')} (${name})`;
  const chooseField = (name: string) => {
    const chosen = known.find((candidate) => candidate.name === name);
    // Another field can have other operators, so the first of them is chosen and the old value is
    // cleared.
    Object.assign(row, { field: name, operator: chosen ? ModelRegistry.getFieldOperator(chosen)[0]?.title : '', value: '' });
  };
  return html`
    <li>
      <select aria-label="Field" @change=${(event: Event) => change(() => chooseField(valueOf(event)))}>
        ${options(
          known.map(({ name }) => name),
          row.field,
          label,
        )}
      </select>
      <select aria-label="Operator" @change=${(event: Event) => change(() => (row.operator = valueOf(event)))}>
        ${options(operators, row.operator, (title) => translateKey(title.toUpperCase()))}
      </select>
      <input
        aria-label="Value"
        placeholder="Value; several parted by commas"
        .value=${row.value}
        @change=${(event: Event) => change(() => (row.value = valueOf(event)))}
      />
      <button aria-label="Remove" @click=${() => change(() => group.splice(group.indexOf(row), 1))}>×</button>
    </li>
  `;
}

function page() {
  // Offers fewer fields than fields() returns, namely those marked as filterable in one of the two
  // ways.
  const known = fields().filter(({ filterable, filterableAdvanced }) => filterable || filterableAdvanced);
  const declared = ModelRegistry.getModelByCollectionName(collection)?.formFields;
  // Uses the declared fields except those hidden or kept out of exports. Without a declaration,
  // the keys of the first record serve as columns, so a key that appears only in later records
  // gets none.
  const columns =
    declared?.filter(({ columnDefinition, suppressExport }) => !columnDefinition?.hide && !suppressExport) ??
    Object.keys(rows?.[0] ?? {}).map((name) => ({ name, title: name }));
  // Choosing another collection resets conditions, search, rows and the opened record together, as
  // they belong to the former one. In the main part an opened record takes precedence over the
  // list.
  return html`
    <aside>
      <h1>Queries</h1>
      <label>
        Collection
        <select
          @change=${(event: Event) =>
            change(() => {
              collection = valueOf(event);
              location.hash = collection;
              groups = [[]];
              search = '';
              rows = null;
              opened = forms.includes(collection) ? {} : null;
            })}
        >
          <optgroup label="Collections">${options(collections, collection)}</optgroup>
          <optgroup label="Forms">${options(forms, collection)}</optgroup>
        </select>
      </label>
      ${
        declared
          ? html`
              <button ?hidden=${forms.includes(collection)} @click=${() => open(opened ? null : {})}>
                ${opened ? 'Back to the list' : 'Form of a new record'}
              </button>
            `
          : nothing
      }
      ${forms.includes(collection) ? nothing : selection(known)}
    </aside>
    <main>
      ${
        problem
          ? html`
              <p role="alert">${problem}</p>
            `
          : nothing
      }
      ${opened ? formOf(opened, declared ?? []) : rows ? list(rows, columns) : nothing}
    </main>
  `;
}

const selection = (known: FormField[]) => html`
  <label>
    Search
    <input type="search" .value=${search} @change=${(event: Event) => change(() => (search = valueOf(event)))} />
  </label>
  ${OUTSIDE.includes(collection) ? nothing : conditions(known)}
`;

function conditions(known: FormField[]) {
  // Undefined if the collection has no field to filter by; the buttons for new conditions are then
  // disabled.
  const [first] = known;
  // Shows the two parts that depend on the conditions; fields, order and limit are left out of the
  // text.
  const { where, subQuery } = toQuery();
  // A function, because rows are edited in place and each needs an object of its own.
  const newRow = (): Row => ({
    field: first?.name ?? '',
    operator: first ? ModelRegistry.getFieldOperator(first)[0].title : '',
    value: '',
  });
  return html`
    ${groups.map(
      (group, index) => html`
        <fieldset>
          <legend>${index ? 'Or' : 'Conditions'}</legend>
          <ul>
            ${group.map((row) => conditionRow(row, group, known))}
          </ul>
          <button ?disabled=${!first} @click=${() => change(() => group.push(newRow()))}>Add a condition</button>
        </fieldset>
      `,
    )}
    <button ?disabled=${!first} @click=${() => change(() => groups.push([newRow()]))}>Or …</button>
    <h2>Query</h2>
    <pre>${JSON.stringify({ where, subQuery }, null, 2)}</pre>
  `;
}

/**
 * Null leads back to the list, which is still in rows and needs no new request. The form also
 * calls this for each edit, so edits replace the opened record on the page and are not sent to the
 * backend.
 */
function open(record: Record<string, unknown> | null): void {
  opened = record;
  draw();
}

/**
 * A chosen role replaces the roles in a copy of the session, so the user's own session stays as it
 * is. The empty choice is labelled "myself" and passes the session on unchanged. Changing the role
 * just draws again, since the query does not run for it.
 */
const formOf = (record: Record<string, unknown>, declared: FormField[]) => html`
  <div class="tools">
    <label>
      As
      <select
        @change=${(event: Event) => {
          role = valueOf(event);
          draw();
        }}
      >
        ${options(['', 'nobody', ...roles], role, (name) => name || 'myself')}
      </select>
    </label>
    ${
      collection === 'translations'
        ? html`
            <button @click=${translateOpened}>Translate into every language</button>
          `
        : nothing
    }
  </div>
  ${formTable({ fields: declared, record, session: role ? { ...session, roles: [role] } : (session ?? {}), change: open })}
`;

const list = (records: EntityBase[], columns: FormField[]) => html`
  <p>${countOf(records)}</p>
  ${table(records, columns)}
`;

/**
 * Reaching the limit of the query means that there may be more: 20 reads "The first 20 records", 1
 * reads "1 record" and 0 reads "No records".
 */
const countOf = ({ length }: EntityBase[]): string =>
  length === 20 ? 'The first 20 records' : `${length || 'No'} ${length === 1 ? 'record' : 'records'}`;

/**
 * A click opens a copy of the record, so that setting a field in the form leaves the row in the
 * list unchanged.
 */
const table = (records: EntityBase[], columns: FormField[]) => html`
  <table>
    <thead>
      <tr>
        ${columns.map(
          ({ title }) => html`
            <th>${translateKey(title ?? '')}</th>
          `,
        )}
      </tr>
    </thead>
    <tbody>
      ${records.map(
        (record) => html`
          <tr @click=${() => open({ ...record })}>
            ${columns.map(
              (column) => html`
                <td>${cellText(record, column)}</td>
              `,
            )}
          </tr>
        `,
      )}
    </tbody>
  </table>
`;

function cellText(record: EntityBase, { name, columnDefinition }: FormField): string {
  const { name: path, forceName } = columnDefinition ?? {};
  // With forceName the path of the column starts at the record itself; otherwise the value of the
  // field is read first.
  const value = getAtPath(record, forceName && path ? path : name);
  // For a field "owner" with the column name "title", this shows owner.title, or owner itself if
  // that has no title. With forceName it shows the title of the record.
  return textOf(!forceName && path ? (getAtPath(value, path) ?? value) : value);
}

function textOf(shown: unknown): string {
  if (shown === null || shown === undefined) return '';
  // Entries are converted one by one, so "a" and an object with the title "b" become "a, b".
  if (Array.isArray(shown)) return shown.map(textOf).join(', ');
  if (typeof shown !== 'object') return String(shown);
  // Title and name are taken out first; the display name of a user is then sought in the remaining
  // properties.
  const { title, name: ownName, ...other } = shown as { title?: string; name?: string };
  // The first text that is not empty wins, and JSON is the last resort, so that an object without
  // any name still shows its content.
  return title || ownName || userDisplayName(other) || JSON.stringify(shown);
}

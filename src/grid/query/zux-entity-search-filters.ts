/** The filters of a list below each other, with a control for each field: pickers, switches, lists of choices. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/fields/zux-form-checkbox';
import '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/fields/zux-form-toggle';
import type { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isWebHost } from '@helpers/device';
import { compactList, isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import type { FieldChangedEvent } from '@forms/engine/form-options';
import * as kind from '@forms/rules/filter-form';
import type { FieldFilter } from '@models/sorts-and-filters';
import { fieldTitle } from './filter-chips';
import { type Entered, withFilter } from './segments';

/**
 * Turns fields into filter controls, and what is entered there into a new list of conditions.
 * Entity fields go together into one dynamic form made by `buildForm`; the other filter fields are
 * drawn one by one as a switch, a list of choices or an input. Their events pass through `hear` to
 * `toggle` or `enter`, then to `replace`, and end in `take`, which stores the list and emits
 * `filter`. The dynamic form reaches `take` by way of `withFilter`. `filters` is the working copy,
 * read again from `values` when a different list comes in.
 */
type Field = kind.FilterInput;
/**
 * What a condition stores for a choice. Simple values can be found with `includes`, where two
 * copies of a record would not be equal.
 */
type Key = string | number | boolean | undefined;

/** @fires filter with all present conditions */
@customElement('zux-entity-search-filters')
export class ZuxEntitySearchFiltersComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      .container {
        display: grid;
        gap: var(--spacing-24);
      }
      h3 {
        margin: 0;
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-900);
      }
      .field {
        display: grid;
        gap: var(--spacing-08);
      }
      .heading {
        font-weight: var(--font-weight-700);
      }
      ul {
        margin: 0;
        padding: 0;
        list-style: none;
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
      }
      li {
        padding: var(--spacing-08) var(--spacing-12-deprecated);
      }
      li + li {
        border-top: var(--border-width-01) solid var(--line);
      }
    `,
  ];
  static override watchers: Watchers<ZuxEntitySearchFiltersComponent> = {
    values: (filters) => filters.readValues(),
    fields: (filters) => filters.buildForm(),
  };

  @property({ attribute: false }) fields: Field[] = [];
  @property({ attribute: false }) values?: FieldFilter[] | null;
  @property() header = 'FILTERBY';

  /**
   * The working copy. It is no reactive property, so `take` has to ask for the update itself.
   */
  private filters: FieldFilter[] = [];
  private form?: kind.FilterForm;

  /** Reduces a field to what a filter needs. */
  async cleanupNewField(field: Field): Promise<void> {
    // Returns nothing to the caller, who sees the result in the same `field` object.
    kind.cleanupFilterField(field);
  }

  /** Resolves when all inputs have reported their values. */
  async finishInputs(): Promise<void> {
    // This also matches headings and lists of choices. They have no `finishInput`, so the optional
    // call gives `undefined`, which `Promise.all` accepts as done.
    const fields = this.renderRoot.querySelectorAll<Partial<ZuxField> & Element>('.field > *');
    await Promise.all(Array.from(fields, (field) => field.finishInput?.()));
  }

  protected override componentWillLoad(): void {
    this.readValues();
  }

  protected readValues(): void {
    // A host may bind the list from the `filter` event back to `values`. It is then the very array
    // that `take` stored, and building the form again would be needless. On the first load,
    // `values` is never this array, so the form gets built.
    if (this.values === this.filters) return;
    this.filters = this.values ?? [];
    this.buildForm();
  }

  protected buildForm(): void {
    // Only entity fields belong in the form; `render` draws the other filter fields itself, so no
    // field appears twice.
    const pickers = this.fields.filter(kind.isEntityFilterField);
    this.form = kind.buildFilterForm(pickers, this.filters, { isWeb: isWebHost(this) });
  }

  protected override render() {
    const others = this.fields.filter((field) => kind.isFilterField(field) && !kind.isEntityFilterField(field));
    // Without any control, the heading is left out as well.
    if (!this.form && !others.length) return nothing;
    return html`
      <div class="container">
        ${
          this.header
            ? html`
                <h3>${translateKey(this.header)}</h3>
              `
            : nothing
        }
        ${this.renderPickers()} ${others.map((field) => this.renderField(field))}
      </div>
    `;
  }

  private renderPickers() {
    if (!this.form) return nothing;
    const { slides, data } = this.form;
    // Events of the inner form end here, so that listeners further up don't take them for events
    // of their own form.
    const stop = (event: Event): void => event.stopPropagation();
    const listeners = {
      formValidityChanged: stop,
      dataChanged: stop,
      progressChanged: stop,
      formHasLoaded: stop,
      fieldChanged: (event: CustomEvent<FieldChangedEvent>) => {
        event.stopPropagation();
        // Merges the change into the current list, not into `values`, which may be older than the
        // last input.
        this.take(withFilter({ filters: this.filters }, event.detail as Entered).filters ?? []);
      },
    };
    const look = { className: 'inline', animated: false, showRecap: false, hideOptional: true, hidePageTitle: true };
    return lateElement('zux-form-dynamic', { ...look, slides, data }, { listeners });
  }

  private renderField(field: Field) {
    const title = fieldTitle(field);
    // The switch shows the title itself, so it returns before the group with a heading is drawn.
    if (kind.isBooleanFilterField(field)) {
      return html`
        <zux-form-toggle
          .header=${title}
          .value=${this.isChecked(field, true)}
          @inputChanged=${(event: CustomEvent<boolean>) => this.hear(event, () => this.toggle(field, event.detail, field.type))}
        ></zux-form-toggle>
      `;
    }
    return html`
      <div class="field" role="group" aria-label=${title}>
        <span class="heading">${title}</span>
        ${kind.isChoiceFilterField(field) ? this.renderChoices(field) : this.renderInput(field, title)}
      </div>
    `;
  }

  private renderChoices(field: Field) {
    return html`
      <ul>
        ${(field.values ?? []).map(
          (value) => html`
            <li>
              <zux-form-checkbox
                size="medium"
                .header=${displayValue(field, value)}
                .value=${this.isChecked(field, value)}
                @inputChanged=${(event: CustomEvent) => this.hear(event, () => this.toggle(field, value, field.type))}
              ></zux-form-checkbox>
            </li>
          `,
        )}
      </ul>
    `;
  }

  private renderInput(field: Field, title: string) {
    const value = this.filterOf(field)?.values;
    // `type` says which kind of control was used; `replace` stores it with the condition.
    const listen = (type: string) => ({
      inputChanged: (event: CustomEvent) => this.hear(event, () => this.enter(field, event.detail, type)),
    });
    // A date is a range, so the control gets all values, while number and text below take just the
    // first one.
    if (kind.isDateFilterField(field)) {
      return lateElement('zux-form-date-time', { isRange: true, ariaLabel: title, value }, { listeners: listen('date') });
    }
    if (kind.isNumberFilterField(field)) {
      // Wrapping and flattening treats a single value and a list alike: `5` and `[5]` both give
      // `5`, and no filter gives `undefined`.
      const [number] = [value].flat();
      return lateElement('zux-form-filter-number', { size: 'large', value: number }, { listeners: listen('number') });
    }
    // On the desktop, a text has an operator, which stays until the text is changed.
    const [text] = [value].flat() as ({ value?: string } | string | undefined)[];
    return html`
      <zux-form-input
        aria-label=${title}
        .hasIconPrefix=${false}
        .debounce=${500}
        .value=${(typeof text === 'object' ? text.value : text) ?? null}
        @inputChanged=${(event: CustomEvent) => this.hear(event, () => this.enter(field, event.detail, 'text'))}
      ></zux-form-input>
    `;
  }

  private hear(event: Event, act: () => void): void {
    event.stopPropagation();
    act();
  }

  /**
   * Both names must match, since fields may share a `name` and differ in `filterName`. Without a
   * `filterName`, the condition must carry the field's `name` in both places.
   */
  private filterOf({ name, filterName }: Field): FieldFilter | undefined {
    return this.filters.find(({ fieldname, fieldfiltername }) => fieldname === name && fieldfiltername === (filterName ?? name));
  }

  private isChecked(field: Field, value: unknown): boolean {
    return ([this.filterOf(field)?.values ?? []].flat() as unknown[]).includes(keyOf(field, value));
  }

  /** A switch that is off is no condition. In a list of choices, a tap adds or removes one. */
  private toggle(field: Field, value: unknown, type?: string): void {
    const before = this.filterOf(field);
    const key = keyOf(field, value);
    // Normalises to a list, whether the condition holds nothing, one value or several.
    const chosen = [before?.values ?? []].flat() as Key[];
    const isSwitch = kind.isBooleanFilterField(field);
    // A switch gives `[true]` or an empty list, whatever was set before. For choices, with `['a',
    // 'b']` set, tapping `b` leaves `['a']`, and tapping `c` gives `['a', 'b', 'c']`.
    const values = isSwitch
      ? [key].filter(Boolean)
      : chosen.includes(key)
        ? chosen.filter((one) => one !== key)
        : [...chosen, key];
    // An empty list becomes `false`, which makes `replace` remove the condition instead of storing
    // one without values.
    this.replace(field, before, values.length > 0 && values, type);
  }

  /**
   * Stores what was typed or picked as a whole, unlike `toggle`, which adds and removes single
   * values. Clearing the input removes the condition.
   */
  private enter(field: Field, value: unknown, type: string): void {
    const values = Array.isArray(value) ? compactList(value) : value;
    this.replace(field, this.filterOf(field), !isEmptyValue(values) && values, type);
  }

  /** Replaces a condition; without `values`, removes it. */
  private replace(field: Field, before: FieldFilter | undefined, values: unknown, type?: string): void {
    const next = { ...kind.buildFilterDescriptor(field, values), originalFieldType: field.type, type };
    // `before` is compared by identity, so other conditions stay untouched; when it is
    // `undefined`, none is dropped. The new condition goes to the end, even if the old one stood
    // earlier.
    this.take([...this.filters.filter((filter) => filter !== before), ...(values ? [next] : [])]);
  }

  /**
   * Each call gets a new array, so lists that were emitted earlier stay as they were. `values` is
   * left alone, and the dynamic form is not built anew while someone is using it.
   */
  private take(filters: FieldFilter[]): void {
    this.filters = filters;
    this.requestUpdate();
    this.emit('filter', filters);
  }
}

const isRecord = (value: unknown): value is { _id?: Key; title?: string } => typeof value === 'object' && value !== null;

/**
 * Reduces a choice to what is stored: `{ _id: 7, title: 'North' }` gives `7`, and `'open'` stays
 * `'open'`. A record without an `_id` stands for itself and then matches only the same object.
 */
const keyOf = ({ idOnly }: Field, value: unknown): Key =>
  isRecord(value) || idOnly ? ((value as { _id?: Key })?._id ?? (value as Key)) : (value as Key);

export function displayValue({ translate }: Field, value: unknown): string {
  // Booleans are handled first, also as the `_id` of a record, so that `false` gets its own text
  // and never reaches the check for empty values.
  const key = isRecord(value) ? value._id : value;
  if (typeof key === 'boolean') return translateKey(key ? 'ZUVEXATRUE' : 'FALSE');
  if (isRecord(value)) return translateKey(value.title ?? String(key ?? ''));
  if (isEmptyValue(value)) return '';
  // With `translate`, `'open'` is looked up as `OPEN`; without it, as `open`. Numbers are looked
  // up as text.
  return translateKey(translate && typeof value === 'string' ? value.toUpperCase() : String(value));
}

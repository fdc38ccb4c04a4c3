/**
 * The line above a list on the desktop, with the active filters and sorts, and the tools of the list. The inputs for
 * filters open below it: either one for each field, or in segments that are combined by "and" or "or".
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/fields/zux-form-toggle';
import { isWebHost } from '@helpers/device';
import { isDeepEqual } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-context-menu';
import '@design-system/widgets/zux-tooltip';
import type { FieldChangedEvent } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import { type FilterForm, type FilterInput, buildFilterForm, isFilterField } from '@forms/rules/filter-form';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { fieldTitle, renderFilterChip } from './filter-chips';
import { queryBuilderStyles } from './query-builder.styles';
import * as chosen from './segments';
import { withSessionValues } from './session-choices';

/**
 * @fires changed with the present filters and sorts
 * @fires toggled
 * @fires toggleSelected
 */
@customElement('zux-entity-query-builder')
export class ZuxEntityQueryBuilderComponent extends ZuxElement {
  static override styles = [baseStyles, queryBuilderStyles];

  @property({ attribute: false }) model?: { fields?: FilterInput[] } | null;
  /**
   * Set by the host, but also replaced by the element itself on each change. Treat the object as
   * immutable: the functions in `segments` return new ones.
   */
  @property({ attribute: false }) values?: SortsAndFilters | null;
  /** Shows filters in segments. Must be set before the element loads; later changes have no effect. */
  @property({ type: Boolean }) showAdvancedQueryBuilder = false;
  /** Shows a switch for the selected records only. */
  @property({ type: Boolean }) showSelectionOnlyToggle = false;
  @property({ type: Boolean }) isToggleSelected = false;
  /**
   * Locks the switch for selected records and explains this in a tooltip.
   */
  @property({ type: Boolean }) isSelectAllToggled = false;
  @property({ type: Boolean }) hideSorts = false;
  /**
   * Makes the inputs inert and disables the buttons that add fields. The panel can still be opened
   * and the sort changed.
   */
  @property({ type: Boolean }) disabled = false;
  @property({ type: Boolean }) isOpen = false;
  /** For stored queries: "me" and "my store" can be chosen, too. */
  @property({ type: Boolean }) includeSessionValues = false;
  /** For steps of an app: the result of the step before can be chosen as a placeholder, also for numbers. */
  @property({ type: Boolean }) includeStepValue = false;

  /**
   * Copied once from `showAdvancedQueryBuilder`, as it decides in which form `values` is kept: as
   * simple filters or as segments.
   */
  private isAdvanced = false;
  /** The forms with the inputs: a single one, or one for each segment. They are kept while people work in them. */
  private forms: (FilterForm | undefined)[] = [];
  /**
   * The values last reported or built into forms. Values that come back from the host equal to
   * these are no news, so the forms survive the round trip.
   */
  private told?: SortsAndFilters | null;

  /**
   * Makes new objects where it adds something to a field, so look fields up by name and not by
   * identity.
   */
  get filterFields(): FilterInput[] {
    const isAdvanced = this.showAdvancedQueryBuilder;
    const offered = (this.model?.fields ?? []).map((field) =>
      isAdvanced && field.filterableAdvanced ? { ...field, filterable: true } : field,
    );
    const known = offered.filter(isFilterField);
    const fields = this.includeStepValue ? known.map((field) => ({ ...field, takesText: true })) : known;
    return this.includeSessionValues ? fields.map(withSessionValues) : fields;
  }

  /** Resolves when all inputs have reported their values. */
  async finishInputs(): Promise<void> {
    // The forms exist only while the panel is open; when it is closed, this resolves at once.
    const forms = this.renderRoot.querySelectorAll<ZuxFormDynamic>('zux-form-dynamic');
    await Promise.all(Array.from(forms, (form) => form.finishInputs()));
  }

  protected override componentWillLoad(): void {
    this.isAdvanced = this.showAdvancedQueryBuilder;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // Null and undefined count as the same, so clearing values that were never set rebuilds
    // nothing.
    const isNews = changed.has('values') && !isDeepEqual(this.values ?? null, this.told ?? null);
    // A view may have been saved in a list with simple filters.
    if (isNews && this.isAdvanced && this.values?.filters?.length) this.tell(chosen.asSegments(this.values, this.filterFields));
    // The model supplies the inputs, so a new one rebuilds the forms even if the values are the
    // same. Without segments the list of forms is empty and is made again on each update.
    if (isNews || changed.has('model') || !this.forms.length) this.buildForms();
  }

  protected override hostClasses() {
    return { open: this.isOpen };
  }

  protected override render() {
    // Without filter fields, the button, chips, switch and panel are left out, while the slots and
    // the sorts stay.
    const fields = this.filterFields;
    return html`
      <div class="header ${this.isOpen ? 'expanded' : ''}">
        <slot name="before"></slot>
        ${fields.length ? [this.renderFiltersButton(), this.renderChips(fields)] : nothing}
        ${fields.length && this.showSelectionOnlyToggle ? this.renderFormToggle() : nothing}
        <span class="space"><slot name="before-sort"></slot></span>
        ${this.hideSorts ? nothing : this.renderSorts()}
        <slot></slot>
      </div>
      ${fields.length && this.isOpen ? this.renderBody(fields) : nothing}
    `;
  }

  private buildForms(): void {
    const isWeb = isWebHost(this);
    const { isAdvanced } = this;
    // Brings the values into the form of the current mode without firing `changed`. `asSimple`
    // gives back segments as they are if it cannot convert them without changing their meaning.
    if (this.values) this.values = (isAdvanced ? chosen.withInputs : chosen.asSimple)(this.values, this.filterFields);
    const { values } = this;
    // The forms now on screen are handed over by position, one for each segment. None are found
    // before the first render or while the panel is closed.
    const shown = [...(this.renderRoot?.querySelectorAll<HTMLElement & FilterForm>('zux-form-dynamic') ?? [])];
    this.forms = isAdvanced
      ? chosen.segmentsOf(values).map((segment, index) => {
          const operator = chosen.operatorOf(values, index);
          const options = { isWeb, operator, isCompact: true, removable: true, form: shown[index] };
          return buildFilterForm(segment, values?.advancedFilters?.[index], options);
        })
      : [buildFilterForm(this.filterFields, values?.filters, { isWeb, isCompact: true, form: shown[0] })];
    // Remembers the converted values. If the host sets the unconverted ones again, they differ
    // from these and the forms are rebuilt.
    this.told = values;
  }

  private renderFiltersButton() {
    // Counts simple conditions and those in segments, including ones on fields that the model does
    // not offer and that therefore get no chip.
    const count = chosen.countFilters(this.values);
    return html`
      <button
        type="button"
        class="chip filters ${this.isOpen ? 'open' : ''} ${count ? 'active' : ''}"
        aria-expanded=${this.isOpen}
        @click=${this.onToggleOpen}
      >
        <zux-icon name="filter" size="small"></zux-icon>
        ${translateKey(count ? 'ACTIVEFILTERS' : 'FILTERS', { count, smart_count: count })}
      </button>
    `;
  }

  /** Filters in segments are not shown as chips, but only in their inputs. */
  private renderChips(fields: FilterInput[]) {
    // While the panel is open, its inputs already show the conditions.
    if (this.isAdvanced || this.isOpen) return nothing;
    return (this.values?.filters ?? []).map((filter) => {
      const field = fields.find(({ name }) => name === filter.fieldname);
      if (!field) return nothing;
      // Null removes the condition. The forms are rebuilt, as the input for this field would
      // otherwise still hold the old value.
      const remove = (): void => this.change(chosen.withFilter(this.values, { field, value: null }), true);
      return renderFilterChip(field, filter, this.disabled, remove, () => this.requestUpdate());
    });
  }

  private renderFormToggle() {
    const { isToggleSelected: value, isSelectAllToggled: readonly } = this;
    const toggle = html`
      <zux-form-toggle
        class=${readonly ? 'readonly-toggle-selected' : 'toggle-selected'}
        size="medium"
        header="SHOWSELECTEDSITES"
        .value=${value}
        ?disabled=${readonly}
        @inputChanged=${(event: CustomEvent<boolean>) => {
          event.stopPropagation();
          this.isToggleSelected = event.detail;
          this.emit('toggleSelected', event.detail);
        }}
      ></zux-form-toggle>
    `;
    return readonly
      ? html`
          <zux-tooltip content=${translateKey('UNTOGGLETOSHOWSELECTEDONLY')} placement="bottom" hoverable>${toggle}</zux-tooltip>
        `
      : toggle;
  }

  private renderSorts() {
    const fields = (this.model?.fields ?? []).filter(({ sortable }) => sortable);
    if (!fields.length) return nothing;
    // Each sortable field gives two choices, for example 'title_asc' and 'title_desc'.
    const options = fields.flatMap((field) => {
      const name = field.name || (field as { customName?: string }).customName;
      // Both have an arrow in their title, so that the chosen one can be recognised, too.
      return Object.entries({ asc: '↑', desc: '↓' }).map(([sort, arrow]) => ({
        _id: `${name}_${sort}`,
        title: `${fieldTitle(field)} ${arrow}`,
      }));
    });
    // Only the first stored sort is shown, and choosing another replaces the whole list with that
    // one.
    const [sort] = this.values?.sorts ?? [];
    const picker = {
      className: 'sorts inline align-right',
      size: 'medium',
      displayType: 'card-list',
      iconPrefix: 'arrows-up-down',
      placeholder: 'ZUVEXASORT',
      isLocal: true,
      idOnly: true,
      forceHideSearch: true,
      values: options,
      value: sort ? `${sort.colId}_${sort.sort}` : null,
    };
    const stop = (event: Event): void => event.stopPropagation();
    const listeners = { fetchData: stop, validityChanged: stop, inputChanged: (event: CustomEvent) => this.onSortChange(event) };
    return lateElement('zux-form-autocomplete', picker, { listeners });
  }

  private onSortChange(event: CustomEvent<string | null>): void {
    event.stopPropagation();
    // The first group is greedy, so the split is at the last underscore: 'locations_title_desc'
    // gives 'locations_title' and 'desc'. A cleared choice matches nothing, which leaves `colId`
    // undefined and the sorts empty.
    const [, colId, sort] = /^(.+)_(asc|desc)$/.exec(event.detail ?? '') ?? [];
    // The empty `filters` stand first, so they apply only if the present values have none. Sorts
    // do not appear in the forms, so no rebuild is needed.
    this.change({ filters: [], ...this.values, sorts: colId ? [{ colId, sort }] : [] });
  }

  private renderBody(fields: FilterInput[]) {
    return html`
      <div
        class="filters-container open ${this.isAdvanced ? 'advanced' : ''} ${this.disabled ? 'disabled' : ''}"
        title=${this.disabled ? translateKey('AUDIENCESTOREQUERYACTIVEFILTER') : nothing}
      >
        <div class="inputs" ?inert=${this.disabled}>
          ${this.isAdvanced ? this.renderSegments(fields) : this.renderForm(0, 'inline inline-row')}
        </div>
      </div>
    `;
  }

  private renderForm(index: number, className: string) {
    // There is no form when there are no fields to build it from, as in a segment without inputs.
    const form = this.forms[index];
    if (!form) return nothing;
    const properties = {
      className,
      slides: form.slides,
      data: form.data,
      formInputSize: 'medium',
      animated: false,
      showRecap: false,
      scrollable: false,
      hideOptional: true,
      hidePageTitle: true,
      ...(this.isAdvanced && { formInputcolor: 'stable-light' }),
    };
    // Keeps events of the inner form from reaching ancestors, which could take them for events of
    // their own. This element reports through `changed` instead.
    const stop = (event: Event): void => event.stopPropagation();
    const listeners = {
      formValidityChanged: stop,
      dataChanged: stop,
      progressChanged: stop,
      formHasLoaded: stop,
      fieldChanged: (event: CustomEvent<FieldChangedEvent>) => {
        event.stopPropagation();
        this.onFieldChanged(index, event.detail);
      },
      fieldRemoved: (event: CustomEvent<FilterInput>) => {
        event.stopPropagation();
        // Rebuilds, because the form has one input less, or the whole segment is gone and those
        // after it move up.
        if (this.values) this.change(chosen.withoutSegmentField(this.values, index, event.detail.name), true);
      },
    };
    return lateElement('zux-form-dynamic', properties, { listeners });
  }

  private onFieldChanged(index: number, { field, value, operator }: FieldChangedEvent): void {
    // No rebuild here or for conditions in segments: the input already shows what was entered, and
    // a new form would disturb typing.
    if (!this.isAdvanced) return this.change(chosen.withFilter(this.values, { field, value, operator }));
    // The choice between "and" and "or" within a segment arrives as a change of a field called
    // 'operator', next to the real filter fields.
    if (field.name !== 'operator') {
      return this.change(chosen.withSegmentFilter(this.values, index, { field, value, operator }));
    }
    // The value may come alone or in an array, so 'or' and ['or'] both give 'or'. A cleared choice
    // falls back to 'and'.
    const [joined] = [value].flat() as (chosen.Joined | null)[];
    this.change(chosen.withOperator(this.values, joined ?? 'and', index), true);
  }

  private renderSegments(fields: FilterInput[]) {
    // Pickers stand only between segments, so three segments have two. Both show and change the
    // same global operator, since it is stored once for the whole query.
    const count = this.forms.length;
    return html`
      ${this.forms.map(
        (_, index) => html`
          <div class="segment">
            ${this.renderForm(index, 'inline inline-row inline-row-narrow')} ${this.renderFieldMenu(fields, index)}
          </div>
          ${index < count - 1 ? this.renderGlobalOperator() : nothing}
        `,
      )}
      ${this.renderFieldMenu(fields)}
    `;
  }

  /** The menu that adds a field to a segment, or begins a new segment. */
  private renderFieldMenu(fields: FilterInput[], index?: number) {
    const contentButtons: ContextMenuButton[] = fields.map((field) => ({
      text: fieldTitle(field),
      icon: field.icon,
      handler: () => this.addField(field, index),
    }));
    // Compared with undefined, because 0 is the index of the first segment.
    const isNew = index === undefined;
    const label = translateKey('ADDFILTER');
    return html`
      <zux-context-menu class=${isNew && !this.forms.length ? 'no-margin' : ''} .contentButtons=${contentButtons}>
        <button type="button" class="chip add-filter" aria-label=${label} ?disabled=${this.disabled}>
          <zux-icon name="plus" size="small"></zux-icon>
          ${isNew ? label : nothing}
        </button>
      </zux-context-menu>
    `;
  }

  private addField(field: FilterInput, index?: number): void {
    // Without an index, `withSegmentField` begins a new segment. The values are set directly and
    // not through `change`, which would fire `changed`.
    this.values = chosen.withSegmentField(this.values, field, index);
    if (this.forms.length) this.isToggleSelected = false;
    // Without a value, the new field does not filter yet, so nothing is reported.
    this.buildForms();
    this.requestUpdate();
  }

  private renderGlobalOperator() {
    const values = [
      { _id: 'and', title: translateKey('ZUVEXAAND') },
      { _id: 'or', title: translateKey('ZUVEXAOR') },
    ];
    // Segments without a stored global operator are shown as joined by "or". This agrees with
    // `asSimple`, which merges several segments only if 'and' is stored.
    const value = this.values?.advandedFiltersOperators?.global ?? 'or';
    const picker = {
      size: 'medium',
      isLocal: true,
      idOnly: true,
      forceHideSearch: true,
      clearable: false,
      disableSingleDeselection: true,
      values,
      value,
    };
    const inputChanged = (event: CustomEvent<chosen.Joined>): void => {
      event.stopPropagation();
      // Leaving out the index sets the operator between segments rather than the one within a
      // segment.
      this.change(chosen.withOperator(this.values, event.detail));
    };
    return html`
      <div class="operator">${lateElement('zux-form-autocomplete', picker, { listeners: { inputChanged } })}</div>
    `;
  }

  /** `rebuilds` says that the forms below must be made anew to show the change. */
  private change(values: SortsAndFilters, rebuilds = false): void {
    // A changed query also ends the restriction to selected records. The host gets only `changed`
    // for this, not `toggleSelected`.
    this.isToggleSelected = false;
    this.tell(values);
    // Must follow `tell`, since the forms are built from `this.values`.
    if (rebuilds) this.buildForms();
  }

  private tell(values: SortsAndFilters): void {
    // Both are set before the event goes out, so a listener that assigns the same values back at
    // once does not cause a rebuild.
    this.values = this.told = values;
    this.emit('changed', values);
  }

  /**
   * The element switches its own state and then reports it. Opening replaces the chips with the
   * inputs; closing removes the forms from the page, while `forms` keeps their descriptions.
   */
  private readonly onToggleOpen = (): void => {
    this.isOpen = !this.isOpen;
    this.emit('toggled', this.isOpen);
  };
}

/** The filter of a tab, above its charts. Each change is applied at once. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { deepCopy } from '@helpers/objects';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { filterFieldsOf } from './filter-form';
import type { DashboardFilter } from './filters';

@Component({
  selector: 'app-dashboard-filters',
  imports: [AppFormDynamicComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-form-dynamic [settings]="form()" (dataChanged)="onChanged($event)" />
    @if (hasTabs()) {
      <zux-button color="light" size="small" (click)="applied.emit({ filter: filter(), allTabs: true })">
        {{ 'APPLYALLTAB' | translate }}
      </zux-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: end;
      gap: var(--spacing-12-deprecated);
      padding: var(--spacing-12-deprecated) var(--spacing-16);
      border-block-end: 1px solid var(--line);
      background: var(--surface);
    }
    app-form-dynamic {
      flex: 1 1 30rem;
      min-width: 0;
    }
  `,
})
export class DashboardFiltersComponent {
  readonly filter = input.required<DashboardFilter>();
  readonly hasTabs = input(false);
  readonly isOfCampaign = input(false);
  readonly applied = output<{ filter: DashboardFilter; allTabs: boolean }>();

  /** What the form has reported last. It is not given back to the form, which would disturb somebody who is typing. */
  private latest?: DashboardFilter;
  private given?: object;

  protected readonly form = computed(() => {
    const filter = this.filter();
    if (filter !== this.latest || !this.given) this.given = deepCopy(filter);
    return {
      data: this.given,
      scrollable: false,
      focusForm: false,
      extraClass: 'inline inline-row',
      inputSize: 'small',
      noTenant: true,
      formDefinition: this.fields(),
    };
  });
  private readonly fields = computed(() => filterFieldsOf(this.isOfCampaign()));

  protected onChanged(data: DashboardFilter): void {
    // Without its first level, this grouping has no groups yet.
    if (data.groupBy === 'LOCATIONTAGS' && !data.tagGroup1) return;
    this.latest = deepCopy(data);
    this.applied.emit({ filter: this.latest, allTabs: false });
  }
}

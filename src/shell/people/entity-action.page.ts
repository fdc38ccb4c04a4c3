/*
 * Lists users as cards in a grid and puts the grid's own total in the header, followed by a word
 * for the action. The opener fills the signals, and the grid settings and the word are computed
 * from them, so later writes still count. The grid is created once the opening animation has
 * finished. Its total then comes back through an event and decides whether the singular word is
 * used.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { ActivityService } from '@core/services/activity.service';
import '@design-system/widgets/zux-ion-content';
import type { Filters } from '@models';
import { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings } from '../lists/grid-inputs';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';

/**
 * Translation keys for a total of exactly one. An action that is not listed gives undefined, and
 * the header then uses the opener's word.
 */
const SINGLE: Partial<Record<string, string>> = { like: 'ZUVEXALIKE', view: 'ONEVIEW' };

/** The people who have done something with a record, such as those who like a post. */
@Component({
  selector: 'app-entity-action-page',
  host: { class: 'page' },
  imports: [AppGridComponent, PageHeaderComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isWeb || isModal()) {
      <app-page-header [closeIcon]="closeIcon()" (closed)="closeModal()">{{ total() }} {{ label() }}</app-page-header>
    }
    <zux-ion-content class="page-body">
      @if (isAnimationFinished()) {
        <app-grid [settings]="settings()" (selected)="onSelect($event)" (totalAvailable)="total.set($event)" />
      }
    </zux-ion-content>
  `,
})
export class AppEntityActionPageComponent extends BasePage {
  // Set by the code that opens the page.
  readonly entity = signal<Pick<EntityBase, '_id'> | null>(null);
  readonly action = signal('');
  readonly actionName = signal('');
  readonly collectionName = signal<string | undefined>(undefined);
  readonly filters = signal<Filters | null>(null);
  readonly subQuery = signal<GridSettings['subQuery']>(undefined);

  private readonly actions = inject(ActivityService);
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly total = signal(0);

  /** A text such as "1 like". */
  protected readonly label = computed(() => {
    // With a total of 1 and the action 'like' the key is ZUVEXALIKE. With a total of 0 or 2 there
    // is no key, and actionName is shown untranslated.
    const single = this.total() === 1 ? SINGLE[this.action()] : undefined;
    return single ? this.translate.get(single) : this.actionName();
  });

  protected readonly settings = computed<GridSettings>(() => {
    const [entity, action] = [this.entity(), this.action()];
    const listed = {
      collectionName: this.collectionName() || 'activity',
      entityType: 'user',
      displayType: 'card-list',
      emptyState: 'user',
      filters: this.filters(),
      subQuery: this.subQuery(),
    };
    // Without a record or an action the opener's filters decide alone. With both, the filters of
    // the activity service replace them, while the subQuery stays in force.
    if (!entity || !action) return listed;
    return {
      ...listed,
      filters: this.actions.getActionFilter(entity._id, action),
      aggregateOptions: this.actions.getActionAggregateOptions(),
      mapTransform: this.actions.getUserTransform(),
    };
  });

  protected onSelect(user: EntityBase | undefined): void {
    void this.utils.showUserDetail(user);
  }
}

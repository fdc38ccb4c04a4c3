/*
 * Builds one list configuration for widgets that differ only in type, heading and filters.
 * Subclasses supply those three as fields, and `init` combines them with the position from
 * `aroundMe`, which feeds the online and offline queries and the transform of the rows.
 */
import { Directive } from '@angular/core';
import type { Filters } from '@models';
import { MissionWidget } from './mission-widget';

/** Open missions, the nearest first. The list waits until the user's position is known, or cannot be found. */
@Directive()
export abstract class AroundMeMissions extends MissionWidget {
  override readonly usesPosition = true;
  /**
   * Only the offline query reads this; online, `filters` makes the difference.
   */
  protected abstract readonly type: 'mission' | 'todo';
  protected abstract readonly heading: string;
  protected abstract readonly filters: Filters;

  override async init(): Promise<void> {
    const { missions, filters, heading } = this;
    const aroundMe = this.aroundMe();
    // Leaves `list` untouched, so no query is set up without its position filters.
    if (!aroundMe) return;
    this.list.set({
      heading,
      collectionName: 'missions',
      filters,
      emptyState: 'mission',
      advancedFiltersFields: missions.getMissionTodoAdvancedFiltersFields(true, false),
      aggregateOptions: missions.getMissionAggregateOptions(aroundMe.filters, filters),
      aggregateOptionsOffline: missions.getMissionAggregateOptionsOffline(aroundMe.filters, this.type),
      mapTransform: missions.getPendingTransform(aroundMe.position),
      mapTransformAsync: true,
      progressCss: 'success',
      secondaryActions: this.rowActions('assign', 'schedule', 'unbook'),
    });
  }
}

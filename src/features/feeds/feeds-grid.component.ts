/*
 * Sets up a home widget with a list of the posts to validate, and opens a selected one in a
 * dialog.
 */
import { Component, inject } from '@angular/core';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { Row } from '@shell/lists/grid-inputs';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

/** Posts that wait for approval. */
@Component({ selector: 'app-feeds-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class FeedsGridComponent extends HomeGridWidgetBase {
  private readonly feeds = inject(FeedsService);

  /**
   * The filters come from the service, and the sorting from the base class. The list hides when it
   * is empty only if the widget is framed; otherwise the empty state appears.
   */
  override async init(): Promise<void> {
    this.list.set({
      heading: 'FEEDVALIDATION',
      collectionName: 'feeds',
      filters: this.feeds.getFeedToValidateFilters(),
      sorts: this.sorts,
      hideIfEmpty: this.isFramed(),
      emptyState: 'feed',
      emptyStateDescription: 'FEEDVALIDATIONEMPTY',
    });
  }

  /**
   * The row is passed on as the post itself, so the dialog starts with the data of the list.
   */
  protected override onSelected(feed: Row): unknown {
    return this.utils.showFeedDialog({ feed });
  }
}

/*
 * Shows the shared incentive lists as tabs of cards, without toolbar or total. `TabbedListPage`
 * supplies the frame and template, and `getLists` turns each list into a tab whose selection opens
 * the detail.
 */
import { Component, inject } from '@angular/core';
import { IncentivesService } from '@core/services/incentives/incentives.service';
import type { Incentive } from '@models/incentive.model';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { incentiveLists } from './incentive-lists';

/** The incentives on the phone. */
@Component({ selector: 'incentives-page', imports: [LIST_IMPORTS], schemas: LIST_SCHEMAS, template: LIST_TEMPLATE })
export class IncentivesPageComponent extends TabbedListPage {
  protected readonly title = 'INCENTIVES';
  protected override readonly keepsTab = false;
  private readonly incentives = inject(IncentivesService);

  /**
   * The settings of the shared list come first, so those that this page sets win over the same
   * names. The value of a tab is its title in lower case.
   */
  protected getLists(): ListTab[] {
    return incentiveLists(this.incentives).map(({ title, settings }) => ({
      title,
      value: title.toLowerCase(),
      list: {
        settings: {
          ...settings,
          collectionName: 'incentives',
          displayType: 'card-incentive',
          emptyState: 'incentives',
          hideToolbar: true,
          hideTotal: true,
          mapTransform: this.incentives.getTransformIncentives(),
        },
        // Goes through `utils`, so this page need not import the flows.
        onSelected: (incentive: Incentive) => this.utils.showIncentiveDetail(incentive),
      },
    }));
  }
}

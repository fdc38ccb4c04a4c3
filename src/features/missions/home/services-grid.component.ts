/*
 * Lists request forms and opens the chosen one, with a flag that lets one opening run at a time.
 * The heading leads to the dialog for choosing a form instead, after which the list is read again.
 */
import { Component } from '@angular/core';
import type { MissionDescription } from '@models/mission-description.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { MissionWidget } from './mission-widget';

/** The forms with which the user can make a request to another team. */
@Component({ selector: 'app-services-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class ServicesGridComponent extends MissionWidget {
  /**
   * True from the press on a form until its opening has ended or failed.
   */
  private isStarting = false;

  protected override readonly defaultDisplayType = 'card-list-color';

  override async init(): Promise<void> {
    const { missions } = this;
    this.list.set({
      heading: 'SERVICES',
      collectionName: 'missiondescriptions',
      filters: missions.getServiceFilters(),
      sorts: missions.getServiceSorts(),
      forceHeading: true,
      showSeeAll: true,
      hideTotal: true,
      hideIfEmpty: !this.isWeb,
      headerClickFn: () => this.onChooseForm(),
    });
  }

  /** Ignores further presses while a request is being opened. */
  protected override async onSelected(form: MissionDescription): Promise<void> {
    if (this.isStarting) return;
    // Set before the first `await`, so a second press finds it true even if it follows at once.
    this.isStarting = true;
    try {
      await this.utils.whileLoading(() => this.utils.onServiceSelect(form, this.isDevice));
    } finally {
      // Reset in `finally`, because after a failed opening the list would otherwise ignore presses
      // for good.
      this.isStarting = false;
    }
  }

  private async onChooseForm(): Promise<void> {
    await this.utils.showServiceCreate(this.session.user?.locationRef);
    await this.refresh();
  }
}

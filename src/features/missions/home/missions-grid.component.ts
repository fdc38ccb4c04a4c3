/*
 * Supplies the type, heading and filters that `AroundMeMissions` reads in `init`; everything else
 * is inherited.
 */
import { Component } from '@angular/core';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { AroundMeMissions } from './around-me-missions';

/** Missions that the user has booked, and those that he can book. */
@Component({ selector: 'app-missions-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class MissionsGridComponent extends AroundMeMissions {
  protected readonly type = 'mission';
  protected readonly heading = 'MISSIONPLURAL';
  /**
   * Works as an initialiser because the inherited `missions` field is set before the fields of
   * this class.
   */
  protected readonly filters = this.missions.getMissionOngoingFilters();
}

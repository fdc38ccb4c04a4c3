import { Component } from '@angular/core';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { AroundMeMissions } from './around-me-missions';

/** Open to-dos of the user, and those that he has given to others. */
@Component({ selector: 'app-actionplans-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class ActionPlansGridComponent extends AroundMeMissions {
  protected readonly type = 'todo';
  protected readonly heading = 'TODOPLURAL';
  protected readonly filters = this.missions.getActionPlanOngoingFilters();
}

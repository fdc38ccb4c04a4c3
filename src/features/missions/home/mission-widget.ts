/*
 * Gives widgets the missions service, a way to build row actions by name, and a default reaction
 * to a chosen mission, which is to open its details. Subclasses fill the list themselves and may
 * override the reaction.
 */
import { Directive, inject } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import type { EntityAction } from '@helpers/actions';
import type { Mission } from '@models/mission.model';
import { FeatureDirectory } from '@shell/menus/feature-directory';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { type MissionActionName, MissionRowActions } from '@shell/pages/mission-row-actions';

/** The base of the home page's widgets with missions: opens missions and offers their actions. */
@Directive()
export abstract class MissionWidget extends HomeGridWidgetBase {
  /**
   * Set while the object is being constructed, before any subclass field, so subclasses can call
   * it in their own initialisers.
   */
  protected readonly missions = inject(MissionsService);
  protected readonly directory = inject(FeatureDirectory);
  private readonly actions = inject(MissionRowActions);

  protected rowActions(...names: MissionActionName[]): EntityAction<Mission>[] {
    return this.actions.get(...names);
  }

  protected override onSelected(mission: Mission): unknown {
    return this.utils.showMissionDetail({ mission, modalClass: this.getWebQuickviewModalClass() });
  }
}

/** Actions on missions in a list. */
import { Injectable, inject } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { EntityAction } from '@helpers/actions';
import type { Mission } from '@models/mission.model';
import { UtilsService } from '../utils/utils.service';

type MissionAction = EntityAction<Mission>;
/**
 * Each name is also the `actionType` of its action, and `get` must have an entry for it.
 */
export type MissionActionName = 'assign' | 'schedule' | 'unbook' | 'delete';

@Injectable({ providedIn: 'root' })
export class MissionRowActions {
  private readonly missions = inject(MissionsService);
  /**
   * Asked each time the visibility of "unbook" is, so that action hides offline without a new call
   * of `get`.
   */
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);

  /**
   * Answers the actions in the order of the names: `get('unbook', 'delete')` gives two, "unbook"
   * first. Without names the answer is empty.
   */
  get(...names: MissionActionName[]): MissionAction[] {
    const { missions, utils } = this;
    // Read once per call: actions that were handed out before keep the permission they were made
    // with.
    const { canAssign } = this.authentication.getPermissions();
    // The `Record` type makes the compiler demand an entry for each name. Functions passed here by
    // name, such as `utils.assignMission`, are later called as members of the action, so they must
    // not need their service as `this`.
    const all: Record<MissionActionName, MissionAction> = {
      assign: this.action('assign', ['ASSIGN', 'assign'], 'bg-stable light-to-dark', utils.assignMission, (mission) =>
        Boolean(canAssign && missions.isAssignable(mission)),
      ),
      schedule: this.action(
        'schedule',
        ['SCHEDULE', 'alarm'],
        'bg-dark-to-light light-to-dark',
        utils.scheduleMission,
        missions.isSchedulable,
      ),
      unbook: this.action(
        'unbook',
        ['UNBOOK', 'unbook'],
        'bg-danger light-to-dark',
        (mission) => utils.bookMission('unbook', mission),
        (mission) => missions.isUnbookable(mission) && !this.network.isOffline(),
      ),
      delete: this.action('delete', ['DELETE', 'delete'], 'bg-danger light-to-dark', utils.deleteService, missions.isDeletable),
    };
    return names.map((name) => all[name]);
  }

  /**
   * Fills in what the actions have in common. `text` is the key of a text and not the text itself.
   */
  private action(
    actionType: MissionActionName,
    [text, icon]: [text: string, icon: string],
    cssClass: string,
    handler: (mission: Mission) => unknown,
    isVisible: (mission: Mission) => boolean,
  ): MissionAction {
    return {
      actionType,
      icon,
      cssClass,
      iconColor: 'light-to-dark',
      // Translated at each call, so an action that was made earlier follows a change of the
      // language.
      text: () => this.translate.get(text),
      isVisible,
      handler,
    };
  }
}

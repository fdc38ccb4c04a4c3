/** Shows the profile of a user, and who has done something with a record. */
import { Injectable, type Type, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { UsersService } from '@core/services/users.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { Filters } from '@models';
import type { User } from '@models/user.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { firstValueFrom } from 'rxjs';

/**
 * Both public methods fetch their page by a dynamic import, so its code is loaded when it is first
 * needed, and then hand it to open(), which shows it as a modal.
 */
@Injectable({ providedIn: 'root' })
export class PeopleDetailFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly log = inject(LogService);
  private readonly users = inject(UsersService);
  private readonly authentication = inject(AuthenticationService);

  /** Shows a user. Details that are read are added to the given record. */
  async showUserDetail(
    user: (Partial<EntityBase> & object) | null | undefined,
    host?: Element | null,
    userHandler?: unknown,
    isQuickview = false,
  ): Promise<DismissDetail | null> {
    // Without an id there is nothing to read, so no modal opens and the result is null.
    if (!user?._id) return null;
    // A failed read is logged and replaced by an empty object, so the profile still opens with
    // what the given record holds.
    const info: Partial<User & { earnedPoints: number }> = await firstValueFrom(this.users.getMainInfoData(user._id)).catch(
      (error: unknown) => (this.log.error('A profile lacks some of its facts.', error), {}),
    );
    // The points are split off here so that they are not written into the caller's record; the
    // page gets them as a separate value.
    const { earnedPoints, ...known } = info;
    // This changes the caller's own object, so whoever holds the same record sees the added facts
    // too. Fields of the same name are overwritten.
    Object.assign(user, known);
    const { canViewMicrolearning } = this.authentication.getPermissions();
    const data = { user, earnedPoints: canViewMicrolearning ? earnedPoints : null, userHandler, isModal: true };
    const { AppUserDetailPageComponent } = await import('./user-detail.page');
    return this.open(AppUserDetailPageComponent, data, host, isQuickview);
  }

  /** `actionName` is the word after the number of people, such as "likes". */
  async showEntityActionPage(
    entity: Pick<EntityBase, '_id'> | null,
    action: string,
    actionName: string,
    collectionName?: string,
    filters?: Filters | null,
    subQuery?: GridSettings['subQuery'],
  ): Promise<DismissDetail | null> {
    const { AppEntityActionPageComponent } = await import('./entity-action.page');
    const data = { entity, action, actionName, collectionName, filters, subQuery, isModal: true };
    return this.open(AppEntityActionPageComponent, data);
  }

  /**
   * The close icon comes after the spread data and so wins over one in it. The class and the host
   * are spread conditionally, which leaves the keys out altogether when they do not apply.
   */
  private open(component: Type<object>, data: object, host?: Element | null, isQuickview = false): Promise<DismissDetail | null> {
    return this.dialog.modal({
      component,
      data: { ...data, closeIcon: this.coreConfig.isWeb() ? 'close' : 'left' },
      ...(isQuickview && { cssClass: 'quickview half-top large shadow' }),
      ...(host && { host }),
      ...modalAnimations('X', true, isQuickview),
    });
  }
}

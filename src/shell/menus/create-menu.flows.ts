/** The menu for creating things, either for a certain store or in general. */
import { Injectable, inject } from '@angular/core';
import type { AnyRecord } from '@contract/wire';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { UtilsService } from '../utils/utils.service';
import { FeatureDirectory } from './feature-directory';

@Injectable({ providedIn: 'root' })
export class CreateMenuFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly tracking = inject(EventTrackingService);
  private readonly directory = inject(FeatureDirectory);
  private readonly constants = inject(CoreConfigConstants);

  async onCreateCommon(location?: AnyRecord | null, _context?: unknown, host?: Element | null, event?: Event): Promise<void> {
    this.tracking.trackEvent(this.tracking.events.generalPlus);
    const cardHeader = { img: './assets/illustrations/createall.svg', title: 'CREATEALLHEADING', cssClass: 'app-color' };
    const help = { text: 'LETUSGUIDEYOU', handler: () => this.utils.showZendesk() };
    const options = {
      ...(this.coreConfig.isWeb() && { cardHeader }),
      buttons: this.getCreateCommonButtons(location),
      ...(this.constants.helpDeskHost && { footer: { text: 'HELPCREATECALL', actionableText: help } }),
    };
    await this.dialog.actionsheet(options, host, event);
  }

  /** The entries whose features this client has. */
  getCreateCommonButtons(location?: AnyRecord | null, _context?: unknown): ContextMenuButton[] {
    const can = this.utils.getPermissions();
    const { events } = this.tracking;
    const id = location?._id;
    const canBook = (): boolean => !this.coreConfig.isWeb() && !this.network.isOffline();
    const entry = (
      [text, description, icon]: [string, string, string],
      isShown: boolean | (() => boolean),
      [flow, ...args]: [string, ...unknown[]],
      event?: Parameters<EventTrackingService['trackEvent']>[0],
    ) => ({
      text: this.translate.get(text),
      description: this.translate.get(description),
      icon,
      iconColor: 'app-color',
      isBeta: text === 'TODO',
      isVisible: () => this.directory.canCall(flow) && (typeof isShown === 'function' ? isShown() : isShown),
      handler: () => {
        if (event) this.tracking.trackEvent(event);
        return this.directory.call(flow, ...args);
      },
    });
    // prettier-ignore
    return [
      entry(['TODO', 'TODOCREATEDESCRIPTION', 'list-view'], can.canCreateTodo, ['showTodoMobileCreate', location]),
      entry(['REQUEST', 'REQUESTCREATEDESCRIPTION', 'request'], can.canCreateService, ['showServiceCreate', id], events.generalCreateRequest),
      entry(['VISIT', 'VISITCREATEDESCRIPTION', 'visit'], can.canCreateVisit, ['showVisitUpsert', id]),
      entry(['JOURNEY', 'BOOKYOURJOURNEYDESCRIPTION', 'download'], canBook, ['bookMultipleMissions', location]),
      entry(['INVITEUSER', 'INVITEUSERDESCRIPTION', 'email'], can.canInviteNewLearners, ['inviteUsers']),
      entry(['ASSIGNCOURSES', 'ASSIGNCOURSEDESCRIPTION', 'assign'], can.canAssignCourse, ['assignCoursesFromCreateButtonHandler']),
      entry(['ZUVEXATASK', 'TASKCREATEDESCRIPTION', 'new-task'], can.canCreateMemo, ['showMemoCreate'], events.generalCreateTask),
      entry(['AUGMENTEDREALITY', 'AUGMENTEDREALITYDESCRIPTION', 'shipment-smartphone-arrive'], !this.coreConfig.isWeb() && can.hasTolvarin, ['showPriceActions']),
    ];
  }
}

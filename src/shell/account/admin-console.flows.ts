import { Injectable, type Type, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { FeatureDirectory } from '../menus/feature-directory';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class AdminConsoleFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly directory = inject(FeatureDirectory);
  private readonly coreConfig = inject(CoreConfigService);

  /**
   * The console is the page of its module that bears this path. Phones have none. It opens with its first list, or the given
   * one, `isNew` with the form of a new record.
   */
  async showConfiguration(list?: string, isNew = false): Promise<void> {
    if (!this.coreConfig.isWeb()) return;
    const pages = Object.values((await this.utils.lazyLoadFromModule('@admin')) ?? {}) as { path?: string }[];
    const component = pages.find((page) => page?.path === 'security') as Type<object> | undefined;
    if (!component) return void (await this.directory.tellMissing());
    await this.dialog.modal({
      component,
      data: { start: { list, isNew } },
      // Whoever leaves a field or a menu in it by Escape stays.
      cssClass: 'fullscreen no-esc-close',
      enterAnimation: 'slideXEnterReverseAnimation',
      leaveAnimation: 'slideXLeaveReverseAnimation',
    });
  }
}

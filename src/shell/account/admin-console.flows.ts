import { Injectable, type Type, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import { FeatureDirectory } from '../menus/feature-directory';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class AdminConsoleFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly directory = inject(FeatureDirectory);
  private readonly coreConfig = inject(CoreConfigService);

  /**
   * Opens the administrators' console, which exists on the desktop only. It begins with its first list or the given one,
   * which may be any collection;
   * `isNew` opens the form of a new record there. The page is found by its path in the module "@admin".
   */
  async showConfiguration(list?: string, isNew = false): Promise<void> {
    if (!this.coreConfig.isWeb()) return;
    const pages = Object.values((await this.utils.lazyLoadFromModule('@admin')) ?? {}) as { path?: string }[];
    const component = pages.find((page) => page?.path === 'security') as Type<object> | undefined;
    if (!component) return void (await this.directory.tellMissing());
    await this.dialog.modal({
      component,
      data: { start: { list, isNew } },
      // Escape closes a field or a menu in the console, but not the console itself.
      cssClass: 'fullscreen no-esc-close',
      ...modalAnimations('X', true),
    });
  }
}

/*
 * Opens the search page as a modal and resolves with the detail of its dismissal. The page is not
 * imported here but found by its name once its module is loaded; when it is not found,
 * `tellMissing` supplies the result instead.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import { FeatureDirectory } from '../menus/feature-directory';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class SearchFlows {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly directory = inject(FeatureDirectory);

  /** Looks through everything that the user may see, beginning with the slide of that number. */
  async showSearchPage(config?: unknown, initialSlide = 0): Promise<DismissDetail | null> {
    // Has to come before the lookup, which would otherwise find no component that this module
    // brings.
    await this.utils.lazyLoadFromModule('@campaign');
    const component = UtilsService.getComponent('AppSearchPageComponent');
    if (!component) return this.directory.tellMissing();
    // Decides both the size and the axis of the animation: X on the web, Y elsewhere.
    const isWeb = this.coreConfig.isWeb();
    return this.dialog.modal({
      component,
      data: { config, initialSlide },
      cssClass: isWeb ? 'preview large' : undefined,
      enterAnimation: modalAnimationName('Enter', isWeb ? 'X' : 'Y'),
      leaveAnimation: modalAnimationName('Leave', isWeb ? 'X' : 'Y'),
      modalEnterAnimationDuration: 0.5,
      modalLeaveAnimationDuration: 0.5,
    });
  }
}

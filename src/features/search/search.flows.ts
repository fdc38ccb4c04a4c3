/*
 * Opens the search page as a modal and resolves with what the modal was dismissed with. The page
 * is imported only when a search is opened, so its code does not burden the start of the client.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { EntitySearchTab } from '@grid/search/zux-entity-search';

@Injectable({ providedIn: 'root' })
export class SearchFlows {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);

  /** Searches everything that the user may see, or only the kinds in `config`. `initialSlide` is the index of the first tab. */
  async showSearchPage(config?: EntitySearchTab[] | null, initialSlide = 0): Promise<DismissDetail | null> {
    const { AppSearchPageComponent: component } = await import('./search.page');
    const isWeb = this.coreConfig.isWeb();
    // The web version appears as a large preview that moves along X, the apps use Y and no class
    // of their own. The durations stand after the spread so that they win over any that it
    // contains.
    return this.dialog.modal({
      component,
      data: { config, initialSlide },
      cssClass: isWeb ? 'preview large' : undefined,
      ...modalAnimations(isWeb ? 'X' : 'Y'),
      modalEnterAnimationDuration: 0.5,
      modalLeaveAnimationDuration: 0.5,
    });
  }
}

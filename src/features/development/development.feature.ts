/** Pages for developers of the client: any list, and any record in its form. */
import { inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import type { Feature } from '@shell/utils/feature';

const canMatch = [(): boolean => inject(CoreConfigService).isDevPlatform()];

export const developmentFeature: Feature = {
  pages: [
    { path: 'lists/:collection', canMatch, loadComponent: () => import('./lists.page').then((m) => m.ListsPageComponent) },
    { path: 'records/:collection', canMatch, loadComponent: () => import('./records.page').then((m) => m.RecordsPageComponent) },
  ],
};
